namespace Talveria.Realm;

/// <summary>A mail as it is handed to <see cref="MailAnswers.Post"/>. Without a sender's id it is a notice of the system.</summary>
public sealed record Letter(string From, string Subject, string Text = "")
{
    public uint FromId { get; init; }

    /// <summary>The first of three numbered texts that stand for sender, subject and message.</summary>
    public int TextId { get; init; }

    /// <summary>In place of the text: facts that the game puts into words.</summary>
    public AuctionReport? Report { get; init; }

    /// <summary>The code of a coupon, which the mail offers to use by a button. With an empty code the button only leads to the shop.</summary>
    public string? Coupon { get; init; }

    /// <summary>The address of a page with a new version of the game.</summary>
    public string Link { get; init; } = "";

    /// <summary>What the game asks before it opens the page.</summary>
    public string LinkQuestion { get; init; } = "";
}

/// <summary>How an auction ended.</summary>
/// <param name="Number">The number of the auction, which the mail names. The sale of a character has none.</param>
public sealed record AuctionReport(AuctionReport.Outcome Kind, uint Number = 0)
{
    public enum Outcome : byte { ItemSold = 2, ItemReturned, BidReturned, CharacterSold, CharacterBought }

    /// <summary>What was paid, or bid: a currency with its amount.</summary>
    public Thing Price { get; init; } = Thing.Coins(0);

    /// <summary>The item that was sold.</summary>
    public Thing? Item { get; init; }

    /// <summary>Whether the house kept a fee.</summary>
    public bool HasFee { get; init; }

    /// <summary>The character that was sold or bought.</summary>
    public string Name { get; init; } = "";
    public byte ClassId { get; init; }

    internal void Write(OutPacket packet)
    {
        packet.AddUInt8((byte)Kind);
        if (Kind is Outcome.CharacterSold or Outcome.CharacterBought)
        {
            // The class is the upper half of its byte.
            packet.AddString(Name).AddUInt8((byte)(ClassId << 4)).AddInt32(int.CreateSaturating(Price.Count));
            return;
        }
        packet.AddUInt32(Number);
        if (Kind != Outcome.ItemReturned) packet.AddThing(Price).AddInt64(Price.Count);
        // The game reads an item here in any case, so the price stands in for a missing one.
        if (Kind == Outcome.ItemSold) packet.AddBool(HasFee).AddThing(Item ?? Price);
    }
}

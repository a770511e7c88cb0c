namespace Talveria.Realm;

/// <summary>A mail as it is handed to <see cref="MailAnswers.Post"/>. Without a sender's id it is a notice of the system.</summary>
public sealed record Letter(string From, string Subject, string Text = "")
{
    public uint FromId { get; init; }

    /// <summary>The first of three numbered texts that stand for sender, subject and message.</summary>
    public int TextId { get; init; }

    /// <summary>In place of the text: facts that the game puts into words.</summary>
    public AuctionReport? Report { get; init; }

    /// <summary>Brings a button that uses the coupon; an empty one only leads to the shop.</summary>
    public string? Coupon { get; init; }

    /// <summary>A page with a new version of the game.</summary>
    public string Link { get; init; } = "";

    /// <summary>What the game asks before it opens the page.</summary>
    public string LinkQuestion { get; init; } = "";
}

/// <summary>How an auction ended.</summary>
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
            packet.AddString(Name).AddUInt8((byte)(ClassId << 4)).AddInt32(int.CreateSaturating(Price.Count));
            return;
        }
        packet.AddUInt32(Number);
        if (Kind != Outcome.ItemReturned) packet.AddThing(Price).AddInt64(Price.Count);
        if (Kind == Outcome.ItemSold) packet.AddBool(HasFee).AddThing(Item ?? Price);
    }
}

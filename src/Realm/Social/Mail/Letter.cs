namespace Talveria.Realm;

/// <summary>The content of a mail. Without the id of a sender, it is a system notice.</summary>
public sealed record Letter(string From, string Subject, string Text = "")
{
    public uint FromId { get; init; }

    /// <summary>The first of three text ids, which replace sender, subject and message.</summary>
    public int TextId { get; init; }

    /// <summary>The result of an auction, which the client shows in place of the text.</summary>
    public AuctionReport? Report { get; init; }

    /// <summary>A coupon code, which a button in the mail uses. With an empty code, the button opens the shop.</summary>
    public string? Coupon { get; init; }

    /// <summary>The URL of a page with a new version of the game.</summary>
    public string Link { get; init; } = "";

    /// <summary>The question before the client opens the page.</summary>
    public string LinkQuestion { get; init; } = "";
}

/// <summary>How an auction ended.</summary>
/// <param name="Number">The number of the auction, which the mail shows. The sale of a character has none.</param>
public sealed record AuctionReport(AuctionReport.Outcome Kind, uint Number = 0)
{
    public enum Outcome : byte { ItemSold = 2, ItemReturned, BidReturned, CharacterSold, CharacterBought }

    /// <summary>The price or bid: a currency with its amount.</summary>
    public Thing Price { get; init; } = Thing.Coins(0);

    /// <summary>The item that was sold; null for other outcomes.</summary>
    public Thing? Item { get; init; }

    /// <summary>Whether the auction house kept a fee.</summary>
    public bool HasFee { get; init; }

    /// <summary>The character that was sold or bought.</summary>
    public string Name { get; init; } = "";
    public byte ClassId { get; init; }

    internal void Write(OutPacket packet)
    {
        packet.AddUInt8((byte)Kind);
        if (Kind is Outcome.CharacterSold or Outcome.CharacterBought)
        {
            // The class is in the upper four bits.
            packet.AddString(Name).AddUInt8((byte)(ClassId << 4)).AddInt32(int.CreateSaturating(Price.Count));
            return;
        }
        packet.AddUInt32(Number);
        if (Kind != Outcome.ItemReturned) packet.AddThing(Price).AddInt64(Price.Count);
        if (Kind == Outcome.ItemSold) packet.AddBool(HasFee).AddThing(Item!);
    }
}

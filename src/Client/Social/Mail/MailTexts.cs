using Talveria.Client.Items;

namespace Talveria.Client.Social;

/// <summary>Reads what a mail says. The server writes it out, names it by a number, or only gives the facts of an auction.</summary>
static class MailTexts
{
    /// <summary>A text comes in words, or as a number by which the game finds it.</summary>
    const byte WRITTEN = 0, NUMBERED = 1;

    /// <summary>How an auction has ended. The game writes these mails itself.</summary>
    const byte ITEM_SOLD = 2, ITEM_RETURNED = 3, BID_RETURNED = 4, CHARACTER_SOLD = 5, CHARACTER_BOUGHT = 6;

    public static readonly Caption
        Gone = T(922, "This mail is no longer there."),
        BagFull = T(928, "Your bag is full. The attachment stays in its mail.");

    public static Caption GetTextOrId(this InPacket packet) => packet.GetUInt8() == WRITTEN ? packet.GetString() : ServedText(packet.GetInt32());

    public static string GetMailMessage(this InPacket packet)
    {
        switch (packet.GetUInt8())
        {
            case WRITTEN:
                return packet.GetString();
            case NUMBERED:
                return ServedText(packet.GetInt32());
            case ITEM_SOLD:
                var number = Number(packet);
                var price = Sum(packet, T(2785, "The auction has closed at {0} {1}."));
                var hasNote = packet.GetBool();
                var item = ItemToolTipManager.Build(new(packet.GetItem()) { AddName = true });
                return hasNote ? Join(price, T(2791, "The auction house has kept its fee."), number, item) : Join(price, number, item);
            case ITEM_RETURNED:
                return Join(T(2786, "The auction has ended without a buyer. Your item comes back with this mail."), Number(packet));
            case BID_RETURNED:
                var auction = Number(packet);
                return Join(Sum(packet, T(2788, "You did not win the auction. Your {0} {1} come back with this mail.")), auction);
            case CHARACTER_SOLD:
                return Character(packet, T(2789, "Your character {0} ({1}) was sold for {2} Talverians."));
            case CHARACTER_BOUGHT:
                return Character(packet, T(2790, "You have bought the character {0} ({1}) for {2} Talverians."));
            default:
                return "";
        }
    }

    static string Join(params string[] paragraphs) => string.Join("\n\n", paragraphs);

    static string Number(InPacket packet) => T(2787, "Auction number: {0}", $"{packet.GetUInt32()}");

    static string Sum(InPacket packet, Caption text)
    {
        var currency = packet.GetItem();
        var amount = packet.GetInt64();
        return text.With(amount, Item.GetItemNameWithColor(currency));
    }

    /// <summary>Reads a character that was sold: its name, its class, which is the upper half of a byte, and the price.</summary>
    static string Character(InPacket packet, Caption text) =>
        text.With(packet.GetString(), DatabaseManager.GetCharacterName(packet.GetUInt8() >> 4), packet.GetInt32());
}

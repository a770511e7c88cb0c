using Talveria.Client.Items;

namespace Talveria.Client.Social;

/// <summary>Reads the texts of a mail. The server sends a text, the id of a text, or the data of an auction.</summary>
static class MailTexts
{
    /// <summary>Whether a text or only its id follows.</summary>
    const byte TEXT = 0, TEXT_ID = 1;

    /// <summary>The results of an auction. The client writes the texts of these mails.</summary>
    const byte ITEM_SOLD = 2, ITEM_RETURNED = 3, BID_RETURNED = 4, CHARACTER_SOLD = 5, CHARACTER_BOUGHT = 6;

    public static readonly Caption
        Gone = T(922, "This mail is no longer there."),
        BagFull = T(928, "Your bag is full. The attachment stays in its mail.");

    public static Caption GetTextOrId(this InPacket packet) => packet.GetUInt8() == TEXT ? packet.GetString() : TextById(packet.GetInt32());

    public static string GetMailMessage(this InPacket packet)
    {
        switch (packet.GetUInt8())
        {
            case TEXT:
                return packet.GetString();
            case TEXT_ID:
                return TextById(packet.GetInt32());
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

    /// <summary>Reads the name, the class (the upper four bits of a byte) and the price of a sold character.</summary>
    static string Character(InPacket packet, Caption text) =>
        text.With(packet.GetString(), DatabaseManager.GetCharacterName(packet.GetUInt8() >> 4), packet.GetInt32());
}

/*
 * Reads a held item from a packet and shows it as a tile with its slot, name, origin and, while
 * time remains, a countdown. Data.Parse takes the fields off the packet, the constructor lays them
 * out, and TimeText words each step of the countdown.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>A held item, with its origin and the remaining time.</summary>
public sealed class UiGremoryCaseItem : Tile
{
    public sealed record Data(uint Id, Item Item, Timer Time, string Type, byte ColorId)
    {
        /// <summary>
        /// The arguments are evaluated from left to right, so their order is the order of the
        /// fields in the packet.
        /// </summary>
        public static Data Parse(InPacket packet) =>
            new(packet.GetUInt32(), packet.GetItem(), new(packet.GetInt64()), packet.GetString(), packet.GetUInt8());
    }

    readonly Label _timeText = new() { Look = Look.Hint, Lines = 1, Grow = 1 };

    public UiGremoryCaseItem(Data entry)
    {
        Height = 66;
        Padding = (Theme.WideGap, 0);
        Stripe = DatabaseManager.GetColor(entry.ColorId);
        var slot = new UIItemSlot(entry.Item, 48);
        var type = new Label { Text = entry.Type, Lines = 1, MaxWidth = 120, Color = DatabaseManager.GetColor(ItemColorType.ANCIENT) };
        var name = new Label { Text = slot.GetItemName(), Look = Look.Value, Lines = 1, ShrinksToFit = true };
        Add(new Row
        {
            Gap = 9,
            Children = [slot, new Column { Grow = 1, Children = [name, new Row { Gap = 9, Children = [type, _timeText] }] }, new Glyph(Icon.Download, 18)],
        });
        // An entry without time left starts no countdown, so its label stays empty.
        if (entry.Time.RemainingTime > 0) _timeText.CountDown(entry.Time, TimeText);
    }

    public static string TimeText(long left)
    {
        if (left <= 0) return "";
        // From exactly one hour on, the coarse wording replaces minutes and seconds.
        return T(2405, "{0} left", left < HOUR ? MyUtil.SecToString(left, days: false, hours: false, minutes: true, seconds: true) : Durations.Coarse(left));
    }
}

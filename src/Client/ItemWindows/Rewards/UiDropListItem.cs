using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>A row in a list of possible rewards: <c>new Rows&lt;Item&gt;(static _ => new UiDropListItem())</c>.</summary>
public sealed class UiDropListItem : ItemRow, IRow<Item>
{
    [Gallery]
    static Rows<Item> Sample()
    {
        const ushort WINGS = 6144, BLADE = 21, POTION = 7170;

        var rows = new Rows<Item>(static _ => new UiDropListItem()) { Width = 324, IsStriped = true };
        rows.Fill([new(WINGS, rarity: Theme.Legendary), new(BLADE, rarity: Theme.Excellent, level: 9), new(POTION, count: 20)]);
        return rows;
    }

    /// <summary>The same as <see cref="ItemRow.Show"/>. Nothing calls this yet.</summary>
    public void SetData(Item item) => Show(item);
}

/*
 * Labels a LootObject with its item's name and gives its renderer the item's icon. Init hands
 * LootObject a factory for these labels, and Show then runs once on creation and again whenever
 * the object or the language changes. While the object has no item, Show leaves everything as it
 * is.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The name over a thing on the ground. It also brings the thing its icon, even while names are hidden.</summary>
sealed class LootPlate : WorldLabel
{
    readonly LootObject _loot;
    readonly Label _name = new() { Look = Look.Text, Lines = 1 };
    readonly Plate _background = new() { Padding = (6, 0), MaxWidth = 420, Fill = Theme.Glass, Corner = Theme.Corner, BlocksPointer = false };

    [Wakes] static void Init() => LootObject.Picture = static loot => new LootPlate(loot).Node;

    /// <summary>
    /// The label floats 1.3 above the object if it has a renderer for an icon, otherwise 0.55.
    /// </summary>
    LootPlate(LootObject loot) : base(() => loot.Node.Position with { Y = loot.Node.Position.Y + (loot.Renderer is null ? 0.55f : 1.3f) })
    {
        _loot = loot;
        KeepsClear = true;
        SparesFigures = true;
        Names = () => loot.Node;
        Add(_background).Add(_name);
    }

    protected override void OnCreate()
    {
        Listen(_loot.OnChange, Show);
        Listen(LanguageManager.OnChangeLanguage, Show);
        Show();
    }

    void Show()
    {
        if (_loot.Item is not { } item) return;
        _name.Text = Item.GetNameFull(item, loot: true);
        _background.Border = item.HasChainedId(ItemChainedFlag.ANCIENT) ? Theme.Ancient : default;
        if (_loot.Renderer is not { } icon) return;
        icon.Sprite = null;
        // The icon may arrive after the object has been given another item. The reference check
        // then drops the late sprite, so it cannot replace the newer item's icon.
        IconExtensions.LoadItemIcon(item, sprite => { if (ReferenceEquals(_loot.Item, item)) icon.Sprite = sprite; });
    }
}

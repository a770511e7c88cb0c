using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The name above an item on the ground. This label also loads the item's icon, even while names are hidden.</summary>
sealed class LootNamePlate : WorldLabel
{
    readonly LootObject _loot;
    readonly Label _name = new() { Look = Look.Text, Lines = 1 };
    readonly Plate _background = new() { Padding = (6, 0), MaxWidth = 420, Fill = Theme.Glass, Corner = Theme.Corner, BlocksPointer = false };

    [RunAtStart] static void Init() => LootObject.MakeNamePlate = static loot => new LootNamePlate(loot).Node;

    LootNamePlate(LootObject loot) : base(() => PlaceOver(loot))
    {
        _loot = loot;
        AvoidsOverlap = true;
        AvoidsUnits = true;
        // A click on the label counts as a click on the item.
        LabelledNode = () => loot.Node;
        Add(_background).Add(_name);
    }

    /// <summary>Above the item's icon, or lower above coins, which have none.</summary>
    static Vector3 PlaceOver(LootObject loot)
    {
        var height = loot.Renderer is null ? 0.55f : 1.3f;
        return loot.Node.Position with { Y = loot.Node.Position.Y + height };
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
        IconExtensions.LoadItemIcon(item, sprite => { if (ReferenceEquals(_loot.Item, item)) icon.Sprite = sprite; });
    }
}

using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>A material of a recipe: the amounts held and needed, or the item that the player chose.</summary>
public sealed class UIMixMaterialItem : ChoiceSlot, IRow<MixMaterials>
{
    byte _successRate;

    /// <param name="choose">Called with the index of the material that the player wants to choose.</param>
    public UIMixMaterialItem(Action<byte>? choose) : base(60) => Clicked = () =>
    {
        if (Material.Slot.IsAssigned) UIItemSlot.ShowInfo(Material.Slot);
        else choose?.Invoke(Data.SlotId);
    };

    public MixMaterials Data { get; private set; } = null!;
    public bool IsValid => Material.IsMet;

    /// <summary>The percentage that the chosen item adds to the chance.</summary>
    public byte SuccessRate => Held is null ? (byte)0 : _successRate;

    public void Show(MixMaterials material)
    {
        Data = material;
        UnassignSilently();
    }

    public void Assign(StorageItem item, byte successRate)
    {
        _successRate = successRate;
        Assign(item, successRate > 0 ? $"<b>+{successRate} %</b>".SetColor(Theme.Good) : T("Chosen"));
    }

    public void UpdateAmount(long amount)
    {
        if (Data.Item is { } item) Material.Show(item, amount * Data.Amount, InventoryManager.Instance.GetCurrencyAmount(item));
    }
}

/// <summary>A possible result of a recipe. A click opens its info window.</summary>
public sealed class UIMixResultItem : UIItemSlot, IRow<Item>
{
    public UIMixResultItem(float size = 84) : base(size)
    {
        OnLeftClick = ShowInfo;
        IsResult = true;
    }

    void IRow<Item>.Show(Item item) => Assign(item);
}

/// <summary>The possible results of a recipe: a few large slots, or many small ones in a scrollable list.</summary>
/// <param name="across">How many large slots fit in a row.</param>
public sealed class MixResults(int across) : Composite
{
    const int LARGE = 84, SMALL = 48;

    Rows<Item[]> _lines = null!;
    bool _areMany;

    public void Show(IReadOnlyList<Item> items)
    {
        _areMany = items.Count > across;
        _lines.Fill(items.Chunk(_areMany ? across * LARGE / SMALL : across));
    }

    protected override Element Layout() => new ScrollView
    {
        MaxHeight = 2 * SMALL + Theme.Gap,
        Children = [_lines = new(Line) { Gap = Theme.Gap }],
    };

    Row Line(Item[] items)
    {
        var line = new Row { Spread = Spread.Centre, Gap = _areMany ? Theme.Gap : Theme.WideGap };
        foreach (var item in items) line.Add(new UIMixResultItem(_areMany ? SMALL : LARGE)).Assign(item);
        return line;
    }
}

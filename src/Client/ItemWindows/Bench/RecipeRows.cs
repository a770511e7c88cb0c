using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>A material of a recipe: how much is held and needed, or the item that the player chose for it.</summary>
public sealed class UIMixMaterialItem : ChoiceSlot, IRow<MixMaterials>
{
    byte _successRate;

    /// <param name="choose">Hears the place in the recipe that the player wants to fill.</param>
    public UIMixMaterialItem(Action<byte>? choose) : base(60) => Clicked = () =>
    {
        if (Material.Slot.IsAssigned) UIItemSlot.ShowInfo(Material.Slot);
        else choose?.Invoke(Data.SlotId);
    };

    public MixMaterials Data { get; private set; } = null!;
    public bool IsValid => Material.IsMet;

    /// <summary>What the chosen item adds to the chance.</summary>
    public byte SuccessRate => Held is null ? (byte)0 : _successRate;

    public void Show(MixMaterials material)
    {
        Data = material;
        Forget();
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

/// <summary>Something that a recipe may give; a click opens its card.</summary>
public sealed class UIMixResultItem : UIItemSlot, IRow<Item>
{
    public UIMixResultItem(float size = 84) : base(size)
    {
        OnLeftClick = ShowInfo;
        IsResult = true;
    }

    void IRow<Item>.Show(Item item) => Assign(item);
}

/// <summary>All that a recipe may give: a few large slots, or many small ones that scroll.</summary>
/// <param name="across">How many large slots have room side by side.</param>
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
        var line = new Row { Spread = Spread.Centre, Gap = _areMany ? Theme.Gap : Theme.Wide };
        foreach (var item in items) line.Add(new UIMixResultItem(_areMany ? SMALL : LARGE)).Assign(item);
        return line;
    }
}

using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>Texts about an item in the rows of the gem window.</summary>
static class GemTexts
{
    /// <summary>The name of an item's quality in its colour; empty for an item without one.</summary>
    public static string Quality(Item item)
    {
        var quality = LanguageManager.GetText(LanguageFile.ItemQuality, item.Quality, "");
        return quality == "" ? "" : quality.SetColorID(item.QualityColorId);
    }

    public static string Bonuses(Item gem) => gem.GetGemAttributes().TrimEnd();
}

/// <summary>A gem in the inventory, with its quality and bonuses.</summary>
public sealed class UIGemSocketGem(Action<StorageItem> chosen) : OwnItemRow(chosen)
{
    protected override IEnumerable<string> Describe(Item item) => [GemTexts.Quality(item), GemTexts.Bonuses(item)];
}

/// <summary>A piece of equipment with its quality, bonuses and sockets, and optionally the dust that it would yield.</summary>
public sealed class UIGemSocketEquipment : OwnItemRow, IRow<StorageItem>
{
    readonly UICurrency _dust = new() { Visible = false, HasEffect = false, Format = "+{0}" };

    public UIGemSocketEquipment(Action<StorageItem> chosen) : base(chosen) => Right = [_dust];

    /// <summary>Returns the kind and amount of dust that a piece would yield. If null, no dust is shown.</summary>
    public Func<StorageItem, (Item Dust, long Amount)>? YieldOf { get; init; }

    void IRow<StorageItem>.Show(StorageItem piece)
    {
        Show(piece);
        if (piece.StorageId == StorageType.Wardrobe) Title.Text += $" ({T(2756, "Equipped")})";
        if (YieldOf?.Invoke(piece) is not var (dust, amount)) return;
        _dust.SetPrice(dust, amount).Visible = true;
        if (piece.Item!.Quality > 0) _dust.Color = DatabaseManager.GetColor(piece.Item.QualityColorId);
    }

    protected override IEnumerable<string> Describe(Item item) =>
    [
        GemTexts.Quality(item),
        .. item.QualityAttributes.Select(static attribute => Describe(attribute, attribute.ColorId)),
        .. item.GemAttributes.Select(attribute => Describe(attribute, item.GetGemColorId(attribute))),
        .. item.GemSockets.Select(Describe),
    ];

    static string Describe(ItemStatAttributeData attribute, byte colorId) =>
        ItemToolTipManager.BuildAttribute(attribute).SetColorID(colorId);

    static string Describe(GemSocketData socket)
    {
        if (socket.GemItem is { } gem) return ItemToolTipManager.BuildGemSocketAttributes(gem, socket.ColorId, socket.Available);
        if (socket.ColorId >= ItemDescription.GEM_COLORS) return "";
        var text = LanguageManager.GetText(LanguageFile.ItemToolTipText, ItemDescription.EMPTY_GEM_SOCKET + socket.ColorId);
        return text.SetColorID(ItemColorType.DISABLED);
    }
}

/// <summary>A gem before or after an upgrade: its slot, and below it the name, quality and bonuses.</summary>
public sealed class UIGemSocketUpgradeGem : Column
{
    readonly Label _name = new() { Look = Look.Name, Lines = 1, ShrinksToFit = true, IsPlainText = true };
    readonly Label _lines = new() { Look = Look.Quiet, TextAlign = Align.Centre, Lines = 5 };

    public UIGemSocketUpgradeGem(Element slot)
    {
        Width = 204;
        Gap = 3;
        AlignChildren = Align.Centre;
        Add(new Column { Height = 108, Children = [slot] });
        Add(_name);
        Add(_lines);
    }

    /// <param name="instead">Shown below the slot if there is no gem.</param>
    public void Show(Item? gem, Caption instead)
    {
        _name.Text = Item.GetNameSimple(gem);
        _name.Color = gem?.ThemedNameColor ?? Theme.Bone;
        _name.Visible = gem is not null;
        _lines.Caption = gem is null ? instead : $"{GemTexts.Quality(gem)}\n{GemTexts.Bonuses(gem)}".TrimStart();
    }
}

/// <summary>A slot for a piece of equipment to disassemble. A click fills or clears it.</summary>
public sealed class UIGemSocketItem : ChoiceSlot
{
    /// <summary>The dust that the piece would yield.</summary>
    List<(ushort Dust, long Amount)> _materials = [];

    public UIGemSocketItem(Action choose) : base(60) => Clicked = () =>
    {
        if (Held is null) choose();
        else Unassign();
    };

    /// <param name="amount">The number shown below the piece.</param>
    public void SetData(StorageItem piece, List<(ushort Dust, long Amount)> materials, long amount)
    {
        _materials = materials;
        Assign(piece, $"<b>+{amount}</b>".SetColorID(piece.Item!.QualityColorId));
    }

    public long AmountOf(ushort dust) => Held is null ? 0 : _materials.FindLast(material => material.Dust == dust).Amount;
}

/// <summary>A kind of dust, and the total amount that the chosen pieces would yield.</summary>
public sealed record GemDust(Item Item, byte ColorId, long Amount = 0);

public sealed class UIGemSocketDust : Column, IRow<GemDust>
{
    readonly UIMixResultItem _slot = new();
    readonly Label _name = new() { Lines = 1 }, _amount = new() { Look = Look.Large };

    public UIGemSocketDust()
    {
        Gap = 3;
        AlignChildren = Align.Centre;
        Padding = (0, 3);
        Add(_slot);
        Add(_name);
        Add(_amount);
    }

    public void Show(GemDust dust)
    {
        _slot.Assign(dust.Item);
        _slot.Count = "";
        _name.Text = Item.GetNameSimple(dust.Item).SetColorID(dust.ColorId);
        _amount.Text = dust.Amount > 0 ? $"+{CurrencyConverter.ConvertToString(dust.Amount)}" : "0";
        _amount.Color = dust.Amount > 0 ? Theme.Good : Theme.Ash;
    }
}

using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>An amount of a currency, with its icon and a tooltip. It flashes when it changes.</summary>
public sealed class UICurrency : Row, IPointerOver
{
    readonly Picture _icon = new() { Size = (24, 24) };
    readonly Label _text = new() { Look = Look.Value, Lines = 1 };
    Item? _item;

    public UICurrency()
    {
        Gap = Theme.Gap;
        Add(_icon);
        Add(_text);
    }

    /// <summary>The format of the amount, such as "+{0}".</summary>
    public Caption Format { get; init; }

    public bool HasEffect { get; init; } = true;

    /// <summary>-1 until it is set.</summary>
    public long Value { get; private set; } = -1;
    public ushort CurrencyId => _item?.Id ?? Item.Empty;
    public Color Color { set => _text.Color = value; }

    public Look Look { init => _text.Look = value; }

    /// <summary>Shows a price, in red when the player holds less.</summary>
    public UICurrency SetPrice(Item? currency, long price, long held = long.MaxValue)
    {
        SetCurrency(currency);
        Show(price, 0);
        if (held < price) _text.Color = Theme.Bad;
        return this;
    }

    /// <param name="item">Null for points that are not an item.</param>
    public void SetCurrency(Item? item)
    {
        _item = item;
        _icon.Visible = item is not null;
        if (item is not null) _icon.SetItemIcon(item);
        _text.Color = item?.ThemedNameColor ?? Theme.Bone;
    }

    /// <param name="max">Shown after the amount, unless it is 0.</param>
    public void SetValue(long value, long max = 0)
    {
        if (HasEffect && IsOn && value != Value) UIEffect.Show(this, UIEffect.FLASH);
        Show(value, max);
    }

    void Show(long value, long max)
    {
        Value = value;
        var amount = CurrencyConverter.ConvertToString(value);
        if (max > 0) amount += $"/{CurrencyConverter.ConvertToString(max)}";
        _text.Caption = Format.IsEmpty ? amount : Format.With(amount);
    }

    void IPointerOver.OnPointerEnter(PointerEvent e) => UIToolTipManager.Display(this, Explain, isPatient: true);

    Caption Explain()
    {
        if (Item.GetNameSimple(_item) is not { Length: > 0 } name) return default;
        // Also says where the currency comes from, for players who have too little.
        var origin = ItemToolTipManager.DescribeUse(_item!).Lines.Select(static line => line.Text);
        return string.Join("<br>", [$"{name}: {CurrencyConverter.ConvertToString(Value)}", .. origin]);
    }

    void IPointerOver.OnPointerExit(PointerEvent e) => UIToolTipManager.Hide(this);
}

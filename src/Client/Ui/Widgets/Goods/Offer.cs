using System.Numerics;
using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>Something for sale: its icon, name and price. The shop uses the large version, all other lists the small one.</summary>
public class Offer : Tile
{
    /// <summary>The height of the strip with the price, at the bottom.</summary>
    const float STRIP = 36;

    readonly Label _line = new() { Look = Look.Quiet, Lines = 1, TextAlign = Align.Centre, Height = 21 };
    readonly Label _word = new() { Look = Look.Value, Lines = 1, Visible = false };
    readonly FormerPrice _oldPrice = new() { Visible = false };
    readonly Chip _discount = new();
    readonly bool _isLarge;

    public Offer(bool isLarge = false)
    {
        _isLarge = isLarge;
        Padding = 0;
        Height = isLarge ? 207 : 141;
        MinWidth = isLarge ? 240 : 120;
        Showpiece = new Showpiece(isLarge ? 90 : 60) { Place = Place.On(Corner.Top, 0, isLarge ? 18 : 21) };
        Title = new Label { Look = isLarge ? Look.Name : Look.Value, Lines = 1, ShrinksToFit = true, TextAlign = Align.Centre };
        Price = new UICurrency { Look = isLarge ? Look.Strong : Look.Value };
        if (!isLarge)
        {
            _line.Place = Place.Along(Corner.Top, (9, 3));
            _line.TextAlign = Align.End;
        }
        Add(new Stack { ClipsChildren = true, Place = Place.Fill((1, 1, 1, STRIP)), Children = [Showpiece] });
        Add(new Column { Place = Place.Along(Corner.Bottom, (6, 0, 6, STRIP + 3)), Children = isLarge ? [Title, _line] : [Title] });
        if (!isLarge) Add(_line);
        Add(
            new Row
            {
                Place = Place.Along(Corner.Bottom), Height = STRIP, Gap = 9, Spread = Spread.Centre, Children = [_oldPrice, Price, _word, _discount],
            });
        Add(new Column { Place = Place.On(Corner.TopRight, 3, 3), Children = [Star, Heart] });
    }

    public Showpiece Showpiece { get; }
    public Label Title { get; }
    public UICurrency Price { get; }
    public Label LineText => _line;
    public Chip Discount => _discount;

    /// <summary>Toggles for favourites and the wish list. Both are hidden until the window shows them.</summary>
    public IconToggle Star { get; } = new(Icon.Star, Theme.Amber) { Visible = false };
    public IconToggle Heart { get; } = new(Icon.Heart, Theme.Socket) { Visible = false };

    /// <summary>The remaining time or stock: under the name, or in the upper corner of a small offer.</summary>
    public Caption Line { set => _line.Caption = value; }

    /// <summary>Shows an item, or a bundle with the name of its first item.</summary>
    public Offer Show(params ReadOnlySpan<Item> items)
    {
        Showpiece.Show(items);
        if (!items.IsEmpty)
        {
            Title.Text = Item.GetName(items[0], additional: false, loot: false);
            Title.Color = _isLarge ? Theme.Bone : items[0].ThemedNameColor;
        }
        return this;
    }

    /// <param name="before">The former price. If it was higher, a large offer shows it struck through, with the discount.</param>
    public Offer SetPrice(Item currency, long price, long before = 0, long held = long.MaxValue)
    {
        Price.SetPrice(currency, price, held);
        // A negative price is corrupt data, not a discount.
        var isReduced = _isLarge && price >= 0 && before > price;
        Price.Visible = true;
        _word.Visible = false;
        _oldPrice.Visible = isReduced;
        _oldPrice.Text = CurrencyConverter.ConvertToString(before);
        _discount.Show(isReduced ? $"-{Math.Round(100 - 100.0 * price / before)} %" : "", Theme.Good);
        return this;
    }

    /// <summary>Shows a text instead of the price: free, owned, an amount of real money.</summary>
    public Offer SetPrice(Caption word, Color color)
    {
        _word.Caption = word;
        _word.Color = color;
        _word.Visible = true;
        Price.Visible = _oldPrice.Visible = _discount.Visible = false;
        return this;
    }

    protected override void Draw(Painter painter)
    {
        base.Draw(painter);
        painter.Fill(Box with { Top = Box.Bottom - STRIP }, Theme.Well.Fade(.6f), Theme.Corner);
    }
}

/// <summary>A former price, crossed out.</summary>
public sealed class FormerPrice : Label
{
    public FormerPrice(Caption text = default) : base(text) => (Look, Lines) = (Look.Hint, 1);

    /// <summary>Whether the price is crossed out. The cart turns this off if the price has risen.</summary>
    public bool IsStruck { get; set => Change(ref field, value); } = true;

    protected override void DrawOver(Painter painter)
    {
        if (IsStruck) painter.LineAcross(Box.Left, Box.Right, Box.MidY, Color);
    }
}

/// <summary>A toggle shown as an icon, such as the star of a favourite.</summary>
public sealed class IconToggle(Icon icon, Color color) : Toggle
{
    protected override Vector2 MeasureContent(Vector2 room) => new(30, 30);

    protected override void Draw(Painter painter) =>
        painter.DrawIcon(icon, Painter.Grow(Box, -6), Color.Mix(Color.Mix(Theme.LineHigh, Theme.Ash, Hover), color, Turned));
}

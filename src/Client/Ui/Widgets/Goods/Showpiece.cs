using System.Numerics;
using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>A glow with twelve rays, as wide as the element.</summary>
public sealed class Rays(Color color) : Element
{
    public Color Color { get; set => Change(ref field, value); } = color;

    protected override void Draw(Painter painter) => painter.Rays(new(Box.MidX, Box.MidY), Math.Min(Box.Width, Box.Height) / 2, Color);
}

/// <summary>Up to three icons for an element that draws them itself. They load asynchronously.</summary>
public sealed class IconSet
{
    readonly Picture[] _pictures;
    readonly Sprite?[] _sprites = new Sprite?[3];

    internal IconSet(Element owner) =>
        _pictures = [.. _sprites.Select(_ => owner.Add(new Picture { Visible = false, SpriteChanged = owner.Redraw }))];

    /// <summary>One of the icons, to show something that is not an item: <c>arts[0].SetBuffIcon(…)</c>.</summary>
    public Picture this[int index] => _pictures[index];

    public void Show(params ReadOnlySpan<Item> items)
    {
        for (var i = 0; i < _pictures.Length; i++)
        {
            _pictures[i].ClearImage();
            _pictures[i].Sprite = null;
            if (i < items.Length) _pictures[i].SetItemIcon(items[i]);
        }
    }

    internal ReadOnlySpan<Sprite?> Sprites
    {
        get
        {
            for (var i = 0; i < _pictures.Length; i++) _sprites[i] = _pictures[i].Sprite;
            return _sprites.AsSpan(0, Array.FindLastIndex(_sprites, static sprite => sprite is not null) + 1);
        }
    }
}

/// <summary>An item's icon on rays in the colour of its rarity. For a bundle, two more are behind it.</summary>
public sealed class Showpiece : Element
{
    public Showpiece(float size = 84, params ReadOnlySpan<Item> items)
    {
        Icons = new(this);
        Size = (size, size);
        Align = Align.Centre;
        Show(items);
    }

    public IconSet Icons { get; }

    /// <summary>The colour of the rays; transparent for none.</summary>
    public Color Color { get; set => Change(ref field, value); }

    public void Show(params ReadOnlySpan<Item> items)
    {
        Icons.Show(items);
        if (!items.IsEmpty) Color = items[0].ThemedNameColor;
    }

    protected override float DrawOverflow => Width * .6f;

    protected override void Draw(Painter painter)
    {
        var centre = new Vector2(Box.MidX, Box.MidY);
        painter.Rays(centre, Width * 1.05f, Color);
        painter.Showpiece(Icons.Sprites, centre, Width);
    }
}

/// <summary>A banner with a landscape, items and a text on its left side. <c>Children</c> are placed freely over it.</summary>
public class Poster : Card
{
    /// <summary>Longer lines would overlap the skyline.</summary>
    const float LINE_WIDTH = 216;

    readonly Column _words;

    public Poster(Scenery scenery = default, params ReadOnlySpan<Item> items)
    {
        Icons = new(this);
        Scenery = scenery;
        Padding = (Theme.SectionGap, Theme.WideGap);
        _words = new Column { Grow = 3, Children = [TitleText, LineText] };
        Add(new Row { Children = [_words, new Spacer { Grow = 2 }] });
        Icons.Show(items);
    }

    public Scenery Scenery { get; set => Change(ref field, value); }
    public IconSet Icons { get; }

    public Label TitleText { get; } = new() { Look = Look.BossName.OnScene, Visible = false, IsPlainText = true, Align = Align.Start };
    public Label LineText { get; } = new() { Look = Look.Text.OnScene, Visible = false, MaxWidth = LINE_WIDTH, Align = Align.Start };

    public Caption Title { set => SetText(TitleText, value); }
    public Caption Line { set => SetText(LineText, value); }

    void SetText(Label label, Caption text)
    {
        label.Caption = text;
        label.Visible = !text.IsEmpty;
        Redraw();
    }

    /// <summary>Whether the poster is pale, for example for an event that is closed.</summary>
    public bool IsDim { get => Alpha < 1; set => Alpha = value ? .55f : 1; }

    /// <summary>Uses a smaller title on low posters, such as those in lists.</summary>
    protected override void OnCreate()
    {
        if (Height < 100)
        {
            Padding = Theme.WideGap;
            TitleText.Look = Look.Name.OnScene;
            TitleText.Lines = 1;
            _words.Grow = 5;
        }
    }

    /// <summary>Whether the icon is a portrait. It is as high as the poster, because its image is cropped.</summary>
    public bool IsPortrait { get; init; }

    /// <summary>Whether the first icon is a complete banner from the server. While it loads, the poster is a plain card.</summary>
    public bool ShowsServedBanner { get; set => Change(ref field, value); }

    protected override void Draw(Painter painter)
    {
        if (!ShowsServedBanner) Posters.Draw(painter, Box, Scenery, Icons.Sprites, Math.Max(WidthOf(TitleText), WidthOf(LineText)), IsPortrait);
        else if (Icons.Sprites is [{ } banner, ..]) painter.Sprite(banner, Box, Color.White, keepsShape: false);
        else base.Draw(painter);
    }

    float WidthOf(Label words) => words.Visible ? words.Box.Right - Box.Left + Theme.Gap : 0;

    protected override void DrawOver(Painter painter) => DrawRaisedBorder(painter, Theme.Bone.Fade(.12f));
}

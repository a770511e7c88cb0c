using System.Numerics;

namespace Talveria.Client.Ui;

/// <summary>A state as a short text, on a background of the same colour.</summary>
public sealed class Chip : Row
{
    readonly Glyph _sign = new(Icon.None, 15);
    readonly Label _text = new() { Look = Look.Value, Lines = 1 };

    public Chip(Caption text = default, Color? color = null, Icon icon = Icon.None)
    {
        Height = 24;
        Gap = Theme.Gap;
        Padding = (9, 0);
        Align = Align.Centre;
        Add(_sign);
        Add(_text);
        Show(text, color ?? Theme.Amber, icon);
    }

    /// <summary>Shows a state. An empty text hides the chip.</summary>
    public void Show(Caption text, Color color, Icon icon = Icon.None)
    {
        _text.Caption = text;
        _text.Color = color;
        _sign.Color = color;
        _sign.Icon = icon;
        _sign.Visible = icon != Icon.None;
        Visible = !text.IsEmpty;
        Redraw();
    }

    protected override void Draw(Painter painter) => painter.Fill(Box, _text.Color.Fade(.14f), Theme.Corner);
}

/// <summary>Shows a value out of a maximum as lozenges: stars, ranks, levels.</summary>
public sealed class Pips(int value = 0, int max = 5) : Element
{
    /// <summary>The width of a lozenge, and the step to the next one.</summary>
    const float SIZE = 12, STEP = 15;

    /// <summary>The maximum number of lozenges drawn. Only corrupt data can exceed it.</summary>
    const int MAX_DRAWN = 40;

    public int Value { get; set => Change(ref field, value); } = value;
    public int Max { get; set => Set(ref field, value); } = max;
    public Color Color { get; set => Change(ref field, value); } = Theme.Amber;

    int Drawn => Math.Clamp(Max, 0, MAX_DRAWN);

    protected override Vector2 MeasureContent(Vector2 room) => new(Math.Max(0, Drawn * STEP - (STEP - SIZE)), SIZE);

    protected override void Draw(Painter painter)
    {
        for (var i = 0; i < Drawn; i++)
        {
            var centre = new Vector2(Box.Left + SIZE / 2 + i * STEP, Box.MidY);
            if (i < Value) painter.Lozenge(centre, SIZE, Color);
            else painter.Lozenge(centre, SIZE - 1, Theme.Well, Theme.Well, Theme.Smoke);
        }
    }
}

/// <summary>The number of things that wait, such as unread mails; empty for 0. Buttons and tabs have a <c>Count</c> of their own.</summary>
public sealed class Count(int value = 0) : Element
{
    public int Value { get; set => Set(ref field, value); } = value;

    protected override Vector2 MeasureContent(Vector2 room) => new(Math.Max(0, Painter.WidthOfCount(Value) - Painter.CountGap), 18);

    protected override void Draw(Painter painter) => painter.Count(Value, Box.Left, Box.MidY);
}

/// <summary>A lozenge with a number or an icon: a level, a rank, a tick.</summary>
public sealed class Badge : Element
{
    readonly Look _look;

    public Badge(float size = 36)
    {
        Size = (size, size);
        _look = size switch
        {
            < 48 => Look.Value,
            < 72 => Look.Large,
            _ => Look.Critical with { Halo = 0 },
        };
    }

    public string Text { get; set => Change(ref field, value); } = "";
    public Icon Icon { get; set => Change(ref field, value); }

    /// <summary>The fill colour, with dark text on it. Without it the lozenge is slate.</summary>
    public Color Fill { get; set => Change(ref field, value); }

    /// <summary>The edge of a lozenge that is not filled.</summary>
    public Color Edge { get; set => Change(ref field, value); } = Theme.Amber;

    /// <summary>Shows a rank. The first three are gold, silver and bronze.</summary>
    public int Rank
    {
        set
        {
            Text = $"{value}";
            Fill = MedalColorOf(value);
            Edge = Theme.LineHigh;
        }
    }

    /// <summary>Gold, silver or bronze for the first three ranks; transparent for all others.</summary>
    public static Color MedalColorOf(int rank) => rank switch { 1 => Theme.Gold, 2 => Theme.Silver, 3 => Theme.Bronze, _ => default };

    protected override float DrawOverflow => 3;

    protected override void Draw(Painter painter)
    {
        var centre = new Vector2(Box.MidX, Box.MidY);
        var size = Math.Min(Box.Width, Box.Height);
        var ink = Fill.A > 0 ? Theme.OnAmber : Theme.Bone;
        painter.Lozenge(centre, size + 3, Theme.Void.Fade(.6f));
        if (Fill.A > 0) painter.Lozenge(centre, size, Color.Mix(Fill, Color.White, .15f), Color.Mix(Fill, Theme.Void, .12f));
        else painter.Lozenge(centre, size - 1, Theme.SlateHigh, Theme.Ink, Edge, size < 48 ? 1 : 2);
        painter.DrawIcon(Icon, Painter.Grow(Box, -size * .28f), ink);
        if (Text != "") painter.Text(Text, _look.In(ink), Box);
    }
}

/// <summary>The progress towards a goal: its name, the amounts, and a bar that changes colour at the end.</summary>
public sealed class Progress : Column
{
    readonly Bar _bar;

    public Progress(Caption name = default, float barHeight = 6)
    {
        Gap = 3;
        Line = Add(new StatRow(name) { Title = { Color = Theme.Bone } });
        _bar = Add(new Bar(BarFill.Progress, barHeight));
    }

    public StatRow Line { get; }

    public Progress Show(long done, long needed)
    {
        Line.Value = CurrencyConverter.OutOf(Math.Min(done, needed), needed);
        _bar.Fill = done >= needed ? BarFill.Done : BarFill.Progress;
        _bar.SetAtOnce(needed > 0 ? (float)done / needed : 1);
        return this;
    }
}

using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>The frame of a window, with title and close button. Its children are stacked inside.</summary>
public class WindowFrame : Canvas
{
    public const float HeaderHeight = 54;

    /// <summary>The opacity of the shade over a veiled window.</summary>
    public const float Veil = .55f;

    /// <summary>Space for a button on each side of the title.</summary>
    const float TitleMargin = 54;

    const float TitleMiddle = 29.5f;

    readonly Label _title;
    readonly Button _close;

    public WindowFrame(Caption title = default)
    {
        TakesPointer = true;
        Padding = 18;
        _title = Add(new Label(title) { Look = Look.Title, TextAlign = Align.Centre, Lines = 1, ShrinksToFit = true, Name = "title", Visible = !title.IsEmpty });
        _close = Add(new Button(Icon.Close) { Name = "close", Size = (36, 36), Visible = false });
    }

    public Caption Title
    {
        get => _title.Caption;
        set
        {
            _title.Caption = value;
            _title.Visible = !value.IsEmpty;
            Redraw();
        }
    }

    /// <summary>Called by the close button, which is hidden if this is null.</summary>
    public Action? Closed
    {
        get => _close.Clicked;
        set
        {
            _close.Clicked = value;
            _close.Visible = value is not null;
        }
    }

    /// <summary>A small button at the top left, opposite the close button. Set it only once.</summary>
    public Element? LeadingButton { get; set => field = value is null ? null : Add(value); }

    /// <summary>Whether this is the active window.</summary>
    public bool IsInFront { get; set => Change(ref field, value); } = true;

    /// <summary>Whether the window is darkened, so that a dialog over it stands out.</summary>
    public bool IsVeiled { get; set => Change(ref field, value); }

    /// <summary>The padding around the content. Below a title, the content starts at the same height in every window.</summary>
    Edges Inside => _title.Visible ? Padding with { Top = HeaderHeight + 18 } : Padding;

    protected override Vector2 MeasureContent(Vector2 room)
    {
        var around = new Vector2(Inside.Width, Inside.Height);
        var inner = Vector2.Max(room - around, Vector2.Zero);
        var size = new Vector2(_title.Visible ? _title.Measure(room).X + 2 * TitleMargin - around.X : 0, 0);
        foreach (var child in VisibleChildren)
            if (child != _title && child != _close && child != LeadingButton) size = Vector2.Max(size, child.Measure(inner));
        return size + around;
    }

    protected override void ArrangeContent(SKRect box)
    {
        var inner = Inside.Within(box);
        foreach (var child in VisibleChildren)
        {
            if (child == _title)
            {
                var width = box.Width - 2 * TitleMargin;
                var height = child.Measure(new(width, HeaderHeight)).Y;
                child.Arrange(SKRect.Create(box.Left + TitleMargin, box.Top + TitleMiddle - height / 2, width, height));
            }
            else if (child == _close) child.Arrange(SKRect.Create(box.Right - 45, box.Top + 9, 36, 36));
            else if (child == LeadingButton) child.Arrange(SKRect.Create(box.Left + 9, box.Top + 9, 36, 36));
            else child.ArrangeIn(inner);
        }
    }

    protected override float DrawOverflow => Painter.OverflowOf(Shadow.Large);

    protected override void Draw(Painter painter)
    {
        painter.DrawShadow(Box, Shadow.Large, Theme.WindowCorner, isSolid: true);
        painter.Fill(Box, Theme.InkHigh, Theme.Ink, Theme.WindowCorner);
        painter.Border(Box, Theme.Line, Theme.WindowCorner);
        if (_title.Visible) painter.DrawDivider(Box.Left + 18, Box.Right - 18, Box.Top + HeaderHeight, IsInFront ? Theme.Amber : Theme.LineHigh);
    }

    protected override void DrawOver(Painter painter)
    {
        if (IsVeiled) painter.Fill(Box, Theme.Void.Fade(Veil), Theme.WindowCorner);
    }
}

/// <summary>The frame of a tooltip.</summary>
public class TooltipFrame : Column
{
    public TooltipFrame()
    {
        OwnLayer = true;
        BlocksPointer = false;
        MinWidth = 240;
        MaxWidth = 336;
        Padding = (18, 15);
    }

    protected override float DrawOverflow => Painter.OverflowOf(Shadow.Large);

    protected override void Draw(Painter painter)
    {
        painter.DrawShadow(Box, Shadow.Large, Theme.WindowCorner, isSolid: true);
        painter.Fill(Box, Theme.Tip, Theme.WindowCorner);
        painter.Border(Box, Theme.SkillLine, Theme.WindowCorner);
    }
}

/// <summary>A line between two sections, with space above and below.</summary>
public class Divider : Element
{
    /// <summary>Whether the line has a lozenge, like the one below a window's title.</summary>
    public bool HasLozenge { get; init; }

    protected override Vector2 MeasureContent(Vector2 room) => new(0, HasLozenge ? 25 : 19);

    protected override float DrawOverflow => 6;

    protected override void Draw(Painter painter)
    {
        if (HasLozenge) painter.DrawDivider(Box.Left, Box.Right, Box.MidY, Theme.Amber);
        else painter.LineAcross(Box.Left, Box.Right, Box.MidY, Theme.LineHigh.Fade(.35f));
    }
}

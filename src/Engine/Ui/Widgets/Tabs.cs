using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A row of tabs. A line slides below the selected one.</summary>
public class Tabs : Row
{
    AnimatedFloat _left, _right;

    public Tabs(params ReadOnlySpan<Caption> texts)
    {
        Node.Add(new ToggleGroup());
        foreach (var text in texts) Add(new Tab(text));
    }

    /// <summary>Whether all tabs have the same width and fill the row together.</summary>
    public bool HasEqualWidths { get; set; }

    /// <summary>The index of the selected tab among the visible ones, or -1.</summary>
    public int Selected
    {
        get => Array.FindIndex(VisibleChildren, static child => child is Tab { Value: true });
        set
        {
            if (value >= 0 && value < VisibleChildren.Length && VisibleChildren[value] is Tab tab) tab.Value = true;
        }
    }

    public Action<int>? Changed { get; set; }

    internal void OnTabSelected(bool notify)
    {
        // Selecting the initial tab while the window is built raises no event.
        if (!IsCreated) return;
        MoveLine(Theme.SlideSeconds);
        if (notify) Changed?.Invoke(Selected);
    }

    void MoveLine(double seconds)
    {
        var index = Selected;
        if (index < 0) return;
        _left.AnimateTo(this, VisibleChildren[index].Box.Left - Box.Left, seconds);
        _right.AnimateTo(this, VisibleChildren[index].Box.Right - Box.Left, seconds);
    }

    protected override Vector2 MeasureContent(Vector2 room)
    {
        // Tabs may be added at any time.
        if (HasEqualWidths)
            foreach (var child in VisibleChildren) child.Grow = 1;
        return base.MeasureContent(room);
    }

    protected override void ArrangeContent(SKRect box)
    {
        base.ArrangeContent(box);
        MoveLine(0);
        Redraw();
    }

    protected override void Draw(Painter painter) => painter.LineAcross(Box.Left, Box.Right, Box.Bottom - 1, Theme.Line);

    protected override void DrawOver(Painter painter)
    {
        if (Selected >= 0) painter.Fill(new(Box.Left + _left.Value, Box.Bottom - 2, Box.Left + _right.Value, Box.Bottom), Theme.Amber);
    }
}

/// <summary>One of <see cref="Tabs"/>.</summary>
public class Tab(Caption text) : TextToggle(text, Look.Value)
{
    /// <summary>Whether a small lozenge marks unseen news. Selecting the tab clears it.</summary>
    public bool HasNews { get; set => Change(ref field, value && !Value); }

    public Icon Icon { get; set => Set(ref field, value); }

    /// <summary>The number in the tab's badge; 0 hides it.</summary>
    public int Count { get; set => Set(ref field, value); }

    /// <summary>The element that is visible while the tab is selected.</summary>
    public Element? Page
    {
        get;
        init
        {
            field = value;
            value?.Visible = Value;
        }
    }

    protected override void OnValueChange(bool notify)
    {
        Page?.Visible = Value;
        if (!Value) return;
        HasNews = false;
        (Parent as Tabs)?.OnTabSelected(notify);
    }

    float IconRoom => Icon == Icon.None ? 0 : 15 + 9;
    float Content => IconRoom + Block.Width + Painter.WidthOfCount(Count);

    /// <summary>If space is short, the padding around the text shrinks.</summary>
    protected override Vector2 MeasureContent(Vector2 room) => new(Math.Clamp(room.X, Content, Content + 30), 36);

    protected override void Draw(Painter painter)
    {
        if (Value) painter.Fill(Box, Theme.AmberLow.Transparent(), Theme.AmberLow.Fade(.16f));
        else painter.Fill(Box, Theme.Bone.Fade(.06f * Hover));
        var usual = Value ? Theme.Bone : Color.Mix(Theme.Ash, Theme.Bone, Hover);
        var color = IsUsable ? usual : Theme.Unusable;
        var x = Box.MidX - Content / 2;
        painter.DrawIcon(Icon, SKRect.Create(x, Box.MidY - 7.5f, 15, 15), color);
        painter.Text(Block, x + IconRoom, Box.MidY - Block.Height / 2, color);
        painter.Count(Count, x + IconRoom + Block.Width + Painter.CountGap, Box.MidY);
        if (HasNews) painter.Lozenge(new(Box.Right - 6, Box.Top + 5), 9, Theme.Amber);
    }
}

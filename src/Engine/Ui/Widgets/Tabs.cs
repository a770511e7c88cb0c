using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Tabs side by side; one is chosen, and a line slides below it.</summary>
public class Tabs : Row
{
    Glide _left, _right;

    public Tabs(params ReadOnlySpan<Caption> texts)
    {
        Node.Add(new ToggleGroup());
        foreach (var text in texts) Add(new Tab(text));
    }

    /// <summary>Whether all tabs have the same width and fill the row together.</summary>
    public bool IsEven { get; set; }

    /// <summary>The chosen tab's place among the visible ones.</summary>
    public int Selected
    {
        get => Array.FindIndex(Shown, static child => child is Tab { Value: true });
        set
        {
            if (value >= 0 && value < Shown.Length && Shown[value] is Tab tab) tab.Value = true;
        }
    }

    public Action<int>? Changed { get; set; }

    /// <summary>Runs when a tab has been chosen.</summary>
    internal void Chose(bool isTold)
    {
        // A tab that is chosen while the window is built is no change.
        if (!IsCreated) return;
        Follow(Theme.Slide);
        if (isTold) Changed?.Invoke(Selected);
    }

    /// <summary>Slides the line below the chosen tab.</summary>
    void Follow(double seconds)
    {
        var place = Selected;
        if (place < 0) return;
        _left.To(this, Shown[place].Box.Left - Box.Left, seconds);
        _right.To(this, Shown[place].Box.Right - Box.Left, seconds);
    }

    protected override Vector2 MeasureContent(Vector2 room)
    {
        if (IsEven)
            foreach (var child in Shown) child.Grow = 1;
        return base.MeasureContent(room);
    }

    protected override void ArrangeContent(SKRect box)
    {
        base.ArrangeContent(box);
        Follow(0);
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
    /// <summary>Whether a small lozenge says that something new waits here. It goes when the player looks.</summary>
    public bool HasNews { get; set => Change(ref field, value && !Value); }

    /// <summary>The sign before the text.</summary>
    public Icon Icon { get; set => Set(ref field, value); }

    /// <summary>How many things wait here; 0 shows nothing.</summary>
    public int Count { get; set => Set(ref field, value); }

    /// <summary>The element that shows while the tab is chosen.</summary>
    public Element? Page
    {
        get;
        init
        {
            field = value;
            value?.Visible = Value;
        }
    }

    protected override void OnTurn(bool isTold)
    {
        Page?.Visible = Value;
        if (!Value) return;
        HasNews = false;
        (Parent as Tabs)?.Chose(isTold);
    }

    float IconRoom => Icon == Icon.None ? 0 : 15 + 9;
    float Content => IconRoom + Block.Width + Painter.RoomOfCount(Count);

    /// <summary>With little room, a tab gives up the air around its words first.</summary>
    protected override Vector2 MeasureContent(Vector2 room) => new(Math.Clamp(room.X, Content, Content + 30), 36);

    protected override void Draw(Painter painter)
    {
        if (Value) painter.Fill(Box, Theme.AmberLow.Transparent(), Theme.AmberLow.Fade(.16f));
        else painter.Fill(Box, Theme.Bone.Fade(.06f * Hover));
        var usual = Value ? Theme.Bone : Color.Mix(Theme.Ash, Theme.Bone, Hover);
        var color = IsUsable ? usual : Theme.Unusable;
        var x = Box.MidX - Content / 2;
        painter.Sign(Icon, SKRect.Create(x, Box.MidY - 7.5f, 15, 15), color);
        painter.Text(Block, x + IconRoom, Box.MidY - Block.Height / 2, color);
        painter.Count(Count, x + IconRoom + Block.Width + Painter.CountGap, Box.MidY);
        if (HasNews) painter.Lozenge(new(Box.Right - 6, Box.Top + 5), 9, Theme.Amber);
    }
}

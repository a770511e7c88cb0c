using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>An on/off control. It looks like a switch, unless a derived class draws something else.</summary>
public class Toggle : Control, IPointerClick
{
    AnimatedFloat _knob;
    bool _value;

    public bool Value
    {
        get => _value;
        set => SetValue(value, notify: true);
    }

    /// <summary>A number that a window may set to identify the toggle.</summary>
    public int Id { get; set; }

    /// <summary>Raised when the value changes, by a click or through <see cref="Value"/>.</summary>
    public Action<bool>? Changed { get; set; }

    /// <summary>Raised after <see cref="Changed"/>, for further listeners.</summary>
    public Signal<bool> OnChange => field ??= new();

    /// <summary>Whether the server never answered this selection. A click on the selected toggle then repeats it.</summary>
    public bool IsUnanswered { get; set; }

    /// <summary>Called on a double click, whose first click has already changed the toggle.</summary>
    public Action? DoubleClicked { get; set; }

    /// <summary>The group in which only one toggle is on; by default the nearest group above it in the tree.</summary>
    public ToggleGroup? Group
    {
        get => field ?? Node.Parent?.GetAbove<ToggleGroup>();
        set
        {
            field?.Members.Remove(this);
            field = value;
            value?.Members.Add(this);
        }
    }

    public void SetSilently(bool value) => SetValue(value, notify: false);

    void SetValue(bool value, bool notify)
    {
        if (_value == value) return;
        _value = value;
        if (value) IsUnanswered = false;
        _knob.AnimateTo(this, value ? 1 : 0, IsOn ? Theme.SlideSeconds : 0);
        Redraw();
        if (value) Group?.TurnedOn(this, notify);
        OnValueChange(notify);
        if (!notify) return;
        Changed?.Invoke(value);
        OnChange.Invoke(value);
    }

    /// <summary>Called at each change.</summary>
    /// <param name="notify">Whether <see cref="Changed"/> follows.</param>
    protected virtual void OnValueChange(bool notify) { }

    /// <summary>Does what a click does, unless the toggle is hidden or disabled.</summary>
    public virtual void Click()
    {
        if (!IsOn || !IsUsable) return;
        var mustStayOn = _value && Group is { AllowsNone: false };
        if (mustStayOn && !IsUnanswered) return;
        // Only a change raises events, so the toggle is silently turned off first.
        if (mustStayOn) SetSilently(false);
        OnUse.Invoke(this);
        Value = !_value;
    }

    bool IPointerClick.HandlesSecondClick(PointerEvent e) => DoubleClicked is not null;

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        if (e.Button != MouseButton.Left) return;
        if (e.Clicks % 2 == 1) Click();
        else if (IsUsable) DoubleClicked?.Invoke();
    }

    /// <summary>The progress of the animation from off to on, from 0 to 1.</summary>
    protected float Turned => _knob.Value;

    protected override Vector2 MeasureContent(Vector2 room) => new(48, 24);

    protected override void Draw(Painter painter)
    {
        var on = Turned;
        var usable = IsUsable;
        var box = SKRect.Create(Box.Left, Box.MidY - 12, 48, 24);
        var alpha = usable ? 1 : 0.45f;
        painter.Fill(box, Color.Mix(Theme.Well, Theme.Hex(0x4A3414), on).Fade(alpha), Theme.Corner);
        painter.Border(box, Color.Mix(Color.Mix(Theme.LineHigh, Theme.Ash, Hover), Theme.Amber, on).Fade(alpha), Theme.Corner);
        painter.Lozenge(new(box.Left + 13 + 22 * on, box.MidY), 17, Color.Mix(Color.Mix(Theme.Ash, Theme.Bone, Hover), Theme.AmberHigh, on).Fade(alpha));
    }
}

/// <summary>Allows only one toggle below its node to be on.</summary>
public sealed class ToggleGroup : Component
{
    /// <summary>Toggles that joined through <see cref="Toggle.Group"/>. A group that has only these needs no node.</summary>
    internal List<Toggle> Members { get; } = [];

    /// <summary>Whether a click may turn off the only toggle that is on.</summary>
    public bool AllowsNone { get; set; }

    public Toggle? Active => All().Find(static toggle => toggle.Value);

    List<Toggle> All()
    {
        var toggles = Node is null ? [] : Node.All<Toggle>();
        toggles.RemoveAll(toggle => toggle.Group != this);
        foreach (var member in Members)
            if (!toggles.Contains(member)) toggles.Add(member);
        return toggles;
    }

    internal void TurnedOn(Toggle toggle, bool notify)
    {
        foreach (var other in All())
        {
            if (other == toggle) continue;
            if (notify) other.Value = false;
            else other.SetSilently(false);
        }
    }
}

/// <summary>A toggle with a text.</summary>
public abstract class TextToggle(Caption text, Look look) : Toggle
{
    TextBlock? _block;

    public Caption Caption
    {
        get;
        set
        {
            _block = null;
            Set(ref field, value);
        }
    } = text;

    protected TextBlock Block => _block ??= TextBlock.Of(Caption.ToString(), look, lines: 1);

    protected override void OnScale() => _block = null;
}

/// <summary>A check box with a text.</summary>
public class CheckBox(Caption text = default) : TextToggle(text, Look.Text)
{
    /// <summary>The side length of the tick box.</summary>
    const float Tick = 18;

    /// <summary>The side length of <see cref="LeadingElement"/>.</summary>
    const float LeadSize = 30;

    const float Gap = 9;

    /// <summary>The space left of the tick box, in a striped list.</summary>
    float _inset;

    /// <summary>The width of <see cref="LeadingElement"/> and its gap.</summary>
    float _leadRoom;

    /// <summary>A picture or an icon between the box and the text.</summary>
    public Element? LeadingElement
    {
        init
        {
            if (value is null) return;
            _leadRoom = LeadSize + Gap;
            value.BlocksPointer = false;
            Add(value);
        }
    }

    /// <summary>Makes a check box in a striped list as high as a row.</summary>
    protected internal override void OnCreate()
    {
        base.OnCreate();
        if (Parent is Listing { IsStriped: true })
        {
            _inset = Theme.WideGap;
            Height = 42;
        }
    }

    protected override Vector2 MeasureContent(Vector2 room) =>
        new(_inset + (Caption.IsEmpty ? Tick : Tick + Gap + _leadRoom + Block.Width), _leadRoom > 0 ? LeadSize : 24);

    protected override void ArrangeContent(SKRect box)
    {
        foreach (var child in VisibleChildren) child.ArrangeIn(SKRect.Create(box.Left + _inset + Tick + Gap, box.MidY - LeadSize / 2, LeadSize, LeadSize));
    }

    protected override void Draw(Painter painter)
    {
        var on = Turned;
        var usable = IsUsable;
        if (_inset > 0) painter.RowBackground(Box, false, Hover);
        var box = SKRect.Create(Box.Left + _inset, Box.MidY - Tick / 2, Tick, Tick);
        var alpha = usable ? 1 : 0.45f;
        painter.Fill(box, Color.Mix(Theme.Well, Theme.AmberHigh, on).Fade(alpha), Color.Mix(Theme.Well, Theme.AmberLow, on).Fade(alpha), Theme.Corner);
        painter.Border(box, Color.Mix(Color.Mix(Theme.LineHigh, Theme.Ash, Hover), Theme.AmberEdge, on).Fade(alpha), Theme.Corner);
        if (on > 0) painter.DrawIcon(Icon.Check, SKRect.Inflate(box, -3, -3), Theme.OnAmber.Fade(on * alpha));
        if (!Caption.IsEmpty) painter.Text(Block, box.Right + Gap + _leadRoom, Box.MidY - Block.Height / 2, usable ? Theme.Bone : Theme.Smoke.Fade(.75f));
    }
}

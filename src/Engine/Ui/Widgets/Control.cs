namespace Talveria.Engine;

public enum ControlState : byte { Normal, Hovered, Pressed, Disabled }

/// <summary>The base of interactive elements, which can be hovered, pressed or disabled.</summary>
public abstract class Control : Element, IPointerOver, IPointerPress
{
    AnimatedFloat _hover, _press;

    protected Control() => TakesPointer = true;

    /// <summary>Raised when the player uses a control, for example clicks a button.</summary>
    public static Signal<Control> OnUse { get; } = new();

    public bool IsHovered { get; private set; }
    public bool IsPressed { get; private set; }

    public ControlState State
    {
        get
        {
            if (!IsUsable) return ControlState.Disabled;
            if (IsPressed) return ControlState.Pressed;
            return IsHovered ? ControlState.Hovered : ControlState.Normal;
        }
    }

    /// <summary>The progress of the change to the hovered look, from 0 to 1.</summary>
    protected float Hover => _hover.Value;

    /// <summary>The progress of the change to the pressed look, from 0 to 1.</summary>
    protected float Press => _press.Value;

    /// <summary>The state that the control shows until it is used, for samples in the gallery.</summary>
    public ControlState ShownAs
    {
        init
        {
            if (value == ControlState.Disabled) Interactable = false;
            _hover.Set(value == ControlState.Hovered ? 1 : 0);
            _press.Set(value == ControlState.Pressed ? 1 : 0);
        }
    }

    void IPointerOver.OnPointerEnter(PointerEvent e) => Show(true, IsPressed);
    void IPointerOver.OnPointerExit(PointerEvent e) => Show(false, IsPressed);

    void IPointerPress.OnPointerDown(PointerEvent e)
    {
        if (e.Button != MouseButton.Left || !IsUsable) return;
        Show(IsHovered, true);
        OnPress(e);
    }

    void IPointerPress.OnPointerUp(PointerEvent e)
    {
        if (e.Button != MouseButton.Left || !IsPressed) return;
        Show(IsHovered, false);
        OnRelease(e);
    }

    void Show(bool hovered, bool pressed)
    {
        IsHovered = hovered;
        IsPressed = pressed;
        _hover.AnimateTo(this, hovered ? 1 : 0, Theme.HoverSeconds);
        _press.AnimateTo(this, pressed ? 1 : 0, Theme.PressSeconds);
        OnStateChange();
    }

    internal override void HandleOnChange()
    {
        base.HandleOnChange();
        if (IsOn) return;
        IsHovered = false;
        IsPressed = false;
        _hover.Set(0);
        _press.Set(0);
    }

    protected virtual void OnStateChange() { }
    protected virtual void OnPress(PointerEvent e) { }
    protected virtual void OnRelease(PointerEvent e) { }
}

/*
 * Shows a single tooltip beside the element that the pointer is on. UIToolTip turns pointer events
 * into static calls on UIToolTipManager, which pass them to the instance that OnCreate stored in
 * s_live. There, Show records the element in _currentParent and opens the frame at once or after a
 * delay. OnLateUpdate then keeps it beside the element until Remove clears both.
 */
namespace Talveria.Client.Ui;

/// <summary>Beside a control: explains it while the pointer rests on it or holds it. <c>With = [new UIToolTip(123)]</c></summary>
public sealed class UIToolTip(Caption text) : Component, IPointerOver, IPointerPress
{
    public Caption Text { get; set; } = text;

    /// <summary>
    /// The element must be the first component of the node, or the cast throws.
    /// </summary>
    Element Target => (Element)Node.Components[0];

    void IPointerOver.OnPointerEnter(PointerEvent e) => UIToolTipManager.Display(Target, Text, isPatient: true);

    void IPointerOver.OnPointerExit(PointerEvent e) => UIToolTipManager.Hide(Target);

    /// <summary>
    /// A press does not wait. If the hover delay is still running, Show stops it and opens the
    /// tooltip at once.
    /// </summary>
    void IPointerPress.OnPointerDown(PointerEvent e) => UIToolTipManager.Display(Target, Text);

    void IPointerPress.OnPointerUp(PointerEvent e) => UIToolTipManager.Hide(Target);
}

/// <summary>The one tooltip on the screen. It stands beside what it explains, and goes with it.</summary>
public sealed class UIToolTipManager : Panel
{
    const double PATIENCE = 0.25;
    const float GAP = 12;

    static UIToolTipManager? s_live;

    TooltipFrame _toolTipObject = null!;
    Label _name = null!;
    Label _text = null!;
    /// <summary>
    /// The element being explained, or waiting to be. Null if there is neither.
    /// </summary>
    Element? _currentParent;
    bool _useOnMinimap;
    Routine? _waiting;
    /// <summary>
    /// Starts at negative infinity, so the first patient request always waits.
    /// </summary>
    double _closed = double.NegativeInfinity;

    public UIToolTipManager() => Order = Layers.ToolTips;

    /// <summary>Explains an element. With <paramref name="isPatient"/> it waits a moment, unless another one is just being explained.</summary>
    public static void Display(Element target, Caption text, bool isMiniMap = false, bool isPatient = false, string name = "") =>
        s_live.Live()?.Show(target, name, text.ToString(), isMiniMap, isPatient);

    public static void Hide(Element target)
    {
        // Only the current element can close the tooltip, so a late exit from the previous control
        // does not close that of the next.
        if (s_live.Live() is { } live && live._currentParent == target) live.Remove();
    }

    protected override Element Layout() => new Stack
    {
        BlocksPointer = false,
        Children = [_toolTipObject = new TooltipFrame { Visible = false, Children = [_name = new Label { Look = Look.Name }, _text = new Label()] }],
    };

    protected override void OnCreate() => s_live = this;

    void Show(Element target, string name, string text, bool isMiniMap, bool isPatient)
    {
        if (name + text == "")
        {
            Hide(target);
            return;
        }
        // Must be read before Remove and the assignments, which change both values. If the tooltip
        // is already open for this element, only its content changes, without a new fade.
        var isShown = _toolTipObject.Visible && target == _currentParent;
        // Also stops a pending delay for another element. If a tooltip was open, this sets _closed
        // to now, so the check below skips the wait.
        if (!isShown) Remove();
        (_currentParent, _useOnMinimap, _name.Text, _text.Text) = (target, isMiniMap, name, text);
        (_name.Visible, _text.Visible) = (name != "", text != "");
        if (isShown) return;
        // From one control to the next it goes at once.
        if (isPatient && Game.Clock.RealNow - _closed > PATIENCE) _waiting = Later(PATIENCE, Open);
        else Open();
    }

    void Open()
    {
        _toolTipObject.Visible = true;
        _toolTipObject.Alpha = 0;
        _toolTipObject.FadeTo(1, 0.08);
        Follow();
    }

    void Remove()
    {
        _waiting?.Stop();
        // Only a tooltip that was really visible counts as just closed, so this comes before
        // hiding it.
        if (_toolTipObject.Visible) _closed = Game.Clock.RealNow;
        _toolTipObject.Visible = false;
        _currentParent = null;
    }

    protected override void OnLateUpdate()
    {
        if (_currentParent is null) return;
        // This also runs during the delay, so an element that goes off in that time cancels the
        // opening.
        if (_currentParent.IsOn) Follow();
        else Remove();
    }

    /// <summary>Beside the control, on the side where there is more room.</summary>
    void Follow()
    {
        // The box is divided by the scale below to match the units of the screen size.
        var (box, scale, screen) = (_currentParent!.ScreenBox, Screen.Scale, Screen.Size);
        var size = _toolTipObject.Measure(screen);
        var isLeft = box.MidX / scale < screen.X / 2;
        var isUpper = box.MidY / scale < screen.Y / 2;
        // On a screen 1000 wide, a control from 700 to 740 lies in the right half, so at scale 1 a
        // tooltip 200 wide starts at 700 - 12 - 200 = 488.
        var x = isLeft || _useOnMinimap ? box.Right / scale + GAP : box.Left / scale - GAP - size.X;
        var y = _useOnMinimap ? box.Top / scale - size.Y : isUpper ? box.Top / scale : box.Bottom / scale - size.Y;
        // The inner Max keeps the upper limit from falling below 6, for which Clamp would throw. A
        // tooltip larger than the screen thus starts at 6.
        _toolTipObject.Place = Place.At(Math.Clamp(x, 6, Math.Max(6, screen.X - size.X - 6)), Math.Clamp(y, 6, Math.Max(6, screen.Y - size.Y - 6)));
    }
}

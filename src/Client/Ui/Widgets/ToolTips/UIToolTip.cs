using System.Numerics;
using Talveria.Client.Startup;
using ToolTipContent = (string Name, string Kind, Talveria.Client.Foundation.ToolTipText? Lines, string Text);

namespace Talveria.Client.Ui;

/// <summary>Explains the control on its node while the pointer hovers over it or presses it. <c>With = [new UIToolTip(T("Sort"))]</c></summary>
public sealed class UIToolTip(Caption text) : ElementComponent<Element>, IPointerOver, IPointerPress
{
    public Caption Text { get; set; } = text;

    void IPointerOver.OnPointerEnter(PointerEvent e) => UIToolTipManager.Display(Element, () => Text, isPatient: true);

    void IPointerOver.OnPointerExit(PointerEvent e) => UIToolTipManager.Hide(Element);

    void IPointerPress.OnPointerDown(PointerEvent e) => UIToolTipManager.Display(Element, () => Text);

    void IPointerPress.OnPointerUp(PointerEvent e) => UIToolTipManager.Hide(Element);
}

/// <summary>
/// Shows the tooltip, of which there is only one at a time. Its text is refreshed while it is open, and it closes when its element is hidden.
/// </summary>
public sealed class UIToolTipManager : Panel
{
    /// <summary>Seconds that the pointer must be on a control before the tooltip opens.</summary>
    const double DELAY = 0.25;

    /// <summary>Seconds between updates of an open tooltip's text.</summary>
    const double REFRESH_TIME = 0.5;

    const float GAP = 12;

    /// <summary>The height of the skills, potions, life and mana at the bottom of the screen.</summary>
    const float BARS_HEIGHT = 186;

    static UIToolTipManager? s_live;

    ToolTipCard _toolTipObject = null!;
    Element? _currentParent;
    Func<ToolTipContent> _describe = null!;

    /// <summary>The focused window when the tooltip was requested.</summary>
    UIWindow? _front;

    /// <summary>The truncated label under the pointer whose full text the tooltip shows.</summary>
    Label? _cut;

    /// <summary>The pointer's position in the last frame.</summary>
    Vector2 _pointer;
    bool _useOnMinimap;
    Routine? _delay;
    double _closedAt = double.NegativeInfinity;

    public UIToolTipManager() => Order = Layers.ToolTips;

    /// <summary>Explains an element: with <paramref name="isPatient"/> after a short delay, unless another tooltip was open just before.</summary>
    /// <param name="isMiniMap">The element is a marker on a map. The tooltip then always opens at its upper right.</param>
    public static void Display(Element target, Func<Caption> text, bool isMiniMap = false, bool isPatient = false) =>
        s_live.NullIfDestroyed()?.Show(target, () => ("", "", null, text().ToString()), isMiniMap, isPatient);

    /// <summary>Describes the content of an element, after a short delay. The kind is shown in grey under the name.</summary>
    public static void Display(Element target, Func<(string Name, string Kind, ToolTipText Lines)> describe)
    {
        s_live.NullIfDestroyed()?.Show(target, Describe, isMiniMap: false, isPatient: true);

        ToolTipContent Describe()
        {
            var (name, kind, lines) = describe();
            return (name, kind, lines, "");
        }
    }

    public static void Hide(Element target)
    {
        if (s_live.NullIfDestroyed() is { } live && live._currentParent == target) live.Remove();
    }

    protected override Element Layout() => new Stack
    {
        BlocksPointer = false,
        Children = [_toolTipObject = new ToolTipCard { Visible = false }],
    };

    protected override void OnCreate()
    {
        s_live = this;
        // A map change begins with a long frame, for which the tooltip would stay visible.
        Listen(WorldLoading.OnCover, _ => Remove());
        Every(REFRESH_TIME, () =>
        {
            if (_toolTipObject.Visible && _currentParent is { IsOn: true } target) Fill(target, _describe);
            return true;
        });
    }

    void Show(Element target, Func<ToolTipContent> describe, bool isMiniMap, bool isPatient)
    {
        var isShown = _toolTipObject.Visible && target == _currentParent;
        if (!Fill(target, describe)) return;
        if (!isShown) Remove();
        _currentParent = target;
        _describe = describe;
        _useOnMinimap = isMiniMap;
        _front = UIWindow.FocusedWindow;
        if (isShown) return;
        // When the pointer moves from one control to the next, there is no delay.
        if (isPatient && Game.Clock.RealNow - _closedAt > DELAY) _delay = Later(DELAY, Open);
        else Open();
    }

    /// <summary>Updates the content. Returns false, and hides the tooltip, if the element has no text for it.</summary>
    bool Fill(Element target, Func<ToolTipContent> describe)
    {
        var (name, kind, lines, text) = describe();
        var hasContent = name + text != "" || lines is { Lines.Count: > 0 };
        if (hasContent) _toolTipObject.Show(name, kind, lines, text);
        else Hide(target);
        return hasContent;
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
        _delay?.Stop();
        if (_toolTipObject.Visible) _closedAt = Game.Clock.RealNow;
        _toolTipObject.Visible = false;
        _currentParent = null;
    }

    /// <summary>Shows the full text of a truncated label under the pointer, unless an element there has a tooltip of its own.</summary>
    protected override void OnUpdate()
    {
        if (_pointer == Game.Input.Pointer) return;
        _pointer = Game.Input.Pointer;
        if (_currentParent is not null && _currentParent != _cut) return;
        _cut = Pointer.Over is { } over ? Label.FindTruncated(over, _pointer) : null;
        if (_cut is not null) ShowFullText(_cut);
        else if (_currentParent is not null) Remove();
    }

    static void ShowFullText(Label label) => Display(label, () => label.IsPlainText ? Markup.Escape(label.Text) : label.Text, isPatient: true);

    protected override void OnLateUpdate()
    {
        if (_currentParent is null) return;
        if (_currentParent.IsOn && !IsOtherWindowInFront(_currentParent)) Follow();
        else Remove();
    }

    /// <summary>Whether another window has come to the front since, which the tooltip might cover.</summary>
    bool IsOtherWindowInFront(Element target) =>
        UIWindow.FocusedWindow is { } front && front != _front && target.Node.GetAbove<UIWindow>() != front;

    /// <summary>Places the tooltip beside the control, on the side with more space.</summary>
    void Follow()
    {
        var box = _currentParent!.ScreenBox;
        var scale = Screen.Scale;
        var screen = Screen.Size;
        var size = _toolTipObject.Measure(screen);
        var isLeft = box.MidX / scale < screen.X / 2;
        var isUpper = box.MidY / scale < screen.Y / 2;
        var x = isLeft || _useOnMinimap ? box.Right / scale + GAP : box.Left / scale - GAP - size.X;
        var y = isUpper ? box.Top / scale : box.Bottom / scale - size.Y;
        if (_useOnMinimap) y = box.Top / scale - size.Y;
        // Beside a button of a HUD row, a tooltip would cover the next buttons. Right above the skills it would cover the player's life.
        if (_currentParent is Slot { IsOnScene: true } && !isUpper || _currentParent is HudButton { Parent: Row })
        {
            x = box.MidX / scale - size.X / 2;
            y = isUpper ? box.Bottom / scale + GAP : Math.Min(box.Top / scale, screen.Y - BARS_HEIGHT) - GAP - size.Y;
        }
        x = Math.Clamp(x, 6, Math.Max(6, screen.X - size.X - 6));
        y = Math.Clamp(y, 6, Math.Max(6, screen.Y - size.Y - 6));
        _toolTipObject.Place = Place.At(x, y);
    }
}

/// <summary>The content of a tooltip: a name, its kind, then a plain text or detailed lines. It is never higher than the screen.</summary>
public sealed class ToolTipCard : TooltipFrame
{
    const float SLIM = 240, WIDE = 336;

    /// <summary>The greatest height of the frame, name and kind together.</summary>
    const float HEAD_HEIGHT = 156;

    readonly Label _name = new() { Name = nameof(_name), Look = Look.Name, Lines = 2 }, _text = new() { Name = nameof(_text) };
    readonly Label _kind = new() { Look = Look.Quiet, Lines = 1 };
    readonly Divider _rule = new() { HasLozenge = true };
    readonly ToolTipLines _lines = new();

    public ToolTipCard() => Children = [_name, _kind, _rule, _text, _lines];

    public ToolTipCard Show(string name, string kind, ToolTipText? lines, string text = "")
    {
        var hasLines = lines is { Lines.Count: > 0 };
        _name.Text = name;
        _kind.Text = kind;
        _text.Text = text;
        _name.Visible = name != "";
        _kind.Visible = kind != "";
        _text.Visible = text != "";
        _lines.Visible = hasLines;
        _rule.Visible = hasLines && name != "";
        _lines.Show(lines ?? new(), Screen.Size.Y - HEAD_HEIGHT);
        MinWidth = hasLines ? WIDE : SLIM;
        MaxWidth = _lines.Children.Count > 1 ? Screen.Size.X : WIDE;
        return this;
    }
}

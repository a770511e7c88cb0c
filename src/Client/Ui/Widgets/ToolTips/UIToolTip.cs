using System.Numerics;
using Talveria.Client.Startup;
using Words = (string Name, string Kind, Talveria.Client.Foundation.ToolTipText? Lines, string Text);

namespace Talveria.Client.Ui;

/// <summary>Beside a control: explains it while the pointer rests on it or holds it. <c>With = [new UIToolTip(T("Sort"))]</c></summary>
public sealed class UIToolTip(Caption text) : Beside<Element>, IPointerOver, IPointerPress
{
    public Caption Text { get; set; } = text;

    void IPointerOver.OnPointerEnter(PointerEvent e) => UIToolTipManager.Display(Element, () => Text, isPatient: true);

    void IPointerOver.OnPointerExit(PointerEvent e) => UIToolTipManager.Hide(Element);

    void IPointerPress.OnPointerDown(PointerEvent e) => UIToolTipManager.Display(Element, () => Text);

    void IPointerPress.OnPointerUp(PointerEvent e) => UIToolTipManager.Hide(Element);
}

/// <summary>
/// The one tooltip on the screen. It stands beside the element that it explains, asks the element again while the player reads, and closes with it.
/// </summary>
public sealed class UIToolTipManager : Panel
{
    /// <summary>Seconds that the pointer rests on a control before the tooltip opens.</summary>
    const double PATIENCE = 0.25;

    /// <summary>Seconds after which an open tooltip asks its element again.</summary>
    const double NEWS = 0.5;

    const float GAP = 12;

    /// <summary>How high skills, potions, life and mana reach from the foot of the screen.</summary>
    const float BARS = 186;

    static UIToolTipManager? s_live;

    ToolTipCard _toolTipObject = null!;
    Element? _currentParent;
    Func<Words> _describe = null!;

    /// <summary>The window that was in front when the tooltip was asked for.</summary>
    UIWindow? _front;

    /// <summary>The label under the pointer whose text is cut off. The tooltip shows the whole of it.</summary>
    Label? _cut;

    /// <summary>Where the pointer was in the last frame.</summary>
    Vector2 _pointer;
    bool _useOnMinimap;
    Routine? _waiting;
    double _closedAt = double.NegativeInfinity;

    public UIToolTipManager() => Order = Layers.ToolTips;

    /// <summary>Explains an element. With <paramref name="isPatient"/> it waits a moment, unless another one is just being explained.</summary>
    /// <param name="isMiniMap">The element is a mark on a map. The tooltip stands at its upper right, wherever on the screen that is.</param>
    public static void Display(Element target, Func<Caption> text, bool isMiniMap = false, bool isPatient = false) =>
        s_live.Live()?.Show(target, () => ("", "", null, text().ToString()), isMiniMap, isPatient);

    /// <summary>Describes what an element shows, after a moment. The kind is a quiet line under the name.</summary>
    public static void Display(Element target, Func<(string Name, string Kind, ToolTipText Lines)> describe)
    {
        s_live.Live()?.Show(target, Describe, isMiniMap: false, isPatient: true);

        Words Describe()
        {
            var (name, kind, lines) = describe();
            return (name, kind, lines, "");
        }
    }

    public static void Hide(Element target)
    {
        if (s_live.Live() is { } live && live._currentParent == target) live.Remove();
    }

    protected override Element Layout() => new Stack
    {
        BlocksPointer = false,
        Children = [_toolTipObject = new ToolTipCard { Visible = false }],
    };

    protected override void OnCreate()
    {
        s_live = this;
        // A journey begins with a long frame, during which nothing would take the tooltip away.
        Listen(WorldLoading.OnCover, _ => Remove());
        Every(NEWS, () =>
        {
            if (_toolTipObject.Visible && _currentParent is { IsOn: true } target) Fill(target, _describe);
            return true;
        });
    }

    void Show(Element target, Func<Words> describe, bool isMiniMap, bool isPatient)
    {
        var isShown = _toolTipObject.Visible && target == _currentParent;
        if (!Fill(target, describe)) return;
        if (!isShown) Remove();
        _currentParent = target;
        _describe = describe;
        _useOnMinimap = isMiniMap;
        _front = UIWindow.FocusedWindow;
        if (isShown) return;
        // From one control to the next the tooltip goes at once.
        if (isPatient && Game.Clock.RealNow - _closedAt > PATIENCE) _waiting = Later(PATIENCE, Open);
        else Open();
    }

    /// <summary>Fills the tooltip with what the element says; false when it has nothing to say.</summary>
    bool Fill(Element target, Func<Words> describe)
    {
        var (name, kind, lines, text) = describe();
        var hasWords = name + text != "" || lines is { Lines.Count: > 0 };
        if (hasWords) _toolTipObject.Show(name, kind, lines, text);
        else Hide(target);
        return hasWords;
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
        if (_toolTipObject.Visible) _closedAt = Game.Clock.RealNow;
        _toolTipObject.Visible = false;
        _currentParent = null;
    }

    /// <summary>Tells the whole text of a label under the pointer that had no room for it, unless something there explains itself.</summary>
    protected override void OnUpdate()
    {
        if (_pointer == Game.Input.Pointer) return;
        _pointer = Game.Input.Pointer;
        if (_currentParent is not null && _currentParent != _cut) return;
        _cut = Pointer.Over is { } over ? Label.FindCut(over, _pointer) : null;
        if (_cut is not null) ShowWhole(_cut);
        else if (_currentParent is not null) Remove();
    }

    static void ShowWhole(Label label) => Display(label, () => label.Plain ? Markup.Escape(label.Text) : label.Text, isPatient: true);

    protected override void OnLateUpdate()
    {
        if (_currentParent is null) return;
        if (_currentParent.IsOn && !HasLookedAway(_currentParent)) Follow();
        else Remove();
    }

    /// <summary>Whether the player has opened another window meanwhile, and wants to see that.</summary>
    bool HasLookedAway(Element target) =>
        UIWindow.FocusedWindow is { } front && front != _front && target.Node.GetAbove<UIWindow>() != front;

    /// <summary>Places the tooltip beside the control, on the side where there is more room.</summary>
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
        // In a row of the HUD a tooltip beside a button would hide the next ones. Right above the skills it would hide the player's life.
        if (_currentParent is Slot { IsOnScene: true } && !isUpper || _currentParent is HudButton { Parent: Row })
        {
            x = box.MidX / scale - size.X / 2;
            y = isUpper ? box.Bottom / scale + GAP : Math.Min(box.Top / scale, screen.Y - BARS) - GAP - size.Y;
        }
        x = Math.Clamp(x, 6, Math.Max(6, screen.X - size.X - 6));
        y = Math.Clamp(y, 6, Math.Max(6, screen.Y - size.Y - 6));
        _toolTipObject.Place = Place.At(x, y);
    }
}

/// <summary>What a tooltip looks like: a name over its kind, then a plain text or a description. It is never higher than the screen.</summary>
public sealed class ToolTipCard : TooltipFrame
{
    const float SLIM = 240, WIDE = 336;

    /// <summary>What frame, name and kind take of the height, at the most.</summary>
    const float HEAD_ROOM = 156;

    readonly Label _name = new() { Name = nameof(_name), Look = Look.Name, Lines = 2 }, _text = new() { Name = nameof(_text) };
    readonly Label _kind = new() { Look = Look.Quiet, Lines = 1 };
    readonly Divider _rule = new() { IsRule = true };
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
        _lines.Show(lines ?? new(), Screen.Size.Y - HEAD_ROOM);
        MinWidth = hasLines ? WIDE : SLIM;
        MaxWidth = _lines.Children.Count > 1 ? Screen.Size.X : WIDE;
        return this;
    }
}

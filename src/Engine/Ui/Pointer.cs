using System.Numerics;

namespace Talveria.Engine;

/// <summary>The base of the interfaces below, through which components receive pointer events.</summary>
public interface IPointerTarget;

/// <summary>Enter and exit are sent to the topmost element under the pointer and to all its parents.</summary>
public interface IPointerOver : IPointerTarget
{
    void OnPointerEnter(PointerEvent e);
    void OnPointerExit(PointerEvent e);
}

/// <summary>A press goes to the nearest node up the tree that handles it, and the release to the same node, wherever the pointer is.</summary>
public interface IPointerPress : IPointerTarget
{
    void OnPointerDown(PointerEvent e);
    void OnPointerUp(PointerEvent e);
}

/// <summary>The button was released over the node that was pressed, without a drag.</summary>
public interface IPointerClick : IPointerTarget
{
    void OnPointerClick(PointerEvent e);

    /// <summary>Whether the second of two quick clicks counts, as on an arrow that turns pages. By default a double click counts once.</summary>
    bool HandlesSecondClick(PointerEvent e) => false;
}

public interface IPointerDrag : IPointerTarget
{
    /// <summary>Returns false to refuse the drag. It is then offered to the parents, such as a scrolled list.</summary>
    bool OnBeginDrag(PointerEvent e);
    void OnDrag(PointerEvent e);
    void OnEndDrag(PointerEvent e);
}

/// <summary>A drag ended over the node. Sent before <see cref="IPointerDrag.OnEndDrag"/>.</summary>
public interface IPointerDrop : IPointerTarget
{
    void OnDrop(PointerEvent e);
}

public interface IPointerWheel : IPointerTarget
{
    void OnWheel(PointerEvent e);
}

/// <summary>A pointer event. The object is reused, so copy the values that you need later.</summary>
public sealed class PointerEvent
{
    /// <summary>The pointer's position, in screen pixels like all positions here.</summary>
    public Vector2 Position { get; internal set; }

    /// <summary>How far the pointer has moved since the last frame.</summary>
    public Vector2 Move { get; internal set; }

    /// <summary>Where the button went down.</summary>
    public Vector2 PressPosition { get; internal set; }
    public MouseButton Button { get; internal set; }

    /// <summary>1 for the first click, 2 for the second soon after it, and so on.</summary>
    public int Clicks { get; set; }

    /// <summary>Steps of the wheel, positive upwards.</summary>
    public float Wheel { get; internal set; }

    /// <summary>The node that received the press.</summary>
    public Node? Pressed { get; internal set; }

    /// <summary>The topmost node under the pointer.</summary>
    public Node? Over { get; internal set; }

    public Node? Dragged { get; internal set; }
}

/// <summary>
/// Sends pointer events to the elements, except presses that the player can't have meant: on an element that has just appeared
/// or moved under the resting pointer, or a quick second press that would hit another element than the first.
/// </summary>
public static class Pointer
{
    /// <summary>Seconds within which a second click makes a double click.</summary>
    public const double DoubleClickTime = 0.5;

    /// <summary>The least time in seconds that a player needs to notice something new and react to it.</summary>
    public const double ReactionTime = 0.3;

    /// <summary>Units that the pointer moves before a press becomes a drag. Hands are not still, so a click may move a little.</summary>
    const float DragBegins = 10;

    /// <summary>The state of a mouse button, and its last press.</summary>
    sealed class Press
    {
        public readonly PointerEvent Event = new();
        public bool IsDown, IsDragging;

        /// <summary>Whether the last press that was not ignored hit an element.</summary>
        public bool LastWasOver;

        /// <summary>Whether the press belongs to an element, even if that is gone by now.</summary>
        public bool IsTaken;

        /// <summary>The node that is clicked if the button is released over it.</summary>
        public Node? ClickTarget;

        /// <summary>The node that the last press hit. A quick second click is meant for the same one.</summary>
        public Node? LastTarget;

        /// <summary>The node where a drag would begin; null once all nodes there have refused it.</summary>
        public Node? From;

        public double LastClick = double.NegativeInfinity;
        public int Clicks;
    }

    static readonly Press[] s_presses = [new(), new(), new()];
    static readonly PointerEvent s_hover = new();
    static List<Node> s_inside = [], s_wasInside = [];

    /// <summary>The node that would receive a click or press now.</summary>
    static Node? s_under;

    /// <summary>When <see cref="s_under"/> appeared under the resting pointer.</summary>
    static double s_slipped;

    /// <summary>The previous <see cref="s_under"/>, its <see cref="s_slipped"/>, and when it was replaced.</summary>
    static (Node? Node, double Slipped, double Until) s_before;

    /// <summary>When the wheel was last turned.</summary>
    static double s_scrolled;

    /// <summary>Whether the node under the pointer has been replaced by an equivalent one.</summary>
    static bool s_isReplaced;

    /// <summary>The topmost element under the pointer.</summary>
    public static Element? Over { get; private set; }

    /// <summary>
    /// Whether a held press belongs to an element, wherever the pointer is now. If the first press of a double click closes an
    /// element, the second still belongs to it.
    /// </summary>
    internal static bool IsTaken => Array.Exists(s_presses, static press => press is { IsDown: true, IsTaken: true });

    /// <summary>The node that is dragged with the left button.</summary>
    public static Node? Dragged => s_presses[0].IsDragging ? s_presses[0].Event.Dragged.NullIfDestroyed() : null;

    /// <summary>Raised when a button goes down, before controls receive the press. Passes the topmost node under the pointer, if any.</summary>
    public static Signal<Node?> OnPress { get; } = new();

    /// <summary>Scrolls to an element and returns the node that a click on its centre would hit; null if it is hidden or covered.</summary>
    public static Node? FindClickTarget(Element element)
    {
        element.Node.GetAbove<ScrollView>()?.Reveal(element);
        Screen.UpdateLayout();
        var over = element.IsOn ? Screen.Hit(element.ScreenMiddle)?.Node : null;
        if (over?.Element is null or WindowFrame { IsVeiled: true }) return null;
        return over.IsSameOrBelow(element.Node) || element.Node.IsSameOrBelow(over) ? over : null;
    }

    /// <summary>Clicks the centre of an element without the mouse. Scrolls there if needed; returns false if it is hidden or covered.</summary>
    public static bool Click(Element element)
    {
        if (FindClickTarget(element) is not { } over) return false;
        var middle = element.ScreenMiddle;
        s_hover.Position = middle;
        s_hover.Over = over;
        UpdateInside();
        var press = new Press();
        press.Event.Button = MouseButton.Left;
        press.Event.Position = middle;
        press.Event.Over = over;
        Down(press);
        Up(press);
        return true;
    }

    /// <summary>Cancels the click of a held press on a node or its children.</summary>
    /// <param name="changesMeaning">The node has another meaning from now on, so a quick second click is not meant for it either.</param>
    internal static void CancelClicks(Node node, bool changesMeaning)
    {
        foreach (var press in s_presses)
        {
            if (press.ClickTarget?.IsSameOrBelow(node) == true) press.ClickTarget = null;
            if (changesMeaning && press.LastTarget?.IsSameOrBelow(node) == true) press.LastTarget = null;
        }
    }

    /// <summary>Moves held presses from a node to an equivalent one that replaces it.</summary>
    internal static void Replace(Node node, Node by)
    {
        s_isReplaced |= s_under?.IsSameOrBelow(node) == true;
        foreach (var press in s_presses)
        {
            press.ClickTarget = Replaced(press.ClickTarget);
            press.LastTarget = Replaced(press.LastTarget);
        }

        Node? Replaced(Node? target) => target?.IsSameOrBelow(node) == true ? Counterpart(target) : target;

        // The node at the same position in the new tree.
        Node? Counterpart(Node old) => old == node ? by : Counterpart(old.Parent!)?.Children.ElementAtOrDefault(old.SiblingIndex);
    }

    /// <summary>Whether two positions are so close that a hand holding still may have moved the pointer between them.</summary>
    public static bool IsSamePlace(Vector2 one, Vector2 other) => Vector2.Distance(one, other) < DragBegins * Screen.Scale;

    internal static void Reset()
    {
        for (var i = 0; i < s_presses.Length; i++) s_presses[i] = new();
        Over = null;
        s_under = null;
        s_slipped = double.NegativeInfinity;
        s_scrolled = double.NegativeInfinity;
        s_isReplaced = false;
        s_before = default;
        s_inside.Clear();
        s_wasInside.Clear();
    }

    internal static void Update()
    {
        var input = Game.Input;
        // A new element is only found after its layout.
        if (s_isReplaced) Screen.UpdateLayout();
        Over = Screen.Hit(input.Pointer);
        s_hover.Position = input.Pointer;
        s_hover.Move = input.PointerMove;
        s_hover.Over = Over?.Node;
        UpdateInside();
        NoticeSlip();
        if (input.Wheel != 0)
        {
            s_scrolled = Game.Clock.RealNow;
            s_hover.Wheel = input.Wheel;
            Send<IPointerWheel>(FindHandler<IPointerWheel>(s_hover.Over), s_hover, static (c, e) => c.OnWheel(e));
        }
        for (var button = MouseButton.Left; button <= MouseButton.Middle; button++)
        {
            var press = s_presses[(int)button];
            var e = press.Event;
            e.Button = button;
            e.Position = input.Pointer;
            e.Move = input.PointerMove;
            e.Over = s_hover.Over;
            if (input.WasPressed(button)) Begin(press);
            // A move that is reported together with the release may have come after it, so it begins no drag.
            else if (press.IsDown && input.PointerMove != Vector2.Zero && (press.IsDragging || input.IsDown(button))) Drag(press);
            if (press.IsDown && !input.IsDown(button)) Up(press);
        }
    }

    /// <summary>Sends exit and enter events, to the innermost nodes first.</summary>
    static void UpdateInside()
    {
        (s_inside, s_wasInside) = (s_wasInside, s_inside);
        s_inside.Clear();
        for (var node = s_hover.Over; node is not null; node = node.Parent) s_inside.Add(node);
        foreach (var node in s_wasInside)
            if (!node.IsDestroyed && !s_inside.Contains(node)) Send<IPointerOver>(node, s_hover, static (c, e) => c.OnPointerExit(e));
        foreach (var node in s_inside)
            if (!s_wasInside.Contains(node)) Send<IPointerOver>(node, s_hover, static (c, e) => c.OnPointerEnter(e));
    }

    /// <summary>
    /// Detects when another node appears under the resting pointer, for example because a list lost a row. A node that was covered
    /// for less than half a <see cref="ReactionTime"/>, such as by a window's veil, does not count as new.
    /// </summary>
    static void NoticeSlip()
    {
        var under = FindTarget(s_hover.Over);
        var isExpected = s_hover.Move != Vector2.Zero || s_isReplaced || Game.Clock.RealNow - s_scrolled < ReactionTime;
        s_isReplaced = false;
        if (under == s_under) return;
        var now = Game.Clock.RealNow;
        var before = s_before;
        s_before = (s_under, s_slipped, now);
        var isBack = under == before.Node && now - before.Until < ReactionTime / 2;
        s_under = under;
        if (isExpected) s_slipped = double.NegativeInfinity;
        else s_slipped = isBack ? before.Slipped : now;
    }

    static void Begin(Press press)
    {
        var e = press.Event;
        var pause = Game.Clock.RealNow - press.LastClick;
        var isSamePlace = IsSamePlace(e.Position, e.PressPosition);
        var target = FindTarget(e.Over);
        var isSameTarget = target == press.LastTarget;
        var isSecond = pause < DoubleClickTime && (isSamePlace || isSameTarget);
        press.IsTaken = e.Over is not null || press.LastWasOver && isSecond;

        // The first click on an arrow that turns pages veils the list for a moment. The second click counts, although the arrow
        // has only just reappeared.
        var isNext = isSecond && isSameTarget && TakesSecond(target, e);
        var isNew = target?.Element is { IsTooNewToClick: true } || !isNext && Game.Clock.RealNow - s_slipped < ReactionTime;
        var isUnseen = target is not null && isNew;
        var isMeantForFirst = isSecond && !isSameTarget;
        if (isUnseen || isMeantForFirst)
        {
            Ignore(press);
            return;
        }
        press.LastWasOver = e.Over is not null;
        press.Clicks = isSecond ? press.Clicks : 0;
        Down(press);
    }

    static bool TakesSecond(Node? target, PointerEvent e) =>
        target?.Components.Any(component => component is IPointerClick handler && handler.HandlesSecondClick(e)) == true;

    /// <summary>Begins a press that no element receives.</summary>
    static void Ignore(Press press)
    {
        press.IsDown = true;
        press.IsDragging = false;
        press.From = null;
        press.ClickTarget = null;
        press.Event.Pressed = null;
        press.Event.Dragged = null;
    }

    static void Down(Press press)
    {
        var e = press.Event;
        var click = FindHandler<IPointerClick>(e.Over);
        press.IsDown = true;
        press.IsDragging = false;
        press.From = e.Over;
        // This press may enable a disabled control by ending the input in a text field. The control must not be clicked then.
        press.ClickTarget = click?.Element is Control { IsUsable: false } ? null : click;
        e.PressPosition = e.Position;
        e.Dragged = null;
        e.Pressed = FindHandler<IPointerPress>(e.Over) ?? click;
        press.LastTarget = FindTarget(e.Over);
        press.LastClick = Game.Clock.RealNow;
        e.Clicks = ++press.Clicks;
        Focus.Pressed(e.Over);
        OnPress.Invoke(e.Over);
        Send<IPointerPress>(e.Pressed, e, static (c, e) => c.OnPointerDown(e));
    }

    static void Drag(Press press)
    {
        var e = press.Event;
        if (press.IsDragging)
        {
            Send<IPointerDrag>(e.Dragged, e, static (c, e) => c.OnDrag(e));
            return;
        }
        if (IsSamePlace(e.Position, e.PressPosition)) return;
        for (var node = press.From.NullIfDestroyed(); node is not null; node = node.Parent)
        {
            foreach (var component in node.Components)
            {
                if (component is not IPointerDrag target || !component.Enabled) continue;
                e.Dragged = node;
                if (!Begins(component, target, e)) continue;
                press.IsDragging = true;
                Send<IPointerDrag>(node, e, static (c, e) => c.OnDrag(e));
                return;
            }
        }
        // Refused by all: don't ask again for this press.
        e.Dragged = null;
        press.From = null;
    }

    static bool Begins(Component component, IPointerDrag target, PointerEvent e)
    {
        try { return target.OnBeginDrag(e); }
        catch (Exception error)
        {
            Game.Report(error, component.GetType().Name);
            return false;
        }
    }

    static void Up(Press press)
    {
        var e = press.Event;
        press.IsDown = false;
        Send<IPointerPress>(e.Pressed, e, static (c, e) => c.OnPointerUp(e));
        if (press.IsDragging)
        {
            Send<IPointerDrop>(FindHandler<IPointerDrop>(e.Over), e, static (c, e) => c.OnDrop(e));
            Send<IPointerDrag>(e.Dragged, e, static (c, e) => c.OnEndDrag(e));
        }
        else if (press.ClickTarget is not null && press.ClickTarget == FindHandler<IPointerClick>(e.Over))
        {
            Send<IPointerClick>(press.ClickTarget, e, static (c, e) =>
            {
                var isSecond = e.Clicks % 2 == 0;
                if (!isSecond || c.HandlesSecondClick(e)) c.OnPointerClick(e);
            });
        }
        press.IsDragging = false;
        e.Pressed = null;
        e.Dragged = null;
        press.From = null;
    }

    /// <summary>The node that a press is meant for: the one that is clicked, or else one that only handles presses, such as a text field.</summary>
    static Node? FindTarget(Node? over) => FindHandler<IPointerClick>(over) ?? FindHandler<IPointerPress>(over);

    /// <summary>The nearest node up the tree that has a component for this kind of event.</summary>
    static Node? FindHandler<T>(Node? from) where T : class
    {
        for (var node = from.NullIfDestroyed(); node is not null; node = node.Parent)
            foreach (var component in node.Components)
                if (component is T && component.Enabled) return node;
        return null;
    }

    /// <summary>Sends an event to all components of a node, which may add or remove some.</summary>
    static void Send<T>(Node? node, PointerEvent e, Action<T, PointerEvent> send) where T : class
    {
        if (node.NullIfDestroyed() is null) return;
        for (var i = 0; i < node!.Components.Count; i++)
        {
            var component = node.Components[i];
            if (component is not T target || !component.Enabled) continue;
            try { send(target, e); }
            catch (Exception error) { Game.Report(error, component.GetType().Name); }
        }
    }
}

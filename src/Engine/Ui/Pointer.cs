using System.Numerics;

namespace Talveria.Engine;

/// <summary>What a component can hear of the pointer: it implements the interfaces below.</summary>
public interface IPointerTarget;

/// <summary>Enter and exit reach every component from the topmost element upwards.</summary>
public interface IPointerOver : IPointerTarget
{
    void OnPointerEnter(PointerEvent e);
    void OnPointerExit(PointerEvent e);
}

/// <summary>Down reaches the first node upwards that hears it, up the same one wherever the button is released.</summary>
public interface IPointerPress : IPointerTarget
{
    void OnPointerDown(PointerEvent e);
    void OnPointerUp(PointerEvent e);
}

/// <summary>Released over the node that was pressed, without a drag between.</summary>
public interface IPointerClick : IPointerTarget
{
    void OnPointerClick(PointerEvent e);

    /// <summary>Whether two quick clicks mean something else than one, as on an arrow that turns pages. Elsewhere only the first counts.</summary>
    bool TakesSecond(PointerEvent e) => false;
}

public interface IPointerDrag : IPointerTarget
{
    /// <summary>Returns false to refuse; then the next node upwards may take the drag, like a scrolled list.</summary>
    bool OnBeginDrag(PointerEvent e);
    void OnDrag(PointerEvent e);
    void OnEndDrag(PointerEvent e);
}

/// <summary>Something dragged was released over the node; comes before the end of the drag.</summary>
public interface IPointerDrop : IPointerTarget
{
    void OnDrop(PointerEvent e);
}

public interface IPointerWheel : IPointerTarget
{
    void OnWheel(PointerEvent e);
}

/// <summary>What happened with the pointer. The object is used again; take from it what is needed later.</summary>
public sealed class PointerEvent
{
    /// <summary>Where the pointer is, in pixels of the screen like all places here.</summary>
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

    /// <summary>The node that took the press.</summary>
    public Node? Pressed { get; internal set; }

    /// <summary>The topmost node under the pointer.</summary>
    public Node? Over { get; internal set; }

    public Node? Dragged { get; internal set; }
}

/// <summary>
/// Leads the pointer's events to the elements, as far as the player can mean them. No press meets an element that has just come
/// into view or under the resting pointer, nor does the second of two quick presses meet another element than the first.
/// </summary>
public static class Pointer
{
    /// <summary>Seconds within which a second click makes a double click.</summary>
    public const double ClickPause = 0.5;

    /// <summary>Seconds that a player needs at least to see something new and act on it.</summary>
    public const double Glance = 0.3;

    /// <summary>Units from which on a press is a drag. A click may move less far, as hands are not still.</summary>
    const float DragBegins = 10;

    /// <summary>What a button of the mouse does, and what it did last.</summary>
    sealed class Press
    {
        public readonly PointerEvent Event = new();
        public bool IsDown, IsDragging;

        /// <summary>Whether the last press that anybody heard fell on an element.</summary>
        public bool LastWasOver;

        /// <summary>Whether the press is meant for an element, even if that has gone. This holds until the button is released.</summary>
        public bool IsTaken;

        /// <summary>The node that is clicked if the button is released over it.</summary>
        public Node? ClickTarget;

        /// <summary>The node that the last press met. A second click soon after it means the same one.</summary>
        public Node? LastTarget;

        /// <summary>The node where a drag would begin; null when nothing there wants to be dragged.</summary>
        public Node? From;

        public double LastClick = double.NegativeInfinity;
        public int Clicks;
    }

    static readonly Press[] s_presses = [new(), new(), new()];
    static readonly PointerEvent s_hover = new();
    static List<Node> s_inside = [], s_wasInside = [];

    /// <summary>The node that would take a click now.</summary>
    static Node? s_under;

    /// <summary>When <see cref="s_under"/> slipped under a pointer that rested.</summary>
    static double s_slipped;

    /// <summary>The node that would have taken a click before, when it had slipped there, and until when it was there.</summary>
    static (Node? Node, double Slipped, double Until) s_before;

    /// <summary>When the wheel was last turned.</summary>
    static double s_scrolled;

    /// <summary>Whether the node under the pointer has been replaced by one that means the same.</summary>
    static bool s_isReplaced;

    /// <summary>The topmost element under the pointer.</summary>
    public static Element? Over { get; private set; }

    /// <summary>
    /// Whether a press belongs to an element, wherever the pointer has gone. When the first press of a double click makes an element
    /// go, the second still belongs to it.
    /// </summary>
    internal static bool IsTaken => Array.Exists(s_presses, static press => press is { IsDown: true, IsTaken: true });

    /// <summary>The node that is dragged with the left button.</summary>
    public static Node? Dragged => s_presses[0].IsDragging ? s_presses[0].Event.Dragged.Live() : null;

    /// <summary>Raised when a button goes down, before controls hear of it. Names the topmost node under the pointer, if any.</summary>
    public static Signal<Node?> OnPress { get; } = new();

    /// <summary>Scrolls to an element, and gives what the pointer meets in its middle; nothing when it is hidden or covered.</summary>
    public static Node? Reach(Element element)
    {
        element.Node.GetAbove<ScrollView>()?.Reveal(element);
        Screen.Settle();
        var over = element.IsOn ? Screen.Hit(element.ScreenMiddle)?.Node : null;
        if (over?.Element is null or WindowFrame { IsVeiled: true }) return null;
        return over.IsBelow(element.Node) || element.Node.IsBelow(over) ? over : null;
    }

    /// <summary>
    /// Clicks the middle of an element without the mouse, scrolling there if need be; false when a player could not, as it is hidden or covered.
    /// </summary>
    public static bool Click(Element element)
    {
        if (Reach(element) is not { } over) return false;
        var middle = element.ScreenMiddle;
        s_hover.Position = middle;
        s_hover.Over = over;
        UpdateInside();
        var press = new Press();
        press.Event.Button = MouseButton.Left;
        press.Event.Position = middle;
        press.Event.Over = over;
        Down(press, Taker<IPointerClick>(over), Taker<IPointerPress>(over));
        Up(press);
        return true;
    }

    /// <summary>Lets a press that has begun on a node, or below it, end without a click.</summary>
    /// <param name="changesMeaning">The node means something else from now on, so a second click does not mean it, either.</param>
    internal static void Forget(Node node, bool changesMeaning)
    {
        foreach (var press in s_presses)
        {
            if (press.ClickTarget?.IsBelow(node) == true) press.ClickTarget = null;
            if (changesMeaning && press.LastTarget?.IsBelow(node) == true) press.LastTarget = null;
        }
    }

    /// <summary>
    /// Takes note that a node goes and another one, which means the same, takes its place. A press that has begun goes on there.
    /// </summary>
    internal static void Replace(Node node, Node by)
    {
        s_isReplaced |= s_under?.IsBelow(node) == true;
        foreach (var press in s_presses)
        {
            press.ClickTarget = Replaced(press.ClickTarget);
            press.LastTarget = Replaced(press.LastTarget);
        }

        Node? Replaced(Node? target) => target?.IsBelow(node) == true ? Twin(target) : target;

        // The node that stands at the same place in the new tree.
        Node? Twin(Node old) => old == node ? by : Twin(old.Parent!)?.Children.ElementAtOrDefault(old.SiblingIndex);
    }

    /// <summary>Whether two places are so near that a hand which keeps still may have moved from one to the other.</summary>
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
        // An element that was made anew is only found once it has been laid out.
        if (s_isReplaced) Screen.Settle();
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
            Send<IPointerWheel>(Taker<IPointerWheel>(s_hover.Over), s_hover, static (c, e) => c.OnWheel(e));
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
            // In a slow frame the pointer may have moved on after the release.
            else if (press.IsDown && input.PointerMove != Vector2.Zero && (press.IsDragging || input.IsDown(button))) Drag(press);
            if (press.IsDown && !input.IsDown(button)) Up(press);
        }
    }

    /// <summary>Tells all nodes that the pointer has left or entered, innermost first.</summary>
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
    /// Notices when something else comes under a pointer that rests, as when a list grows or loses a row, or a button goes. A node
    /// that was covered for less than half a glance, as by a quick answer, is nothing new.
    /// </summary>
    static void NoticeSlip()
    {
        var under = Taker<IPointerClick>(s_hover.Over);
        var isMeant = s_hover.Move != Vector2.Zero || s_isReplaced || Game.Clock.RealNow - s_scrolled < Glance;
        s_isReplaced = false;
        if (under == s_under) return;
        var now = Game.Clock.RealNow;
        var before = s_before;
        s_before = (s_under, s_slipped, now);
        var isBack = under == before.Node && now - before.Until < Glance / 2;
        s_under = under;
        if (isMeant) s_slipped = double.NegativeInfinity;
        else s_slipped = isBack ? before.Slipped : now;
    }

    static void Begin(Press press)
    {
        var e = press.Event;
        var pause = Game.Clock.RealNow - press.LastClick;
        var isSamePlace = IsSamePlace(e.Position, e.PressPosition);
        var click = Taker<IPointerClick>(e.Over);
        var down = Taker<IPointerPress>(e.Over);
        var target = click ?? down;
        var isSameTarget = target == press.LastTarget;
        var isSecond = pause < ClickPause && (isSamePlace || isSameTarget);
        press.IsTaken = e.Over is not null || press.LastWasOver && isSecond;

        // An arrow that turns pages comes back from under the veil that its first click brought, so its second click counts
        // although it is new there.
        var isNext = isSecond && isSameTarget && TakesSecond(target, e);
        var isNew = target?.Element is { IsFresh: true } || !isNext && Game.Clock.RealNow - s_slipped < Glance;
        var isUnseen = target is not null && isNew;
        var isMeantForFirst = isSecond && !isSameTarget;
        if (isUnseen || isMeantForFirst)
        {
            MeetNothing(press);
            return;
        }
        press.LastWasOver = e.Over is not null;
        press.Clicks = isSecond ? press.Clicks : 0;
        Down(press, click, down);
    }

    static bool TakesSecond(Node? target, PointerEvent e) =>
        target?.Components.Any(component => component is IPointerClick hearer && hearer.TakesSecond(e)) == true;

    /// <summary>Begins a press that nobody hears.</summary>
    static void MeetNothing(Press press)
    {
        press.IsDown = true;
        press.IsDragging = false;
        press.From = null;
        press.ClickTarget = null;
        press.Event.Pressed = null;
        press.Event.Dragged = null;
    }

    static void Down(Press press, Node? click, Node? down)
    {
        var e = press.Event;
        press.IsDown = true;
        press.IsDragging = false;
        press.From = e.Over;
        // A grey control may light up because the press takes the focus from a field, but the click did not mean it.
        press.ClickTarget = click?.Element is Control { IsUsable: false } ? null : click;
        e.PressPosition = e.Position;
        e.Dragged = null;
        e.Pressed = down ?? click;
        press.LastTarget = click ?? down;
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
        for (var node = press.From.Live(); node is not null; node = node.Parent)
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
            Send<IPointerDrop>(Taker<IPointerDrop>(e.Over), e, static (c, e) => c.OnDrop(e));
            Send<IPointerDrag>(e.Dragged, e, static (c, e) => c.OnEndDrag(e));
        }
        else if (press.ClickTarget is not null && press.ClickTarget == Taker<IPointerClick>(e.Over))
        {
            Send<IPointerClick>(press.ClickTarget, e, static (c, e) =>
            {
                var isSecond = e.Clicks % 2 == 0;
                if (!isSecond || c.TakesSecond(e)) c.OnPointerClick(e);
            });
        }
        press.IsDragging = false;
        e.Pressed = null;
        e.Dragged = null;
        press.From = null;
    }

    /// <summary>The first node upwards with a component that hears this kind of event.</summary>
    static Node? Taker<T>(Node? from) where T : class
    {
        for (var node = from.Live(); node is not null; node = node.Parent)
            foreach (var component in node.Components)
                if (component is T && component.Enabled) return node;
        return null;
    }

    /// <summary>Tells all components of a node; they may change it meanwhile.</summary>
    static void Send<T>(Node? node, PointerEvent e, Action<T, PointerEvent> tell) where T : class
    {
        if (node.Live() is null) return;
        for (var i = 0; i < node!.Components.Count; i++)
        {
            var component = node.Components[i];
            if (component is not T target || !component.Enabled) continue;
            try { tell(target, e); }
            catch (Exception error) { Game.Report(error, component.GetType().Name); }
        }
    }
}

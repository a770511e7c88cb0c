namespace Talveria.Engine;

/// <summary>
/// Tracks the text field that receives the keyboard. No other control takes the focus, so no key triggers one by accident.
/// </summary>
public static class Focus
{
    static TextField? s_field;

    /// <summary>Whether a message box takes the keys. The field keeps its focus then, but receives nothing.</summary>
    public static Func<bool> IsBlocked { get; set; } = static () => false;

    /// <summary>
    /// Whether a press on a node leaves the focus in the field, as in a message box, so that the player can type on afterwards.
    /// </summary>
    public static Func<Node, bool> LeavesFocus { get; set; } = static _ => false;

    /// <summary>The field that receives what is typed.</summary>
    public static TextField? Field => s_field is { IsOn: true } && !IsBlocked() ? s_field : null;

    public static bool IsTyping => Field is not null;

    /// <summary>Whether anything was typed, or a key other than Enter pressed, since the field got the focus.</summary>
    internal static bool HasTyped { get; private set; }

    /// <summary>Whether the last key pressed was Enter, in a single-line field.</summary>
    public static bool HasSubmitted { get; private set; }

    // The times of the last Enter and of the one before
    static double s_lastEnter, s_previousEnter;

    /// <summary>Whether the last Enter is the second of two quick ones, and an element appeared only after the first.</summary>
    /// <param name="since">When the element appeared.</param>
    internal static bool IsSecondEnter(double since) => since >= s_previousEnter && Game.Clock.RealNow - s_previousEnter < Pointer.DoubleClickTime;

    /// <summary>Whether the field has the focus, even while it receives no keys.</summary>
    internal static bool Holds(TextField field) => s_field == field;

    internal static void Reset()
    {
        s_field = null;
        HasSubmitted = false;
        HasTyped = false;
        s_lastEnter = double.NegativeInfinity;
        s_previousEnter = double.NegativeInfinity;
    }

    public static void Set(TextField? field)
    {
        if (s_field == field || field is { IsOn: false }) return;
        var before = s_field;
        s_field = field;
        HasSubmitted = false;
        HasTyped = false;
        before?.OnFocus(false);
        if (s_field == field) field?.OnFocus(true);
    }

    /// <summary>Removes the focus after a press outside the field, unless <see cref="LeavesFocus"/> allows the press.</summary>
    internal static void Pressed(Node? over)
    {
        if (s_field is null) return;
        if (over is null || !over.IsSameOrBelow(s_field.Node) && !LeavesFocus(over)) Set(null);
    }

    internal static void Update()
    {
        if (Game.Input.Submit)
        {
            s_previousEnter = s_lastEnter;
            s_lastEnter = Game.Clock.RealNow;
        }
        if (s_field is { IsOn: false } or { IgnoresPointer: true }) Set(null);
        if (Field is not { } field) return;
        HasTyped |= Game.Input.Typed != "" || Game.Input.AnyKeyPressed && !Game.Input.Submit;
        // In a slow frame, letters and the Tab after them arrive together, so the letters are handled first.
        field.TakeKeys(Game.Input);
        // On Enter, a window may move or remove the focus.
        if (s_field != field) return;
        if (Game.Input.AnyKeyPressed || Game.Input.Typed != "") HasSubmitted = Game.Input.Submit && field.Lines == 1;
        if (Game.Input.WasPressedOrRepeated(Key.Tab) && Field == field) Move(field, Game.Input.Shift ? -1 : 1);
    }

    /// <summary>Moves the focus to another field of the same layer, usually a window.</summary>
    static void Move(TextField from, int step)
    {
        Element top = from;
        while (!top.IsLayer) top = top.Parent!;
        var fields = top.Node.All<TextField>();
        fields.RemoveAll(static field => !field.IsOn || !field.IsUsable);
        var index = fields.IndexOf(from);
        if (index < 0 || fields.Count < 2) return;
        var next = fields[(index + step + fields.Count) % fields.Count];
        Set(next);
        next.SelectAll();
    }
}

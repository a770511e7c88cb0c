namespace Talveria.Engine;

/// <summary>
/// Knows the text field that hears the keyboard. No other control takes the focus, so a key never presses one by surprise.
/// </summary>
public static class Focus
{
    static TextField? s_field;

    /// <summary>Whether the player has to answer something first. Until then the field keeps its focus, but hears nothing.</summary>
    public static Func<bool> IsHeldBack { get; set; } = static () => false;

    /// <summary>
    /// Whether a press on a node leaves the focus where it is, as an answer to a message box does: the player types on afterwards.
    /// </summary>
    public static Func<Node, bool> IsAside { get; set; } = static _ => false;

    /// <summary>The field that takes what is typed.</summary>
    public static TextField? Field => s_field is { IsOn: true } && !IsHeldBack() ? s_field : null;

    public static bool IsTyping => Field is not null;

    /// <summary>Whether anything was written, or a key other than Enter struck, since the field took the focus.</summary>
    internal static bool HasTyped { get; private set; }

    /// <summary>Whether Enter was struck in the field, and nothing since.</summary>
    public static bool HasSent { get; private set; }

    // When Enter was struck last, and the time before
    static double s_enter, s_enterBefore;

    /// <summary>Whether Enter is the second of two quick strikes, and something came into view only after the first.</summary>
    /// <param name="since">When that came into view.</param>
    internal static bool IsSecondEnter(double since) => since >= s_enterBefore && Game.Clock.RealNow - s_enterBefore < Pointer.ClickPause;

    /// <summary>Whether the focus is the field's, also while it is held back.</summary>
    internal static bool Holds(TextField field) => s_field == field;

    internal static void Reset()
    {
        s_field = null;
        HasSent = false;
        HasTyped = false;
        s_enter = double.NegativeInfinity;
        s_enterBefore = double.NegativeInfinity;
    }

    public static void Set(TextField? field)
    {
        if (s_field == field || field is { IsOn: false }) return;
        var before = s_field;
        s_field = field;
        HasSent = false;
        HasTyped = false;
        before?.OnFocus(false);
        if (s_field == field) field?.OnFocus(true);
    }

    /// <summary>Takes the focus away when the press fell outside of the field, unless it <see cref="IsAside"/>.</summary>
    internal static void Pressed(Node? over)
    {
        if (s_field is null) return;
        if (over is null || !over.IsBelow(s_field.Node) && !IsAside(over)) Set(null);
    }

    internal static void Update()
    {
        if (Game.Input.Submit)
        {
            s_enterBefore = s_enter;
            s_enter = Game.Clock.RealNow;
        }
        if (s_field is { IsOn: false } or { IsLeaving: true }) Set(null);
        if (Field is not { } field) return;
        HasTyped |= Game.Input.Typed != "" || Game.Input.AnyKeyPressed && !Game.Input.Submit;
        // On a slow machine the last letters come with the Tab that follows them.
        field.TakeKeys(Game.Input);
        // At Enter, a window may pass the focus on or take it away.
        if (s_field != field) return;
        if (Game.Input.AnyKeyPressed || Game.Input.Typed != "") HasSent = Game.Input.Submit && field.Lines == 1;
        if (Game.Input.Strikes(Key.Tab) && Field == field) Move(field, Game.Input.Shift ? -1 : 1);
    }

    /// <summary>Moves the focus to the next field of the same window.</summary>
    static void Move(TextField from, int step)
    {
        Element top = from;
        while (top.Parent is { } parent && !top.IsLayer) top = parent;
        var fields = top.Node.All<TextField>();
        fields.RemoveAll(static field => !field.IsOn || !field.IsUsable);
        var place = fields.IndexOf(from);
        if (place < 0 || fields.Count < 2) return;
        var next = fields[(place + step + fields.Count) % fields.Count];
        Set(next);
        next.SelectAll();
    }
}

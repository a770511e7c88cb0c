namespace Talveria.Client.Foundation;

/// <summary>
/// Marks a static method without parameters that runs once in the life of the program, before the first packet of the game server.
/// What the method claims, binds and answers outlives <see cref="Game.Restart"/>, so it ties things together and keeps no state.
/// </summary>
/// <param name="order">Lower ones wake first; equal ones by the names of their types.</param>
[AttributeUsage(AttributeTargets.Method)]
public sealed class WakesAttribute(int order = 0) : AnnouncementAttribute
{
    public int Order => order;
}

/// <summary>Wakes the managers.</summary>
public static class Boot
{
    static bool s_isAwake;

    /// <summary>Called when texts and tables are loaded, or by a packet that comes sooner; only the first call does anything.</summary>
    public static void Init()
    {
        if (s_isAwake) return;
        s_isAwake = true;
        foreach (var (_, method) in Announcements.Of<WakesAttribute>().OrderBy(static found => found.Says.Order))
        {
            try { method.CreateDelegate<Action>()(); }
            catch (Exception e) { Game.ErrorSink(e, $"waking {method.DeclaringType!.Name}"); }
        }
    }
}

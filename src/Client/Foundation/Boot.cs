namespace Talveria.Client.Foundation;

/// <summary>
/// Marks a static method without parameters that runs once per process, before the first packet of the game server is handled.
/// It does not run again after <see cref="Game.Restart"/>, so it may register handlers but must not set up state.
/// </summary>
/// <param name="order">Methods with a lower order run first; equal ones are sorted by type name.</param>
[AttributeUsage(AttributeTargets.Method)]
public sealed class RunAtStartAttribute(int order = 0) : RegisteredMethodAttribute
{
    public int Order => order;
}

/// <summary>Runs all methods marked with <see cref="RunAtStartAttribute"/>.</summary>
public static class Boot
{
    static bool s_isAwake;

    /// <summary>Called when texts and tables are loaded, or by a packet that arrives earlier. Later calls do nothing.</summary>
    public static void Init()
    {
        if (s_isAwake) return;
        s_isAwake = true;
        foreach (var (_, method) in RegisteredMethods.With<RunAtStartAttribute>().OrderBy(static found => found.Attribute.Order))
        {
            try { method.CreateDelegate<Action>()(); }
            catch (Exception e) { Game.ErrorSink(e, $"start of {method.DeclaringType!.Name}"); }
        }
    }
}

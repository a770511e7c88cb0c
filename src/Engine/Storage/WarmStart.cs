using System.Runtime;

namespace Talveria.Engine;

/// <summary>Lets the runtime note in the player's folder which code a start needs. At the next start another core prepares that code.</summary>
public static class WarmStart
{
    public static void Begin()
    {
        if (DataFolder.Path is not { } folder) return;
        ProfileOptimization.SetProfileRoot(Path.GetFullPath(folder));
        ProfileOptimization.StartProfile("start.profile");
    }
}

using System.Runtime;

namespace Talveria.Engine;

/// <summary>The runtime notes in the player's folder which code a start needs, and the next time another core makes that ready in advance.</summary>
public static class WarmStart
{
    public static void Begin()
    {
        if (DataFolder.Path is not { } folder) return;
        ProfileOptimization.SetProfileRoot(Path.GetFullPath(folder));
        ProfileOptimization.StartProfile("start.profile");
    }
}

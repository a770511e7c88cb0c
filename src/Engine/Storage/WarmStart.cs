using System.Runtime;

namespace Talveria.Engine;

/// <summary>Records in the data folder which methods are compiled at startup. The next start compiles them on another core.</summary>
public static class WarmStart
{
    public static void Begin()
    {
        if (DataFolder.Path is not { } folder) return;
        ProfileOptimization.SetProfileRoot(Path.GetFullPath(folder));
        ProfileOptimization.StartProfile("start.profile");
    }
}

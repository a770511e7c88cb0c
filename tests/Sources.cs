using System.Runtime.CompilerServices;

namespace Talveria.Tests;

/// <summary>Finds source files of the project, for tests that read them.</summary>
static class Sources
{
    /// <param name="path">Relative to the root of the project.</param>
    public static string Find(string path) => Path.GetFullPath(path, Root());

    static string Root([CallerFilePath] string thisFile = "") => Path.GetFullPath("..", Path.GetDirectoryName(thisFile)!);
}

using System.Runtime.CompilerServices;

namespace Talveria.Tests;

/// <summary>The project's own files, for tests that read them.</summary>
static class Sources
{
    /// <param name="path">From the root of the project.</param>
    public static string Find(string path) => Path.GetFullPath($"../../{path}", ThisFile());

    static string ThisFile([CallerFilePath] string path = "") => path;
}

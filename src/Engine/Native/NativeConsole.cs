using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>The console on Windows. A program with a window has none there, even if it is started from one.</summary>
public static class NativeConsole
{
    const int ParentProcess = -1;

    [DllImport("kernel32.dll"), DefaultDllImportSearchPaths(DllImportSearchPath.System32)]
    static extern bool AttachConsole(int processId);

    /// <summary>Writes to the console from which the program was started, if any, unless the output goes to a file already.</summary>
    public static void Attach()
    {
        if (Console.OpenStandardOutput() == Stream.Null) AttachConsole(ParentProcess);
    }
}

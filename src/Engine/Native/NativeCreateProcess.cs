using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Starts another program on Windows. Nothing calls this yet.</summary>
public static unsafe class NativeCreateProcess
{
    [StructLayout(LayoutKind.Sequential)]
    struct SecurityAttributes
    {
        public int Length;
        public nint Descriptor;
        public int Inherits;
    }

    [StructLayout(LayoutKind.Sequential)]
    struct StartupInformation
    {
        public int Size;
        public nint Reserved, Desktop, Title;
        public int X, Y, Width, Height, Columns, Rows, Fill, Flags;
        public short Show, ReservedSize;
        public nint ReservedBytes, Input, Output, Error;
    }

    [StructLayout(LayoutKind.Sequential)]
    struct ProcessInformation
    {
        public nint Process, Thread;
        public int ProcessId, ThreadId;
    }

    // The command line is an array, because Windows may write to it.
    [DllImport("kernel32.dll", CharSet = CharSet.Unicode), DefaultDllImportSearchPaths(DllImportSearchPath.System32)]
    static extern bool CreateProcess(string applicationName, char[] commandLine, in SecurityAttributes process, in SecurityAttributes thread,
        bool inheritHandles, uint creationFlags, nint environment, string? currentDirectory, in StartupInformation startup, out ProcessInformation started);

    [DllImport("kernel32.dll"), DefaultDllImportSearchPaths(DllImportSearchPath.System32)]
    static extern bool CloseHandle(nint handle);

    /// <summary>Starts a program without waiting for it. A failed start is ignored; an exception is logged.</summary>
    public static void Create(string name, string arguments)
    {
        try
        {
            var security = new SecurityAttributes { Length = sizeof(SecurityAttributes) };
            var startup = new StartupInformation { Size = sizeof(StartupInformation) };
            if (!CreateProcess(name, [.. arguments, '\0'], security, security, false, 0, 0, null, startup, out var started)) return;
            CloseHandle(started.Process);
            CloseHandle(started.Thread);
        }
        catch (Exception e) { Log.Write(e.ToString()); }
    }
}

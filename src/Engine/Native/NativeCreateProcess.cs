using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Starts another program on Windows.</summary>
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

    // The system may write into the command line, so it cannot be a string.
    [DllImport("kernel32.dll", CharSet = CharSet.Unicode), DefaultDllImportSearchPaths(DllImportSearchPath.System32)]
    static extern bool CreateProcess(string applicationName, char[] commandLine, in SecurityAttributes process, in SecurityAttributes thread,
        bool inheritHandles, uint creationFlags, nint environment, string? currentDirectory, in StartupInformation startup, out ProcessInformation started);

    /// <summary>Starts a program, without waiting for it or telling whether it started. An exception is logged.</summary>
    public static void Create(string name, string arguments)
    {
        try
        {
            var security = new SecurityAttributes { Length = sizeof(SecurityAttributes) };
            CreateProcess(name, [.. arguments, '\0'], security, security, false, 0, 0, null, new() { Size = sizeof(StartupInformation) }, out _);
        }
        catch (Exception e) { Log.Write(e.ToString()); }
    }
}

using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>
/// Reads mouse presses from the system's event queue before Raylib empties it. Raylib only reports which buttons are down afterwards,
/// and so misses a press that was released at once.
/// </summary>
static unsafe class NativePresses
{
    static readonly nint s_display = OperatingSystem.IsLinux() ? FindDisplay() : 0;

    /// <summary>Passes the queued presses to the game's input, each with its position.</summary>
    public static void Read()
    {
        if (s_display != 0) XCheckIfEvent(s_display, out _, &Inspect, 0);
        if (!OperatingSystem.IsWindows()) return;
        for (var button = MouseButton.Left; button <= MouseButton.Middle; button++)
        {
            var kind = LeftPressed + 3 * (uint)button;
            // The release is read from Raylib.
            if (PeekMessage(out var message, 0, kind, kind, 0)) Report(button, true, (short)message.Place, (short)(message.Place >> 16));
        }
    }

    static void Report(MouseButton button, bool isDown, int x, int y)
    {
        Game.Input.MovePointer(new(x, y));
        Game.Input.Set(button, isDown);
    }

    // Linux

    const int ButtonPress = 4, ButtonRelease = 5;

    [StructLayout(LayoutKind.Explicit, Size = 192)]
    struct XEvent
    {
        [FieldOffset(0)] public int Type;
        [FieldOffset(64)] public int X;
        [FieldOffset(68)] public int Y;
        [FieldOffset(84)] public int Button;
    }

    /// <summary>The X11 display that Raylib has opened. It holds the event queue.</summary>
    static nint FindDisplay()
    {
        try { return glXGetCurrentDisplay(); }
        catch (Exception e) when (e is DllNotFoundException or EntryPointNotFoundException) { return 0; }
    }

    /// <summary>Called for each queued event. It always returns 0, so that the event stays in the queue.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int Inspect(nint display, XEvent* queued, nint nothing)
    {
        if (queued->Type is not (ButtonPress or ButtonRelease) || queued->Button is < 1 or > 3) return 0;
        var button = queued->Button switch { 1 => MouseButton.Left, 2 => MouseButton.Middle, _ => MouseButton.Right };
        Report(button, queued->Type == ButtonPress, queued->X, queued->Y);
        return 0;
    }

    [DllImport("libGL.so.1")]
    static extern nint glXGetCurrentDisplay();

    [DllImport("libX11.so.6")]
    static extern int XCheckIfEvent(nint display, out XEvent found, delegate* unmanaged[Cdecl]<nint, XEvent*, nint, int> predicate, nint nothing);

    // Windows

    /// <summary>WM_LBUTTONDOWN. The messages for the right and middle buttons follow in steps of 3.</summary>
    const uint LeftPressed = 0x0201;

    struct Message
    {
        public nint Window;
        public uint Kind;
        public nint Keys, Place;
        public uint Time;
        public int X, Y;
    }

    [DllImport("user32.dll"), DefaultDllImportSearchPaths(DllImportSearchPath.System32)]
    static extern bool PeekMessage(out Message message, nint window, uint first, uint last, uint remove);
}

using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>
/// Finds the mouse's presses that still wait for the window layer. That layer only tells which buttons are down afterwards, and so
/// misses a tap that ends at once.
/// </summary>
static unsafe class NativePresses
{
    static readonly nint s_display = OperatingSystem.IsLinux() ? FindDisplay() : 0;

    /// <summary>Tells the game's input of the presses, each at its place.</summary>
    public static void Read()
    {
        if (s_display != 0) XCheckIfEvent(s_display, out _, &Hear, 0);
        if (!OperatingSystem.IsWindows()) return;
        for (var button = MouseButton.Left; button <= MouseButton.Middle; button++)
        {
            var kind = LeftPressed + 3 * (uint)button;
            if (PeekMessage(out var message, 0, kind, kind, 0)) Tell(button, true, (short)message.Place, (short)(message.Place >> 16));
        }
    }

    static void Tell(MouseButton button, bool isDown, int x, int y)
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

    /// <summary>The display that the window layer has opened, where the events wait.</summary>
    static nint FindDisplay()
    {
        try { return glXGetCurrentDisplay(); }
        catch (Exception e) when (e is DllNotFoundException or EntryPointNotFoundException) { return 0; }
    }

    /// <summary>Looks at an event that waits. It always answers that it doesn't want the event, so that all of them stay.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int Hear(nint display, XEvent* happened, nint nothing)
    {
        if (happened->Type is not (ButtonPress or ButtonRelease) || happened->Button is < 1 or > 3) return 0;
        var button = happened->Button switch { 1 => MouseButton.Left, 2 => MouseButton.Middle, _ => MouseButton.Right };
        Tell(button, happened->Type == ButtonPress, happened->X, happened->Y);
        return 0;
    }

    [DllImport("libGL.so.1")]
    static extern nint glXGetCurrentDisplay();

    [DllImport("libX11.so.6")]
    static extern int XCheckIfEvent(nint display, out XEvent found, delegate* unmanaged[Cdecl]<nint, XEvent*, nint, int> wants, nint nothing);

    // Windows

    /// <summary>The kind of message for a press of the left button. Those of the right and the middle one follow in steps of 3.</summary>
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

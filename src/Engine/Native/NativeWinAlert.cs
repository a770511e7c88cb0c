using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>The error box of Windows.</summary>
public static class NativeWinAlert
{
    const uint ErrorIcon = 16;

    [DllImport("user32.dll"), DefaultDllImportSearchPaths(DllImportSearchPath.System32)]
    static extern nint GetActiveWindow();

    [DllImport("user32.dll", CharSet = CharSet.Unicode), DefaultDllImportSearchPaths(DllImportSearchPath.System32)]
    static extern int MessageBox(nint hwnd, string lpText, string lpCaption, uint uType);

    public static nint GetWindowHandle() => GetActiveWindow();

    /// <summary>Shows an error and waits until the player closes the box. An exception is logged.</summary>
    public static void Error(string text, string caption)
    {
        try { _ = MessageBox(GetWindowHandle(), text, caption, ErrorIcon); }
        catch (Exception e) { Log.Write(e.ToString()); }
    }
}

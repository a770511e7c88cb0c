/*
 * Starts a virtual X server, runs the desktop program on it and sends its window the message that
 * a window manager sends for the close button, then expects a clean exit. The test talks to the
 * server over its own Xlib connection, which stays open for all three runs. Server and program are
 * separate processes, so both are killed in finally blocks even if an assertion fails.
 */
using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Talveria.Tests.Engine;

/// <summary>The real program in a real window, on a virtual screen of its own; where there is none, nothing is tried.</summary>
public sealed class CloseButtonTests
{
    const string X11 = "libX11.so.6", SCREEN = "/usr/bin/Xvfb";
    const int CLIENT_MESSAGE = 33;

    [Long, Fact]
    public void One_press_of_the_close_button_ends_the_program()
    {
        if (!File.Exists(SCREEN)) return;
        using var disk = new TestDisk();
        using var screen = Process.Start(new ProcessStartInfo(SCREEN, "-displayfd 1 -screen 0 640x360x24") { RedirectStandardOutput = true })!;
        try
        {
            // With -displayfd 1 the server picks a free display and writes its number to the
            // output once it is ready, so reading the line also waits for the start.
            var name = $":{screen.StandardOutput.ReadLine()}";
            var display = XOpenDisplay(name);
            // Whether a press was heard used to hang on the moment within the frame.
            for (var i = 0; i < 3; i++) Assert.True(EndsWhenClosed(display, name, disk.Path));
            // Closed while the server still lives, because Xlib by default ends the whole process
            // when it finds its connection broken.
            XCloseDisplay(display);
        }
        finally { screen.Kill(); }
    }

    static bool EndsWhenClosed(nint display, string name, string data)
    {
        // The desktop program is expected in the matching output folder of its own project, so it
        // has to be built first.
        var program = Path.Combine(AppContext.BaseDirectory.Replace("/tests/bin/", "/src/Desktop/bin/"), "talveria.dll");
        using var game = Process.Start(new ProcessStartInfo("dotnet", [program, "--connect", "127.0.0.1:1", "--size", "640x360", "--data", data])
        {
            Environment = { ["DISPLAY"] = name },
        })!;
        // WaitForExit(100) is both the pause between two looks for the window and the check that
        // the program has not ended early.
        try
        {
            while (TopWindow(display) == 0) Assert.False(game.WaitForExit(100));
            // The program must go on running by itself for four seconds, or its exit would prove
            // nothing about the button.
            Assert.False(game.WaitForExit(4000));
            // An XEvent takes 24 machine words on 64-bit systems. Slot 0 is the type, 4 the
            // window, 5 the message type, 6 the format, where 32 means an array of longs, and 7
            // the first of these.
            var message = new nint[24];
            (message[0], message[4], message[6]) = (CLIENT_MESSAGE, TopWindow(display), 32);
            (message[5], message[7]) = (XInternAtom(display, "WM_PROTOCOLS", 0), XInternAtom(display, "WM_DELETE_WINDOW", 0));
            XSendEvent(display, message[4], 0, 0, message);
            // Xlib only queues the event, and no later call here would send it off.
            XFlush(display);
            // The order matters, since ExitCode throws while the process is still running.
            return game.WaitForExit(30_000) && game.ExitCode == 0;
        }
        finally { game.Kill(); }
    }

    /// <summary>The first window of the program is a hidden helper.</summary>
    static nint TopWindow(nint display)
    {
        // The children come from the bottom of the stack to the top, so the last one is the
        // topmost. With fewer than two, only the helper can be there, and the result is 0.
        XQueryTree(display, XDefaultRootWindow(display), out _, out _, out var windows, out var count);
        return count < 2 ? 0 : Marshal.ReadIntPtr(windows, (count - 1) * nint.Size);
    }

    [DllImport(X11)] static extern nint XOpenDisplay(string name);
    [DllImport(X11)] static extern void XCloseDisplay(nint display);
    [DllImport(X11)] static extern nint XDefaultRootWindow(nint display);
    [DllImport(X11)] static extern void XQueryTree(nint display, nint window, out nint root, out nint parent, out nint children, out int count);
    [DllImport(X11)] static extern nint XInternAtom(nint display, string name, int onlyIfKnown);
    [DllImport(X11)] static extern void XSendEvent(nint display, nint window, int propagates, nint mask, nint[] message);
    [DllImport(X11)] static extern void XFlush(nint display);
}

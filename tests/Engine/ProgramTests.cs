using System.Diagnostics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Talveria.Tests.Engine;

/// <summary>The real program in a real window, on a virtual screen of its own; where there is none, nothing is tried.</summary>
public sealed class ProgramTests
{
    const string X11 = "libX11.so.6", SCREEN = "/usr/bin/Xvfb";

    /// <summary>Kinds of events, as the X server numbers them.</summary>
    const int BUTTON_PRESS = 4, BUTTON_RELEASE = 5, CLIENT_MESSAGE = 33;

    [Long, Fact]
    public void The_window_has_an_icon_and_a_least_size_and_one_press_closes_it() => OnScreen(static (name, data) =>
    {
        var display = XOpenDisplay(name);
        // Whether a press was heard used to depend on the moment within the frame, so there are three.
        for (var i = 0; i < 3; i++) Assert.True(EndsWhenClosed(display, name, data));
        XCloseDisplay(display);
    });

    [Long, Fact]
    public void A_tap_that_ends_at_once_counts_at_the_place_where_it_ends() => OnScreen(static (name, data) =>
    {
        // The middle of the button "Quit", and a place beside it.
        const int QUIT_X = 300, QUIT_Y = 364, BESIDE = 900;

        var display = XOpenDisplay(name);
        using var game = Start(name, data, "--connect", "127.0.0.1:1", "--size", "1280x720");
        while (TopWindow(display) == 0) Assert.False(game.WaitForExit(100));
        // The button appears when no server has answered for a while, so the taps are tried until then.
        Assert.Contains(Enumerable.Range(0, 60), _ =>
        {
            var quitsBeside = Quits(letsGoAt: BESIDE, patience: 500);
            return !quitsBeside && Quits(letsGoAt: QUIT_X, patience: 10_000);
        });
        XCloseDisplay(display);

        bool Quits(int letsGoAt, int patience)
        {
            Send(BUTTON_PRESS, QUIT_X);
            Send(BUTTON_RELEASE, letsGoAt);
            XFlush(display);
            return game.WaitForExit(patience);
        }

        void Send(int kind, int x)
        {
            const nint LeftButton = 1;

            // The event of the X server: its kind, window, place and button.
            var tap = new nint[24];
            tap[0] = kind;
            tap[4] = TopWindow(display);
            tap[8] = x | (nint)QUIT_Y << 32;
            tap[10] = LeftButton << 32;
            XSendEvent(display, tap[4], 0, 0, tap);
        }
    });

    [Long, Fact]
    public void Each_model_of_a_bundle_is_pictured_by_itself_on_a_clear_ground() => OnScreen(static (name, data) =>
    {
        using var game = Start(name, data, "--screenshots", "m_1_0");
        game.WaitForExit();
        var files = Directory.GetFiles(Path.Combine(data, "ScreenShots"), "Monster*.png");
        Assert.Equal(0, game.ExitCode);
        // A bundle holds ten creatures.
        Assert.Equal(10, files.Length);
        Assert.All(files, static file =>
        {
            using var picture = SKBitmap.Decode(file);
            Assert.Equal(0, picture.GetPixel(0, 0).Alpha);
            Assert.InRange(picture.Pixels.Average(static pixel => pixel.Alpha / 255.0), 0.01, 0.7);
        });
    });

    [Long, Fact]
    public void A_link_reaches_the_game_that_was_in_front_last() => OnScreen(static (name, data) =>
    {
        var display = XOpenDisplay(name);
        using var first = Start(name, data);
        while (TopWindow(display) == 0) Assert.False(first.WaitForExit(100));
        var window = TopWindow(display);
        using (var second = Start(name, data))
        {
            while (TopWindow(display) == window) Assert.False(second.WaitForExit(100));
            AwaitStart(second);
            second.Kill();
            second.WaitForExit();
        }
        XSetInputFocus(display, window, 1, 0);
        XFlush(display);
        // Until the game has noticed, a link starts one of its own.
        Assert.Contains(Enumerable.Range(0, 10), _ =>
        {
            using var link = Start(name, data, "--link", "talveria://shop");
            var isTaken = link.WaitForExit(3000);
            if (!isTaken) link.Kill();
            return isTaken && link.ExitCode == 0;
        });
        first.Kill();
        XCloseDisplay(display);
    });

    static void OnScreen(Action<string, string> play)
    {
        if (!File.Exists(SCREEN)) return;
        using var disk = new TestDisk();
        var data = Path.Combine(disk.Path, "data");
        using var screen = Process.Start(new ProcessStartInfo(SCREEN, "-displayfd 1 -screen 0 1280x720x24") { RedirectStandardOutput = true })!;
        try { play($":{screen.StandardOutput.ReadLine()}", data); }
        finally { screen.Kill(); }
    }

    /// <summary>Starts the program. Games find each other through the folder for temporary files, so these have one of their own.</summary>
    static Process Start(string screen, string data, params string[] arguments)
    {
        var program = Path.Combine(AppContext.BaseDirectory.Replace("/tests/bin/", "/src/Desktop/bin/"), "talveria.dll");
        return Process.Start(new ProcessStartInfo("dotnet", [program, "--data", data, .. arguments])
        {
            Environment = { ["DISPLAY"] = screen, ["TMPDIR"] = Path.GetDirectoryName(data) },
        })!;
    }

    /// <summary>Gives a game whose window has come the time to finish its start. It must not end meanwhile.</summary>
    static void AwaitStart(Process game) => Assert.False(game.WaitForExit(4000));

    static bool EndsWhenClosed(nint display, string name, string data)
    {
        using var game = Start(name, data, "--connect", "127.0.0.1:1", "--size", "640x360");
        try
        {
            while (TopWindow(display) == 0) Assert.False(game.WaitForExit(100));
            AwaitStart(game);
            // The icon's width and height come before its pixels.
            Assert.Contains(Property(display, "_NET_WM_ICON").Skip(2), static pixel => pixel != 0);
            // The list holds flags, a place, a size, and then the least size.
            Assert.Equal([1152, 648], Property(display, "WM_NORMAL_HINTS")[5..7]);
            // What a desktop sends when the player clicks the cross of a window. It names its kind, the window, its subject, the bits of
            // a number, and the request.
            var message = new nint[24];
            message[0] = CLIENT_MESSAGE;
            message[4] = TopWindow(display);
            message[5] = XInternAtom(display, "WM_PROTOCOLS", 0);
            message[6] = 32;
            message[7] = XInternAtom(display, "WM_DELETE_WINDOW", 0);
            XSendEvent(display, message[4], 0, 0, message);
            XFlush(display);
            return game.WaitForExit(30_000) && game.ExitCode == 0;
        }
        finally { game.Kill(); }
    }

    /// <summary>The program's window, or 0 while there is none. The first window that a program opens is a hidden helper.</summary>
    static nint TopWindow(nint display)
    {
        XQueryTree(display, XDefaultRootWindow(display), out _, out _, out var windows, out var count);
        return count < 2 ? 0 : Marshal.ReadIntPtr(windows, (count - 1) * nint.Size);
    }

    static nint[] Property(nint display, string name)
    {
        XGetWindowProperty(display, TopWindow(display), XInternAtom(display, name, 0), 0, 1 << 16, 0, 0, out _, out _, out var count, out _, out var values);
        return [.. Enumerable.Range(0, (int)count).Select(place => Marshal.ReadIntPtr(values, place * nint.Size))];
    }

    [DllImport(X11)]
    static extern void XGetWindowProperty(nint display, nint window, nint name, nint from, nint most, int deletes, nint wanted,
        out nint type, out int format, out nint count, out nint left, out nint values);

    [DllImport(X11)] static extern nint XOpenDisplay(string name);
    [DllImport(X11)] static extern void XCloseDisplay(nint display);
    [DllImport(X11)] static extern nint XDefaultRootWindow(nint display);
    [DllImport(X11)] static extern void XQueryTree(nint display, nint window, out nint root, out nint parent, out nint children, out int count);
    [DllImport(X11)] static extern nint XInternAtom(nint display, string name, int onlyIfKnown);
    [DllImport(X11)] static extern void XSendEvent(nint display, nint window, int propagates, nint mask, nint[] message);
    [DllImport(X11)] static extern void XFlush(nint display);
    [DllImport(X11)] static extern void XSetInputFocus(nint display, nint window, int revertTo, nint time);
}

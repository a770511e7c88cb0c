using System.Diagnostics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Talveria.Tests.Engine;

/// <summary>Runs the real program in a window on a virtual X display. Without Xvfb, these tests do nothing.</summary>
public sealed class ProgramTests
{
    const string X11 = "libX11.so.6", XVFB = "/usr/bin/Xvfb";

    /// <summary>Event types of the X protocol.</summary>
    const int BUTTON_PRESS = 4, BUTTON_RELEASE = 5, CLIENT_MESSAGE = 33;

    [Long, Fact]
    public void The_window_has_an_icon_and_a_minimum_size_and_closes_at_the_first_click() => OnScreen(static (name, data) =>
    {
        var display = XOpenDisplay(name);
        // Closing once depended on the timing within a frame, so it is tried three times.
        for (var i = 0; i < 3; i++) Assert.True(EndsWhenClosed(display, name, data));
        XCloseDisplay(display);
    });

    [Long, Fact]
    public void A_click_within_one_frame_counts_only_if_the_button_is_released_over_the_control() => OnScreen(static (name, data) =>
    {
        // The centre of the "Quit" button, and an x beside it.
        const int QUIT_X = 300, QUIT_Y = 364, BESIDE = 900;

        var display = XOpenDisplay(name);
        using var game = Start(name, data, "--connect", "127.0.0.1:1", "--size", "1280x720");
        while (TopWindow(display) == 0) Assert.False(game.WaitForExit(100));
        // The button appears only after the connection has failed, so the clicks are repeated until then.
        Assert.Contains(Enumerable.Range(0, 60), _ =>
        {
            var quitsBeside = Quits(releaseX: BESIDE, timeout: 500);
            return !quitsBeside && Quits(releaseX: QUIT_X, timeout: 10_000);
        });
        XCloseDisplay(display);

        bool Quits(int releaseX, int timeout)
        {
            Send(BUTTON_PRESS, QUIT_X);
            Send(BUTTON_RELEASE, releaseX);
            XFlush(display);
            return game.WaitForExit(timeout);
        }

        void Send(int kind, int x)
        {
            const nint LeftButton = 1;

            // An XButtonEvent with its type, window, position and button.
            var click = new nint[24];
            click[0] = kind;
            click[4] = TopWindow(display);
            click[8] = x | (nint)QUIT_Y << 32;
            click[10] = LeftButton << 32;
            XSendEvent(display, click[4], 0, 0, click);
        }
    });

    [Long, Fact]
    public void Screenshots_show_each_model_of_a_bundle_alone_on_a_transparent_background() => OnScreen(static (name, data) =>
    {
        using var game = Start(name, data, "--screenshots", "m_1_0");
        game.WaitForExit();
        var files = Directory.GetFiles(Path.Combine(data, "ScreenShots"), "Monster*.png");
        Assert.Equal(0, game.ExitCode);
        // The bundle contains ten monsters.
        Assert.Equal(10, files.Length);
        Assert.All(files, static file =>
        {
            using var image = SKBitmap.Decode(file);
            Assert.Equal(0, image.GetPixel(0, 0).Alpha);
            Assert.InRange(image.Pixels.Average(static pixel => pixel.Alpha / 255.0), 0.01, 0.7);
        });
    });

    [Long, Fact]
    public void A_link_opens_in_the_game_that_had_the_focus_last() => OnScreen(static (name, data) =>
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
        // Until the first game notices that it has the focus, a link starts another game.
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

    static void OnScreen(Action<string, string> test)
    {
        if (!File.Exists(XVFB)) return;
        using var disk = new TestDisk();
        var data = Path.Combine(disk.Path, "data");
        using var screen = Process.Start(new ProcessStartInfo(XVFB, "-displayfd 1 -screen 0 1280x720x24") { RedirectStandardOutput = true })!;
        try { test($":{screen.StandardOutput.ReadLine()}", data); }
        finally { screen.Kill(); }
    }

    /// <summary>Starts the program with its own folder for temporary files, so that it finds only the running games of this test.</summary>
    static Process Start(string screen, string data, params string[] arguments)
    {
        var program = Path.Combine(AppContext.BaseDirectory.Replace("/tests/bin/", "/src/Desktop/bin/"), "talveria.dll");
        return Process.Start(new ProcessStartInfo("dotnet", [program, "--data", data, .. arguments])
        {
            Environment = { ["DISPLAY"] = screen, ["TMPDIR"] = Path.GetDirectoryName(data) },
        })!;
    }

    /// <summary>Gives a game that has just opened its window time to finish starting. Fails if it exits.</summary>
    static void AwaitStart(Process game) => Assert.False(game.WaitForExit(4000));

    static bool EndsWhenClosed(nint display, string name, string data)
    {
        using var game = Start(name, data, "--connect", "127.0.0.1:1", "--size", "1152x648");
        try
        {
            while (TopWindow(display) == 0) Assert.False(game.WaitForExit(100));
            AwaitStart(game);
            // The first two values are the icon's width and height.
            Assert.Contains(Property(display, "_NET_WM_ICON").Skip(2), static pixel => pixel != 0);
            // The minimum size follows the flags, the position and the size.
            Assert.Equal([1152, 648], Property(display, "WM_NORMAL_HINTS")[5..7]);
            // The XClientMessageEvent that a desktop sends when the player closes a window: type, window, message type, bits per value,
            // and the request.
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

    /// <summary>The program's window, or 0 before it opens. The first window that a program creates is a hidden helper.</summary>
    static nint TopWindow(nint display)
    {
        XQueryTree(display, XDefaultRootWindow(display), out _, out _, out var windows, out var count);
        return count < 2 ? 0 : Marshal.ReadIntPtr(windows, (count - 1) * nint.Size);
    }

    static nint[] Property(nint display, string name)
    {
        XGetWindowProperty(display, TopWindow(display), XInternAtom(display, name, 0), 0, 1 << 16, 0, 0, out _, out _, out var count, out _, out var values);
        return [.. Enumerable.Range(0, (int)count).Select(index => Marshal.ReadIntPtr(values, index * nint.Size))];
    }

    [DllImport(X11)]
    static extern void XGetWindowProperty(nint display, nint window, nint name, nint offset, nint length, int deletes, nint requestedType,
        out nint type, out int format, out nint count, out nint bytesLeft, out nint values);

    [DllImport(X11)] static extern nint XOpenDisplay(string name);
    [DllImport(X11)] static extern void XCloseDisplay(nint display);
    [DllImport(X11)] static extern nint XDefaultRootWindow(nint display);
    [DllImport(X11)] static extern void XQueryTree(nint display, nint window, out nint root, out nint parent, out nint children, out int count);
    [DllImport(X11)] static extern nint XInternAtom(nint display, string name, int onlyIfKnown);
    [DllImport(X11)] static extern void XSendEvent(nint display, nint window, int propagates, nint mask, nint[] message);
    [DllImport(X11)] static extern void XFlush(nint display);
    [DllImport(X11)] static extern void XSetInputFocus(nint display, nint window, int revertTo, nint time);
}

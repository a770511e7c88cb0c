using System.Diagnostics;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Raylib_cs;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>The machine lacks something that the program cannot do without; the message says what in one sentence.</summary>
public sealed class MissingException(string message) : Exception(message)
{
    /// <summary>Says why there is no game. On Windows a box says so, too, because the console is gone before anybody has read it.</summary>
    public static void Tell(string reason, string title = "The game cannot start")
    {
        try { Console.Error.WriteLine(reason); }
        catch (IOException) { }
        if (OperatingSystem.IsWindows()) NativeWinAlert.Error(reason, title);
    }
}

/// <summary>The window on the desktop. It feeds the game's input and clock, and calls those who draw: first the world, then the flat layers.</summary>
public static class Window
{
    /// <summary>Seconds between two looks at the devices while the next frame is waited for.</summary>
    const double LookSeconds = 0.004;

    static readonly Stopwatch s_watch = new();
    static readonly List<(string Path, Action<bool>? Done)> s_pictures = [];

    /// <summary>When the last frame began.</summary>
    static double s_last;

    public static bool IsOpen { get; private set; }

    /// <summary>The drawing surface in pixels. Without a window a test sets it through <see cref="Resize"/>.</summary>
    public static int Width { get; private set; } = 1280;
    public static int Height { get; private set; } = 720;
    public static Vector2 Size => new(Width, Height);
    public static Signal OnResize { get; } = new();

    /// <summary>Raised each frame while the device takes drawing calls.</summary>
    public static Signal OnDrawWorld { get; } = new();
    public static Signal OnDrawUi { get; } = new();

    /// <summary>Raised once before the device goes, for those who hold textures.</summary>
    public static Signal OnClose { get; } = new();

    public static Signal<bool> OnFocus { get; } = new();
    public static bool HasFocus { get; private set; } = true;

    /// <summary>Whether the pointer is a hand, as it is over everything that answers a press.</summary>
    public static bool HasHand
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            if (IsOpen) Raylib.SetMouseCursor(value ? MouseCursor.PointingHand : MouseCursor.Default);
        }
    }

    /// <summary>Whether mouse and keyboard reach the game. Off while it plays by itself.</summary>
    public static bool ListensToDevices { get; set; } = true;

    public static FrameStatistics Statistics { get; } = new();

    public static bool FullScreen
    {
        get => IsOpen && Raylib.IsWindowState(ConfigFlags.BorderlessWindowMode);
        set { if (IsOpen && value != FullScreen) Raylib.ToggleBorderlessWindowed(); }
    }

    /// <summary>Frames a second at most; 0 or less for no limit.</summary>
    public static int FrameCap { get; set; } = 60;

    /// <summary>Lets the next frame begin as soon as something has come from a server or a disk. For screens on which the player only waits.</summary>
    public static bool IsEager { get; set; }

    public static void Open(string title, int width, int height)
    {
        try { Create(title, width, height); }
        catch (Exception e) when (e is DllNotFoundException or BadImageFormatException)
        {
            throw new MissingException("The graphics library could not be loaded; it needs a 64-bit desktop system with OpenGL.");
        }
        Raylib.SetExitKey(KeyboardKey.Null);
        IsOpen = true;
        Renderer.Open();
        Resize(Raylib.GetRenderWidth(), Raylib.GetRenderHeight());
        s_watch.Restart();
        s_last = 0;
    }

    /// <summary>The player cannot drag the window smaller.</summary>
    public static void SetLeastSize(int width, int height) => Raylib.SetWindowMinSize(width, height);

    /// <summary>Gives the window its icon. The painter draws it into the given box.</summary>
    public static unsafe void SetIcon(Action<Painter, SKRect> draw)
    {
        const int Edge = 64;
        using var surface = SKSurface.Create(new SKImageInfo(Edge, Edge));
        var painter = new Painter();
        painter.Begin(surface.Canvas, 1);
        draw(painter, SKRect.Create(Edge, Edge));
        using var icon = new SKBitmap(Edge, Edge, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        surface.ReadPixels(icon.Info, icon.GetPixels(), icon.RowBytes, 0, 0);
        Raylib.SetWindowIcon(new() { Data = (void*)icon.GetPixels(), Width = Edge, Height = Edge, Mipmaps = 1, Format = PixelFormat.UncompressedR8G8B8A8 });
    }

    static unsafe void Create(string title, int width, int height)
    {
        Raylib.SetTraceLogLevel(TraceLogLevel.Warning);
        Raylib.SetTraceLogCallback(&HearWarning);
        // Otherwise the library would stop the whole game, its connections too, for as long as the window is minimised.
        Raylib.SetConfigFlags(ConfigFlags.ResizableWindow | ConfigFlags.AlwaysRunWindow);
        Raylib.InitWindow(width, height, title);
    }

    /// <summary>Hears why no window opens. The library does not survive a start that failed, so the program says why and ends right here.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static unsafe void HearWarning(int level, sbyte* format, sbyte* arguments)
    {
        if (IsOpen) return;
        var text = Logging.GetLogMessage((nint)format, (nint)arguments);
        if (text.Contains("display", StringComparison.OrdinalIgnoreCase) || text.Contains("initialize GLFW"))
            MissingException.Tell("There is no display to open a window on; where DISPLAY is not set, ./play brings a virtual one.");
        // What the window layer says of a missing OpenGL, version or pixel format.
        else if (text.Contains("Failed to") || text.Contains("Error: 65542") || text.Contains("Error: 65543") || text.Contains("Error: 65545"))
            MissingException.Tell("The graphics driver offers no OpenGL 3.3; install or update it (on Debian: libgl1-mesa-dri).");
        else return;
        Environment.Exit(1);
    }

    /// <summary>Runs frames until the player closes the window or the game wants to end.</summary>
    public static void Run()
    {
        while (!Game.WantsToQuit) RunFrame();
    }

    /// <param name="seconds">How much time passes, for those who step by hand; else the clock says it.</param>
    public static void RunFrame(double? seconds = null)
    {
        var now = s_watch.Elapsed.TotalSeconds;
        Statistics.BeginFrame();
        FollowDesktop();
        Game.Step(seconds ?? now - s_last);
        s_last = now;
        ReadDevices();
        if (!Raylib.IsWindowMinimized()) DrawFrame(now);
        Rest(now);
    }

    static void DrawFrame(double began)
    {
        var quality = Quality.Now;
        // A picture that is kept is drawn as finely as possible, however slow the machine.
        var isPicture = s_pictures.Count > 0;
        if (isPicture) Quality.Now = Quality.High;
        Raylib.BeginDrawing();
        if (Camera.Main is null) Raylib.ClearBackground(Raylib_cs.Color.Black);
        Draw(OnDrawWorld);
        ReadDevices();
        Draw(OnDrawUi);
        TakePictures();
        Quality.Now = quality;
        Rlgl.DrawRenderBatchActive();
        ReadDevices();
        if (Gl.IsSoftware) AwaitPicture();
        Raylib.SwapScreenBuffer();
        // Such a frame says nothing about the others.
        if (isPicture) return;
        Statistics.EndFrame();
        Quality.Observe(s_watch.Elapsed.TotalSeconds - began);
    }

    /// <summary>Reads the devices until the picture is drawn. Showing it at once would wait as long, but hear no click meanwhile.</summary>
    static unsafe void AwaitPicture()
    {
        var drawn = Gl.FenceSync(Gl.CommandsComplete, 0);
        while (Gl.ClientWaitSync(drawn, Gl.FlushCommands, 0) == Gl.TimeoutExpired)
        {
            Raylib.WaitTime(LookSeconds / 2);
            ReadDevices();
        }
        Gl.DeleteSync(drawn);
    }

    /// <summary>Waits for the next frame's time. Devices are read meanwhile and once more behind it, so that no input is lost or comes late.</summary>
    static void Rest(double began)
    {
        ReadDevices();
        while (FrameCap > 0 && 1.0 / FrameCap - (s_watch.Elapsed.TotalSeconds - began) is > 0 and var left)
        {
            if (!IsEager) Raylib.WaitTime(Math.Min(left, LookSeconds));
            else Background.Sleep(left);
            ReadDevices();
            if (IsEager) return;
        }
    }

    /// <summary>Runs several times a frame, so that what is done in quick succession stays apart.</summary>
    static void ReadDevices()
    {
        if (ListensToDevices) NativePresses.Read();
        Raylib.PollInputEvents();
        // The library forgets the close button with its next look.
        if (Raylib.WindowShouldClose()) Game.Quit();
        if (ListensToDevices) Devices.Read(Game.Input);
    }

    static void FollowDesktop()
    {
        try
        {
            if (!Raylib.IsWindowMinimized()) Resize(Raylib.GetRenderWidth(), Raylib.GetRenderHeight());
            if (HasFocus == Raylib.IsWindowFocused()) return;
            HasFocus = !HasFocus;
            OnFocus.Invoke(HasFocus);
        }
        catch (Exception e) { Game.Report(e, "window"); }
    }

    static void Draw(Signal phase)
    {
        try { phase.Invoke(); }
        catch (Exception e) { Game.Report(e, "drawing"); }
    }

    public static void Resize(int width, int height)
    {
        width = Math.Max(1, width);
        height = Math.Max(1, height);
        if (width == Width && height == Height) return;
        Width = width;
        Height = height;
        OnResize.Invoke();
    }

    /// <summary>Writes what this frame shows to a PNG file once it is drawn.</summary>
    /// <param name="done">Hears whether that has worked.</param>
    public static void TakePicture(string path, Action<bool>? done = null) => s_pictures.Add((path, done));

    static void TakePictures()
    {
        if (s_pictures.Count == 0) return;
        Rlgl.DrawRenderBatchActive();
        var image = Raylib.LoadImageFromScreen();
        using var pixels = TakePixels(image);
        using var file = pixels.Encode(SKEncodedImageFormat.Png, 100)!;
        foreach (var (path, done) in s_pictures)
        {
            var isWritten = WritePicture(path, file);
            done?.Invoke(isWritten);
        }
        Raylib.UnloadImage(image);
        s_pictures.Clear();
    }

    static unsafe SKPixmap TakePixels(Image image) =>
        new(new SKImageInfo(image.Width, image.Height, SKColorType.Rgba8888, SKAlphaType.Opaque), (nint)image.Data);

    /// <summary>Writes the file in one step: whoever waits for it finds it whole, or not at all.</summary>
    static bool WritePicture(string path, SKData picture)
    {
        try
        {
            using (var stream = File.Create(path + ".part")) picture.SaveTo(stream);
            File.Move(path + ".part", path, overwrite: true);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Write($"The picture {path} could not be written: {e.Message}");
            return false;
        }
    }

    public static void Close()
    {
        if (!IsOpen) return;
        Draw(OnClose);
        Raylib.CloseWindow();
        IsOpen = false;
    }
}

using System.Diagnostics;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Raylib_cs;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Thrown when something that the program needs is missing. The message is shown to the player.</summary>
public sealed class MissingException(string message) : Exception(message)
{
    /// <summary>Writes an error to the console. On Windows, a message box shows it too, because there may be no console.</summary>
    public static void ShowError(string reason, string title = "The game cannot start")
    {
        try { Console.Error.WriteLine(reason); }
        catch (IOException) { }
        if (OperatingSystem.IsWindows()) NativeWinAlert.Error(reason, title);
    }
}

/// <summary>The desktop window. In each frame, it passes time and input to the game, then draws the world and the interface.</summary>
public static class Window
{
    /// <summary>Seconds between two polls of mouse and keyboard while waiting for the next frame.</summary>
    const double PollSeconds = 0.004;

    static readonly Stopwatch s_watch = new();
    static readonly List<(string Path, Action<bool>? Done)> s_pictures = [];

    /// <summary>When the last frame began.</summary>
    static double s_last;

    public static bool IsOpen { get; private set; }

    /// <summary>The size of the drawing surface in pixels. Tests without a window set it through <see cref="Resize"/>.</summary>
    public static int Width { get; private set; } = 1280;
    public static int Height { get; private set; } = 720;
    public static Vector2 Size => new(Width, Height);
    public static Signal OnResize { get; } = new();

    /// <summary>Raised in each frame when OpenGL calls are allowed.</summary>
    public static Signal OnDrawWorld { get; } = new();
    public static Signal OnDrawUi { get; } = new();

    /// <summary>Raised before the OpenGL context is destroyed, so that textures can be released.</summary>
    public static Signal OnClose { get; } = new();

    public static Signal<bool> OnFocus { get; } = new();
    public static bool HasFocus { get; private set; } = true;

    /// <summary>Whether the mouse cursor is a hand, as over everything that can be clicked.</summary>
    public static bool HasHandCursor
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            if (IsOpen) Raylib.SetMouseCursor(value ? MouseCursor.PointingHand : MouseCursor.Default);
        }
    }

    /// <summary>Whether the game receives mouse and keyboard input. False while a script plays it.</summary>
    public static bool ListensToDevices { get; set; } = true;

    public static FrameStatistics Statistics { get; } = new();

    public static bool FullScreen
    {
        get => IsOpen && Raylib.IsWindowState(ConfigFlags.BorderlessWindowMode);
        set { if (IsOpen && value != FullScreen) Raylib.ToggleBorderlessWindowed(); }
    }

    /// <summary>The most frames per second; 0 or less for no limit.</summary>
    public static int FrameCap { get; set; } = 60;

    /// <summary>Starts the next frame as soon as data has arrived from a server or a disk, which shortens loading screens.</summary>
    public static bool WakesOnData { get; set; }

    public static void Open(string title, int width, int height)
    {
        try { Create(title, width, height); }
        catch (Exception e) when (e is DllNotFoundException or BadImageFormatException)
        {
            throw new MissingException("The graphics library could not be loaded; it needs OpenGL, and a PC with an x64 processor or a Mac.");
        }
        Raylib.SetExitKey(KeyboardKey.Null);
        IsOpen = true;
        Renderer.Open();
        Resize(Raylib.GetRenderWidth(), Raylib.GetRenderHeight());
        s_watch.Restart();
        s_last = 0;
    }

    /// <summary>Sets the smallest size that the player can give the window.</summary>
    public static void SetMinimumSize(int width, int height) => Raylib.SetWindowMinSize(width, height);

    /// <summary>Sets the window's icon, which the callback draws into the given rectangle.</summary>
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
        Raylib.SetTraceLogCallback(&HandleWarning);
        // Without AlwaysRunWindow, Raylib would block the game, including its connections, while the window is minimised.
        Raylib.SetConfigFlags(ConfigFlags.ResizableWindow | ConfigFlags.AlwaysRunWindow);
        Raylib.InitWindow(width, height, title);
    }

    /// <summary>Receives Raylib's warnings. Raylib crashes after a failed start, so the program shows the reason and exits right here.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static unsafe void HandleWarning(int level, sbyte* format, sbyte* arguments)
    {
        if (IsOpen) return;
        var text = Logging.GetLogMessage((nint)format, (nint)arguments);
        if (text.Contains("display", StringComparison.OrdinalIgnoreCase) || text.Contains("initialize GLFW"))
            MissingException.ShowError("There is no display to open a window on; where DISPLAY is not set, ./play brings a virtual one.");
        // GLFW's messages and error codes for a missing OpenGL, version or pixel format.
        else if (text.Contains("Failed to") || text.Contains("Error: 65542") || text.Contains("Error: 65543") || text.Contains("Error: 65545"))
            MissingException.ShowError("The graphics driver offers no OpenGL 3.3; install or update it (on Debian: libgl1-mesa-dri).");
        else return;
        Environment.Exit(1);
    }

    /// <summary>Runs frames until the player closes the window or the game wants to end.</summary>
    public static void Run()
    {
        while (!Game.WantsToQuit) RunFrame();
    }

    /// <param name="seconds">The time step; null for the real time since the last frame.</param>
    public static void RunFrame(double? seconds = null)
    {
        var now = s_watch.Elapsed.TotalSeconds;
        Statistics.BeginFrame();
        UpdateSizeAndFocus();
        Game.Step(seconds ?? now - s_last);
        s_last = now;
        ReadDevices();
        if (!Raylib.IsWindowMinimized()) DrawFrame(now);
        WaitForNextFrame(now);
    }

    static void DrawFrame(double began)
    {
        var quality = Quality.Current;
        // Screenshots are drawn at high quality, even on a slow machine.
        var isPicture = s_pictures.Count > 0;
        if (isPicture) Quality.Current = Quality.High;
        Raylib.BeginDrawing();
        if (Camera.Main is null) Raylib.ClearBackground(Raylib_cs.Color.Black);
        Draw(OnDrawWorld);
        ReadDevices();
        Draw(OnDrawUi);
        TakePictures();
        Quality.Current = quality;
        Rlgl.DrawRenderBatchActive();
        ReadDevices();
        if (Gl.IsSoftware) WaitForRenderer();
        Raylib.SwapScreenBuffer();
        // Frames with a screenshot are slower, so they are not measured.
        if (isPicture) return;
        Statistics.EndFrame();
        Quality.Observe(s_watch.Elapsed.TotalSeconds - began);
    }

    /// <summary>Polls input until the software renderer has finished the frame. Swapping buffers would block just as long, but miss clicks.</summary>
    static unsafe void WaitForRenderer()
    {
        var drawn = Gl.FenceSync(Gl.CommandsComplete, 0);
        while (Gl.ClientWaitSync(drawn, Gl.FlushCommands, 0) == Gl.TimeoutExpired)
        {
            Raylib.WaitTime(PollSeconds / 2);
            ReadDevices();
        }
        Gl.DeleteSync(drawn);
    }

    /// <summary>Waits until the next frame is due, and polls input meanwhile.</summary>
    static void WaitForNextFrame(double began)
    {
        ReadDevices();
        while (FrameCap > 0 && 1.0 / FrameCap - (s_watch.Elapsed.TotalSeconds - began) is > 0 and var left)
        {
            if (WakesOnData)
            {
                Background.Sleep(left);
                ReadDevices();
                return;
            }
            Raylib.WaitTime(Math.Min(left, PollSeconds));
            ReadDevices();
        }
    }

    /// <summary>Polls input. It runs several times per frame, so that quick clicks and keys are not merged.</summary>
    static void ReadDevices()
    {
        if (ListensToDevices) NativePresses.Read();
        Raylib.PollInputEvents();
        // Raylib reports a click on the close button only until the next poll.
        if (Raylib.WindowShouldClose()) Game.Quit();
        if (ListensToDevices) Devices.Read(Game.Input);
    }

    static void UpdateSizeAndFocus()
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

    /// <summary>Saves this frame as a PNG file once it is drawn.</summary>
    /// <param name="done">Called with whether the file was saved.</param>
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

    static bool WritePicture(string path, SKData picture)
    {
        try
        {
            DataFolder.WriteAtomically(path, picture.AsSpan());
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

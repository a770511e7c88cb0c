using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>The 2D user interface: lays out its elements and draws their layers.</summary>
public static class Screen
{
    /// <summary>The longest side of a layer's texture.</summary>
    internal const int MaxPixels = 8192;

    static readonly Painter s_painter = new();
    static Vector2 s_pixels = new(1920, 1080);

    static Screen()
    {
        Game.OnInput.AddPermanentListener(Pointer.Update);
        Game.OnInput.AddPermanentListener(Focus.Update);
        Game.OnLayout.AddPermanentListener(Layout);
        WindowDevice.Attach();
        Game.OnRestart(static () =>
        {
            LayerOrder.Reset();
            Motion.Reset();
            Pointer.Reset();
            Focus.Reset();
        });
    }

    /// <summary>Draws the layers. If null, everything works but nothing is drawn.</summary>
    public static ILayerDevice? Device
    {
        get;
        set
        {
            if (field == value) return;
            // Textures must be freed by the device that created them.
            foreach (var layer in LayerOrder.All) layer.Layer.Free();
            field = value;
            foreach (var layer in LayerOrder.All) layer.Layer.RepaintAll();
        }
    }

    /// <summary>Pixels per unit.</summary>
    public static float Scale { get; private set; } = 1;

    /// <summary>The size of the screen in units: at least 1920 × 1080 at any aspect ratio, so that nothing overlaps.</summary>
    public static Vector2 Size => s_pixels / Scale;

    internal static SKRect Area => new(0, 0, s_pixels.X, s_pixels.Y);

    /// <summary>A layer that covers the whole screen. If set, no other one is drawn.</summary>
    public static Element? OnlyLayer { get; set; }

    /// <summary>Counts redrawn pixels, for measurements and tests.</summary>
    public static long PixelsDrawn { get; internal set; }

    internal static bool LayoutIsStale { get; set; }

    /// <summary>Whether something has moved or faded since the last <see cref="Locate"/>.</summary>
    internal static bool PlacesAreStale { get; set; }

    /// <summary>Sets the size of the drawing surface in pixels.</summary>
    public static void Resize(int width, int height)
    {
        var size = new Vector2(Math.Max(1, width), Math.Max(1, height));
        if (size == s_pixels) return;
        s_pixels = size;
        var scale = Math.Min(size.X / 1920, size.Y / 1080);
        LayoutIsStale = true;
        if (scale == Scale) return;
        Scale = scale;
        Refresh();
    }

    /// <summary>Lays out and redraws everything, for example after a change of language.</summary>
    public static void Refresh()
    {
        LayerOrder.Update();
        // Hidden windows too, because they would show their cached text later.
        foreach (var element in Game.Root.All<Element>()) element.DiscardMeasure();
        foreach (var layer in LayerOrder.All) layer.Layer.RepaintAll();
        LayoutIsStale = true;
    }

    static void Layout()
    {
        Motion.Update();
        Arrange();
        LabelPlacement.PlaceLabels();
        Locate();
    }

    /// <summary>Updates the layout now instead of at the end of the frame.</summary>
    public static void UpdateLayout()
    {
        Arrange();
        Locate();
    }

    static void Arrange()
    {
        LayerOrder.Update();
        // A layout may add elements, for example rows of long lists. These need another round.
        for (var round = 0; round < 4 && LayoutIsStale; round++)
        {
            LayoutIsStale = false;
            var size = Size;
            foreach (var root in LayerOrder.Roots) root.ArrangeOn(size);
            LayerOrder.Update();
        }
    }

    static void Locate()
    {
        PlacesAreStale = false;
        foreach (var layer in LayerOrder.All) layer.Locate(Scale);
    }

    /// <summary>Redraws what changed and shows all layers on the device.</summary>
    public static void Draw()
    {
        if (Device is not { } device) return;
        if (PlacesAreStale) Locate();
        foreach (var layer in LayerOrder.All)
        {
            if (layer.ScreenAlpha <= 0 || OnlyLayer is not null && layer != OnlyLayer) continue;
            if (layer is CameraView { Picture: { } picture } view) Show(view, picture, device);
            layer.Layer.Refresh(device, s_painter);
            layer.Layer.Show(device);
        }
    }

    static void Show(CameraView view, CameraPicture picture, ILayerDevice device)
    {
        // Camera textures are stored upside down.
        var matrix = Matrix3x2.CreateTranslation(0, -picture.Height)
            * Matrix3x2.CreateScale(view.Box.Width * Scale / picture.Width, -view.Box.Height * Scale / picture.Height) * view.ToScreen;
        if (picture.Texture > 0) device.Draw((int)picture.Texture, picture.Width, picture.Height, matrix, view.ScreenAlpha, view.ScreenClip);
        else if (device is BitmapDevice && Camera.Of(picture) is { } eye)
        {
            // Without a window no camera renders, so the CPU sketches the models.
            var sketch = device.Create(picture.Width, picture.Height);
            device.Write(sketch, SKRectI.Create(picture.Width, picture.Height), Figures.RenderOnCpu(eye), picture.Width);
            device.Draw(sketch, picture.Width, picture.Height, matrix, view.ScreenAlpha, view.ScreenClip);
            device.Free(sketch);
        }
    }

    /// <summary>The topmost element that takes the pointer at a point of the screen, in pixels.</summary>
    public static Element? Hit(Vector2 pixels)
    {
        for (var i = LayerOrder.All.Count - 1; i >= 0; i--)
        {
            var layer = LayerOrder.All[i];
            if (!layer.IsOn || !layer.IsReachable || !layer.ScreenClip.Contains(pixels.X, pixels.Y)) continue;
            if (!Matrix3x2.Invert(layer.ToScreen, out var inverse)) continue;
            if (layer.Find(Vector2.Transform(pixels, inverse) / Scale) is { } found) return VeilOver(found) ?? found;
        }
        return null;
    }

    /// <summary>The veiled window that contains an element, if any. Nothing in it can be used.</summary>
    static WindowFrame? VeilOver(Element? found)
    {
        for (; found is not null; found = found.Parent)
            if (found is WindowFrame { IsVeiled: true } frame) return frame;
        return null;
    }

    /// <summary>Whether the pointer is over an element, or its press belongs to one. Then a click doesn't affect the world.</summary>
    public static bool IsPointerOver => Pointer.Over is not null || Pointer.IsTaken;

    /// <summary>Converts screen pixels to units.</summary>
    public static Vector2 ToUnits(Vector2 pixels) => pixels / Scale;

    /// <summary>
    /// Finds an element by its path, like "Login/_account". Each part may be at any depth below the previous one. Elements without
    /// a name are found by their type, as in "_list/Button". Visible elements are preferred.
    /// </summary>
    public static T? Find<T>(string path, Node? below = null) where T : class
    {
        var names = path.Split('/');
        return Find<T>(below ?? Game.Root, names, onlyVisible: true) ?? Find<T>(below ?? Game.Root, names, onlyVisible: false);
    }

    static T? Find<T>(Node node, ReadOnlySpan<string> names, bool onlyVisible) where T : class
    {
        foreach (var child in node.Children)
        {
            if (onlyVisible && !child.ActiveInTree) continue;
            if (Matches(child, names[0]))
            {
                var found = names.Length == 1 ? child.Get<T>() : Find<T>(child, names[1..], onlyVisible);
                if (found is not null) return found;
            }
            if (Find<T>(child, names, onlyVisible) is { } deeper) return deeper;
        }
        return null;
    }

    static bool Matches(Node node, string name) =>
        node.Name != "" ? node.Name == name : node.Components.Count > 0 && node.Components[0].GetType().Name == name;
}

using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Everything flat on the screen: lays it out, keeps its layers, shows them.</summary>
public static class Screen
{
    /// <summary>The longest side of a layer's texture.</summary>
    internal const int MostPixels = 8192;

    static readonly Painter s_painter = new();
    static Vector2 s_pixels = new(1920, 1080);

    static Screen()
    {
        Game.OnInput.Bind(Pointer.Update);
        Game.OnInput.Bind(Focus.Update);
        Game.OnLayout.Bind(Layout);
        WindowDevice.Attach();
        Game.OnRestart(static () =>
        {
            LayerOrder.Reset();
            Motion.Reset();
            Pointer.Reset();
            Focus.Reset();
        });
    }

    /// <summary>Where the layers show. Without a device everything works and nothing is drawn.</summary>
    public static ILayerDevice? Device
    {
        get;
        set
        {
            if (field == value) return;
            // Each texture goes back to the device that made it.
            foreach (var layer in LayerOrder.All) layer.Layer.Free();
            field = value;
            foreach (var layer in LayerOrder.All) layer.Layer.Drop();
        }
    }

    /// <summary>Pixels to a unit.</summary>
    public static float Scale { get; private set; } = 1;

    /// <summary>The screen in units: at least 1920 × 1080, so that nothing overlaps on screens of another shape.</summary>
    public static Vector2 Size => s_pixels / Scale;

    internal static SKRect Area => new(0, 0, s_pixels.X, s_pixels.Y);

    /// <summary>A layer that covers everything; while there is one, no other is drawn.</summary>
    public static Element? Alone { get; set; }

    /// <summary>Counts the pixels that were drawn anew, for measurements and tests.</summary>
    public static long PixelsDrawn { get; internal set; }

    internal static bool LayoutIsStale { get; set; }

    /// <summary>Something has moved or faded since the layers were last located.</summary>
    internal static bool PlacesAreStale { get; set; }

    /// <summary>Takes the size of the drawing surface in pixels.</summary>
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

    /// <summary>Measures and draws everything anew, as after a change of language.</summary>
    public static void Refresh()
    {
        LayerOrder.Update();
        // Hidden windows too, for they show later what they keep now.
        foreach (var element in Game.Root.All<Element>()) element.Forget();
        foreach (var layer in LayerOrder.All) layer.Layer.Drop();
        LayoutIsStale = true;
    }

    static void Layout()
    {
        Motion.Update();
        Arrange();
        LabelRoom.Share();
        Locate();
    }

    /// <summary>Lays out what changed, now instead of at the end of the frame.</summary>
    public static void Settle()
    {
        Arrange();
        Locate();
    }

    static void Arrange()
    {
        LayerOrder.Update();
        // A layout may bring new elements, as long lists do; they settle in the next round.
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
            if (layer.ScreenAlpha <= 0 || Alone is not null && layer != Alone) continue;
            if (layer is CameraView { Picture: { } picture } view) Show(view, picture, device);
            layer.Layer.Refresh(device, s_painter);
            layer.Layer.Show(device);
        }
    }

    static void Show(CameraView view, CameraPicture picture, ILayerDevice device)
    {
        // The device keeps pictures of cameras upside down.
        var matrix = Matrix3x2.CreateTranslation(0, -picture.Height)
            * Matrix3x2.CreateScale(view.Box.Width * Scale / picture.Width, -view.Box.Height * Scale / picture.Height) * view.ToScreen;
        if (picture.Texture > 0) device.Draw((int)picture.Texture, picture.Width, picture.Height, matrix, view.ScreenAlpha, view.ScreenClip);
        else if (device is BitmapDevice && Camera.Of(picture) is { } eye)
        {
            // Without a window no camera takes its picture, so the processor sketches the figures.
            var sketch = device.Create(picture.Width, picture.Height);
            device.Write(sketch, SKRectI.Create(picture.Width, picture.Height), Figures.Sketch(eye), picture.Width);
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

    /// <summary>The veiled window around an element, if any: behind a veil nothing can be used.</summary>
    static WindowFrame? VeilOver(Element? found)
    {
        for (; found is not null; found = found.Parent)
            if (found is WindowFrame { IsVeiled: true } frame) return frame;
        return null;
    }

    /// <summary>Whether anything flat lies under the pointer or holds its press, so that a click doesn't mean the world.</summary>
    public static bool IsPointerOver => Pointer.Over is not null || Pointer.IsTaken;

    /// <summary>From pixels of the screen to units.</summary>
    public static Vector2 ToUnits(Vector2 pixels) => pixels / Scale;

    /// <summary>
    /// An element by its path, like "Login/_account"; each part may lie at any depth below the one before. Elements that no
    /// field holds answer to their type, as in "_list/Button". Elements that show are preferred.
    /// </summary>
    public static T? Find<T>(string path, Node? below = null) where T : class
    {
        var names = path.Split('/');
        return Find<T>(below ?? Game.Root, names, shown: true) ?? Find<T>(below ?? Game.Root, names, shown: false);
    }

    static T? Find<T>(Node node, ReadOnlySpan<string> names, bool shown) where T : class
    {
        foreach (var child in node.Children)
        {
            if (shown && !child.ActiveInTree) continue;
            if (AnswersTo(child, names[0]))
            {
                var found = names.Length == 1 ? child.Get<T>() : Find<T>(child, names[1..], shown);
                if (found is not null) return found;
            }
            if (Find<T>(child, names, shown) is { } deeper) return deeper;
        }
        return null;
    }

    static bool AnswersTo(Node node, string name) =>
        node.Name != "" ? node.Name == name : node.Components.Count > 0 && node.Components[0].GetType().Name == name;
}

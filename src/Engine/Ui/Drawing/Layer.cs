using System.Buffers;
using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Draws the layers, to the window or to a bitmap.</summary>
public interface ILayerDevice
{
    /// <summary>Whether frames are drawn continuously, so that a large layer may be painted in the background and show in a later frame.</summary>
    bool IsLive { get; }

    int Create(int width, int height);

    /// <summary>Replaces part of a texture with premultiplied RGBA pixels.</summary>
    /// <param name="rowLength">The number of pixels from the start of a row to the start of the next.</param>
    void Write(int texture, SKRectI area, ReadOnlySpan<byte> pixels, int rowLength);

    void Free(int texture);

    /// <summary>Draws a texture of this size. The matrix maps its pixels to the screen's.</summary>
    void Draw(int texture, int width, int height, in Matrix3x2 matrix, float alpha, SKRect clip);
}

/// <summary>The texture of an element and its children. Only changed areas are repainted.</summary>
sealed class Layer(Element top)
{
    const int MaxDirtyAreas = 6;

    /// <summary>The size of a first image that would delay a frame, in square units: about a small dialog.</summary>
    const int LargeImage = 60_000;

    /// <summary>The size of a change that would delay a frame: about half a narrow window.</summary>
    const int LargeChange = 110_000;

    static readonly SKRect s_everywhere = new(-1e6f, -1e6f, 1e6f, 1e6f);

    // All layers are painted on one shared surface, at its top left corner.
    static byte[] s_pixels = [];
    static SKSurface? s_surface;
    static SKSizeI s_surfaceSize;

    readonly SKRectI[] _dirty = new SKRectI[MaxDirtyAreas];
    int _dirtyCount;
    int _texture;

    /// <summary>The part of the layer that the texture covers, in pixels.</summary>
    SKRectI _area;

    /// <summary>The last frame in which the layer was shown.</summary>
    long _lastShown = -1;

    /// <summary>The pixels that a background thread is painting for <see cref="_paintingPart"/> of the texture.</summary>
    Task<byte[]>? _painting;
    SKRectI _paintingPart;

    /// <summary>Whether the background thread paints the texture's first image, so that there is nothing to show yet.</summary>
    bool _isFirstImage;

    /// <summary>The number of entries of a root in <see cref="LayerOrder.All"/>: itself and the layers inside it. 0 for other layers.</summary>
    public int EntryCount { get; set; }

    /// <summary>Marks an area for repainting, in units of the layer.</summary>
    public void MarkDirty(SKRect area) => Add(ToPixels(area));

    static SKRectI ToPixels(SKRect area)
    {
        var scale = Screen.Scale;
        // The painter rounds edges to whole pixels, so they move by up to half a pixel.
        return new(
            (int)MathF.Floor(area.Left * scale - 0.5f), (int)MathF.Floor(area.Top * scale - 0.5f),
            (int)MathF.Ceiling(area.Right * scale + 0.5f), (int)MathF.Ceiling(area.Bottom * scale + 0.5f));
    }

    void Add(SKRectI area)
    {
        // Areas are merged if that adds few pixels, or if there are too many.
        for (var i = 0; i < _dirtyCount; i++)
        {
            var both = SKRectI.Union(_dirty[i], area);
            if (both == _dirty[i]) return;
            var addsFewPixels = Size(both) <= (Size(_dirty[i]) + Size(area)) * 5 / 4;
            if (!addsFewPixels && _dirtyCount < MaxDirtyAreas) continue;
            _dirty[i] = _dirty[--_dirtyCount];
            Add(both);
            return;
        }
        _dirty[_dirtyCount++] = area;
    }

    static long Size(SKRectI area) => (long)area.Width * area.Height;

    /// <summary>Repaints what has changed in the texture.</summary>
    public void Refresh(ILayerDevice device, Painter painter)
    {
        if (_painting is not null && !TakePainting(device)) return;
        if (_dirtyCount == 0) return;
        var isFadingIn = _texture == 0 && top.ScreenAlpha < 1;
        var isNew = Fit(device);
        var hasJustShown = _lastShown == Game.Clock.Frame - 1;
        // An image may be late only while the layer starts to fade in, or while the previous image is still shown.
        var mayBeLate = device.IsLive && (isNew ? isFadingIn : hasJustShown);
        var whole = _dirty[0];
        var pixels = 0L;
        foreach (ref var part in _dirty.AsSpan(0, _dirtyCount))
        {
            part = SKRectI.Intersect(part, _area);
            if (part.Width > 0 && part.Height > 0)
            {
                whole = SKRectI.Union(whole, part);
                pixels += Size(part);
            }
        }
        var isLarge = pixels > (isNew ? LargeImage : LargeChange) * Screen.Scale * Screen.Scale;
        if (mayBeLate && isLarge)
        {
            _isFirstImage = isNew;
            BeginPainting(painter, SKRectI.Intersect(whole, _area));
        }
        else
        {
            foreach (var part in _dirty.AsSpan(0, _dirtyCount))
                if (part.Width > 0 && part.Height > 0) DrawPart(device, painter, part);
        }
        _dirtyCount = 0;
    }

    /// <summary>
    /// Fits the texture to the layer's content, and returns whether that took a new one. A texture is kept until less than a third
    /// of it is needed.
    /// </summary>
    bool Fit(ILayerDevice device)
    {
        var bounds = SKRect.Empty;
        top.AddBounds(ref bounds, s_everywhere);
        var needed = bounds.IsEmpty ? default : ToPixels(bounds);
        if (needed.Width > Screen.MaxPixels || needed.Height > Screen.MaxPixels)
            needed = new(needed.Left, needed.Top, Math.Min(needed.Right, needed.Left + Screen.MaxPixels),
                Math.Min(needed.Bottom, needed.Top + Screen.MaxPixels));
        var fits = _texture != 0 && SKRectI.Union(_area, needed) == _area && Size(needed) * 3 >= Size(_area);
        if (fits) return false;
        Free();
        if (needed.Width <= 0 || needed.Height <= 0) return true;
        _area = needed;
        _texture = device.Create(needed.Width, needed.Height);
        _dirty[0] = needed;
        _dirtyCount = 1;
        return true;
    }

    void DrawPart(ILayerDevice device, Painter painter, SKRectI part)
    {
        var canvas = CanvasFor(part.Width, part.Height);
        var saved = canvas.Save();
        canvas.ClipRect(SKRect.Create(part.Width, part.Height));
        canvas.Clear(SKColors.Transparent);
        canvas.Translate(-part.Left, -part.Top);
        painter.Begin(canvas, Screen.Scale, s_pixels, s_surfaceSize.Width);
        top.Paint(painter);
        canvas.RestoreToCount(saved);
        part.Offset(-_area.Left, -_area.Top);
        device.Write(_texture, part, s_pixels, s_surfaceSize.Width);
        Screen.PixelsDrawn += part.Width * part.Height;
    }

    /// <summary>Records the drawing commands and replays them on a background thread.</summary>
    void BeginPainting(Painter painter, SKRectI part)
    {
        using var recorder = new SKPictureRecorder();
        var canvas = recorder.BeginRecording(SKRect.Create(part.Width, part.Height));
        canvas.Translate(-part.Left, -part.Top);
        painter.Begin(canvas, Screen.Scale);
        top.Paint(painter);
        var commands = recorder.EndRecording();
        var size = part.Size;
        part.Offset(-_area.Left, -_area.Top);
        _painting = Background.Run(() => Replay(commands, size));
        _paintingPart = part;
    }

    static unsafe byte[] Replay(SKPicture commands, SKSizeI size)
    {
        var pixels = ArrayPool<byte>.Shared.Rent(size.Width * size.Height * 4);
        fixed (byte* first = pixels)
        {
            using var surface = SKSurface.Create(new SKImageInfo(size.Width, size.Height, SKColorType.Rgba8888, SKAlphaType.Premul), (nint)first, size.Width * 4);
            surface.Canvas.Clear(SKColors.Transparent);
            commands.Playback(surface.Canvas);
        }
        commands.Dispose();
        return pixels;
    }

    bool TakePainting(ILayerDevice device)
    {
        if (_painting is not { IsCompleted: true } painting) return false;
        _painting = null;
        device.Write(_texture, _paintingPart, painting.Result, _paintingPart.Width);
        ArrayPool<byte>.Shared.Return(painting.Result);
        Screen.PixelsDrawn += Size(_paintingPart);
        return true;
    }

    static SKCanvas CanvasFor(int width, int height)
    {
        if (s_surface is not null && width <= s_surfaceSize.Width && height <= s_surfaceSize.Height) return s_surface.Canvas;
        s_surface?.Dispose();
        s_surfaceSize = new(Math.Max(width, s_surfaceSize.Width), Math.Max(height, s_surfaceSize.Height));
        s_pixels = GC.AllocateUninitializedArray<byte>(s_surfaceSize.Width * s_surfaceSize.Height * 4, pinned: true);
        s_surface = SKSurface.Create(new SKImageInfo(s_surfaceSize.Width, s_surfaceSize.Height, SKColorType.Rgba8888, SKAlphaType.Premul),
            Marshal.UnsafeAddrOfPinnedArrayElement(s_pixels, 0), s_surfaceSize.Width * 4);
        return s_surface.Canvas;
    }

    public void Show(ILayerDevice device)
    {
        if (_texture == 0 || top.ScreenAlpha <= 0 || top.ScreenClip.IsEmpty) return;
        // The layer counts as shown even before its first image is ready, so that changes until then may also be painted in the
        // background.
        _lastShown = Game.Clock.Frame;
        if (_painting is not null && _isFirstImage) return;
        var matrix = Matrix3x2.CreateTranslation(_area.Left, _area.Top) * top.ToScreen;
        device.Draw(_texture, _area.Width, _area.Height, matrix, top.ScreenAlpha, top.ScreenClip);
    }

    public void Free()
    {
        if (_texture != 0) Screen.Device?.Free(_texture);
        _texture = 0;
        _area = default;
        _painting = null;
    }

    /// <summary>Discards the texture and marks everything for repainting, as after a change of scale.</summary>
    public void RepaintAll()
    {
        Free();
        _dirtyCount = 0;
        var bounds = SKRect.Empty;
        top.AddBounds(ref bounds, s_everywhere);
        if (!bounds.IsEmpty) Add(ToPixels(bounds));
    }
}

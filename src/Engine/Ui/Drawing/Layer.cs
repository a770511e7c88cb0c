using System.Buffers;
using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Shows the layers, in the window or in a bitmap.</summary>
public interface ILayerDevice
{
    /// <summary>Whether frames follow each other, so that another thread may paint a large layer while the next frame is made.</summary>
    bool IsLive { get; }

    int Create(int width, int height);

    /// <summary>Replaces a part of a texture with pixels of premultiplied RGBA.</summary>
    /// <param name="rowLength">How many pixels lie from the beginning of a row to that of the next.</param>
    void Write(int texture, SKRectI area, ReadOnlySpan<byte> pixels, int rowLength);

    void Free(int texture);

    /// <summary>Draws a texture of this size; the matrix leads from its pixels to those of the screen.</summary>
    void Draw(int texture, int width, int height, in Matrix3x2 matrix, float alpha, SKRect clip);
}

/// <summary>The texture of an element and of all that lies in it, redrawn only where something changed.</summary>
sealed class Layer(Element top)
{
    const int MostParts = 6;

    /// <summary>Square units from which a first picture would hold up a frame: that of a small dialog.</summary>
    const int Large = 60_000;

    /// <summary>Square units from which a change would hold up a frame: that of half a narrow window.</summary>
    const int LargeChange = 110_000;

    static readonly SKRect s_everywhere = new(-1e6f, -1e6f, 1e6f, 1e6f);

    // All layers draw on one sheet, from its upper left corner.
    static byte[] s_pixels = [];
    static SKSurface? s_sheet;
    static SKSizeI s_sheetSize;

    readonly SKRectI[] _dirty = new SKRectI[MostParts];
    int _dirtyCount;
    int _texture;

    /// <summary>The part of the layer that lies in the texture, in pixels.</summary>
    SKRectI _area;

    /// <summary>The last frame in which the layer showed.</summary>
    long _shownIn = -1;

    /// <summary>The pixels that another thread is painting, for a part of the texture.</summary>
    Task<byte[]>? _painting;
    SKRectI _paintingPart;

    /// <summary>Whether the other thread paints the texture's first picture, so that there is nothing to show yet.</summary>
    bool _isFirstPicture;

    /// <summary>How many entries a root has in <see cref="LayerOrder.All"/>: itself and the layers inside it. 0 for others.</summary>
    public int PlacesInOrder { get; set; }

    /// <summary>Says that an area looks different now, in units of the layer.</summary>
    public void MarkDirty(SKRect area) => Add(Around(area));

    static SKRectI Around(SKRect area)
    {
        var scale = Screen.Scale;
        // The painter moves edges to whole pixels, up to half a pixel away.
        return new(
            (int)MathF.Floor(area.Left * scale - 0.5f), (int)MathF.Floor(area.Top * scale - 0.5f),
            (int)MathF.Ceiling(area.Right * scale + 0.5f), (int)MathF.Ceiling(area.Bottom * scale + 0.5f));
    }

    void Add(SKRectI area)
    {
        // Parts are drawn together if that is hardly more to draw, or if there are too many.
        for (var i = 0; i < _dirtyCount; i++)
        {
            var both = SKRectI.Union(_dirty[i], area);
            if (both == _dirty[i]) return;
            var isNearlyAsSmall = Size(both) <= (Size(_dirty[i]) + Size(area)) * 5 / 4;
            if (!isNearlyAsSmall && _dirtyCount < MostParts) continue;
            _dirty[i] = _dirty[--_dirtyCount];
            Add(both);
            return;
        }
        _dirty[_dirtyCount++] = area;
    }

    static long Size(SKRectI area) => (long)area.Width * area.Height;

    /// <summary>Brings the texture up to date.</summary>
    public void Refresh(ILayerDevice device, Painter painter)
    {
        if (_painting is not null && !TakePainting(device)) return;
        if (_dirtyCount == 0) return;
        var isFadingIn = _texture == 0 && top.ScreenAlpha < 1;
        var isBlank = Fit(device);
        var hasJustShown = _shownIn == Game.Clock.Frame - 1;
        // Only a picture that nobody can see yet, or that the old one stands in for, may come a frame late.
        var mayWait = device.IsLive && (isBlank ? isFadingIn : hasJustShown);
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
        var isLarge = pixels > (isBlank ? Large : LargeChange) * Screen.Scale * Screen.Scale;
        if (mayWait && isLarge)
        {
            _isFirstPicture = isBlank;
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
    /// Makes the texture as large as what is drawn in the layer, and says whether that took a new one. A texture is kept
    /// until less than a third of it is needed.
    /// </summary>
    bool Fit(ILayerDevice device)
    {
        var bounds = SKRect.Empty;
        top.AddBounds(ref bounds, s_everywhere);
        var needed = bounds.IsEmpty ? default : Around(bounds);
        if (needed.Width > Screen.MostPixels || needed.Height > Screen.MostPixels)
            needed = new(needed.Left, needed.Top, Math.Min(needed.Right, needed.Left + Screen.MostPixels),
                Math.Min(needed.Bottom, needed.Top + Screen.MostPixels));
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
        var canvas = SheetFor(part.Width, part.Height);
        var saved = canvas.Save();
        canvas.ClipRect(SKRect.Create(part.Width, part.Height));
        canvas.Clear(SKColors.Transparent);
        canvas.Translate(-part.Left, -part.Top);
        painter.Begin(canvas, Screen.Scale, s_pixels, s_sheetSize.Width);
        top.Paint(painter);
        canvas.RestoreToCount(saved);
        part.Offset(-_area.Left, -_area.Top);
        device.Write(_texture, part, s_pixels, s_sheetSize.Width);
        Screen.PixelsDrawn += part.Width * part.Height;
    }

    /// <summary>Notes the strokes, and lets another thread fill the pixels.</summary>
    void BeginPainting(Painter painter, SKRectI part)
    {
        using var recorder = new SKPictureRecorder();
        var canvas = recorder.BeginRecording(SKRect.Create(part.Width, part.Height));
        canvas.Translate(-part.Left, -part.Top);
        painter.Begin(canvas, Screen.Scale);
        top.Paint(painter);
        var strokes = recorder.EndRecording();
        var size = part.Size;
        part.Offset(-_area.Left, -_area.Top);
        _painting = Background.Run(() => Fill(strokes, size));
        _paintingPart = part;
    }

    static unsafe byte[] Fill(SKPicture strokes, SKSizeI size)
    {
        var pixels = ArrayPool<byte>.Shared.Rent(size.Width * size.Height * 4);
        fixed (byte* first = pixels)
        {
            using var sheet = SKSurface.Create(new SKImageInfo(size.Width, size.Height, SKColorType.Rgba8888, SKAlphaType.Premul), (nint)first, size.Width * 4);
            sheet.Canvas.Clear(SKColors.Transparent);
            strokes.Playback(sheet.Canvas);
        }
        strokes.Dispose();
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

    static SKCanvas SheetFor(int width, int height)
    {
        if (s_sheet is not null && width <= s_sheetSize.Width && height <= s_sheetSize.Height) return s_sheet.Canvas;
        s_sheet?.Dispose();
        s_sheetSize = new(Math.Max(width, s_sheetSize.Width), Math.Max(height, s_sheetSize.Height));
        s_pixels = GC.AllocateUninitializedArray<byte>(s_sheetSize.Width * s_sheetSize.Height * 4, pinned: true);
        s_sheet = SKSurface.Create(new SKImageInfo(s_sheetSize.Width, s_sheetSize.Height, SKColorType.Rgba8888, SKAlphaType.Premul),
            Marshal.UnsafeAddrOfPinnedArrayElement(s_pixels, 0), s_sheetSize.Width * 4);
        return s_sheet.Canvas;
    }

    public void Show(ILayerDevice device)
    {
        if (_texture == 0 || top.ScreenAlpha <= 0 || top.ScreenClip.IsEmpty) return;
        // The layer counts as shown even while its first picture is being painted, so that a page which the server sends meanwhile
        // may wait like any other.
        _shownIn = Game.Clock.Frame;
        if (_painting is not null && _isFirstPicture) return;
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

    /// <summary>Has everything drawn anew, as after a change of scale.</summary>
    public void Drop()
    {
        Free();
        _dirtyCount = 0;
        var bounds = SKRect.Empty;
        top.AddBounds(ref bounds, s_everywhere);
        if (!bounds.IsEmpty) Add(Around(bounds));
    }
}

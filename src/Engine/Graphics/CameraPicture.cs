using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A texture that a second camera draws into, for a window of the interface. Its background is transparent.</summary>
public sealed class CameraPicture(int width, int height) : IDisposable
{
    public int Width { get; } = Math.Max(1, width);
    public int Height { get; } = Math.Max(1, height);

    internal Target? Target { get; set; }

    /// <summary>The OpenGL texture id; 0 before the first drawing. Row 0 is at the bottom.</summary>
    public uint Texture => Target?.Color ?? 0;

    /// <summary>Saves the image that was drawn last as a PNG file.</summary>
    public unsafe void Save(string path)
    {
        using var read = new SKBitmap(Width, Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        (Target ?? throw new InvalidOperationException("The camera has not drawn yet.")).Use();
        Gl.ReadPixels(0, 0, Width, Height, Gl.Rgba, Gl.UnsignedByte, (void*)read.GetPixels());
        Gl.BindFramebuffer(Gl.Framebuffer, 0);
        Gl.Viewport(0, 0, Window.Width, Window.Height);
        using var upright = SKSurface.Create(read.Info);
        upright.Canvas.Scale(1, -1, 0, Height / 2f);
        using var drawn = SKImage.FromBitmap(read);
        upright.Canvas.DrawImage(drawn, 0, 0, SKSamplingOptions.Default);
        using var picture = upright.Snapshot();
        BitmapDevice.Save(picture, path);
    }

    public void Dispose()
    {
        Target?.Dispose();
        Target = null;
    }
}

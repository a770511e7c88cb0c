using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A texture of the 3D world. Any thread may create it. It is uploaded when first drawn, and freed after its garbage collection.</summary>
public sealed unsafe class Texture
{
    static readonly ConcurrentQueue<uint> s_collected = new();

    /// <summary>The image and its mipmaps; empty after the upload.</summary>
    byte[][] _levels;
    uint _id;

    /// <summary>Takes RGBA that is not premultiplied, top row first.</summary>
    public Texture(int width, int height, byte[] pixels)
    {
        if (pixels.Length != width * height * 4) throw new ArgumentException("The number of pixels does not match the size.", nameof(pixels));
        Width = width;
        Height = height;
        _levels = [pixels];
        // OpenGL could generate the mipmaps too, but a software renderer takes many times as long.
        while (width > 1 || height > 1)
        {
            _levels = [.. _levels, Halve(_levels[^1], width, height)];
            width = Math.Max(1, width / 2);
            height = Math.Max(1, height / 2);
        }
    }

    static byte[] Halve(byte[] pixels, int width, int height)
    {
        const uint Even = 0x00FF00FF, Round = 0x00020002;
        var half = Math.Max(1, width / 2);
        var rows = Math.Max(1, height / 2);
        var right = width > 1 ? 1 : 0;
        var below = height > 1 ? width : 0;
        var result = new byte[half * rows * 4];
        var from = MemoryMarshal.Cast<byte, uint>(pixels.AsSpan());
        var to = MemoryMarshal.Cast<byte, uint>(result.AsSpan());
        for (var y = 0; y < rows; y++)
            for (var x = 0; x < half; x++)
            {
                var at = 2 * y * width + 2 * x;
                var a = from[at];
                var b = from[at + right];
                var c = from[at + below];
                var d = from[at + below + right];
                // Two channels are added at once: red and blue, then green and alpha.
                var even = (a & Even) + (b & Even) + (c & Even) + (d & Even) + Round;
                var odd = (a >> 8 & Even) + (b >> 8 & Even) + (c >> 8 & Even) + (d >> 8 & Even) + Round;
                to[y * half + x] = even >> 2 & Even | (odd >> 2 & Even) << 8;
            }
        return result;
    }

    ~Texture()
    {
        if (_id != 0) s_collected.Enqueue(_id);
    }

    public int Width { get; }
    public int Height { get; }

    /// <summary>Whether the texture repeats. Set it before the first <see cref="Bind"/>.</summary>
    internal bool Tiles { get; set; }

    /// <summary>Reads an image file. Colours are not premultiplied, because alpha may hold other data.</summary>
    public static Texture Read(byte[] file)
    {
        using var codec = PictureFile.Open(file);
        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        var pixels = new byte[info.BytesSize];
        fixed (byte* first = pixels)
            if (codec.GetPixels(info, (nint)first) is not SKCodecResult.Success) throw PictureFile.Damaged();
        return new Texture(info.Width, info.Height, pixels);
    }

    internal void Bind(uint unit)
    {
        Gl.ActiveTexture(Gl.Texture0 + unit);
        if (_id == 0) Upload();
        else Gl.BindTexture(Gl.Texture2D, _id);
    }

    void Upload()
    {
        uint id;
        Gl.GenTextures(1, &id);
        _id = id;
        Gl.BindTexture(Gl.Texture2D, id);
        // Set before the upload, so that the driver allocates all levels at once. Blending two levels is too slow on the CPU.
        Gl.TexParameteri(Gl.Texture2D, Gl.MinFilter, (int)(Gl.IsSoftware ? Gl.LinearMipmapNearest : Gl.LinearMipmapLinear));
        Gl.TexParameteri(Gl.Texture2D, Gl.MagFilter, (int)Gl.Linear);
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapS, (int)(Tiles ? Gl.Repeat : Gl.ClampToEdge));
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapT, (int)(Tiles ? Gl.Repeat : Gl.ClampToEdge));
        for (var level = 0; level < _levels.Length; level++)
            fixed (byte* pixels = _levels[level])
                Gl.TexImage2D(Gl.Texture2D, level, (int)Gl.Rgba8, Math.Max(1, Width >> level), Math.Max(1, Height >> level), 0,
                    Gl.Rgba, Gl.UnsignedByte, pixels);
        _levels = [];
    }

    /// <summary>Deletes the textures that were garbage-collected since the last frame.</summary>
    internal static void DeleteCollected()
    {
        while (s_collected.TryDequeue(out var id)) Gl.DeleteTextures(1, &id);
    }
}

/// <summary>A texture that holds many sprites.</summary>
public sealed class Atlas(Texture texture, Dictionary<string, System.Numerics.Vector4> sprites)
{
    public Texture Texture => texture;

    /// <summary>Left, top, right and bottom of a sprite, from 0 to 1; null if there is none.</summary>
    public System.Numerics.Vector4? Find(string sprite) => sprites.TryGetValue(sprite, out var part) ? part : null;

    /// <summary>Reads an image and its table, whose lines are "name x y width height".</summary>
    public static Atlas Read(byte[] picture, string table)
    {
        var texture = Texture.Read(picture);
        var sprites = new Dictionary<string, System.Numerics.Vector4>();
        foreach (var line in Table.Lines(table))
        {
            if (line.Length < 5) continue;
            var x = Table.Number(line[1]);
            var y = Table.Number(line[2]);
            var width = Table.Number(line[3]);
            var height = Table.Number(line[4]);
            // Half a pixel inwards, so that filtering does not blend in the neighbours.
            sprites[line[0]] = new((x + 0.5f) / texture.Width, (y + 0.5f) / texture.Height,
                (x + width - 0.5f) / texture.Width, (y + height - 0.5f) / texture.Height);
        }
        return new Atlas(texture, sprites);
    }
}

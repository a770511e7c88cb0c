using System.Collections.Concurrent;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>
/// A picture for the world. It is decoded on any thread and reaches the device when it is first drawn;
/// the device forgets it when nobody holds it any more.
/// </summary>
public sealed unsafe class Texture
{
    static readonly ConcurrentQueue<uint> s_forgotten = new();

    byte[]? _pixels;
    internal bool Tiles { get; set; }
    uint _id;

    /// <summary>Takes straight RGBA, the top row first.</summary>
    public Texture(int width, int height, byte[] pixels)
    {
        if (pixels.Length != width * height * 4) throw new ArgumentException("The pixels don't fill the picture.", nameof(pixels));
        (Width, Height, _pixels) = (width, height, pixels);
    }

    ~Texture()
    {
        if (_id != 0) s_forgotten.Enqueue(_id);
    }

    public int Width { get; }
    public int Height { get; }

    /// <summary>Reads a PNG file. Alpha may be data like the rest, so the colours are kept as they stand.</summary>
    public static Texture Read(byte[] file)
    {
        using var codec = PictureFile.Open(file);
        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        var pixels = new byte[info.BytesSize];
        fixed (byte* first = pixels)
            if (codec.GetPixels(info, (nint)first) is not SKCodecResult.Success) throw PictureFile.Damaged();
        return new Texture(info.Width, info.Height, pixels);
    }

    internal void Bind(uint place)
    {
        Gl.ActiveTexture(Gl.Texture0 + place);
        if (_id == 0) Upload();
        else Gl.BindTexture(Gl.Texture2D, _id);
    }

    void Upload()
    {
        uint id;
        Gl.GenTextures(1, &id);
        _id = id;
        Gl.BindTexture(Gl.Texture2D, id);
        fixed (byte* pixels = _pixels)
            Gl.TexImage2D(Gl.Texture2D, 0, (int)Gl.Rgba8, Width, Height, 0, Gl.Rgba, Gl.UnsignedByte, pixels);
        _pixels = null;
        Gl.GenerateMipmap(Gl.Texture2D);
        Gl.TexParameteri(Gl.Texture2D, Gl.MinFilter, (int)(Gl.IsSoftware ? Gl.LinearMipmapNearest : Gl.LinearMipmapLinear));
        Gl.TexParameteri(Gl.Texture2D, Gl.MagFilter, (int)Gl.Linear);
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapS, (int)(Tiles ? Gl.Repeat : Gl.ClampToEdge));
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapT, (int)(Tiles ? Gl.Repeat : Gl.ClampToEdge));
    }

    /// <summary>Frees what was forgotten since the last frame.</summary>
    internal static void Sweep()
    {
        while (s_forgotten.TryDequeue(out var id)) Gl.DeleteTextures(1, &id);
    }
}

/// <summary>A picture of many sprites, found by name.</summary>
public sealed class Atlas(Texture texture, Dictionary<string, System.Numerics.Vector4> sprites)
{
    public Texture Texture => texture;

    /// <summary>Left, top, right and bottom of a sprite as parts of the picture; null when there is none.</summary>
    public System.Numerics.Vector4? Find(string sprite) => sprites.TryGetValue(sprite, out var place) ? place : null;

    /// <summary>Reads the lines "name x y width height" that go with a picture.</summary>
    public static Atlas Read(byte[] picture, string table)
    {
        var texture = Texture.Read(picture);
        var sprites = new Dictionary<string, System.Numerics.Vector4>();
        foreach (var line in Table.Lines(table))
        {
            if (line.Length < 5) continue;
            var (x, y, width, height) = (Table.Number(line[1]), Table.Number(line[2]), Table.Number(line[3]), Table.Number(line[4]));
            // Half a pixel inwards, so that neighbours don't shine through.
            sprites[line[0]] = new((x + 0.5f) / texture.Width, (y + 0.5f) / texture.Height,
                (x + width - 0.5f) / texture.Width, (y + height - 0.5f) / texture.Height);
        }
        return new Atlas(texture, sprites);
    }
}

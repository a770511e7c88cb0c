/*
 * Cuts one decoded picture into named sprites, using a text table stored in the bundle under the
 * picture's own name. Register hands the engine two readers: the atlas reader needs both the
 * picture and the table, the sprite reader needs the picture alone, and each returns null if an
 * entry is absent. Callers then look up sprites with Find, and can fall back on Missing when it
 * returns null.
 */
using SkiaSharp;

namespace Talveria.Client.Assets;

/// <summary>An image with many sprites for the user interface.</summary>
public sealed class SpriteAtlas
{
    readonly Dictionary<string, Sprite> _sprites = [];

    /// <summary>Shown in place of a missing sprite.</summary>
    public static Sprite Missing => s_missing.Value;

    static readonly Lazy<Sprite> s_missing = new(static () =>
    {
        // The scale of 3 below makes a 24 by 24 area of path units fill these 72 by 72 pixels.
        using var surface = SKSurface.Create(new SKImageInfo(72, 72));
        using var paint = new SKPaint { Color = SKColors.SlateGray, IsAntialias = true };
        surface.Canvas.Scale(3);
        surface.Canvas.DrawPath(Icons.PathOf(Icon.Question), paint);
        // The snapshot remains valid after the surface is disposed at the end of this block.
        return new Sprite(surface.Snapshot());
    });

    public Sprite? Find(string name) => _sprites.GetValueOrDefault(name);

    /// <summary>Registers the readers for atlases and single sprites in bundles.</summary>
    internal static void Register()
    {
        Engine.Assets.Register(Read);
        Engine.Assets.Register(static (bundle, name) =>
            bundle.Find(name, AssetKind.Picture) is { } picture ? new Sprite(PictureFile.Decode(picture.Read())) : null);
    }

    internal static SpriteAtlas? Read(Bundle bundle, string name) =>
        bundle.Find(name, AssetKind.Picture) is { } picture && bundle.Find(name, AssetKind.Atlas) is { } table
            ? Read(picture.Read(), table.ReadText())
            : null;

    static SpriteAtlas Read(byte[] picture, string table)
    {
        var atlas = new SpriteAtlas();
        var image = PictureFile.Decode(picture);
        // Lines with fewer than five columns are skipped and further columns are ignored. If a
        // name repeats, the last line wins.
        foreach (var line in Table.Lines(table))
            if (line is [var name, var x, var y, var width, var height, ..])
                atlas._sprites[name] = new Sprite(image, SKRect.Create(Table.Number(x), Table.Number(y), Table.Number(width), Table.Number(height)));
        return atlas;
    }
}

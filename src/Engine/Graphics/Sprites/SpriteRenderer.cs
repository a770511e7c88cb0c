using System.Numerics;
using System.Runtime.CompilerServices;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A picture of the interface that stands in the world, its middle at the node: an item's icon, a flag.</summary>
public sealed class SpriteRenderer : Component
{
    static readonly List<SpriteRenderer> s_all = [];
    static readonly ConditionalWeakTable<Sprite, Texture> s_textures = [];

    static SpriteRenderer() => Game.OnRestart(s_all.Clear);

    internal static List<SpriteRenderer> All => s_all;

    public Sprite? Sprite { get; set; }

    /// <summary>Width and height in cells, times the node's scale.</summary>
    public Vector2 Size { get; set; } = Vector2.One;
    public Color Color { get; set; } = Color.White;

    /// <summary>Otherwise it lies along the node's x and y.</summary>
    public bool FacesCamera { get; set; }

    protected internal override void OnEnable() => s_all.Add(this);
    protected internal override void OnDisable() => s_all.Remove(this);

    /// <summary>Only its own part of an atlas goes to the device, once for all who show it.</summary>
    internal static unsafe Texture TextureOf(Sprite sprite) => s_textures.GetValue(sprite, static sprite =>
    {
        var info = new SKImageInfo(Math.Max(1, (int)sprite.Width), Math.Max(1, (int)sprite.Height), SKColorType.Rgba8888, SKAlphaType.Unpremul);
        var pixels = new byte[info.BytesSize];
        fixed (byte* first = pixels) sprite.Image.ReadPixels(info, (nint)first, info.RowBytes, (int)sprite.Part.Left, (int)sprite.Part.Top);
        return new Texture(info.Width, info.Height, pixels);
    });

    internal void Draw(SpriteBatch batch, Camera camera)
    {
        var world = Node.World;
        var (right, up) = (new Vector3(world.M11, world.M12, world.M13), new Vector3(world.M21, world.M22, world.M23));
        if (FacesCamera) (right, up) = (camera.Node.Right * right.Length(), camera.Node.Up * up.Length());
        var (color, look) = (Packed.Color(Color.ToLinear(), Color.A / 255f), SpriteVertex.Kind(Blend.Mix, 1, 0, isLit: false));
        var corners = batch.AddGrid(1);
        for (var corner = 0; corner < 4; corner++)
        {
            var at = new Vector2(corner % 2, corner / 2);
            var place = world.Translation + right * (Size.X * (at.X - 0.5f)) + up * (Size.Y * (0.5f - at.Y));
            corners[corner].Set(place, at, color, look);
        }
    }
}

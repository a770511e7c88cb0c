using System.Numerics;
using System.Runtime.CompilerServices;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Shows a sprite of the interface in the world, centred on the node, such as an item's icon.</summary>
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

    /// <summary>Whether it faces the camera. Otherwise it lies in the node's x-y plane.</summary>
    public bool FacesCamera { get; set; }

    protected internal override void OnEnable() => s_all.Add(this);
    protected internal override void OnDisable() => s_all.Remove(this);

    /// <summary>The texture of a sprite, shared by all renderers. Only the sprite's part of its atlas is uploaded.</summary>
    internal static unsafe Texture TextureOf(Sprite sprite) => s_textures.GetValue(sprite, static sprite =>
    {
        var info = new SKImageInfo(Math.Max(1, (int)sprite.Width), Math.Max(1, (int)sprite.Height), SKColorType.Rgba8888, SKAlphaType.Unpremul);
        var pixels = new byte[info.BytesSize];
        fixed (byte* first = pixels) sprite.Image.ReadPixels(info, (nint)first, info.RowBytes, (int)sprite.Part.Left, (int)sprite.Part.Top);
        return new Texture(info.Width, info.Height, pixels);
    });

    internal void Draw(SpriteBatch batch, in Facing camera)
    {
        ref readonly var world = ref Node.World;
        var across = FacesCamera ? camera.Right * world.X.Length() : world.X.AsVector3();
        var along = FacesCamera ? camera.Up * world.Y.Length() : world.Y.AsVector3();
        var color = Packed.Color(Color.ToLinear(), Color.A / 255f);
        var look = Patch.LookOf(Blend.Mix, 1, 0, isLit: false);
        batch.Add(new(world.Translation, color, across * (Size.X / 2), look, along * (Size.Y / 2), 0, new(0, 0, 1, 1)));
    }
}

using System.Numerics;

namespace Talveria.Engine;

public enum Blend : byte { Mix, Add }

/// <summary>A sprite that lies on the ground below its node and follows the hills.</summary>
public sealed class Decal : Component
{
    static readonly List<Decal> s_all = [];

    /// <summary>When the decal appears.</summary>
    double _began;

    /// <summary>The sprite's rectangle in the atlas, and the name that it was looked up for.</summary>
    Vector4 _area;
    string? _areaOf;

    static Decal() => Game.OnRestart(s_all.Clear);

    /// <summary>All enabled decals, in drawing order.</summary>
    internal static List<Decal> All => s_all;

    /// <summary>A sprite of the built-in atlas "Decals".</summary>
    public string Sprite { get; set; } = "blob";
    public float Width { get; set; } = 1;
    public Color Color { get; set; } = Color.White;
    public Blend Blend { get; set; }

    /// <summary>Higher values are drawn above lower ones: 0 mosaic, 1 rug and foot, 2 frost, 3 blob, 4 pool, 5 ring and rune.</summary>
    public int Order { get; set; } = 3;

    /// <summary>Rotation in degrees per second.</summary>
    public float Spin { get; set; }

    /// <summary>Seconds from full to half opacity and back; 0 for a constant opacity.</summary>
    public float Pulse { get; set; }

    /// <summary>The initial fraction of the width, and the seconds until the full width.</summary>
    public Vector2 Grow { get; set; } = new(1, 0);

    /// <summary>Seconds at full opacity, and seconds of fading afterwards; null for a decal that stays.</summary>
    public Vector2? Life { get; set; }

    /// <summary>Seconds before the decal appears.</summary>
    public float Delay { get; set; }

    protected internal override void OnEnable()
    {
        _began = Game.Clock.Now + Delay;
        var index = s_all.Count;
        while (index > 0 && s_all[index - 1].Order > Order) index--;
        s_all.Insert(index, this);
    }

    protected internal override void OnDisable() => s_all.Remove(this);

    /// <summary>Whether the scene's light affects the decal, like everything painted on the ground. Runes and pools of light glow by themselves.</summary>
    bool IsLit => Order <= 2 && Blend == Blend.Mix;

    internal void Draw(SpriteBatch batch, Atlas atlas, in ViewFrustum view)
    {
        ref readonly var world = ref Node.World;
        var age = (float)(Game.Clock.Now - _began);
        var opacity = Color.A / 255f * OpacityAt(age);
        var width = Width * world.X.Length() * WidthAt(age);
        if (age < 0 || opacity <= 0 || width <= 0 || !view.Touches(world.Translation, width)) return;
        if (_areaOf != Sprite)
        {
            _areaOf = Sprite;
            _area = atlas.Find(Sprite) ?? default;
        }
        if (_area == default) return;

        var ahead = new Vector2(world.M31, world.M33);
        ahead = ahead.LengthSquared() > 1e-12f ? Vector2.Normalize(ahead) : Vector2.UnitY;
        if (Spin != 0)
        {
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(Spin * age));
            ahead = ahead * cos + new Vector2(ahead.Y, -ahead.X) * sin;
        }
        DrawOnGround(batch, _area, world.Translation, ahead, width, Packed.Color(Color.ToLinear(), opacity), Patch.LookOf(Blend, 1, 0, IsLit));
    }

    /// <summary>Draws a sprite on the ground. Its top points in the direction <paramref name="ahead"/> (x and z).</summary>
    internal static void DrawOnGround(SpriteBatch batch, Vector4 sprite, Vector3 center, Vector2 ahead, float width, uint color, uint look)
    {
        var half = ahead * (width / 2);
        var squares = Math.Clamp((int)MathF.Ceiling(width * 1.5f), 1, SpriteBatch.MaxSquares);
        batch.Add(new(center, color, new(half.Y, 0, -half.X), look, new(half.X, 0, half.Y), squares, sprite));
    }

    float OpacityAt(float age)
    {
        var pulse = Pulse > 0 ? 0.75f + 0.25f * MathF.Cos(age / Pulse * MathF.Tau) : 1;
        return Life is not { } life ? pulse : pulse * Math.Clamp(1 - (age - life.X) / Math.Max(0.01f, life.Y), 0, 1);
    }

    float WidthAt(float age) => Grow.Y <= 0 ? 1 : Grow.X + (1 - Grow.X) * Math.Clamp(age / Grow.Y, 0, 1);
}

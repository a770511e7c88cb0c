using System.Numerics;

namespace Talveria.Engine;

public enum Blend : byte { Mix, Add }

/// <summary>A flat picture that lies on the ground below its node and follows its hills.</summary>
public sealed class Decal : Component
{
    static readonly List<Decal> s_all = [];

    /// <summary>When the decal begins to show.</summary>
    double _began;

    /// <summary>Where the sprite lies in its atlas, and the name under which it was found there.</summary>
    Vector4 _place;
    string? _placeOf;

    static Decal() => Game.OnRestart(s_all.Clear);

    /// <summary>All that are on, in the order in which they are drawn.</summary>
    internal static List<Decal> All => s_all;

    /// <summary>A sprite of the built-in atlas "Decals".</summary>
    public string Sprite { get; set; } = "blob";
    public float Width { get; set; } = 1;
    public Color Color { get; set; } = Color.White;
    public Blend Blend { get; set; }

    /// <summary>Higher ones lie above lower ones: 0 mosaic, 1 rug and foot, 2 frost, 3 blob, 4 pool, 5 ring and rune.</summary>
    public int Order { get; set; } = 3;

    /// <summary>Degrees a second.</summary>
    public float Spin { get; set; }

    /// <summary>Seconds from full to half opacity and back; 0 stands still.</summary>
    public float Pulse { get; set; }

    /// <summary>The part of its width with which it starts, and the seconds until it has all of it.</summary>
    public Vector2 Grow { get; set; } = new(1, 0);

    /// <summary>Seconds at full opacity, and seconds from then until it is gone. Without them it stays.</summary>
    public Vector2? Life { get; set; }

    /// <summary>Seconds before it shows.</summary>
    public float Delay { get; set; }

    protected internal override void OnEnable()
    {
        _began = Game.Clock.Now + Delay;
        var index = s_all.Count;
        while (index > 0 && s_all[index - 1].Order > Order) index--;
        s_all.Insert(index, this);
    }

    protected internal override void OnDisable() => s_all.Remove(this);

    /// <summary>Whether the scene's light falls on it, as on all that is painted on the ground. Signs and pools of light shine by themselves.</summary>
    bool IsLit => Order <= 2 && Blend == Blend.Mix;

    internal void Draw(SpriteBatch batch, Atlas atlas, in View view)
    {
        ref readonly var world = ref Node.World;
        var age = (float)(Game.Clock.Now - _began);
        var opacity = Color.A / 255f * OpacityAt(age);
        var width = Width * world.X.Length() * WidthAt(age);
        if (age < 0 || opacity <= 0 || width <= 0 || !view.Touches(world.Translation, width)) return;
        if (_placeOf != Sprite)
        {
            _placeOf = Sprite;
            _place = atlas.Find(Sprite) ?? default;
        }
        if (_place == default) return;

        var ahead = new Vector2(world.M31, world.M33);
        ahead = ahead.LengthSquared() > 1e-12f ? Vector2.Normalize(ahead) : Vector2.UnitY;
        if (Spin != 0)
        {
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(Spin * age));
            ahead = ahead * cos + new Vector2(ahead.Y, -ahead.X) * sin;
        }
        Lay(batch, _place, world.Translation, ahead, width, Packed.Color(Color.ToLinear(), opacity), Patch.LookOf(Blend, 1, 0, IsLit));
    }

    /// <summary>Spreads a sprite over the ground around a place. Its top points ahead, by x and z.</summary>
    internal static void Lay(SpriteBatch batch, Vector4 sprite, Vector3 center, Vector2 ahead, float width, uint color, uint look)
    {
        var half = ahead * (width / 2);
        var squares = Math.Clamp((int)MathF.Ceiling(width * 1.5f), 1, SpriteBatch.MostSquares);
        batch.Add(new(center, color, new(half.Y, 0, -half.X), look, new(half.X, 0, half.Y), squares, sprite));
    }

    float OpacityAt(float age)
    {
        var pulse = Pulse > 0 ? 0.75f + 0.25f * MathF.Cos(age / Pulse * MathF.Tau) : 1;
        return Life is not { } life ? pulse : pulse * Math.Clamp(1 - (age - life.X) / Math.Max(0.01f, life.Y), 0, 1);
    }

    float WidthAt(float age) => Grow.Y <= 0 ? 1 : Grow.X + (1 - Grow.X) * Math.Clamp(age / Grow.Y, 0, 1);
}

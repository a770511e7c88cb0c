using System.Numerics;

namespace Talveria.Engine;

public enum Blend : byte { Mix, Add }

/// <summary>A flat picture that lies on the ground below its node and follows its hills.</summary>
public sealed class Decal : Component
{
    const float Lift = 0.015f, HighestStep = 0.3f;

    static readonly List<Decal> s_all = [];

    double _began;
    Vector4 _place;
    string? _placeOf;

    // The corners as they last lay. Most decals lie still, and need not ask the ground again.
    SpriteVertex[] _corners = [];
    (Vector3 Center, float Yaw, float Width, GroundMap? Ground) _spot;
    bool _isKept;

    static Decal() => Game.OnRestart(s_all.Clear);

    /// <summary>All that are on, in the order in which they are drawn.</summary>
    internal static List<Decal> All => s_all;

    /// <summary>A sprite of the built-in atlas "Decals".</summary>
    public string Sprite { get; set; } = "blob";
    public float Width { get; set; } = 1;
    public Color Color { get; set; } = Color.White;
    public Blend Blend { get; set; }

    /// <summary>0 mosaic, 1 rug and foot, 2 frost, 3 blob, 4 pool, 5 ring and rune.</summary>
    public int Order { get; set; } = 3;

    /// <summary>Degrees a second.</summary>
    public float Spin { get; set; }

    /// <summary>Seconds from full to half opacity and back; 0 stands still.</summary>
    public float Pulse { get; set; }

    /// <summary>Starts at this part of its width and is full after so many seconds.</summary>
    public Vector2 Grow { get; set; } = new(1, 0);

    /// <summary>Seconds at full opacity, then until it is gone; none: it stays.</summary>
    public Vector2? Life { get; set; }

    /// <summary>Seconds before it shows.</summary>
    public float Delay { get; set; }

    protected internal override void OnEnable()
    {
        _began = Game.Clock.Now + Delay;
        var place = s_all.Count;
        while (place > 0 && s_all[place - 1].Order > Order) place--;
        s_all.Insert(place, this);
    }

    protected internal override void OnDisable() => s_all.Remove(this);

    /// <summary>What is painted on the ground lies in its light; signs and pools of light shine by themselves.</summary>
    bool IsLit => Order <= 2 && Blend == Blend.Mix;

    internal void Draw(SpriteBatch batch, Atlas atlas, in View view)
    {
        var world = Node.World;
        var age = (float)(Game.Clock.Now - _began);
        var opacity = Color.A / 255f * OpacityAt(age);
        var width = Width * new Vector3(world.M11, world.M12, world.M13).Length() * WidthAt(age);
        var center = world.Translation;
        if (age < 0 || opacity <= 0 || width <= 0 || !view.Touches(center, width)) return;
        if (_placeOf != Sprite) (_placeOf, _place, _isKept) = (Sprite, atlas.Find(Sprite) ?? default, false);
        if (_place == default) return;

        var spot = (center, Yaw: MathF.Atan2(world.M31, world.M33) + Spin * age * (MathF.PI / 180), width, Ground.Current?.Asset);
        var (color, look) = (Packed.Color(Color.ToLinear(), opacity), SpriteVertex.Kind(Blend, 1, 0, IsLit));
        var isStill = spot == _spot;
        if (isStill && _isKept) LayAgain(batch, color, look);
        else
        {
            var corners = Lay(batch, _place, center, spot.Yaw, width, color, look);
            (_spot, _isKept) = (spot, isStill);
            if (isStill) Keep(corners);
        }
    }

    void Keep(Span<SpriteVertex> corners)
    {
        if (_corners.Length < corners.Length) _corners = new SpriteVertex[corners.Length];
        corners.CopyTo(_corners);
    }

    void LayAgain(SpriteBatch batch, uint color, uint look)
    {
        var corners = batch.AddGrid(SquaresOf(_spot.Width));
        _corners.AsSpan(0, corners.Length).CopyTo(corners);
        foreach (ref var corner in corners) (corner.Color, corner.Look) = (color, look);
    }

    static int SquaresOf(float width) => Math.Clamp((int)MathF.Ceiling(width * 1.5f), 1, 24);

    /// <summary>Spreads a sprite over the ground around a place, and gives its corners.</summary>
    internal static Span<SpriteVertex> Lay(SpriteBatch batch, Vector4 sprite, Vector3 center, float yaw, float width, uint color, uint look)
    {
        var (sin, cos) = MathF.SinCos(yaw);
        var (right, ahead) = (new Vector2(cos, -sin) * width, new Vector2(sin, cos) * width);
        var squares = SquaresOf(width);
        var ground = Ground.Current?.Asset;
        // On a bridge or a floor it lies flat.
        var isRaised = ground is null || MathF.Abs(center.Y - ground.HeightAt(center.X, center.Z)) > HighestStep;
        var corners = batch.AddGrid(squares);
        var (step, next) = (1f / squares, 0);
        for (var row = 0; row <= squares; row++)
        {
            var v = row * step;
            var middle = new Vector2(center.X, center.Z) + ahead * (0.5f - v);
            for (var column = 0; column <= squares; column++)
            {
                var u = column * step;
                var at = middle + right * (u - 0.5f);
                var height = (isRaised ? center.Y : ground!.HeightAt(at.X, at.Y)) + Lift;
                corners[next++].Set(new(at.X, height, at.Y), new(sprite.X + (sprite.Z - sprite.X) * u, sprite.Y + (sprite.W - sprite.Y) * v), color, look);
            }
        }
        return corners;
    }

    float OpacityAt(float age)
    {
        var pulse = Pulse > 0 ? 0.75f + 0.25f * MathF.Cos(age / Pulse * MathF.Tau) : 1;
        return Life is not { } life ? pulse : pulse * Math.Clamp(1 - (age - life.X) / Math.Max(0.01f, life.Y), 0, 1);
    }

    float WidthAt(float age) => Grow.Y <= 0 ? 1 : Grow.X + (1 - Grow.X) * Math.Clamp(age / Grow.Y, 0, 1);
}

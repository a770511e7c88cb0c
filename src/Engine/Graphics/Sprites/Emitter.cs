using System.Numerics;

namespace Talveria.Engine;

/// <summary>A piece that an emitter has sent out. Whoever steers it may change it between frames.</summary>
public struct Particle
{
    public Vector3 Position, Velocity;

    /// <summary>Seconds since its birth; below 0 before it.</summary>
    public float Age;

    /// <summary>Seconds from birth to death.</summary>
    public float Life;

    /// <summary>Multiplies the emitter's sizes.</summary>
    public float Size;

    /// <summary>The part of the emitter's tilt by which the piece is turned, from -1 to 1.</summary>
    internal float Tilt;

    /// <summary>The piece has ended early. With <see cref="Emitter.Loop"/> it is born again when its life is over.</summary>
    public bool IsSpent;

    public readonly bool IsAlive => Age >= 0 && Age < Life && !IsSpent;
}

/// <summary>Sends out small pictures that face the camera: flames, sparks, smoke, snow. It begins whenever it is switched on.</summary>
public sealed partial class Emitter : Component
{
    internal const int MostPieces = 5000;

    static readonly List<Emitter> s_all = [];

    Particle[] _particles = [];

    /// <summary>How many pieces live or have still to be born.</summary>
    int _left;

    static Emitter() => Game.OnRestart(s_all.Clear);

    internal static List<Emitter> All => s_all;

    /// <summary>A sprite of the built-in atlas "Sprites".</summary>
    public string Sprite { get; set; } = "dot";

    /// <summary>Pieces, born evenly over <see cref="Birth"/> seconds; with <see cref="Loop"/> each is born again when it has died.</summary>
    public int Count { get; set => field = Math.Clamp(value, 0, MostPieces); } = 10;
    public float Birth { get; set; }
    public bool Loop { get; set; }
    public float Delay { get; set; }

    /// <summary>Seconds that a piece lives, from and to.</summary>
    public Vector2 Life { get; set; } = Vector2.One;

    /// <summary>Edge in cells at birth and at death.</summary>
    public Vector2 Size { get; set; } = Vector2.One;

    /// <summary>The edge to which a piece grows in the first fifth of its life; 0 for pieces whose size changes evenly from birth to death.</summary>
    public float Swell { get; set; }

    /// <summary>Columns and rows of a sprite that is a sheet of pictures. Each piece shows them one after the other.</summary>
    public Vector2 Sheet { get; set; } = Vector2.One;

    /// <summary>How often a piece runs through its sheet in its life.</summary>
    public int Cycles { get; set; } = 1;

    /// <summary>Pieces lie level, their top towards the node's z or, when they fly outwards, along their way.</summary>
    public bool Flat { get; set; }

    /// <summary>Pieces stand on their place rather than around it.</summary>
    public bool Rooted { get; set; }

    /// <summary>Degrees by which all pieces are turned.</summary>
    public float Roll { get; set; }

    /// <summary>Degrees by which a piece may be turned further, to either side, at random.</summary>
    public float Tilt { get; set; }

    /// <summary>Degrees a second by which pieces go on turning.</summary>
    public float Spin { get; set; }

    /// <summary>How many times as tall as wide a piece is. A long piece lies along its flight, or stands <see cref="Upright"/>.</summary>
    public float Long { get; set; } = 1;
    public bool Upright { get; set; }

    /// <summary>The disc on which pieces start: its radius, and its height above the node.</summary>
    public Vector2 Start { get; set; }

    /// <summary>A box on the node, anywhere in which pieces start instead of on the disc.</summary>
    public Vector3? Box { get; set; }

    /// <summary>Pieces start evenly on the rim of the disc.</summary>
    public bool Rim { get; set; }

    /// <summary>Each piece starts farther along the node's z than the one before; this is how far the last one starts.</summary>
    public float March { get; set; }

    /// <summary>Cells a second outwards and upwards, a little more or less for each piece.</summary>
    public Vector2 Speed { get; set; }

    /// <summary>Cells a second along the node's own axes, the same for all pieces.</summary>
    public Vector3 Push { get; set; }

    /// <summary>How fast the speed dies away. With 2 it falls to about a third in half a second, with 4 in a quarter.</summary>
    public float Drag { get; set; }

    /// <summary>Degrees a second by which pieces circle the upright through the node.</summary>
    public float Swirl { get; set; }

    /// <summary>Cells a second along x: the world's, or with <see cref="Follow"/> the node's.</summary>
    public float Wind { get; set; }

    /// <summary>Added to the upward speed each second.</summary>
    public float Pull { get; set; }

    /// <summary>At birth, half-way and at death.</summary>
    public Color[] Colors { get; set; } = [];
    public float[] Alphas { get; set; } = [];

    public Blend Blend { get; set; }

    /// <summary>How brightly the pieces bloom. With 0 they don't, and are as bright as their colours.</summary>
    public float Glow { get; set; }

    /// <summary>Living pieces move with the node.</summary>
    public bool Follow { get; set; }

    /// <summary>Multiplies sizes and outward starts, for effects that are made to measure.</summary>
    public float SizeFactor { get; set; } = 1;

    /// <summary>Pieces that reach the ground die there and tell where.</summary>
    public bool Collides { get; set; }
    public Signal<Vector3> OnHit { get; } = new();

    public bool Shows { get; set; } = true;

    /// <summary>Raised when the last piece has died.</summary>
    public Signal OnStop { get; } = new();

    public bool IsPlaying => _left > 0;

    /// <summary>All pieces, the dead and unborn too.</summary>
    public Span<Particle> Particles => _particles;

    protected internal override void OnEnable()
    {
        s_all.Add(this);
        Restart();
    }

    protected internal override void OnDisable() => s_all.Remove(this);

    public void Restart()
    {
        if (_particles.Length != Count) _particles = new Particle[Count];
        for (var i = 0; i < Count; i++)
        {
            Bear(i);
            // No piece is born before the next update: an effect out of a pool does not stand in its place yet.
            _particles[i].Age = -Delay - Birth * i / Count - float.Epsilon;
        }
        _left = Count;
    }

    void Bear(int number)
    {
        ref var particle = ref _particles[number];
        var random = Game.Random;
        float Within(float from, float to) => from + (to - from) * random.NextSingle();
        var (sin, cos) = MathF.SinCos(MathF.Tau * (Rim ? (float)number / Count : random.NextSingle()));
        var outwards = new Vector3(sin, 0, cos);
        var start = Box is { } box
            ? new Vector3(Within(-0.5f, 0.5f) * box.X, Within(0, 1) * box.Y, Within(-0.5f, 0.5f) * box.Z)
            : outwards * (SizeFactor * Start.X * (Rim ? 1 : MathF.Sqrt(random.NextSingle()))) + new Vector3(0, Start.Y, 0);
        start.Z += March * (number + 1) / Count;
        particle.Velocity = outwards * (Speed.X * (Rim ? 1 : Within(0.6f, 1.4f))) + new Vector3(0, Speed.Y * Within(0.6f, 1.4f), 0);
        particle.Tilt = Tilt == 0 ? 0 : Within(-1, 1);
        particle.Position = start;
        particle.Life = Math.Max(0.01f, Within(Life.X, Life.Y));
        particle.Size = 1;
        particle.Age = 0;
        particle.IsSpent = false;
        if (Follow)
        {
            particle.Velocity += Push;
            return;
        }
        particle.Position = Vector3.Transform(start, Node.World);
        // The flight turns with the node, but upwards stays upwards, however the node is tilted.
        var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(Node.World.M31, Node.World.M33));
        particle.Velocity = Vector3.Transform(particle.Velocity, turn) * Scale + Vector3.TransformNormal(Push, Node.World);
    }

    float Scale => new Vector3(Node.World.M11, Node.World.M12, Node.World.M13).Length();

    protected internal override void OnUpdate()
    {
        if (_left == 0) return;
        var seconds = (float)Game.Clock.Delta;
        var wind = new Vector3(Wind, 0, 0);
        var pull = new Vector3(0, Pull * seconds, 0);
        var kept = Drag > 0 ? MathF.Exp(-Drag * seconds) : 1;
        var middle = Follow || Swirl == 0 ? default : Node.World.Translation;
        var swirl = Swirl == 0 ? default : Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(Swirl * seconds));
        _left = 0;
        for (var i = 0; i < _particles.Length; i++)
        {
            ref var particle = ref _particles[i];
            var wasUnborn = particle.Age < 0;
            if (particle.Age >= particle.Life || particle.IsSpent && !Loop) continue;
            particle.Age += seconds;
            if (wasUnborn && particle.Age >= 0 && !Follow)
            {
                // The piece starts where the node is now, not where it was when the effect began.
                var age = particle.Age;
                Bear(i);
                particle.Age = age;
            }
            if (particle.Age >= particle.Life)
            {
                if (!Loop) continue;
                // Pieces that died within one frame must not live on in step, or after an hour all snow falls at once.
                var age = particle.Age - particle.Life;
                Bear(i);
                particle.Age = age % particle.Life;
            }
            _left++;
            if (!particle.IsAlive) continue;
            var velocity = (particle.Velocity + pull) * kept;
            particle.Position = particle.Position + (velocity + wind) * Math.Min(seconds, particle.Age);
            particle.Velocity = velocity;
            if (Swirl != 0)
            {
                particle.Position = middle + Vector3.Transform(particle.Position - middle, swirl);
                particle.Velocity = Vector3.Transform(particle.Velocity, swirl);
            }
            if (Collides) Land(ref particle);
        }
        if (_left == 0) OnStop.Invoke();
    }

    void Land(ref Particle particle)
    {
        var place = Follow ? Vector3.Transform(particle.Position, Node.World) : particle.Position;
        if (place.Y > Ground.HeightAt(place.X, place.Z)) return;
        particle.IsSpent = true;
        OnHit.Invoke(place);
    }
}

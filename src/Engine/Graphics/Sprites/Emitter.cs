using System.Numerics;

namespace Talveria.Engine;

/// <summary>A piece that an emitter has sent out. Whoever steers it may change it between frames.</summary>
public struct Particle
{
    public Vector3 Position, Velocity;

    /// <summary>Seconds since its birth, below 0 before it; and how many it lives.</summary>
    public float Age, Life;

    /// <summary>Multiplies the emitter's sizes.</summary>
    public float Size;

    /// <summary>From -1 to 1: what tells it from the others, where they turn.</summary>
    internal float Chance;

    public readonly bool IsAlive => Age >= 0 && Age < Life;
}

/// <summary>Sends out small pictures that face the camera: flames, sparks, smoke, snow. It begins whenever it is switched on.</summary>
public sealed class Emitter : Component
{
    internal const int MostPieces = 5000;

    static readonly List<Emitter> s_all = [];

    Particle[] _particles = [];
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

    /// <summary>The edge that a piece shoots up to in the first fifth of its life; 0: it goes evenly from one to the other.</summary>
    public float Swell { get; set; }

    /// <summary>The sprite is a sheet of columns and rows, which a piece runs through so many times in its life.</summary>
    public Vector2 Sheet { get; set; } = Vector2.One;
    public int Cycles { get; set; } = 1;

    /// <summary>Pieces lie level, their top towards the node's z or, when they fly outwards, along their way.</summary>
    public bool Flat { get; set; }

    /// <summary>Pieces stand on their place rather than around it.</summary>
    public bool Rooted { get; set; }

    /// <summary>Degrees that a piece is turned, at most so many more to either side, and degrees a second.</summary>
    public float Roll { get; set; }
    public float Tilt { get; set; }
    public float Spin { get; set; }

    /// <summary>Times as tall as wide. A long piece lies along its flight, or stands <see cref="Upright"/>.</summary>
    public float Long { get; set; } = 1;
    public bool Upright { get; set; }

    /// <summary>Pieces start on a disc of this radius, so high above the node; or anywhere in a <see cref="Box"/> that stands on it.</summary>
    public Vector2 Start { get; set; }
    public Vector3? Box { get; set; }

    /// <summary>They start evenly on the rim of the disc instead.</summary>
    public bool Rim { get; set; }

    /// <summary>Each starts farther along the node's z than the one before, the last so far.</summary>
    public float March { get; set; }

    /// <summary>Cells a second outwards and upwards, at random; and along the node's own axes, the same for all.</summary>
    public Vector2 Speed { get; set; }
    public Vector3 Push { get; set; }

    /// <summary>How fast the speed dies away: to about a third in 1 / this seconds.</summary>
    public float Drag { get; set; }

    /// <summary>Degrees a second by which pieces circle the upright through the node.</summary>
    public float Swirl { get; set; }

    /// <summary>Cells a second along the world's x.</summary>
    public float Wind { get; set; }

    /// <summary>Added to the upward speed each second.</summary>
    public float Pull { get; set; }

    /// <summary>At birth, half-way and at death.</summary>
    public Color[] Colors { get; set; } = [];
    public float[] Alphas { get; set; } = [];

    public Blend Blend { get; set; }

    /// <summary>Brightness; above 0 the pieces bloom.</summary>
    public float Glow { get; set; }

    /// <summary>Living pieces move with the node.</summary>
    public bool Follow { get; set; }

    /// <summary>Multiplies sizes and outward starts, for effects that are made to measure.</summary>
    public float SizeFactor { get; set; } = 1;

    /// <summary>Pieces that reach the ground die there and tell where.</summary>
    public bool Collides { get; set; }
    public Signal<Vector3> OnHit { get; } = new();

    /// <summary>Whether the pieces are drawn.</summary>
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
            // None is born before the next update: an effect out of a pool does not stand in its place yet.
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
        particle.Chance = Tilt == 0 ? 0 : Within(-1, 1);
        particle.Position = start;
        particle.Life = Math.Max(0.01f, Within(Life.X, Life.Y));
        particle.Size = 1;
        particle.Age = 0;
        if (Follow || Node is null)
        {
            particle.Velocity += Push;
            return;
        }
        particle.Position = Vector3.Transform(start, Node.World);
        // Upwards stays upwards, however the node is tilted.
        if (Rim)
            particle.Velocity =
                Vector3.Transform(particle.Velocity, Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(Node.World.M31, Node.World.M33)));
        particle.Velocity = particle.Velocity * Scale + Vector3.TransformNormal(Push, Node.World);
    }

    float Scale => new Vector3(Node.World.M11, Node.World.M12, Node.World.M13).Length();

    protected internal override void OnUpdate()
    {
        if (_left == 0) return;
        var seconds = (float)Game.Clock.Delta;
        var drift = new Vector3(Wind * seconds, 0, 0);
        var kept = Drag > 0 ? MathF.Exp(-Drag * seconds) : 1;
        var middle = Follow || Swirl == 0 ? default : Node.World.Translation;
        var swirl = Swirl == 0 ? default : Quaternion.CreateFromAxisAngle(Vector3.UnitY, float.DegreesToRadians(Swirl * seconds));
        _left = 0;
        for (var i = 0; i < _particles.Length; i++)
        {
            ref var particle = ref _particles[i];
            var wasUnborn = particle.Age < 0;
            if (particle.Age >= particle.Life) continue;
            particle.Age += seconds;
            if (wasUnborn && particle.Age >= 0 && !Follow)
            {
                // It starts where the node is now, not where it was when the effect began.
                var age = particle.Age;
                Bear(i);
                particle.Age = age;
            }
            if (particle.Age >= particle.Life)
            {
                if (!Loop) continue;
                Bear(i);
            }
            _left++;
            if (particle.Age < 0) continue;
            particle.Velocity.Y += Pull * seconds;
            particle.Velocity *= kept;
            particle.Position += particle.Velocity * seconds + drift;
            if (Swirl != 0)
                (particle.Position, particle.Velocity) =
                    (middle + Vector3.Transform(particle.Position - middle, swirl), Vector3.Transform(particle.Velocity, swirl));
            if (Collides) Land(ref particle);
        }
        if (_left == 0) OnStop.Invoke();
    }

    void Land(ref Particle particle)
    {
        var place = Follow ? Vector3.Transform(particle.Position, Node.World) : particle.Position;
        if (place.Y > Ground.HeightAt(place.X, place.Z)) return;
        particle.Age = particle.Life;
        OnHit.Invoke(place);
    }

    // Drawing

    Vector4 _place;
    string? _placeOf;
    Matrix4x4 _world;
    float _scale;
    uint _look;

    /// <summary>Works out what is the same for all pieces of a picture, and says whether there is anything to draw.</summary>
    internal bool Ready(Atlas atlas)
    {
        if (_placeOf != Sprite) (_placeOf, _place) = (Sprite, atlas.Find(Sprite) ?? default);
        (_world, _scale, _look) = (Node.World, Scale, SpriteVertex.Kind(Blend, Glow > 0 ? Glow : 1, Math.Min(Glow, 2) / 2, false));
        return _place != default;
    }

    internal Vector3 PlaceOf(int particle) => Follow ? Vector3.Transform(_particles[particle].Position, _world) : _particles[particle].Position;

    /// <summary>How far a piece reaches at most.</summary>
    internal float Reach => Math.Max(Swell, Math.Max(Size.X, Size.Y)) * Math.Max(1, Long) * SizeFactor * _scale;

    internal void Draw(int number, SpriteBatch batch, Vector3 right, Vector3 up, Vector3 ahead)
    {
        ref readonly var particle = ref _particles[number];
        var part = particle.Age / particle.Life;
        var width = SizeAt(part) * particle.Size * SizeFactor * _scale / 2;
        var (across, along) = (right * width, up * width);
        var flight = Follow ? Vector3.TransformNormal(particle.Velocity, _world) : particle.Velocity;
        if (Flat)
        {
            var way = Speed.X != 0 ? flight with { Y = 0 } : new Vector3(_world.M31, 0, _world.M33);
            way = way.LengthSquared() > 1e-9f ? Vector3.Normalize(way) : Vector3.UnitZ;
            (across, along) = (new Vector3(way.Z, 0, -way.X) * width, way * width);
        }
        else if (Long > 1.2f)
        {
            var way = Upright ? Vector3.UnitY : flight;
            // Only the part of the flight that the camera sees counts.
            way -= ahead * Vector3.Dot(way, ahead);
            if (way.LengthSquared() > 1e-6f)
            {
                way = Vector3.Normalize(way);
                (across, along) = (Vector3.Cross(way, ahead) * width, way * width);
            }
        }
        if (Roll != 0 || Tilt != 0 || Spin != 0)
        {
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(Roll + Tilt * particle.Chance + Spin * particle.Age));
            (across, along) = (across * cos - along * sin, along * cos + across * sin);
        }
        along *= Long;
        var cell = Sheet == Vector2.One ? _place : SpriteBatch.CellOf(_place, Sheet, (int)(part * Cycles * Sheet.X * Sheet.Y));
        var color = Packed.Color(ColorAt(part), AlphaAt(part));
        var at = Rooted ? PlaceOf(number) + along : PlaceOf(number);
        var corners = batch.AddGrid(1);
        corners[0].Set(at - across + along, new(cell.X, cell.Y), color, _look);
        corners[1].Set(at + across + along, new(cell.Z, cell.Y), color, _look);
        corners[2].Set(at - across - along, new(cell.X, cell.W), color, _look);
        corners[3].Set(at + across - along, new(cell.Z, cell.W), color, _look);
    }

    float SizeAt(float part)
    {
        const float Rise = 0.2f;
        if (Swell <= 0) return float.Lerp(Size.X, Size.Y, part);
        var left = 1 - part / Rise;
        return left > 0 ? float.Lerp(Swell, Size.X, left * left) : float.Lerp(Swell, Size.Y, (part - Rise) / (1 - Rise));
    }

    Vector3 ColorAt(float part)
    {
        if (Colors.Length < 3) return Colors.Length > 0 ? Colors[0].ToLinear() : Vector3.One;
        return part < 0.5f
            ? Vector3.Lerp(Colors[0].ToLinear(), Colors[1].ToLinear(), part * 2)
            : Vector3.Lerp(Colors[1].ToLinear(), Colors[2].ToLinear(), part * 2 - 1);
    }

    float AlphaAt(float part)
    {
        if (Alphas.Length < 3) return Alphas.Length > 0 ? Alphas[0] : 1;
        return part < 0.5f ? float.Lerp(Alphas[0], Alphas[1], part * 2) : float.Lerp(Alphas[1], Alphas[2], part * 2 - 1);
    }
}

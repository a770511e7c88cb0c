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

    /// <summary>Times as tall as wide. A long piece lies along its flight, or stands <see cref="Upright"/>.</summary>
    public float Long { get; set; } = 1;
    public bool Upright { get; set; }

    /// <summary>Pieces start on a disc of this radius, so high above the node; or anywhere in a <see cref="Box"/> that stands on it.</summary>
    public Vector2 Start { get; set; }
    public Vector3? Box { get; set; }

    /// <summary>Cells a second outwards and upwards.</summary>
    public Vector2 Speed { get; set; }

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
            Bear(ref _particles[i]);
            _particles[i].Age = -Delay - Birth * i / Count;
        }
        _left = Count;
    }

    /// <summary>Ends after the pieces that are alive.</summary>
    public void Stop()
    {
        Loop = false;
        foreach (ref var particle in _particles.AsSpan())
            if (particle.Age < 0) particle.Age = particle.Life = 0;
    }

    void Bear(ref Particle particle)
    {
        var random = Game.Random;
        float Within(float from, float to) => from + (to - from) * random.NextSingle();
        var (sin, cos) = MathF.SinCos(MathF.Tau * random.NextSingle());
        var outwards = new Vector3(sin, 0, cos);
        var start = Box is { } box
            ? new Vector3(Within(-0.5f, 0.5f) * box.X, Within(0, 1) * box.Y, Within(-0.5f, 0.5f) * box.Z)
            : outwards * (SizeFactor * Start.X * MathF.Sqrt(random.NextSingle())) + new Vector3(0, Start.Y, 0);
        particle.Velocity = outwards * (Speed.X * Within(0.6f, 1.4f)) + new Vector3(0, Speed.Y * Within(0.6f, 1.4f), 0);
        particle.Position = start;
        particle.Life = Math.Max(0.01f, Within(Life.X, Life.Y));
        particle.Size = 1;
        particle.Age = 0;
        if (Follow || Node is null) return;
        particle.Position = Vector3.Transform(start, Node.World);
        particle.Velocity *= Scale;
    }

    float Scale => new Vector3(Node.World.M11, Node.World.M12, Node.World.M13).Length();

    protected internal override void OnUpdate()
    {
        if (_left == 0) return;
        var seconds = (float)Game.Clock.Delta;
        var drift = new Vector3(Wind * seconds, 0, 0);
        _left = 0;
        foreach (ref var particle in _particles.AsSpan())
        {
            var wasUnborn = particle.Age < 0;
            if (particle.Age >= particle.Life) continue;
            particle.Age += seconds;
            if (wasUnborn && particle.Age >= 0 && !Follow)
            {
                // It starts where the node is now, not where it was when the effect began.
                var age = particle.Age;
                Bear(ref particle);
                particle.Age = age;
            }
            if (particle.Age >= particle.Life)
            {
                if (!Loop) continue;
                Bear(ref particle);
            }
            _left++;
            if (particle.Age < 0) continue;
            particle.Velocity.Y += Pull * seconds;
            particle.Position += particle.Velocity * seconds + drift;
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

    internal Vector3 PlaceOf(int particle) => Follow ? Vector3.Transform(_particles[particle].Position, Node.World) : _particles[particle].Position;

    /// <summary>How far a piece reaches at most.</summary>
    internal float Reach => Math.Max(Size.X, Size.Y) * Math.Max(1, Long) * SizeFactor * Scale;

    internal void Draw(int number, SpriteBatch batch, Atlas atlas, Vector3 right, Vector3 up, Vector3 ahead)
    {
        if (_placeOf != Sprite) (_placeOf, _place) = (Sprite, atlas.Find(Sprite) ?? default);
        if (_place == default) return;
        ref readonly var particle = ref _particles[number];
        var part = particle.Age / particle.Life;
        var width = (Size.X + (Size.Y - Size.X) * part) * particle.Size * SizeFactor * Scale / 2;
        var (across, along) = (right * width, up * width);
        if (Long > 1.2f)
        {
            var way = Upright ? Vector3.UnitY : particle.Velocity;
            // Only the part of the flight that the camera sees counts.
            way -= ahead * Vector3.Dot(way, ahead);
            if (way.LengthSquared() > 1e-6f)
            {
                way = Vector3.Normalize(way);
                (across, along) = (Vector3.Cross(way, ahead) * width, way * width);
            }
        }
        along *= Long;
        var color = Packed.Color(ColorAt(part), AlphaAt(part));
        var look = SpriteVertex.Kind(Blend, Glow > 0 ? Glow : 1, Math.Min(Glow, 2) / 2, false);
        var at = PlaceOf(number);
        batch.AddGrid(1, out var vertices, out var first);
        vertices[first] = new() { Place = at - across + along, At = new(_place.X, _place.Y), Color = color, Look = look };
        vertices[first + 1] = new() { Place = at + across + along, At = new(_place.Z, _place.Y), Color = color, Look = look };
        vertices[first + 2] = new() { Place = at - across - along, At = new(_place.X, _place.W), Color = color, Look = look };
        vertices[first + 3] = new() { Place = at + across - along, At = new(_place.Z, _place.W), Color = color, Look = look };
    }

    Vector3 ColorAt(float part)
    {
        if (Colors.Length < 3) return Colors.Length > 0 ? Colors[0].ToLinear() : Vector3.One;
        return part < 0.5f ? Vector3.Lerp(Colors[0].ToLinear(), Colors[1].ToLinear(), part * 2) : Vector3.Lerp(Colors[1].ToLinear(), Colors[2].ToLinear(), part * 2 - 1);
    }

    float AlphaAt(float part)
    {
        if (Alphas.Length < 3) return Alphas.Length > 0 ? Alphas[0] : 1;
        return part < 0.5f ? float.Lerp(Alphas[0], Alphas[1], part * 2) : float.Lerp(Alphas[1], Alphas[2], part * 2 - 1);
    }
}

using System.Numerics;

namespace Talveria.Engine;

/// <summary>A particle of an emitter. Other components may change it between frames.</summary>
public struct Particle
{
    public Vector3 Position, Velocity;

    /// <summary>Seconds since its birth; negative before it.</summary>
    public float Age;

    /// <summary>Seconds from birth to death.</summary>
    public float Life;

    /// <summary>A random factor for <see cref="Emitter.Tilt"/>, from -1 to 1.</summary>
    internal float Tilt;

    /// <summary>Whether the particle has died early. With <see cref="Emitter.Loop"/>, it is reborn when its full life is over.</summary>
    public bool IsSpent;

    public readonly bool IsAlive => Age >= 0 && Age < Life && !IsSpent;
}

/// <summary>Emits small sprites that face the camera: flames, sparks, smoke, snow. It restarts whenever it is enabled.</summary>
public sealed partial class Emitter : Component
{
    internal const int MaxParticles = 5000;

    static readonly List<Emitter> s_all = [];

    Particle[] _particles = [];

    /// <summary>The number of particles that are alive or not yet born.</summary>
    int _left;

    static Emitter() => Game.OnRestart(s_all.Clear);

    internal static List<Emitter> All => s_all;

    /// <summary>A sprite of the built-in atlas "Sprites".</summary>
    public string Sprite { get; set; } = "dot";

    /// <summary>The number of particles, born evenly over <see cref="Birth"/> seconds. With <see cref="Loop"/>, each is reborn after its death.</summary>
    public int Count { get; set => field = Math.Clamp(value, 0, MaxParticles); } = 10;
    public float Birth { get; set; }
    public bool Loop { get; set; }
    public float Delay { get; set; }

    /// <summary>The shortest and the longest life of a particle in seconds.</summary>
    public Vector2 Life { get; set; } = Vector2.One;

    /// <summary>Side length in cells at birth and at death.</summary>
    public Vector2 Size { get; set; } = Vector2.One;

    /// <summary>The side length that a particle reaches after a fifth of its life; 0 if its size changes evenly from birth to death.</summary>
    public float Swell { get; set; }

    /// <summary>Columns and rows of a sprite sheet. Each particle shows its cells one after the other.</summary>
    public Vector2 Sheet { get; set; } = Vector2.One;

    /// <summary>How often a particle runs through the sheet in its life.</summary>
    public int Cycles { get; set; } = 1;

    /// <summary>Particles lie flat. Their top points along the node's z axis or, if they fly outwards, in the direction of flight.</summary>
    public bool Flat { get; set; }

    /// <summary>Particles have their bottom edge at their position, not their centre.</summary>
    public bool Rooted { get; set; }

    /// <summary>The rotation of all particles in degrees.</summary>
    public float Roll { get; set; }

    /// <summary>The greatest additional random rotation, to either side, in degrees.</summary>
    public float Tilt { get; set; }

    /// <summary>The rotation speed in degrees per second.</summary>
    public float Spin { get; set; }

    /// <summary>Height divided by width. A long particle points in the direction of flight, or upwards if <see cref="Upright"/>.</summary>
    public float Long { get; set; } = 1;
    public bool Upright { get; set; }

    /// <summary>The disc on which particles start: its radius, and its height above the node.</summary>
    public Vector2 Start { get; set; }

    /// <summary>The size of a box in which particles start instead, with its floor at the node.</summary>
    public Vector3? Box { get; set; }

    /// <summary>Particles start at equal distances on the rim of the disc, with equal outward speed.</summary>
    public bool Rim { get; set; }

    /// <summary>Particles start in a row along the node's z axis. This is the distance of the last one.</summary>
    public float March { get; set; }

    /// <summary>Speed outwards and upwards in cells per second, varied at random.</summary>
    public Vector2 Speed { get; set; }

    /// <summary>Speed along the node's axes in cells per second, the same for all particles.</summary>
    public Vector3 Push { get; set; }

    /// <summary>How fast particles slow down. With 2, the speed falls to about a third in half a second.</summary>
    public float Drag { get; set; }

    /// <summary>How fast particles circle the node's vertical axis, in degrees per second.</summary>
    public float Swirl { get; set; }

    /// <summary>Speed along the world's x axis, or the node's with <see cref="Follow"/>, in cells per second.</summary>
    public float Wind { get; set; }

    /// <summary>Upward acceleration; negative for gravity.</summary>
    public float Pull { get; set; }

    /// <summary>Colours and opacities at birth, half-way and at death.</summary>
    public Color[] Colors { get; set; } = [];
    public float[] Alphas { get; set; } = [];

    public Blend Blend { get; set; }

    /// <summary>Multiplies the brightness and adds bloom; 0 for plain colours without bloom.</summary>
    public float Glow { get; set; }

    /// <summary>Living particles move with the node.</summary>
    public bool Follow { get; set; }

    /// <summary>Multiplies the size of the particles and of the disc, so that the game can scale an effect.</summary>
    public float SizeFactor { get; set; } = 1;

    /// <summary>Particles die when they hit the ground, and <see cref="OnHit"/> reports where.</summary>
    public bool Collides { get; set; }
    public Signal<Vector3> OnHit { get; } = new();

    public bool Shows { get; set; } = true;

    /// <summary>Raised when the last particle has died.</summary>
    public Signal OnStop { get; } = new();

    public bool IsPlaying => _left > 0;

    /// <summary>All particles, including dead and unborn ones.</summary>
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
            Spawn(i);
            // No particle is born before the next update, because a pooled effect is enabled before it is positioned.
            _particles[i].Age = -Delay - Birth * i / Count - float.Epsilon;
        }
        _left = Count;
    }

    void Spawn(int number)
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
        particle.Age = 0;
        particle.IsSpent = false;
        if (Follow)
        {
            particle.Velocity += Push;
            return;
        }
        particle.Position = Vector3.Transform(start, Node.World);
        // The velocity turns only with the node's yaw, so that up stays up on a tilted node.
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
                // The particle starts where the node is now, not where it was when the effect began.
                var age = particle.Age;
                Spawn(i);
                particle.Age = age;
            }
            if (particle.Age >= particle.Life)
            {
                if (!Loop) continue;
                // Particles that died in the same frame keep their difference in age. Otherwise, after an hour, all snow would fall at once.
                var age = particle.Age - particle.Life;
                Spawn(i);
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
            if (Collides) CheckGround(ref particle);
        }
        if (_left == 0) OnStop.Invoke();
    }

    void CheckGround(ref Particle particle)
    {
        var place = Follow ? Vector3.Transform(particle.Position, Node.World) : particle.Position;
        if (place.Y > Ground.HeightAt(place.X, place.Z)) return;
        particle.IsSpent = true;
        OnHit.Invoke(place);
    }
}

using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>A bolt from its node to another place, which jumps to a new jagged way several times a second.</summary>
public sealed class LighteningScript : Component
{
    const float GLOW = 1.5f;

    readonly Ribbon _line = new() { Enabled = false, Glow = GLOW };
    List<LighteningScript>? _below;
    double _next;

    /// <summary>The node at which the lightning ends. Without one the lightning goes out.</summary>
    public Node? Target { get; set; }

    /// <summary>A part of the effect that is kept at the end of the lightning.</summary>
    public Node? Tip { get; set; }

    /// <summary>Hands its target to the bolts below it, and starts them too.</summary>
    public bool Main { get; set; }

    /// <summary>Begins whenever its node shows.</summary>
    public bool AutoStart { get; set; }

    public float FramesPerSecond { get; set; } = 10;

    /// <summary>A sheet of pictures for the line. Each jump shows the next one, or any.</summary>
    public string Sprite { get => _line.Sprite; set => _line.Sprite = value; }
    public int Columns { get; set; } = 1;
    public int Rows { get; set; } = 1;
    public bool Randomize { get; set; }

    public Color[] Gradient { get => _line.Colors; set => _line.Colors = value; }
    public Color? Halo { get => _line.Halo; set => _line.Halo = value; }
    public float Alpha { get => _line.Opacity; set => _line.Opacity = value; }
    public float LineScale { get => _line.Width.X; set => _line.Width = new(value); }

    /// <summary>How many corners the line has, both ends included.</summary>
    public int Points { get; set; } = 5;

    /// <summary>How far a corner jumps out of the line: in cells, or as a share of the way from one to the next.</summary>
    public float PointsDisplacement { get; set; } = 0.1f;
    public bool DistanceBasedDisplacement { get; set; } = true;

    /// <summary>Corners jump along the world's z too.</summary>
    public bool ZDisplacement { get; set; }

    protected override void OnBuild()
    {
        _line.Points = new Vector3[Math.Clamp(Points, 2, 100)];
        Node.Add(_line);
    }

    protected override void OnEnable()
    {
        if (AutoStart) StartProcess();
    }

    protected override void OnDisable() => Stop();

    public void StartProcess()
    {
        // The effect may not stand in its place yet; the line shows with its first jump.
        _line.Enabled = true;
        _line.Count = 0;
        _next = 0;
        if (!Main) return;
        foreach (var bolt in _below ??= Node.All<LighteningScript>())
        {
            if (bolt.Main) continue;
            bolt.Target = Target;
            bolt.StartProcess();
        }
    }

    public void Stop() => _line.Enabled = false;

    protected override void OnUpdate()
    {
        if (!_line.Enabled || Game.Clock.Now < _next) return;
        _next = Game.Clock.Now + 1 / Math.Max(1, FramesPerSecond);
        if (Target.Live() is { ActiveInTree: true } target) Jump(Node.Position, target.Position);
        else Stop();
    }

    void Jump(Vector3 from, Vector3 to)
    {
        Tip?.Position = to;
        var places = _line.Points;
        var reach = DistanceBasedDisplacement ? Vector3.Distance(from, to) * PointsDisplacement / places.Length : PointsDisplacement;
        Bend(places, from, to, new(reach, reach, ZDisplacement ? reach : 0));
        // All corners show again.
        _line.Count = -1;
        _line.Sheet = new(Columns, Rows);
        _line.Cell = Randomize ? Game.Random.Next() : _line.Cell + 1;
    }

    /// <summary>Lays corners along a line. All but the first and the last jump out of it, at most as far as <paramref name="reach"/>.</summary>
    internal static void Bend(Vector3[] places, Vector3 from, Vector3 to, Vector3 reach)
    {
        for (var i = 0; i < places.Length; i++)
        {
            places[i] = Vector3.Lerp(from, to, (float)i / (places.Length - 1));
            if (i > 0 && i < places.Length - 1) places[i] += ObjectUtil.Within(reach);
        }
    }
}

/// <summary>Lets the ribbon beside it crackle between two nodes.</summary>
public sealed class Electric : Component
{
    const int POINTS = 5;

    /// <summary>How far a corner jumps out of the line at most, as a share of the line's length.</summary>
    const float JUMP = 0.02f;

    Ribbon? _line;
    double _next;

    public Node? TransformPointA { get; set; }
    public Node? TransformPointB { get; set; }

    /// <summary>Seconds from one shape to the next.</summary>
    public float TimerTimeOut { get; set; } = 0.05f;

    protected override void OnCreate() => (_line = Node.Get<Ribbon>())?.Points = new Vector3[POINTS];

    protected override void OnUpdate()
    {
        if (Game.Clock.Now < _next || _line is null) return;
        if (TransformPointA.Live() is not { } a || TransformPointB.Live() is not { } b) return;
        _next = Game.Clock.Now + TimerTimeOut;
        LighteningScript.Bend(_line.Points, a.Position, b.Position, new(JUMP * Vector3.Distance(a.Position, b.Position)));
        _line.Cell = Game.Random.Next();
    }
}

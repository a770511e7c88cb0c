using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>A lightning bolt from its node to a target. Its jagged line changes several times per second.</summary>
public sealed class LighteningScript : Component
{
    const float GLOW = 1.5f;

    readonly Ribbon _line = new() { Enabled = false, Glow = GLOW };
    List<LighteningScript>? _below;
    double _nextChange;

    /// <summary>The node at which the bolt ends. Without one, the bolt is hidden.</summary>
    public Node? Target { get; set; }

    /// <summary>A part of the effect that is moved to the end of the bolt.</summary>
    public Node? Tip { get; set; }

    /// <summary>Whether the bolt also starts those below its node, with the same target.</summary>
    public bool Main { get; set; }

    /// <summary>Whether the bolt starts when its node becomes visible.</summary>
    public bool AutoStart { get; set; }

    public float FramesPerSecond { get; set; } = 10;

    /// <summary>A sprite sheet for the line. Each change shows the next cell, or a random one.</summary>
    public string Sprite { get => _line.Sprite; set => _line.Sprite = value; }
    public int Columns { get; set; } = 1;
    public int Rows { get; set; } = 1;
    public bool Randomize { get; set; }

    public Color[] Gradient { get => _line.Colors; set => _line.Colors = value; }
    public Color? Halo { get => _line.Halo; set => _line.Halo = value; }
    public float Alpha { get => _line.Opacity; set => _line.Opacity = value; }
    public float LineScale { get => _line.Width.X; set => _line.Width = new(value); }

    /// <summary>The number of points on the line, including both ends.</summary>
    public int Points { get; set; } = 5;

    /// <summary>The greatest random offset of a point: in cells, or as a fraction of the distance between points.</summary>
    public float PointsDisplacement { get; set; } = 0.1f;
    public bool DistanceBasedDisplacement { get; set; } = true;

    /// <summary>Whether points also move along the world's z axis.</summary>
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
        // The effect may not be positioned yet, so the line has no points until the next update.
        _line.Enabled = true;
        _line.Count = 0;
        _nextChange = 0;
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
        if (!_line.Enabled || Game.Clock.Now < _nextChange) return;
        _nextChange = Game.Clock.Now + 1 / Math.Max(1, FramesPerSecond);
        if (Target.NullIfDestroyed() is { ActiveInTree: true } target) ChangeShape(Node.Position, target.Position);
        else Stop();
    }

    void ChangeShape(Vector3 from, Vector3 to)
    {
        Tip?.Position = to;
        var points = _line.Points;
        var reach = DistanceBasedDisplacement ? Vector3.Distance(from, to) * PointsDisplacement / points.Length : PointsDisplacement;
        MakeJagged(points, from, to, new(reach, reach, ZDisplacement ? reach : 0));
        // Draws all points.
        _line.Count = -1;
        _line.Sheet = new(Columns, Rows);
        _line.Cell = Randomize ? Game.Random.Next() : _line.Cell + 1;
    }

    /// <summary>Spreads points evenly over a line, and moves all but the ends by a random offset of at most <paramref name="reach"/>.</summary>
    internal static void MakeJagged(Vector3[] points, Vector3 from, Vector3 to, Vector3 reach)
    {
        for (var i = 0; i < points.Length; i++)
        {
            points[i] = Vector3.Lerp(from, to, (float)i / (points.Length - 1));
            if (i > 0 && i < points.Length - 1) points[i] += ObjectUtil.RandomWithin(reach);
        }
    }
}

/// <summary>Turns the ribbon on the same node into a crackling line between two nodes.</summary>
public sealed class Electric : Component
{
    const int POINTS = 5;

    /// <summary>The greatest random offset of a point, as a fraction of the line's length.</summary>
    const float OFFSET = 0.02f;

    Ribbon? _line;
    double _nextChange;

    public Node? TransformPointA { get; set; }
    public Node? TransformPointB { get; set; }

    /// <summary>Seconds from one shape to the next.</summary>
    public float TimerTimeOut { get; set; } = 0.05f;

    protected override void OnCreate() => (_line = Node.Get<Ribbon>())?.Points = new Vector3[POINTS];

    protected override void OnUpdate()
    {
        if (Game.Clock.Now < _nextChange || _line is null) return;
        if (TransformPointA.NullIfDestroyed() is not { } a || TransformPointB.NullIfDestroyed() is not { } b) return;
        _nextChange = Game.Clock.Now + TimerTimeOut;
        LighteningScript.MakeJagged(_line.Points, a.Position, b.Position, new(OFFSET * Vector3.Distance(a.Position, b.Position)));
        _line.Cell = Game.Random.Next();
    }
}

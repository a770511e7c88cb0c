using System.Numerics;

namespace Talveria.Engine;

/// <summary>A glowing line through some points that always faces the camera: lightning, beams, the trail of a blade.</summary>
public sealed class Ribbon : Component
{
    static readonly List<Ribbon> s_all = [];

    static Ribbon() => Game.OnRestart(s_all.Clear);

    internal static List<Ribbon> All => s_all;

    /// <summary>Points in world space, in order.</summary>
    public Vector3[] Points { get; set; } = [];

    /// <summary>How many of the points are drawn; -1 for all.</summary>
    public int Count { get; set; } = -1;

    /// <summary>The width at the first and the last point.</summary>
    public Vector2 Width { get; set; } = new(0.16f);

    /// <summary>The colours from the first to the last point, at equal distances.</summary>
    public Color[] Colors { get; set; } = [Color.White];
    public float Opacity { get; set; } = 1;
    public float Glow { get; set; } = 1;

    /// <summary>A sprite of the built-in atlas "Sprites". If it is a sheet of columns and rows, one cell is stretched over the whole line.</summary>
    public string Sprite { get; set; } = "streak";
    public Vector2 Sheet { get; set; } = Vector2.One;
    public int Cell { get; set; }

    /// <summary>The colour of a wide soft line behind the sharp one.</summary>
    public Color? Halo { get; set; }

    protected internal override void OnEnable() => s_all.Add(this);
    protected internal override void OnDisable() => s_all.Remove(this);

    internal int Shown => Count < 0 ? Points.Length : Math.Min(Count, Points.Length);

    internal void Draw(SpriteBatch batch, Atlas atlas, Vector3 eye)
    {
        var last = Shown - 1;
        if (last < 1 || Opacity <= 0 || atlas.Find(Sprite) is not { } sprite) return;
        // A single sprite fades at its top and bottom, so only its middle is used.
        var middle = (sprite.Y + sprite.W) / 2;
        sprite = Sheet == Vector2.One ? sprite with { Y = middle, W = middle } : Patch.CellOf(sprite, Sheet, Cell);
        if (Halo is { } halo) Draw(batch, sprite, eye, last, 3.6f, 0.35f, halo.ToLinear());
        Draw(batch, sprite, eye, last, 1, 1, null);
    }

    void Draw(SpriteBatch batch, Vector4 sprite, Vector3 eye, int last, float wider, float opacity, Vector3? single)
    {
        var look = Patch.LookOf(Blend.Add, Math.Max(0.1f, Glow), Math.Min(Glow, 2) / 2, false);
        for (var i = 0; i <= last; i++)
        {
            var way = Points[Math.Min(i + 1, last)] - Points[Math.Max(i - 1, 0)];
            var side = Vector3.Cross(way, Points[i] - eye);
            var length = side.Length();
            var part = (float)i / last;
            var across = length < 1e-6f ? default : side / length * (wider * (Width.X + (Width.Y - Width.X) * part) / 2);
            var color = Packed.Color(single ?? ColorAt(part), Opacity * opacity);
            var along = float.Lerp(sprite.Y, sprite.W, part);
            var rung = batch.Store(new(Points[i], color, across, look, default, 0, sprite with { Y = along, W = along }));
            if (i < last) batch.ConnectToNext(rung);
        }
    }

    Vector3 ColorAt(float part)
    {
        if (Colors.Length < 2) return Colors.Length == 0 ? Vector3.One : Colors[0].ToLinear();
        var place = part * (Colors.Length - 1);
        var from = Math.Min((int)place, Colors.Length - 2);
        return Vector3.Lerp(Colors[from].ToLinear(), Colors[from + 1].ToLinear(), place - from);
    }
}

/// <summary>Draws a ribbon along the path of its node.</summary>
public sealed class Trail : Component
{
    const int Points = 24;

    /// <summary>The node's last positions, newest first.</summary>
    readonly Vector3[] _positions = new Vector3[Points];
    Ribbon _ribbon = null!;

    /// <summary>When the newest position was due.</summary>
    double _lastDue;
    bool _hasBegun;

    /// <summary>The length of the trail in seconds.</summary>
    public float Time { get; set; } = 0.3f;
    public float Width { get; init; } = 0.3f;
    public Color Color { get; init; } = Color.White;
    public float Glow { get; init; } = 0.5f;

    protected internal override void OnCreate() => _ribbon = Node.Add(new Ribbon { Points = _positions, Width = new(Width, 0), Colors = [Color], Glow = Glow });

    protected internal override void OnEnable()
    {
        _hasBegun = false;
        _ribbon.Enabled = false;
    }

    protected internal override void OnDisable() => _ribbon.Enabled = false;

    protected internal override void OnLateUpdate()
    {
        var now = Game.Clock.Now;
        var place = Node.Position;
        if (!_hasBegun)
        {
            // A pooled node is enabled before it is positioned, so the trail starts only here.
            Array.Fill(_positions, place);
            _hasBegun = true;
            _ribbon.Enabled = true;
            _lastDue = now;
        }
        var pause = Math.Max(0.001, Time / Points);
        // After a long frame, several positions are due. They are spread evenly between the last one and the current one.
        var due = (int)Math.Min((now - _lastDue) / pause, Points - 1);
        var last = _positions[0];
        Array.Copy(_positions, 0, _positions, due, Points - due);
        for (var i = 1; i < due; i++) _positions[i] = Vector3.Lerp(place, last, (float)i / due);
        _positions[0] = place;
        _lastDue = Math.Max(_lastDue + due * pause, now - pause);
    }
}

/*
 * Sorts the props of a map by kind and area and draws them. OnCreate turns templates, decals and
 * lamp halos into nodes of their own, and collects models and grass in square pieces with a
 * bounding sphere. The draw methods skip pieces out of view. DrawSolid and DrawShadows call Build,
 * which picks the props still standing and joins them into meshes with the lamplight stored in the
 * vertices; it does so again when the ground's hole version has changed. DrawTransparent builds
 * nothing itself, so DrawSolid has to come before it with the same view.
 */
using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Draws the static objects of a map. Those of the same area are merged into one mesh when they first come into view.</summary>
public sealed class Props : Component
{
    /// <summary>A square area of the map: its props, and the meshes into which they are merged.</summary>
    sealed class Piece
    {
        /// <summary>
        /// What OnCreate assigned to the area, fallen or not. Build filters these lists anew and
        /// removes nothing from them, and the bounds cover them in full.
        /// </summary>
        public readonly List<PropTable.Prop> Props = [], Grass = [];
        public Vector3 Center;
        public float Radius;
        /// <summary>
        /// Null when there is nothing to draw, either because Build has not run yet or because no
        /// part belongs in the mesh.
        /// </summary>
        public StaticMesh<WorldVertex>? Solid, Transparent, GrassMesh;

        /// <summary>The props that the meshes contain. Those that have fallen into a hole are missing.</summary>
        public List<PropTable.Prop> JoinedProps = [], JoinedGrass = [];

        /// <summary>The <see cref="Ground.HoleVersion"/> for which the meshes were built.</summary>
        public int HoleVersion = -1;
    }

    /// <summary>
    /// Limits for the templates of one map together. They are compared before a template is
    /// created, so the last one can exceed them.
    /// </summary>
    const int MaxParts = 50_000, MaxParticles = 500_000;

    /// <summary>Props with a larger radius, such as houses and bridges, stand on several cells and stay when one of these breaks away.</summary>
    const float LargestFallingRadius = 2.5f;

    /// <summary>True while a template's components are created. If one of them creates this map again, that copy adds no templates.</summary>
    static bool s_isPlacing;

    // The mesh that is being built.
    static readonly List<WorldVertex> s_vertices = [];
    /// <summary>
    /// Both lists are cleared together, because the indices count from the start of the vertices.
    /// </summary>
    static readonly List<uint> s_indices = [];

    readonly List<Piece> _pieces = [];
    int _parts, _particles;

    static Props() => Game.OnRestart(static () => Current = null);

    internal static Props? Current { get; private set; }

    [DefaultAsset("Props")]
    public PropTable? Table { get; set; }
    public LampTable? Lamps { get; set; }

    /// <summary>Whether models are drawn. Templates, such as fires, and decals always are.</summary>
    public bool ShowsThings { get; set; } = true;
    public bool ShowsGrass { get; set; } = true;

    protected internal override void OnEnable() => Current = this;
    protected internal override void OnDisable()
    {
        // A map enabled in the meantime has already taken this place and must keep it.
        if (Current == this) Current = null;
    }

    protected internal override void OnCreate()
    {
        if (Table is not { } table) return;
        var pieces = new Dictionary<(int, int), Piece>();
        foreach (var prop in table.Props)
        {
            if (prop.Kind == PropTable.Kind.Template) AddTemplate(table.SourceBundle, prop);
            else if (prop.Kind == PropTable.Kind.Decal) AddDecal(prop);
            else
            {
                // Rounds down, so that -0.5 falls into cell -1. A cast alone would round towards
                // zero and make the cells beside zero twice as wide.
                var key = ((int)MathF.Floor(prop.Place.X / Chunk.Size), (int)MathF.Floor(prop.Place.Z / Chunk.Size));
                if (!pieces.TryGetValue(key, out var piece)) pieces[key] = piece = new Piece();
                (prop.Kind == PropTable.Kind.Grass ? piece.Grass : piece.Props).Add(prop);
            }
        }
        foreach (var (place, color, _) in Lamps?.Lamps ?? []) AddHalo(place, color);
        foreach (var piece in pieces.Values)
        {
            SetBounds(piece);
            _pieces.Add(piece);
        }
    }

    void AddTemplate(Bundle home, in PropTable.Prop prop)
    {
        if (s_isPlacing) return;
        if (_parts > MaxParts || _particles > MaxParticles) return;
        if (Assets.Get<Func<Node>>(home, prop.Name) is not { } template) return;
        var node = template();
        var parts = node.All<Component>();
        // The node itself counts as one part, so templates without components use up the limit
        // too.
        _parts += 1 + parts.Count;
        _particles += parts.OfType<Emitter>().Sum(static emitter => emitter.Count);
        // The template could contain this map.
        if (parts.OfType<Props>().Any()) return;
        node.LocalPosition = prop.Place;
        node.LocalScale = new(prop.Scale);
        node.Yaw = prop.Yaw;
        s_isPlacing = true;
        // The flag is static. Left set after an exception, it would keep later maps from adding
        // their templates.
        try { Node.Add(node); }
        finally { s_isPlacing = false; }
    }

    void AddDecal(in PropTable.Prop prop)
    {
        // Mosaics lie below all other decals.
        var decal = new Decal { Sprite = prop.Name, Width = prop.Scale, Order = prop.Name == "mosaic" ? 0 : 1 };
        if (prop.ColorA is { } color) decal.Color = color;
        Node.Add(new Node(prop.Name, decal) { LocalPosition = prop.Place, Yaw = prop.Yaw });
    }

    /// <summary>Adds a glow around a lamp, which shows even when bloom is off.</summary>
    void AddHalo(Vector3 place, Vector3 color)
    {
        // Lamp colours are already multiplied by their strength and can exceed 1. Dividing by the
        // strongest channel keeps only the hue: (4, 2, 1) becomes (1, 0.5, 0.25). A black lamp
        // gets no halo, which also avoids a division by zero.
        var strongest = Math.Max(color.X, Math.Max(color.Y, color.Z));
        if (strongest <= 0) return;
        var halo = new Emitter
        {
            Count = 1, Loop = true, Life = new(600, 600), Size = new(1.7f, 1.7f), Alphas = [0.30f],
            Colors = [Linear.ToColor(color / strongest)], Blend = Blend.Add,
        };
        Node.Add(new Node("Halo", halo) { LocalPosition = place });
    }

    /// <summary>
    /// Puts a cube around each prop, reaching as far as the prop in each direction, and then a
    /// sphere around the box of them all. A single prop with a reach of 1 gives a box 2 wide, whose
    /// diagonal of about 3.46 makes a radius of 1.73. The piece needs at least one prop, or min and
    /// max keep their starting values.
    /// </summary>
    static void SetBounds(Piece piece)
    {
        var min = new Vector3(float.MaxValue);
        var max = new Vector3(float.MinValue);
        foreach (var prop in piece.Props.Concat(piece.Grass))
        {
            min = Vector3.Min(min, prop.Place - new Vector3(prop.Reach));
            max = Vector3.Max(max, prop.Place + new Vector3(prop.Reach));
        }
        piece.Center = (min + max) / 2;
        piece.Radius = (max - min).Length() / 2;
    }

    protected internal override void OnDestroy()
    {
        foreach (var piece in _pieces)
        {
            piece.Solid?.Dispose();
            piece.Transparent?.Dispose();
            piece.GrassMesh?.Dispose();
        }
    }

    internal void DrawSolid(in ViewFrustum view)
    {
        foreach (var piece in _pieces)
        {
            if (!view.Touches(piece.Center, piece.Radius)) continue;
            Build(piece);
            if (ShowsThings) piece.Solid?.Draw();
            if (ShowsGrass && Quality.Current.Grass) piece.GrassMesh?.Draw();
        }
    }

    /// <summary>
    /// Only the solid parts of models cast shadows, not grass or transparent parts. Pieces are
    /// built here too, because this view can touch some that DrawSolid has not reached.
    /// </summary>
    internal void DrawShadows(in ViewFrustum view)
    {
        if (!ShowsThings) return;
        foreach (var piece in _pieces)
        {
            if (!view.Touches(piece.Center, piece.Radius)) continue;
            Build(piece);
            piece.Solid?.Draw();
        }
    }

    internal void DrawTransparent(in ViewFrustum view)
    {
        if (!ShowsThings) return;
        foreach (var piece in _pieces)
            if (view.Touches(piece.Center, piece.Radius)) piece.Transparent?.Draw();
    }

    /// <summary>
    /// Tests from coarse to fine: the piece's sphere, the prop's sphere, then the model itself. It
    /// reads JoinedProps, so fallen props do not stop the ray, and neither do pieces that have not
    /// been built. Grass is not tested.
    /// </summary>
    internal bool AreHitBy(in Ray ray)
    {
        if (!ShowsThings) return false;
        foreach (var piece in _pieces)
        {
            if (Picking.Sphere(ray, piece.Center, piece.Radius) is null) continue;
            foreach (ref readonly var prop in CollectionsMarshal.AsSpan(piece.JoinedProps))
                if (Picking.Sphere(ray, prop.Place, prop.Reach) is not null && prop.Model!.IsHitBy(ray, prop.World)) return true;
        }
        return false;
    }

    void Build(Piece piece)
    {
        var holeVersion = Ground.Current?.HoleVersion ?? 0;
        // Without a ground the version is 0, which differs from the initial -1, so the first call
        // still builds the piece.
        if (piece.HoleVersion == holeVersion) return;
        piece.HoleVersion = holeVersion;
        var props = piece.Props.FindAll(IsStanding);
        var grass = piece.Grass.FindAll(IsStanding);
        // Props compare by value and FindAll keeps their order, so equal lists mean that nothing
        // here has fallen and the meshes can stay. An area without models equals the empty initial
        // list and gets no mesh.
        if (!props.SequenceEqual(piece.JoinedProps))
        {
            piece.Solid?.Dispose();
            piece.Transparent?.Dispose();
            piece.JoinedProps = props;
            piece.Solid = Join(props, transparent: false);
            piece.Transparent = Join(props, transparent: true);
        }
        if (grass.SequenceEqual(piece.JoinedGrass)) return;
        piece.GrassMesh?.Dispose();
        piece.JoinedGrass = grass;
        piece.GrassMesh = Join(grass, transparent: false);
    }

    /// <summary>Whether a prop is still there. Grass and small props, such as stones, disappear with the ground below them.</summary>
    public static bool IsStanding(PropTable.Prop prop)
    {
        if (Ground.Current is not { } ground) return true;
        var x = (int)prop.Place.X;
        var z = (int)prop.Place.Z;
        // Grass goes with any hole. Other props fall only where the ground has broken away, and
        // only if their wider horizontal reach is at most 2.5. Height does not count, so a tall,
        // thin post falls.
        if (prop.Kind == PropTable.Kind.Grass) return !ground.IsHole(x, z);
        return !ground.HasBrokenAway(x, z) || Math.Max(prop.Extent.X, prop.Extent.Z) > LargestFallingRadius;
    }

    /// <summary>
    /// Joins the parts that are transparent, or those that are not, and returns null if there are
    /// none. The spans point into the shared lists and hold only until these change.
    /// </summary>
    StaticMesh<WorldVertex>? Join(List<PropTable.Prop> props, bool transparent)
    {
        s_vertices.Clear();
        s_indices.Clear();
        foreach (var prop in props)
            foreach (var part in prop.Model!.Parts)
            {
                var isTransparent = part.Opacity < 1;
                if (isTransparent == transparent) Add(prop, part);
            }
        return s_indices.Count == 0 ? null : new(WorldVertex.Layout, CollectionsMarshal.AsSpan(s_vertices), CollectionsMarshal.AsSpan(s_indices));
    }

    void Add(in PropTable.Prop prop, MeshPart part)
    {
        // A part's indices count from its own first vertex. With 100 vertices already in the list,
        // its index 2 becomes 102.
        var first = (uint)s_vertices.Count;
        var colors = prop.ColorA is null && prop.ColorB is null ? part.Colors : part.Paint([prop.ColorA, prop.ColorB]);
        var world = prop.World;
        var joints = prop.Model!.RestingJoints;
        // Transparent surfaces store their opacity in place of the occlusion.
        var opacity = Packed.ToByte(part.Opacity) << 24;
        var vertex = 0;
        // Each run covers the next vertices that hang on one joint. The counter goes on from run
        // to run, so the runs must follow the order of the vertices.
        foreach (var (joint, count, _) in part.Runs)
        {
            // The joint's resting pose applies first, then the prop's place in the world.
            var place = joints[joint] * world;
            for (var end = vertex + count; vertex < end; vertex++)
            {
                ref readonly var corner = ref part.Vertices[vertex];
                var at = Vector3.Transform(corner.Place, place);
                var normal = Vector3.Normalize(Vector3.TransformNormal(corner.Normal, place));
                // Higher leaves sway more.
                var sway = part.Surface == Surface.Foliage ? Math.Clamp((at.Y - prop.Place.Y) * 0.8f, 0, 1) : 0;
                // The lamplight is worked out once and stays until the piece is joined again; the
                // glow goes into the top byte beside it. Foliage reaches its full sway 1.25 above
                // the prop's place, as 1.25 * 0.8 is 1.
                s_vertices.Add(new WorldVertex
                {
                    Place = at,
                    Normal = Packed.Direction(normal, sway),
                    Color = part.Opacity < 1 ? colors[vertex] & 0xFFFFFF | opacity : colors[vertex],
                    Lamp = Packed.Lamplight(Lamps?.On(at, normal) ?? default) | (uint)corner.Glow << 24,
                });
            }
        }
        foreach (var index in part.Indices) s_indices.Add(first + index);
    }
}

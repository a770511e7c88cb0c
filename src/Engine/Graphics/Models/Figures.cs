using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Talveria.Engine;

/// <summary>
/// Draws all models that can move. Each frame, all CPU cores write the animated vertices into one buffer. So a whole crowd takes only
/// a few draw calls, and the vertices are animated once for both the shadows and the image.
/// </summary>
static unsafe partial class Figures
{
    /// <summary>The order in the buffer: all visible opaque parts are contiguous, and so are all that cast shadows.</summary>
    enum Group { Seen, SeenAndShadow, Yielding, Shadow, Transparent, Count }

    record struct Item(Model Model, int Part, float Distance)
    {
        public int FirstVertex, FirstIndex;
    }

    /// <summary>How many items a thread takes at once.</summary>
    const int ItemsAPiece = 16;

    /// <summary>The greatest height above the ground at which a figure counts as standing on a floor.</summary>
    const float HighestFloor = 1;

    static readonly List<Model> s_models = [];
    static readonly List<Model> s_drawn = [];

    /// <summary>The carriers of <see cref="s_drawn"/>, without duplicates. They are posed first.</summary>
    static readonly List<Model> s_carriers = [];
    static readonly List<Item>[] s_groups = [[], [], [], [], []];
    static readonly int[] s_firstIndex = new int[(int)Group.Count + 1];
    static Item[] s_items = new Item[256];
    static int s_itemCount;
    static readonly Action<int> s_fill = Fill;

    /// <summary>The figures that the main camera sees.</summary>
    static readonly StreamMesh<WorldVertex> s_crowd = new(WorldVertex.Layout);

    /// <summary>The single figures that other cameras see, in small buffers of their own.</summary>
    static readonly StreamMesh<WorldVertex> s_single = new(WorldVertex.Layout);

    static StreamMesh<WorldVertex> s_mesh = s_crowd;

    static WorldVertex* s_vertices;
    static uint* s_indices;

    static Figures() => Game.OnRestart(static () => s_models.Clear());

    public static void Add(Model model)
    {
        model.ListIndex = s_models.Count;
        s_models.Add(model);
    }

    public static void Remove(Model model)
    {
        // The last model moves to the free index.
        var last = s_models[^1];
        last.ListIndex = model.ListIndex;
        s_models[last.ListIndex] = last;
        s_models.RemoveAt(s_models.Count - 1);
    }

    /// <summary>Writes the vertices of all models that a camera or its sun sees into the buffer.</summary>
    public static void Prepare(Camera camera, in ViewFrustum view, in ViewFrustum? shadow)
    {
        s_shine = 0.05f + 0.05f * MathF.Sin((float)(Game.Clock.Now * 2.2 % Math.Tau));
        s_aura = 0.7f + 0.3f * MathF.Sin((float)(Game.Clock.Now * 1.4 % Math.Tau));
        Collect(camera, view, shadow);
        var (vertices, indices) = Arrange();
        s_mesh = camera.Picture is null ? s_crowd : s_single;
        s_mesh.Map(vertices, indices, out s_vertices, out s_indices);
        Workers.Run(Pieces(s_carriers.Count), static piece => { foreach (var model in Piece(s_carriers, piece)) model.PreparePose(); });
        Workers.Run(Pieces(s_drawn.Count), static piece => { foreach (var model in Piece(s_drawn, piece)) model.UpdateJoints(); });
        Workers.Run(Pieces(s_itemCount), s_fill);
        s_mesh.Unmap();
    }

    static int Pieces(int count) => (count + ItemsAPiece - 1) / ItemsAPiece;

    static Span<Model> Piece(List<Model> models, int piece) =>
        CollectionsMarshal.AsSpan(models)[(piece * ItemsAPiece)..Math.Min(models.Count, (piece + 1) * ItemsAPiece)];

    /// <summary>The current brightness of the pulsing shine of upgraded gear.</summary>
    static float s_shine;

    /// <summary>The current brightness of <see cref="Material.Aura"/>.</summary>
    static float s_aura;

    static void Collect(Camera camera, in ViewFrustum view, in ViewFrustum? shadow)
    {
        s_drawn.Clear();
        s_carriers.Clear();
        foreach (var group in s_groups) group.Clear();
        Lamp.LocateAll();
        var eye = camera.Node.Position;
        foreach (var model in s_models)
        {
            if (model.Asset is not { } asset || asset.Parts.Length == 0) continue;
            if (model.Opacity <= 0 || (camera.Layers >> model.Node.Layer & 1) == 0) continue;
            var (center, radius) = model.Bounds;
            var isSeen = view.Touches(center, radius);
            var castsShadow = shadow is { } sun && model.CastsShadow && model.Opacity >= 1 && sun.Touches(center, radius);
            if (!isSeen && !castsShadow) continue;
            s_drawn.Add(model);
            if (model.Carrier is { IsListed: false } carrier)
            {
                carrier.IsListed = true;
                s_carriers.Add(carrier);
            }
            for (var part = 0; part < asset.Parts.Length; part++)
            {
                var opacity = model.Opacity * model.LookOf(part).Opacity;
                if (opacity <= 0) continue;
                var isTransparent = opacity < 1;
                if (isTransparent && !isSeen) continue;
                var group = isTransparent ? Group.Transparent : GroupOf(model, isSeen, castsShadow);
                s_groups[(int)group].Add(new Item(model, part, Vector3.DistanceSquared(center, eye)));
            }
        }
        foreach (var model in s_carriers) model.IsListed = false;
        s_groups[(int)Group.Transparent].Sort(static (a, b) => b.Distance.CompareTo(a.Distance));
    }

    static Group GroupOf(Model model, bool isSeen, bool castsShadow)
    {
        // Models that yield are as large as a roof, so they are always drawn in both passes.
        if (model.Yields) return Group.Yielding;
        if (!castsShadow) return Group.Seen;
        return isSeen ? Group.SeenAndShadow : Group.Shadow;
    }

    static (int Vertices, int Indices) Arrange()
    {
        var vertices = 0;
        var indices = 0;
        s_itemCount = 0;
        for (var group = 0; group < s_groups.Length; group++)
        {
            s_firstIndex[group] = indices;
            foreach (var entry in s_groups[group])
            {
                if (s_itemCount == s_items.Length) Array.Resize(ref s_items, s_items.Length * 2);
                s_items[s_itemCount++] = entry with { FirstVertex = vertices, FirstIndex = indices };
                var part = entry.Model.Asset!.Parts[entry.Part];
                vertices += part.Vertices.Length;
                indices += part.Indices.Length;
            }
        }
        s_firstIndex[^1] = indices;
        return (vertices, indices);
    }

    // Methods that run for every vertex or bone are fully optimised at once. Otherwise the first seconds in a crowd take twice as long.
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    static void Fill(int piece)
    {
        var end = Math.Min(s_itemCount, (piece + 1) * ItemsAPiece);
        for (var i = piece * ItemsAPiece; i < end; i++)
        {
            ref readonly var item = ref s_items[i];
            var part = item.Model.Asset!.Parts[item.Part];
            Place(part, item.Model, item.Model.LookOf(item.Part), s_vertices + item.FirstVertex);
            Indices.Copy(part.WideIndices, (uint)item.FirstVertex, new(s_indices + item.FirstIndex, part.Indices.Length));
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    static void Place(MeshPart part, Model model, Model.PartLook look, WorldVertex* target)
    {
        var joints = model.JointMatrices;
        var lamplight = model.Lamplight;
        var body = (lamplight, FlashOf(look, model.Flash));
        var worn = (lamplight, FlashOf(look, Math.Max(model.Flash, look.Shine * s_shine)));
        if (look.Aura != default) worn.lamplight = Packed.Color(Packed.ToLinear(lamplight) + look.Aura * s_aura);
        // The fourth byte of a colour is the occlusion of opaque surfaces, but the opacity of transparent ones.
        var isTransparent = model.Opacity * look.Opacity < 1;
        var opacity = Packed.ToByte(model.Opacity * look.Opacity) << 24;
        fixed (MeshVertex* vertices = part.Vertices)
        fixed (uint* firstColor = look.Colors)
        {
            var vertex = vertices;
            var color = firstColor;
            foreach (var (joint, count, isBody) in part.Runs)
            {
                var (lamp, flash) = isBody ? body : worn;
                ref readonly var m = ref joints[joint];
                var x = Vector128.Create(m.M11, m.M12, m.M13, 0);
                var y = Vector128.Create(m.M21, m.M22, m.M23, 0);
                var z = Vector128.Create(m.M31, m.M32, m.M33, 0);
                var origin = Vector128.Create(m.M41, m.M42, m.M43, 0);
                // Normals are sent as signed bytes. The model's scale is divided out.
                var toByte = Vector128.Create(127 / MathF.Max(1e-6f, MathF.Sqrt(m.M11 * m.M11 + m.M12 * m.M12 + m.M13 * m.M13)));
                for (var end = vertex + count; vertex < end; vertex++, color++, target++)
                {
                    var place = origin + x * vertex->Place.X + y * vertex->Place.Y + z * vertex->Place.Z;
                    var normal = (x * vertex->Normal.X + y * vertex->Normal.Y + z * vertex->Normal.Z) * toByte;
                    // Writes 16 bytes at once. The normal then overwrites the last four.
                    place.Store((float*)target);
                    target->Normal = Pack(normal) | flash;
                    target->Color = isTransparent ? *color & 0xFFFFFF | opacity : *color;
                    target->Lamp = lamp | (uint)vertex->Glow << 24;
                }
            }
        }
    }

    /// <summary>The fourth byte of a normal: 1 for an additive surface, below 0 for one that flashes white.</summary>
    static uint FlashOf(Model.PartLook look, float white)
    {
        if (look.IsAdditive) return Packed.Direction(default, 1);
        return white > 0 ? Packed.Direction(default, -white) : 0;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static uint Pack(Vector128<float> direction)
    {
        var whole = Vector128.ConvertToInt32(direction);
        var halves = Vector128.Narrow(whole, whole);
        return Vector128.Narrow(halves, halves).AsUInt32().ToScalar() & 0xFFFFFF;
    }

    /// <summary>Draws a soft dark spot under each walking figure. With the cast shadow alone, figures seem to float.</summary>
    public static void DrawBlobShadows(SpriteBatch batch, Atlas atlas)
    {
        if (atlas.Find("blob") is not { } sprite) return;
        foreach (var model in s_carriers)
        {
            if (!model.HasBlob) continue;
            var world = model.Node.World;
            var place = world.Translation;
            var ground = Ground.Current?.Asset?.HeightAt(place.X, place.Z) ?? place.Y;
            // On a floor the spot lies at the figure's feet. Under a flying figure it lies on the ground and fades with the height.
            var rise = place.Y - ground;
            if (rise > HighestFloor) place.Y = ground;
            var opacity = 0.42f * model.Opacity * Math.Clamp(1 - (rise - HighestFloor) / 3, 0, 1);
            if (opacity <= 0) continue;
            var body = model.Asset!.Max - model.Asset.Min;
            var size = Math.Max(0.69f * model.Asset.Height, (body.X + body.Z) / 2) * new Vector3(world.M11, world.M12, world.M13).Length();
            Decal.DrawOnGround(batch, sprite, place, Vector2.UnitY, size, Packed.Color(default, opacity), Patch.LookOf(Blend.Mix, 1, 0, false));
        }
    }

    /// <summary>Whether a ray hits a visible roof or gate that <see cref="Model.Yields"/>. Giants don't count: players want to see what they fight.</summary>
    public static bool AreHitBy(in Ray ray)
    {
        foreach (var item in CollectionsMarshal.AsSpan(s_groups[(int)Group.Yielding]))
            if (item.Model.Asset is { IsAnimated: false } asset && asset.IsHitBy(ray, item.Model.Node.World)) return true;
        return false;
    }

    public static void DrawSolid() => Draw(Group.Seen, Group.Yielding);
    public static void DrawYielding() => Draw(Group.Yielding, Group.Shadow);
    public static void DrawShadows() => Draw(Group.SeenAndShadow, Group.Transparent);
    public static void DrawTransparent() => Draw(Group.Transparent, Group.Count);

    static void Draw(Group from, Group to)
    {
        var first = s_firstIndex[(int)from];
        s_mesh.Draw(first, s_firstIndex[(int)to] - first);
    }
}

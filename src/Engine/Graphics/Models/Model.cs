using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Shows a model at its node. A part of a figure names the figure's model as its skeleton and moves with the bones of the same names.</summary>
public sealed class Model : Component
{
    /// <summary>Lies before every frame, even the one before the first.</summary>
    const long Never = -2;

    /// <summary>How high over the feet the lamplight on a figure is taken.</summary>
    const float ChestHeight = 0.9f;

    readonly Color?[] _slots = new Color?[2];
    readonly List<PartLook> _looks = [];
    List<(int Bone, Node Node)>? _boneNodes;
    BonePose[] _pose = [];
    Matrix4x4[] _bones = [];

    /// <summary>The frame for which the bones were worked out last.</summary>
    long _posed = Never;

    /// <summary>The frame for which the nodes of the bones want their places.</summary>
    long _moved;

    /// <summary>For each bone, which one of the carrier's moves it; below 0 for none.</summary>
    int[] _binding = [];

    /// <summary>The two models for which the binding was found.</summary>
    (ModelAsset, ModelAsset) _boundTo;

    public ModelAsset? Asset
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            _looks.Clear();
            _pose = [];
            _posed = Never;
            if (Node is not null) FindAnimator();
        }
    }

    /// <summary>The model whose bones carry this one. A model that this one carries is refused, as is the model itself.</summary>
    public Model? Skeleton
    {
        get;
        set
        {
            for (var above = value; above is not null; above = above.Skeleton)
                if (above == this) return;
            field = value;
        }
    }

    /// <summary>What moves the bones. A model with clips of its own finds or makes it by itself.</summary>
    public Animator? Animator { get; set; }

    /// <summary>The colours of the recolour slots 1 and 2; null for those of the file.</summary>
    public Color? ColorA { get => _slots[0]; set => Paint(0, value); }
    public Color? ColorB { get => _slots[1]; set => Paint(1, value); }

    /// <summary>1 covers everything behind the model; below that it shines through.</summary>
    public float Opacity { get; set; } = 1;

    /// <summary>With <see cref="Blend.Add"/> all its surfaces add light and cover nothing, whatever their materials.</summary>
    public Blend Blend
    {
        get;
        set
        {
            field = value;
            foreach (var look in _looks) look.Version = -1;
        }
    }

    /// <summary>1 turns the model half white, as when it is struck.</summary>
    public float Flash { get; set; }

    public bool CastsShadow { get; set; } = true;

    /// <summary>Whether it makes way for <see cref="Camera.Reveal"/>, as everything does that stands on a map: roofs, gates, giants.</summary>
    public bool Yields { get; set; }

    /// <summary>Whether a soft dark spot lies under it; figures that walk have one.</summary>
    public bool HasBlob
    {
        // Whoever walks has at least a root, a body, two feet and the mesh on them.
        get => field && Skeleton is null && Asset is { IsAnimated: true, Bones.Length: > 4 };
        set;
    } = true;

    /// <summary>How many materials it has: one for each kind of surface.</summary>
    public int MaterialCount => Asset?.Parts.Length ?? 0;

    /// <summary>The material of a surface, to be changed for this model alone.</summary>
    public Material MaterialAt(int index) => LookAt(index).Material;

    /// <summary>Gives a surface another material, which others may use too; null brings back a plain one.</summary>
    public void SetMaterial(int index, Material? material)
    {
        var look = LookAt(index);
        look.Material = material ?? new(Asset!.Parts[index].Surface.ToString());
        look.Version = -1;
    }

    void Paint(int index, Color? color)
    {
        if (_slots[index] == color) return;
        _slots[index] = color;
        foreach (var look in _looks) look.Version = -1;
    }

    protected internal override void OnCreate() => FindAnimator();
    protected internal override void OnEnable() => Figures.Add(this);
    protected internal override void OnDisable() => Figures.Remove(this);

    void FindAnimator()
    {
        if (Asset is not { IsAnimated: true } || Skeleton is not null) return;
        Animator ??= Node.GetOrAdd<Animator>();
        Animator.Asset ??= Asset;
    }

    // Place

    /// <summary>The model whose bones move this one: the last in the row of skeletons, or this one itself.</summary>
    internal Model Carrier
    {
        get
        {
            var carrier = this;
            while (carrier.Skeleton.Live() is { Asset: not null } skeleton) carrier = skeleton;
            return carrier;
        }
    }

    /// <summary>A sphere around the model, wherever its limbs are.</summary>
    public (Vector3 Center, float Radius) Bounds
    {
        get
        {
            if (Asset is not { } asset) return (Node.Position, 0);
            var world = Carrier.Node.World;
            var stretch = Math.Max(Row(world.M11, world.M12, world.M13),
                Math.Max(Row(world.M21, world.M22, world.M23), Row(world.M31, world.M32, world.M33)));
            var size = (asset.Max - asset.Min).Length() / 2 * MathF.Sqrt(stretch);
            return (Vector3.Transform((asset.Min + asset.Max) / 2, world), asset.Bones.Length > 1 ? size * 1.4f : size);

            static float Row(float x, float y, float z) => x * x + y * y + z * z;
        }
    }

    /// <summary>A node that moves with a bone, to hang things on; null when the skeleton has no bone of this name.</summary>
    public Node? Bone(string name)
    {
        var carrier = Carrier;
        if (carrier != this) return carrier.Bone(name);
        var bone = Asset?.FindBone(name) ?? -1;
        if (bone < 0) return null;
        if (NodeOf(bone) is { } known) return known;
        if (_boneNodes is null)
        {
            _boneNodes = [];
            // Until this frame ends, the bones stand as they did in the one before.
            _moved = Game.Clock.Frame - 1;
        }
        var node = Node.Add(new Node(name));
        node.Loosen();
        _boneNodes.Add((bone, node));
        return node;
    }

    /// <summary>Hangs a thing over a place of the model at rest. It moves with the bone that is nearest to the middle of the model.</summary>
    public void Hang(Node thing, Vector3 place)
    {
        if (Asset is not { } asset) return;
        var middle = (asset.Min + asset.Max) / 2;
        foreach (var (joint, fromRest) in asset.Joints.OrderBy(joint => Vector3.Transform(middle, joint.FromRest).Length()))
        {
            // Whoever wears the model may lack some of its bones.
            if (Bone(asset.Bones[joint].Name) is not { } bone) continue;
            thing.SetParent(bone, keepPlace: false);
            thing.LocalPosition = Vector3.Transform(place, fromRest);
            thing.LocalRotation = Quaternion.CreateFromRotationMatrix(fromRest);
            return;
        }
    }

    /// <summary>A node and all below it, bones included. Below a bone lie only bones, not the things that hang on them.</summary>
    public static List<Node> PartsFrom(Node part)
    {
        if (part.Parent?.Get<Model>() is { } owner && owner.BoneOf(part) is { } bone) return owner.BonesFrom(bone);
        var model = part.Get<Model>();
        var things = part.Children.Where(child => model?.BoneOf(child) is null).ToArray();
        return [part, .. things.SelectMany(PartsFrom), .. model?.BonesFrom(-1) ?? []];
    }

    int? BoneOf(Node node) => Asset?.FindBone(node.Name) is { } bone && NodeOf(bone) == node ? bone : null;

    Node? NodeOf(int bone)
    {
        foreach (var known in CollectionsMarshal.AsSpan(_boneNodes))
            if (known.Bone == bone && !known.Node.IsDestroyed) return known.Node;
        return null;
    }

    List<Node> BonesFrom(int top)
    {
        var bones = Asset?.Bones ?? [];
        var inside = new HashSet<int> { top };
        var nodes = new List<Node>();
        // Each bone stands after its parent.
        for (var i = 0; i < bones.Length; i++)
        {
            if (i != top && !inside.Contains(bones[i].Parent)) continue;
            inside.Add(i);
            if (Bone(bones[i].Name) is { } node) nodes.Add(node);
        }
        return nodes;
    }

    protected internal override void OnLateUpdate()
    {
        if (_boneNodes is null) return;
        _moved = Game.Clock.Frame;
        foreach (var (_, node) in _boneNodes) node.Loosen();
    }

    /// <summary>Puts the node of a bone in its place. In the middle of a frame that is still its place at the end of the frame before.</summary>
    internal void Settle(Node node)
    {
        if (_posed < _moved) Pose(_moved);
        foreach (var known in CollectionsMarshal.AsSpan(_boneNodes))
        {
            if (known.Node != node || known.Bone >= _bones.Length) continue;
            if (Matrix4x4.Decompose(_bones[known.Bone], out var scale, out var rotation, out var place)) node.SetPlace(place, rotation, scale);
        }
    }

    /// <summary>Puts the bones where they belong in this frame. Different models may do so at the same time.</summary>
    internal void Pose() => Pose(Game.Clock.Frame);

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Pose(long frame)
    {
        if (_posed == frame || Asset is not { } asset) return;
        _posed = frame;
        var bones = asset.Bones;
        if (_pose.Length != bones.Length)
        {
            _pose = new BonePose[bones.Length];
            _bones = new Matrix4x4[bones.Length];
        }
        for (var i = 0; i < bones.Length; i++) _pose[i] = bones[i].Rest;
        Animator?.Apply(_pose);
        for (var i = 0; i < bones.Length; i++)
        {
            var place = _pose[i].ToMatrix();
            _bones[i] = bones[i].Parent < 0 ? place : place * _bones[bones[i].Parent];
        }
    }

    // Drawing

    /// <summary>The model's place in the list of <see cref="Figures"/>; -1 while it is in none.</summary>
    internal int Place { get; set; } = -1;

    /// <summary>Whether the model is among those that are posed for this picture.</summary>
    internal bool IsListed { get; set; }

    /// <summary>For each joint, what leads from the model's corners to the world.</summary>
    internal Matrix4x4[] JointPlaces { get; private set; } = [];

    /// <summary>Lamplight at the figure, as its corners carry it.</summary>
    internal uint Lamplight { get; private set; }

    /// <summary>What a surface's material and the paint make of its corners.</summary>
    internal sealed class PartLook(Material material)
    {
        public Material Material = material;

        /// <summary>The material's version from which the rest was worked out; -1 has it worked out anew.</summary>
        public int Version = -1;
        public uint[] Colors = [];
        public float Opacity, Shine;
        public Vector3 Aura;
        public bool IsAdditive;
    }

    /// <summary>The look of a surface, up to date. Different models may ask at the same time.</summary>
    internal PartLook LookOf(int part)
    {
        var look = LookAt(part);
        if (look.Version != look.Material.Version) Refresh(look, Asset!.Parts[part]);
        return look;
    }

    PartLook LookAt(int index)
    {
        if (Asset is not { } asset || (uint)index >= (uint)asset.Parts.Length) throw new ArgumentOutOfRangeException(nameof(index));
        while (_looks.Count <= index) _looks.Add(new(new(asset.Parts[_looks.Count].Surface.ToString())));
        return _looks[index];
    }

    void Refresh(PartLook look, MeshPart part)
    {
        var material = look.Material;
        look.Version = material.Version;
        look.Opacity = material.Opacity * (part.Surface switch { Surface.Glass => 0.6f, Surface.Water => 0.85f, _ => 1 });
        look.Shine = material.Shine;
        look.Aura = material.Aura;
        look.IsAdditive = material.IsAdditive || Blend == Blend.Add;
        // Below full opacity it is drawn together with what is see-through.
        if (look.IsAdditive) look.Opacity *= 0.9f;
        look.Colors = Array.TrueForAll(_slots, static slot => slot is null) ? part.Colors : part.Paint(_slots);
        var tint = material.Tint;
        var shine = 1 + 0.3f * look.Shine;
        if (tint == Vector3.One && shine == 1) return;
        look.Colors = [.. look.Colors.Select((color, corner) =>
        {
            var linear = Packed.ToLinear(color) * tint;
            // Shining gear has fuller colours; white alone would wash them out. What is pale already would lose its shades.
            if (!part.Vertices[corner].IsBody) linear = Vector3.Max(linear, Vector3.Min(linear * shine, new(0.6f)));
            return Packed.Color(linear) & 0xFFFFFF | color & 0xFF000000;
        })];
    }

    /// <summary>Finds pose and lamplight once for all that this model carries.</summary>
    internal void Ready()
    {
        Pose();
        Lamplight = Packed.Lamplight(Lamp.At(Node.World.Translation + new Vector3(0, ChestHeight, 0)));
    }

    /// <summary>Works out where each joint's corners go. Different models may do so at the same time.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    internal void Locate()
    {
        var asset = Asset!;
        var carrier = Carrier;
        var world = carrier.Node.World;
        if (carrier != this) Follow(asset, carrier);
        if (JointPlaces.Length != asset.Joints.Length) JointPlaces = new Matrix4x4[asset.Joints.Length];
        for (var i = 0; i < JointPlaces.Length; i++)
        {
            var (bone, fromRest) = asset.Joints[i];
            JointPlaces[i] = fromRest * _bones[bone] * world;
        }
        Lamplight = carrier.Lamplight;
    }

    void Follow(ModelAsset asset, Model carrier)
    {
        if (_bones.Length != asset.Bones.Length) _bones = new Matrix4x4[asset.Bones.Length];
        if (_boundTo != (asset, carrier.Asset!))
        {
            _binding = asset.BindTo(carrier.Asset!);
            _boundTo = (asset, carrier.Asset!);
        }
        for (var i = 0; i < _bones.Length; i++)
        {
            if (_binding[i] >= 0)
            {
                _bones[i] = carrier._bones[_binding[i]];
                continue;
            }
            var bone = asset.Bones[i];
            var rest = bone.Rest.ToMatrix();
            _bones[i] = bone.Parent < 0 ? rest : rest * _bones[bone.Parent];
        }
    }
}

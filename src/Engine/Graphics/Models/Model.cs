using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Draws a model at its node. Gear has its wearer's model as <see cref="Skeleton"/> and moves with the bones of the same names.</summary>
public sealed class Model : Component
{
    /// <summary>Lower than any frame number, even that of the frame before the first.</summary>
    const long Never = -2;

    /// <summary>The height above the feet at which a figure's lamplight is measured.</summary>
    const float ChestHeight = 0.9f;

    readonly Color?[] _slots = new Color?[2];
    readonly List<PartLook> _looks = [];
    List<(int Bone, Node Node)>? _boneNodes;
    BonePose[] _pose = [];
    Matrix4x4[] _bones = [];

    /// <summary>The frame for which <see cref="_bones"/> was computed last.</summary>
    long _poseFrame = Never;

    /// <summary>The frame whose pose the nodes of the bones show.</summary>
    long _nodeFrame;

    /// <summary>For each bone, the index of the carrier's bone that moves it, or -1.</summary>
    int[] _binding = [];

    /// <summary>The two models that <see cref="_binding"/> was computed for.</summary>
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
            _poseFrame = Never;
            if (Node is not null) FindAnimator();
        }
    }

    /// <summary>The model whose bones move this one. A value that would close a circle is ignored.</summary>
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

    /// <summary>Moves the bones. A model with clips finds or creates its own.</summary>
    public Animator? Animator { get; set; }

    /// <summary>Replace the colours of the recolour slots 1 and 2; null keeps those of the file.</summary>
    public Color? ColorA { get => _slots[0]; set => Paint(0, value); }
    public Color? ColorB { get => _slots[1]; set => Paint(1, value); }

    /// <summary>1 is opaque, 0 invisible.</summary>
    public float Opacity { get; set; } = 1;

    /// <summary>With <see cref="Blend.Add"/>, all surfaces add light and cover nothing, whatever their materials.</summary>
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

    /// <summary>Whether it turns half transparent in front of <see cref="Camera.Reveal"/>, as props always do. Set for roofs, gates and giants.</summary>
    public bool Yields { get; set; }

    /// <summary>Whether a soft dark spot is drawn under it. Only walking figures have one.</summary>
    public bool HasBlob
    {
        // The smallest walking figure has five bones: root, body, two feet and the mesh.
        get => field && Skeleton is null && Asset is { IsAnimated: true, Bones.Length: > 4 };
        set;
    } = true;

    /// <summary>The number of materials: one for each kind of surface.</summary>
    public int MaterialCount => Asset?.Parts.Length ?? 0;

    /// <summary>The material of a surface. No other model uses it, unless <see cref="SetMaterial"/> has shared one.</summary>
    public Material MaterialAt(int index) => LookAt(index).Material;

    /// <summary>Replaces the material of a surface. Models may share one; null restores a plain one.</summary>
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
        if (Skeleton is not null) return;
        if (Asset is { IsAnimated: true }) Animator ??= Node.GetOrAdd<Animator>();
        Animator?.Asset = Asset;
    }

    // Place

    /// <summary>The model whose bones move this one: the last in the chain of skeletons, or this model itself.</summary>
    internal Model Carrier
    {
        get
        {
            var carrier = this;
            while (carrier.Skeleton.NullIfDestroyed() is { Asset: not null } skeleton) carrier = skeleton;
            return carrier;
        }
    }

    /// <summary>A sphere around the model, in every pose.</summary>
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

    /// <summary>A node that moves with a bone, so that others can be attached to it; null if the skeleton has no such bone.</summary>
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
            // Until OnLateUpdate, the nodes show the pose of the last frame.
            _nodeFrame = Game.Clock.Frame - 1;
        }
        var node = Node.Add(new Node(name));
        node.MarkBoneMoved();
        _boneNodes.Add((bone, node));
        return node;
    }

    /// <summary>Attaches a node at a point of the model's rest pose. It moves with the bone that is nearest to the model's centre.</summary>
    public void Attach(Node thing, Vector3 place)
    {
        if (Asset is not { } asset) return;
        var middle = (asset.Min + asset.Max) / 2;
        foreach (var (joint, fromRest) in asset.Joints.OrderBy(joint => Vector3.Transform(middle, joint.FromRest).Length()))
        {
            // The skeleton may lack some of this model's bones.
            if (Bone(asset.Bones[joint].Name) is not { } bone) continue;
            thing.SetParent(bone, keepPlace: false);
            thing.LocalPosition = Vector3.Transform(place, fromRest);
            thing.LocalRotation = Quaternion.CreateFromRotationMatrix(fromRest);
            return;
        }
    }

    /// <summary>A node and all below it, bones included. Below a bone, only bones are returned, not the nodes attached to them.</summary>
    public static List<Node> DescendantsAndSelf(Node part)
    {
        if (part.Parent?.Get<Model>() is { } owner && owner.BoneOf(part) is { } bone) return owner.BonesFrom(bone);
        var model = part.Get<Model>();
        var things = part.Children.Where(child => model?.BoneOf(child) is null).ToArray();
        return [part, .. things.SelectMany(DescendantsAndSelf), .. model?.BonesFrom(-1) ?? []];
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
        // Parents come before their children.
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
        _nodeFrame = Game.Clock.Frame;
        foreach (var (_, node) in _boneNodes) node.MarkBoneMoved();
    }

    /// <summary>Moves the node of a bone to the bone's pose. Before <see cref="OnLateUpdate"/>, that is the pose of the last frame.</summary>
    internal void UpdateBoneNode(Node node)
    {
        if (_poseFrame < _nodeFrame) Pose(_nodeFrame);
        foreach (var known in CollectionsMarshal.AsSpan(_boneNodes))
        {
            if (known.Node != node || known.Bone >= _bones.Length) continue;
            if (Matrix4x4.Decompose(_bones[known.Bone], out var scale, out var rotation, out var place)) node.SetPlace(place, rotation, scale);
        }
    }

    /// <summary>Computes the bones for this frame. Different models may do so in parallel.</summary>
    internal void Pose() => Pose(Game.Clock.Frame);

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    void Pose(long frame)
    {
        if (_poseFrame == frame || Asset is not { } asset) return;
        _poseFrame = frame;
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

    /// <summary>The model's index in <see cref="Figures"/>.</summary>
    internal int ListIndex { get; set; }

    /// <summary>Whether <see cref="Figures"/> has already listed the model as a carrier.</summary>
    internal bool IsListed { get; set; }

    /// <summary>For each joint, the matrix from the model's vertices to the world.</summary>
    internal Matrix4x4[] JointMatrices { get; private set; } = [];

    /// <summary>The lamplight on all vertices of the model, packed.</summary>
    internal uint Lamplight { get; private set; }

    /// <summary>What is drawn of a surface: the result of its material and the recolour slots.</summary>
    internal sealed class PartLook(Material material)
    {
        public Material Material = material;

        /// <summary>The material's version that the values belong to; -1 if they are outdated.</summary>
        public int Version = -1;
        public uint[] Colors = [];
        public float Opacity, Shine;
        public Vector3 Aura;
        public bool IsAdditive;
    }

    /// <summary>The current look of a surface. Different models may ask in parallel.</summary>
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
        look.Opacity = material.Opacity * part.Opacity;
        look.Shine = material.Shine;
        look.Aura = material.Aura;
        look.IsAdditive = material.IsAdditive || Blend == Blend.Add;
        // Additive surfaces need an opacity below 1 to be drawn with the transparent ones.
        if (look.IsAdditive) look.Opacity *= 0.9f;
        look.Colors = Array.TrueForAll(_slots, static slot => slot is null) ? part.Colors : part.Paint(_slots);
        var tint = material.Tint;
        var shine = 1 + 0.3f * look.Shine;
        if (tint == Vector3.One && shine == 1) return;
        look.Colors = [.. look.Colors.Select((color, corner) =>
        {
            var linear = Packed.ToLinear(color) * tint;
            // Upgraded gear also gets brighter colours, because white alone would wash them out. Pale ones stay, to keep their shades.
            if (!part.Vertices[corner].IsBody) linear = Vector3.Max(linear, Vector3.Min(linear * shine, new(0.6f)));
            return Packed.Color(linear) & 0xFFFFFF | color & 0xFF000000;
        })];
    }

    /// <summary>Computes pose and lamplight once for all models that this one carries.</summary>
    internal void PreparePose()
    {
        Pose();
        // Any thread may read Node.World here, because Bounds has just computed it on the main thread.
        Lamplight = Packed.Lamplight(Lamp.LightAt(Node.World.Translation + new Vector3(0, ChestHeight, 0)));
    }

    /// <summary>Computes <see cref="JointMatrices"/>. Different models may do so in parallel.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    internal void UpdateJoints()
    {
        var asset = Asset!;
        var carrier = Carrier;
        var world = carrier.Node.World;
        if (carrier != this) Follow(asset, carrier);
        if (JointMatrices.Length != asset.Joints.Length) JointMatrices = new Matrix4x4[asset.Joints.Length];
        for (var i = 0; i < JointMatrices.Length; i++)
        {
            var (bone, fromRest) = asset.Joints[i];
            JointMatrices[i] = fromRest * _bones[bone] * world;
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

/*
 * Turns a Model into the bytes of a GLB file. Write makes the bone nodes first, since the skin and
 * the animations refer to them, then the mesh, its skin and the clips. Two numberings must be kept
 * apart: bones are indices into the rig and the node array, while vertices store a position in the
 * shorter joints list that AddMesh hands back for the skin. A rig with a single joint gets no bone
 * nodes and no skin, and its mesh stands alone.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using System.Text.Json.Nodes;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;
using SharpGLTF.Transforms;

namespace Talveria.Art.Models;

/// <summary>Writes models as binary glTF: one mesh without textures, with colour, occlusion and glow in its vertices.</summary>
public static class ModelFile
{
    static readonly Dictionary<string, string> s_boneNames =
        RecipeReader.Load("Bones.txt")["person"].Settings.ToDictionary(word => word.Key, word => string.Join(' ', word.Value));

    /// <summary>A joint's name in files. The game knows some joints by other names than the recipes.</summary>
    public static string NameOf(string joint) => s_boneNames.GetValueOrDefault(joint, joint);

    public static byte[] Write(Model model)
    {
        var skinned = model.Rig.Joints.Count > 1;
        var root = ModelRoot.CreateModel();
        var scene = root.UseScene(0);
        scene.Extras = new JsonObject { ["height"] = Round(model.Height), ["radius"] = Round(model.Radius) };

        // An empty array tells AddMesh that the model has no skin.
        var nodes = skinned ? AddBones(scene, model) : [];
        if (model.Faces.Count > 0)
        {
            var mesh = AddMesh(root, model, nodes, out var joints);
            var node = scene.CreateNode("mesh");
            node.Mesh = mesh;
            if (joints.Length > 0)
                node.Skin = Bind(joints);
        }
        foreach (var clip in model.Clips)
            AddClip(root, clip, model, nodes);
        return root.WriteGLB().ToArray();

        // Keeps the order of joints, because the vertices refer to positions in it. The inverses
        // come from a pose without Model.Scale, so the scale on the root node still enlarges the
        // skinned mesh.
        Skin Bind(int[] joints)
        {
            var rest = model.Rig.Pose();
            var skin = root.CreateSkin();
            skin.BindJoints([.. joints.Select(joint => (nodes[joint]!, Invert(rest[joint])))]);
            return skin;
        }
    }

    /// <summary>
    /// Rounds after widening to double, so 1.8f is written as 1.8 and not as 1.7999999523.
    /// </summary>
    static double Round(float value) => Math.Round(value, 3);

    /// <summary>
    /// A matrix without an inverse gives the identity.
    /// </summary>
    static Matrix4x4 Invert(Matrix4x4 place) => Matrix4x4.Invert(place, out var inverse) ? inverse : Matrix4x4.Identity;

    // Adds the bones that have faces, and their parents. A model with clips or without a mesh gets all bones.
    static Node?[] AddBones(Scene scene, Model model)
    {
        var rig = model.Rig;
        var used = new bool[rig.Joints.Count];
        foreach (var face in model.Faces)
            used[face.Bone] = true;
        // Clips may move a joint that has no faces, and AddClip needs a node for it.
        if (model.Faces.Count == 0 || model.Clips.Count > 0)
            Array.Fill(used, true);
        // Runs backwards so that a mark climbs to the root in one pass, which needs parents to
        // come before their children in the rig. If only bone 5 has faces, and its parent is 2,
        // whose parent is 0, then 5 marks 2 and later 2 marks 0.
        for (var i = used.Length - 1; i > 0; i--)
            used[rig.ParentOf(i)] |= used[i];

        var nodes = new Node?[used.Length];
        for (var i = 0; i < used.Length; i++)
        {
            if (!used[i])
                continue;
            var name = NameOf(rig.Joints[i].Name);
            nodes[i] = i == 0 ? scene.CreateNode(name) : nodes[rig.ParentOf(i)]!.CreateNode(name);
            // Only the root carries the scale; its children inherit it. The rest is the joint's
            // transform without any bend, which it keeps where a clip has no channel for it.
            nodes[i]!.LocalTransform = new AffineTransform(new Vector3(i == 0 ? model.Scale : 1), Rotation(rig.Local(i, default)), rig.Joints[i].Offset);
        }
        return nodes;
    }

    /// <summary>
    /// Expects a matrix without scale. Normalizing removes the rounding errors of the conversion.
    /// </summary>
    internal static Quaternion Rotation(Matrix4x4 place) => Quaternion.Normalize(Quaternion.CreateFromRotationMatrix(place));

    /// <summary>A vertex as docs/formats.md describes it. It has one bone, in the first of the four bytes of Joint and Weight.</summary>
    [StructLayout(LayoutKind.Sequential)]
    readonly record struct Vertex(
        Vector3 Position, Vector3 Normal, ushort R, ushort G, ushort B, ushort Open, ushort Glow, ushort Slot, uint Joint, uint Weight);

    static Mesh AddMesh(ModelRoot root, Model model, Node?[] nodes, out int[] joints)
    {
        // Corners are moved from the space of their bone to that of the whole model at rest, the
        // same pose whose inverses Bind gives to the skin.
        var rest = model.Rig.Pose();
        var skinned = nodes.Length > 0;
        joints = skinned ? [.. model.Faces.Select(face => face.Bone).Distinct().Order()] : [];
        var mesh = root.CreateMesh("mesh");
        // One primitive for each material, sorted by name so that their order doesn't depend on
        // the order of the faces.
        foreach (var group in model.Faces.GroupBy(model.Material).OrderBy(group => group.Key, StringComparer.Ordinal))
        {
            var vertices = new List<Vertex>();
            var indices = new List<ushort>();
            foreach (var face in group)
            {
                // Faces share no vertices, so each keeps its own flat normal and its own occlusion
                // at the corners.
                var first = vertices.Count;
                var normal = model.NormalsUp ? Vector3.UnitY : Vector3.TransformNormal(face.Normal, rest[face.Bone]);
                for (var i = 0; i < face.Corners.Length; i++)
                {
                    // Glow is halved to fit values up to 2 into the range of Unit, so 1 is stored
                    // as 32768. Slots are stored in eighths: A, which is 1, becomes 8192. Without
                    // a skin IndexOf gives -1, which Max turns into 0. The weight 255 is a full 1
                    // in the lowest byte, and the joint fits in that byte as long as the mesh uses
                    // no more than 256 bones.
                    vertices.Add(new Vertex(Vector3.Transform(face.Corners[i], rest[face.Bone]), normal,
                        Unit(face.ShadedColor.X), Unit(face.ShadedColor.Y), Unit(face.ShadedColor.Z), Unit(face.Openness[i]),
                        Unit(face.Glow / 2), Unit((int)face.Slot / 8f), (uint)Math.Max(0, Array.IndexOf(joints, face.Bone)), 255));
                    // Splits the face into a fan round its first corner, so it must be convex:
                    // five corners give 0 1 2, 0 2 3 and 0 3 4. The last index is the largest, so
                    // checking it alone makes a material with too many vertices for 16 bits throw
                    // instead of wrapping round.
                    if (i >= 2)
                        indices.AddRange([(ushort)first, (ushort)(first + i - 1), checked((ushort)(first + i))]);
                }
            }
            var primitive = mesh.CreatePrimitive();
            primitive.Material = root.LogicalMaterials.FirstOrDefault(material => material.Name == group.Key) ?? root.CreateMaterial(group.Key);
            Fill(root, primitive, CollectionsMarshal.AsSpan(vertices).ToArray(), [.. indices], skinned);
        }
        return mesh;
    }

    /// <summary>
    /// Maps 0 to 1 onto 0 to 65535. Values outside are clamped, as happens to bright colours whose
    /// Shade is above 1.
    /// </summary>
    static ushort Unit(float value) => (ushort)MathF.Round(Math.Clamp(value, 0, 1) * 65535);

    static void Fill(ModelRoot root, MeshPrimitive primitive, Vertex[] vertices, ushort[] indices, bool skinned)
    {
        var count = vertices.Length;
        Set("POSITION", vertex => vertex.Position, DimensionType.VEC3, EncodingType.FLOAT, false);
        Set("NORMAL", vertex => vertex.Normal, DimensionType.VEC3, EncodingType.FLOAT, false);
        // Occlusion travels as the alpha of the colour. Normalized values are read back as
        // fractions, so 65535 means 1.
        Set("COLOR_0", vertex => (vertex.R, vertex.G, vertex.B, vertex.Open), DimensionType.VEC4, EncodingType.UNSIGNED_SHORT, true);
        Set("TEXCOORD_0", vertex => (vertex.Glow, vertex.Slot), DimensionType.VEC2, EncodingType.UNSIGNED_SHORT, true);
        if (skinned)
        {
            // Not normalized, because these are indices.
            Set("JOINTS_0", vertex => vertex.Joint, DimensionType.VEC4, EncodingType.UNSIGNED_BYTE, false);
            Set("WEIGHTS_0", vertex => vertex.Weight, DimensionType.VEC4, EncodingType.UNSIGNED_BYTE, true);
        }
        var accessor = root.CreateAccessor();
        accessor.SetIndexData(root.UseBufferView(MemoryMarshal.AsBytes<ushort>(indices).ToArray(), 0, null, 0, BufferMode.ELEMENT_ARRAY_BUFFER),
            0, indices.Length, IndexEncodingType.UNSIGNED_SHORT);
        primitive.SetIndexAccessor(accessor);

        // Copies one attribute out of all vertices into a tightly packed buffer of its own. The
        // size of T must equal the dimensions times the size of the encoding, such as 8 bytes for
        // four unsigned shorts.
        void Set<T>(string name, Func<Vertex, T> value, DimensionType dimensions, EncodingType encoding, bool normalized) where T : unmanaged
        {
            var bytes = MemoryMarshal.AsBytes<T>(Array.ConvertAll(vertices, vertex => value(vertex))).ToArray();
            var data = root.CreateAccessor();
            data.SetVertexData(root.UseBufferView(bytes, 0, null, 0, BufferMode.ARRAY_BUFFER), 0, count,
                new AttributeFormat(dimensions, encoding, normalized));
            primitive.SetVertexAccessor(name, data);
        }
    }

    /// <summary>
    /// Adds a channel only for what a track changes, turns or moves. The nodes can't be null here,
    /// as AddBones makes all of them for a model with clips.
    /// </summary>
    static void AddClip(ModelRoot root, Clip clip, Model model, Node?[] nodes)
    {
        var animation = root.CreateAnimation(clip.Name);
        foreach (var track in Track.Of(clip, model))
        {
            if (track.Turns is not null)
                animation.CreateRotationChannel(nodes[track.Joint]!, track.Turns);
            if (track.Moves is not null)
                animation.CreateTranslationChannel(nodes[track.Joint]!, track.Moves);
        }
    }
}

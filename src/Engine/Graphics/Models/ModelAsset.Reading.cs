/*
 * Turns a binary glTF file into a ModelAsset in the game's left-handed space. Read checks the JSON
 * chunk, lets the library parse the file, and passes the result to a Reader that gathers state for
 * one model. The Reader adds bones first, because meshes and clips look nodes up in its bone
 * table; meshes then fill the joints, the parts and the bounding box. Vertices wait in file order
 * until Finish sorts them by joint and renumbers the triangles.
 */
using System.Buffers.Binary;
using System.Numerics;
using SharpGLTF.Schema2;
using SharpGLTF.Validation;

namespace Talveria.Engine;

partial class ModelAsset
{
    /// <summary>
    /// The vertex limit holds for each surface's part, whose final indices are 16 bits wide.
    /// </summary>
    const int MaxBones = 250, MaxVertices = ushort.MaxValue, MaxTriangles = 250_000;

    /// <summary>The glTF library needs more than a hundred times as much memory as the JSON has bytes.</summary>
    const int MaxJsonBytes = 4 << 20;

    /// <summary>
    /// Reads a binary glTF file. <paramref name="states"/> is its table of animation states, if there is one.
    /// Throws <see cref="InvalidDataException"/> if the file is damaged.
    /// </summary>
    public static ModelAsset Read(string name, byte[] file, string? states = null)
    {
        // Parsing failures of many kinds end up as one exception type, such as a failed bone
        // lookup or a slice past the end of a short file. Running out of memory passes through
        // unchanged.
        try
        {
            // Must come before ReadGLB, which would already have spent the memory on oversized
            // JSON.
            CheckJson(file);
            // The library's validation is skipped, so the Reader checks counts and indices itself.
            return new Reader(ModelRoot.ReadGLB(new MemoryStream(file), new ReadSettings { Validation = ValidationMode.Skip })).Read(name, states);
        }
        catch (Exception e) when (e is not InvalidDataException and not OutOfMemoryException)
        {
            throw new InvalidDataException($"The model \"{name}\" is damaged: {e.Message}", e);
        }
    }

    /// <summary>Checks the file's first chunk, which must be JSON.</summary>
    static void CheckJson(ReadOnlySpan<byte> file)
    {
        // A 12-byte file header comes first, then the chunk's length and its kind, four bytes
        // each.
        const int SizeOffset = 12, KindOffset = 16;

        if (!file[KindOffset..].StartsWith("JSON"u8) || BinaryPrimitives.ReadUInt32LittleEndian(file[SizeOffset..]) > MaxJsonBytes)
            throw new InvalidDataException("The model's JSON is missing or too long.");
    }

    /// <summary>
    /// Use an instance for one Read, since its lists and bounds are not cleared.
    /// </summary>
    sealed class Reader(ModelRoot root)
    {
        /// <summary>
        /// Maps a node to its index in _list.
        /// </summary>
        readonly Dictionary<SharpGLTF.Schema2.Node, int> _bones = [];
        readonly List<Bone> _list = [];
        readonly List<(int, Matrix4x4)> _joints = [];
        /// <summary>
        /// Primitives of the same surface share an entry, even from different meshes. The indices
        /// refer to the unsorted vertices.
        /// </summary>
        readonly Dictionary<Surface, (List<(int Joint, MeshVertex Vertex)> Vertices, List<int> Indices)> _parts = [];
        /// <summary>
        /// The box starts inside out, so that the first vertex sets both corners.
        /// </summary>
        Vector3 _min = new(float.MaxValue), _max = new(float.MinValue);

        public ModelAsset Read(string name, string? states)
        {
            var scene = root.DefaultScene ?? throw new InvalidDataException($"The model \"{name}\" has no scene.");
            // An accessor without data may declare any count.
            if (root.LogicalAccessors.Any(static accessor => accessor.Count > 3 * MaxTriangles))
                throw new InvalidDataException($"The model \"{name}\" is too large.");
            // Parents are added before their children, an order that ModelAsset.Rest relies on.
            foreach (var node in scene.VisualChildren) AddBones(node, -1);
            foreach (var node in _bones.Keys.ToArray())
                if (node.Mesh is not null) AddMesh(node);
            // Without any part the box would stay inside out, and the height and radius below
            // would be meaningless.
            if (_parts.Count == 0)
            {
                _min = Vector3.Zero;
                _max = Vector3.Zero;
            }

            var clips = new Clip[root.LogicalAnimations.Count];
            // The clips share one budget of poses; each may use what the earlier ones left.
            var posesLeft = Clip.MaxPoses;
            for (var i = 0; i < clips.Length; i++)
            {
                clips[i] = Clip.Read(root.LogicalAnimations[i], i, _bones, _list, posesLeft);
                posesLeft -= clips[i].Poses;
            }
            var asset = new ModelAsset
            {
                Height = Extra(scene, "height") ?? _max.Y,
                Radius = Extra(scene, "radius") ?? Math.Max(_max.X - _min.X, _max.Z - _min.Z) / 2,
                Min = _min,
                Max = _max,
                Bones = [.. _list],
                Joints = [.. _joints],
                Parts = [.. _parts.Select(static part => Finish(part.Key, part.Value.Vertices, part.Value.Indices))],
                States = states is null
                    ? [.. clips.Select(static clip => new AnimationState(clip.Name, clip, loops: true, ""))]
                    : AnimationState.ReadTable(states, clips),
            };
            // If two states have the same hash, Find returns the earlier one.
            foreach (var state in asset.States) asset._statesByHash.TryAdd(state.Hash, state);
            return asset;
        }

        /// <summary>
        /// A missing or null entry gives null, so the caller falls back to the measured box.
        /// </summary>
        static float? Extra(Scene scene, string name) =>
            scene.Extras is System.Text.Json.Nodes.JsonObject extras && extras.TryGetPropertyValue(name, out var value)
                ? (float?)value?.GetValue<double>()
                : null;

        void AddBones(SharpGLTF.Schema2.Node node, int parent)
        {
            // The limit also ends the recursion if the nodes form a cycle.
            if (_list.Count >= MaxBones) throw new InvalidDataException($"The model has more than {MaxBones} bones.");
            var place = node.LocalTransform.GetDecomposed();
            _bones[node] = _list.Count;
            // Scale needs no mirroring, because negating x before and after it cancels out.
            _list.Add(new Bone(node.Name ?? "", parent, new(Mirror(place.Rotation), Mirror(place.Translation), place.Scale)));
            var own = _list.Count - 1;
            foreach (var child in node.VisualChildren) AddBones(child, own);
        }

        void AddMesh(SharpGLTF.Schema2.Node node)
        {
            // Joint numbers in a mesh count from the start of its own skin, so they are shifted by
            // this offset into the shared list.
            var firstJoint = _joints.Count;
            if (node.Skin is { } skin)
            {
                // A damaged skin may repeat a bone without end.
                if (skin.JointsCount > MaxBones) throw new InvalidDataException($"The model has a skin of more than {MaxBones} joints.");
                for (var i = 0; i < skin.JointsCount; i++)
                {
                    var (joint, fromRest) = skin.GetJoint(i);
                    _joints.Add((_bones[joint], Mirror(fromRest)));
                }
            }
            else _joints.Add((_bones[node], Matrix4x4.Identity));

            foreach (var primitive in node.Mesh.Primitives)
            {
                if (primitive.DrawPrimitiveType != PrimitiveType.TRIANGLES) continue;
                var surface = primitive.Material?.Name switch
                {
                    "foliage" => Surface.Foliage,
                    "glass" => Surface.Glass,
                    "water" => Surface.Water,
                    _ => Surface.Solid,
                };
                if (!_parts.TryGetValue(surface, out var part)) _parts[surface] = part = ([], []);
                // The matrix affects the bounding box alone; stored vertices stay untransformed.
                AddPrimitive(primitive, firstJoint, node.Skin is null ? PlaceOf(_bones[node]) : Matrix4x4.Identity, part.Vertices, part.Indices);
            }
        }

        /// <summary>The matrix of a bone in the rest pose. The library's own would never return if the ancestors in a damaged file form a cycle.</summary>
        Matrix4x4 PlaceOf(int bone)
        {
            var place = Matrix4x4.Identity;
            // Vectors are rows, so the bone's own matrix comes first and the root's last. A
            // parent's index is lower than its child's, so the loop ends.
            for (; bone >= 0; bone = _list[bone].Parent) place *= _list[bone].Rest.ToMatrix();
            return place;
        }

        void AddPrimitive(MeshPrimitive primitive, int firstJoint, Matrix4x4 atRest, List<(int, MeshVertex)> vertices, List<int> indices)
        {
            var places = primitive.GetVertexAccessor("POSITION").AsVector3Array();
            // Positions are required; every other attribute has a default: normal up, white, no
            // glow, slot 0 and the first joint.
            var normals = primitive.GetVertexAccessor("NORMAL")?.AsVector3Array();
            var colors = primitive.GetVertexAccessor("COLOR_0")?.AsColorArray(1);
            var finish = primitive.GetVertexAccessor("TEXCOORD_0")?.AsVector2Array();
            var joints = primitive.GetVertexAccessor("JOINTS_0")?.AsVector4Array();
            var weights = primitive.GetVertexAccessor("WEIGHTS_0")?.AsVector4Array();

            var first = vertices.Count;
            if (first + places.Count > MaxVertices || indices.Count > 3 * MaxTriangles)
                throw new InvalidDataException("The model has too many vertices or triangles.");
            for (var i = 0; i < places.Count; i++)
            {
                var color = colors?[i] ?? Vector4.One;
                // The texture coordinates carry glow in x and the recolour slot in y, as a
                // fraction of 8: 0.375 gives slot 3.
                var (glow, slot) = finish is null ? (0f, 0f) : (finish[i].X, finish[i].Y);
                var joint = joints is null ? firstJoint : firstJoint + StrongestJoint(joints[i], weights?[i] ?? Vector4.UnitX);
                // This skin's joints are the last in the list, so a number beyond the skin also
                // lies beyond the list.
                if (joint < 0 || joint >= _joints.Count) throw new InvalidDataException("A vertex refers to a missing joint.");
                vertices.Add((joint, new MeshVertex
                {
                    Place = Mirror(places[i]),
                    Normal = Mirror(normals?[i] ?? Vector3.UnitY),
                    Color = Packed.Color(new(color.X, color.Y, color.Z), color.W),
                    Glow = (byte)Packed.ToByte(glow),
                    Slot = (byte)Math.Clamp((int)MathF.Round(slot * MeshVertex.Slots), 0, MeshVertex.Slots - 1),
                }));
                var rest = Vector3.Transform(Mirror(places[i]), atRest);
                _min = Vector3.Min(_min, rest);
                _max = Vector3.Max(_max, rest);
            }
            foreach (var (a, b, c) in primitive.GetTriangleIndices())
            {
                // Checked before the offset is added, as a bad index could otherwise reach another
                // primitive's vertices or fail in Finish.
                if (Math.Max(a, Math.Max(b, c)) >= places.Count) throw new InvalidDataException("A triangle refers to a missing vertex.");
                // Mirroring reverses the winding order.
                indices.AddRange([first + a, first + c, first + b]);
            }
        }

        static int StrongestJoint(Vector4 joints, Vector4 weights)
        {
            // Each vertex follows one joint, without blending. On a tie the earlier wins: weights
            // 0.4, 0.4, 0.2, 0 choose the first.
            var best = 0;
            for (var i = 1; i < 4; i++)
                if (weights[i] > weights[best]) best = i;
            return (int)joints[best];
        }

        /// <summary>Sorts the vertices into runs, so that one matrix transforms each run.</summary>
        static MeshPart Finish(Surface surface, List<(int Joint, MeshVertex Vertex)> vertices, List<int> indices)
        {
            // Here order maps new positions to old, and newIndices is its inverse. Vertices with
            // joints 1, 1, 0 give order 2, 0, 1 and newIndices 1, 2, 0.
            var order = Enumerable.Range(0, vertices.Count).OrderBy(i => RunOf(vertices[i])).ToArray();
            var newIndices = new ushort[order.Length];
            for (var i = 0; i < order.Length; i++) newIndices[order[i]] = (ushort)i;
            return new MeshPart
            {
                Surface = surface,
                Vertices = [.. order.Select(i => vertices[i].Vertex)],
                Indices = [.. indices.Select(i => newIndices[i])],
                Runs = [.. vertices.GroupBy(RunOf).OrderBy(static run => run.Key).Select(static run => (run.Key.Joint, run.Count(), run.Key.IsBody))],
            };

            // Used for both the sort and the grouping, so the runs cover the sorted vertices
            // without gaps. False sorts before true, so a joint's body vertices come last.
            static (int Joint, bool IsBody) RunOf((int Joint, MeshVertex Vertex) vertex) => (vertex.Joint, vertex.Vertex.IsBody);
        }
    }

    // glTF files are right-handed and the game is left-handed, so x is negated.

    internal static Vector3 Mirror(Vector3 place) => place with { X = -place.X };
    /// <summary>
    /// Turns about x stay the same, while those about y and z reverse: 90 degrees about y becomes
    /// -90.
    /// </summary>
    internal static Quaternion Mirror(Quaternion turn) => new(turn.X, -turn.Y, -turn.Z, turn.W);

    static Matrix4x4 Mirror(Matrix4x4 m)
    {
        // Negates the first row and the first column. M11 lies in both, so its two sign changes
        // cancel. A mirrored point times this matrix equals the mirrored result of the old one.
        m.M12 = -m.M12;
        m.M13 = -m.M13;
        m.M14 = -m.M14;
        m.M21 = -m.M21;
        m.M31 = -m.M31;
        m.M41 = -m.M41;
        return m;
    }
}

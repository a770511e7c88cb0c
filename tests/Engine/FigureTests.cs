/*
 * Builds a small model file in memory, damages or extends it, and checks how ModelAsset, Model and
 * Animator treat the result. Arm writes the file, ChangeJson rewrites its JSON, and Read turns it
 * into an asset, with a table of states if one is given. Animate puts an asset into the game and
 * runs a frame of zero length, after which Game.Step moves time on. Expected positions are in the
 * mirrored space of the game, so x has the opposite sign of the file.
 */
using System.Numerics;
using System.Text;
using System.Text.Json.Nodes;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;
using Node = Talveria.Engine.Node;

namespace Talveria.Tests.Engine;

/// <summary>Models, their bones and their clips, without a window.</summary>
public sealed class FigureTests : CleanStart
{
    /// <summary>The code of 32-bit floats in model files.</summary>
    const int FLOAT = 5126;

    /// <summary>An arm along +x (-x in the game, which mirrors models) with a triangle on its hand and clips of 0.25 seconds.</summary>
    static byte[] Arm()
    {
        // The order of creation matters to the tests that edit the JSON: shoulder, hand and body
        // become nodes 0, 1 and 2, and the positions become accessor 0.
        var root = ModelRoot.CreateModel();
        var scene = root.UseScene(0);
        var shoulder = scene.CreateNode("shoulder");
        shoulder.LocalTransform = Matrix4x4.CreateTranslation(1, 0, 0);
        var hand = shoulder.CreateNode("hand");
        // The offset is relative to the shoulder, so the hand rests at x = 1 + 2 = 3 in the file
        // and at -3 in the game.
        hand.LocalTransform = Matrix4x4.CreateTranslation(2, 0, 0);

        var mesh = root.CreateMesh("mesh");
        var primitive = mesh.CreatePrimitive();
        primitive.Material = root.CreateMaterial("solid");
        Set("POSITION", new Vector3[] { new(3, 0, 0), new(4, 0, 0), new(3, 1, 0) });
        Set("NORMAL", new Vector3[] { Vector3.UnitX, Vector3.UnitX, Vector3.UnitX });
        var indices = root.CreateAccessor();
        // The six bytes are the little-endian 16-bit indices 0, 1 and 2.
        indices.SetIndexData(root.UseBufferView(new byte[] { 0, 0, 1, 0, 2, 0 }, 0, null, 0, BufferMode.ELEMENT_ARRAY_BUFFER),
            0, 3, IndexEncodingType.UNSIGNED_SHORT);
        primitive.SetIndexAccessor(indices);
        var body = scene.CreateNode("body");
        body.Mesh = mesh;

        Clip("wave", 90);
        Clip("rest", 0);
        return root.WriteGLB().ToArray();

        void Set(string name, Vector3[] values)
        {
            var data = root.CreateAccessor();
            var bytes = System.Runtime.InteropServices.MemoryMarshal.AsBytes<Vector3>(values).ToArray();
            data.SetVertexData(root.UseBufferView(bytes, 0, null, 0, BufferMode.ARRAY_BUFFER), 0, values.Length,
                new AttributeFormat(DimensionType.VEC3, EncodingType.FLOAT, false));
            primitive.SetVertexAccessor(name, data);
        }

        // Two keys turn the shoulder from its rest pose to the given angle within 0.25 seconds.
        // With 0 degrees the clip has the same length but no movement.
        void Clip(string name, float degrees) => root.CreateAnimation(name).CreateRotationChannel(shoulder, new Dictionary<float, Quaternion>
        {
            [0] = Quaternion.Identity,
            [0.25f] = Quaternion.CreateFromAxisAngle(Vector3.UnitY, degrees * MathF.PI / 180),
        });
    }

    /// <summary>Changes the JSON at the start of a model file.</summary>
    static byte[] ChangeJson(byte[] file, Action<JsonNode> change)
    {
        // Offsets of the size of the file, the size of the JSON, and the JSON itself.
        const int SizeAt = 8, JsonSizeAt = 12, JsonAt = 20;

        // The end of the JSON chunk, where the binary chunk begins. It has to be read before the
        // sizes are changed.
        var rest = JsonAt + BitConverter.ToInt32(file, JsonSizeAt);
        var json = JsonNode.Parse(file.AsSpan(JsonAt..rest))!;
        change(json);
        var text = json.ToJsonString();
        // Padded to a multiple of four bytes.
        var bytes = Encoding.ASCII.GetBytes(text.PadRight((text.Length + 3) / 4 * 4));
        byte[] changed = [.. file[..JsonAt], .. bytes, .. file[rest..]];
        // Both sizes must match the new text, or a reader would look for the binary chunk in the
        // wrong place and refuse the file for that reason alone.
        BitConverter.GetBytes(changed.Length).CopyTo(changed, SizeAt);
        BitConverter.GetBytes(bytes.Length).CopyTo(changed, JsonSizeAt);
        return changed;
    }

    [Theory]
    [InlineData("nodes")]
    [InlineData("last key")]
    [InlineData("middle key")]
    [InlineData("vertices")]
    [InlineData("joints")]
    [InlineData("clips")]
    public void A_small_file_cannot_allocate_much_memory(string hugePart)
    {
        var root = ModelRoot.ParseGLB(Arm());
        // These values occur only once in the file, so that their bytes can be found and overwritten.
        const float MiddleKey = 7.125f, LastKey = 30.125f;

        var turns = new Dictionary<float, Quaternion> { [0] = Quaternion.Identity, [MiddleKey] = Quaternion.Identity, [LastKey] = Quaternion.Identity };
        // With 2000 clips of 30 seconds each, no single clip is unusual; it is their sum that is
        // too large.
        for (var i = 0; i < (hugePart == "clips" ? 2000 : 1); i++) root.CreateAnimation().CreateRotationChannel(root.LogicalNodes[0], turns);
        var file = root.WriteGLB().ToArray();
        if (hugePart.EndsWith("key"))
        {
            var time = BitConverter.GetBytes(hugePart == "last key" ? LastKey : MiddleKey);
            // Moves one key to 30 million seconds without changing the size of the file. A middle
            // key moved there also lies after the last key, so a check of the last key alone would
            // miss it.
            BitConverter.GetBytes(3e7f).CopyTo(file, file.AsSpan().IndexOf(time));
        }
        if (hugePart == "nodes") file = ChangeJson(file, static json => json["nodes"] = JsonNode.Parse($"[{string.Join(',', Enumerable.Repeat("{}", 1_500_000))}]"));
        if (hugePart == "vertices")
            file = ChangeJson(file, static json =>
            {
                // An accessor without a buffer view takes no space in the file, yet 20 million
                // vectors of 12 bytes would need 240 MB.
                json["accessors"]![0] = JsonNode.Parse($$"""{"componentType":{{FLOAT}},"count":20000000,"type":"VEC3"}""");
                // The normals still number three, so they are removed to keep a mismatch with the
                // positions from being the reason for the refusal.
                json["meshes"]![0]!["primitives"]![0]!["attributes"]!.AsObject().Remove("NORMAL");
            });
        if (hugePart == "joints")
            file = ChangeJson(file, static json =>
            {
                // The list names node 0 half a million times, and all three nodes then use the
                // skin, which makes 1.5 million joints in total.
                json["skins"] = JsonNode.Parse($$"""[ { "joints": [ {{string.Join(',', Enumerable.Repeat(0, 500_000))}} ] } ]""");
                foreach (var node in json["nodes"]!.AsArray())
                {
                    node!["mesh"] = 0;
                    node["skin"] = 0;
                }
            });

        // This counter includes memory that has already been collected, but covers the current
        // thread alone, so the reading must stay on the thread of the caller.
        var before = GC.GetAllocatedBytesForCurrentThread();
        Assert.Throws<InvalidDataException>(() => ModelAsset.Read("Arm", file));
        // The limit is 200 MB, less than the 240 MB that the declared vertices would fill.
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 200 << 20);
    }

    /// <summary>Joint numbers are indices into the list of bones.</summary>
    [Fact]
    public void A_vertex_with_a_negative_joint_is_refused()
    {
        // Each of the three vertices has four joints.
        const int Bytes = 3 * 4 * sizeof(float);

        var file = ChangeJson(Arm(), static json =>
        {
            var views = json["bufferViews"]!.AsArray();
            var accessors = json["accessors"]!.AsArray();
            // The count before the addition is the index that the new accessor gets; the same
            // holds for the view below.
            json["meshes"]![0]!["primitives"]![0]!["attributes"]!["JOINTS_0"] = accessors.Count;
            // Floats are used since the unsigned integers that are usual for joints cannot hold a
            // negative number.
            accessors.Add(new JsonObject { ["bufferView"] = views.Count, ["componentType"] = FLOAT, ["count"] = 3, ["type"] = "VEC4" });
            views.Add(new JsonObject { ["buffer"] = 0, ["byteLength"] = Bytes });
        });
        // The new view has no offset, so it covers the first 48 bytes of the binary chunk, which
        // start right after the chunk's type. Whatever was stored there is overwritten too.
        var joints = file.AsSpan(file.AsSpan().IndexOf("BIN\0"u8) + 4, Bytes);
        joints.Clear();
        // The first joint of the first vertex becomes -3, and the other eleven stay 0.
        BitConverter.GetBytes(-3f).CopyTo(joints);
        Assert.Throws<InvalidDataException>(() => ModelAsset.Read("Arm", file));
    }

    /// <summary>Two nodes are children of each other, so a loop over the mesh's ancestors would never end.</summary>
    [Fact]
    public void A_cycle_of_nodes_does_not_hang_the_game()
    {
        // Indices of nodes: the last one of the arm, which has the mesh, and the two that are added.
        const int Mesh = 2, First = 3, Second = 4;

        var file = ChangeJson(Arm(), static json =>
        {
            // From the mesh, the ancestors are now 3, 4, 3, 4 and so on.
            json["nodes"]!.AsArray().Add(new JsonObject { ["children"] = new JsonArray(Mesh, Second) });
            json["nodes"]!.AsArray().Add(new JsonObject { ["children"] = new JsonArray(First) });
        });
        // The file is accepted, and the additional parents must not change the size of the model.
        Assert.Equal(Read().Height, ModelAsset.Read("Arm", file).Height);
    }

    static ModelAsset Read(string? states = null) => ModelAsset.Read("Arm", Arm(), states);

    /// <summary>Shows a model at a quarter of its speed, so that its clips take one second.</summary>
    static Animator Animate(ModelAsset asset)
    {
        // The node is given no Animator here; it comes with the model, which is why it can be
        // fetched right after the node is added.
        var node = Game.Root.Add(new Node("arm", new Model { Asset = asset }));
        var animator = node.Get<Animator>()!;
        animator.Speed = 0.25f;
        // A frame without time puts the bones into the pose of the first moment.
        Game.Step(0);
        return animator;
    }

    static void Near(Vector3 expected, Vector3 actual) => Assert.True(Vector3.Distance(expected, actual) < 0.01f, $"expected {expected}, got {actual}");

    [Fact]
    public void The_parts_of_a_bone_are_bones_and_not_attached_nodes()
    {
        var model = Animate(Read()).Node.Get<Model>()!;
        var shoulder = model.Bone("shoulder")!;
        shoulder.Add(new Node("parrot"));
        // The parrot hangs on the shoulder but is no bone, so it is left out, while the hand is
        // listed.
        Assert.Equal(["shoulder", "hand"], Model.DescendantsAndSelf(shoulder).Select(part => part.Name));
        Assert.Equal(["hand"], Model.DescendantsAndSelf(model.Bone("hand")!).Select(part => part.Name));

        model.Node.Add(new Node("tip"));
        // Starting from the model's own node, ordinary children such as the tip are included. The
        // parrot is still missing, as it is attached to a bone. Sorting makes the comparison
        // independent of the order of the nodes.
        Assert.Equal(["arm", "body", "hand", "shoulder", "tip"], Model.DescendantsAndSelf(model.Node).Select(part => part.Name).Order());
    }

    [Fact]
    public void A_model_is_mirrored_once_with_its_bones_and_clips()
    {
        var asset = Read();
        // The outermost vertex is at x = 4 in the file. A second mirroring would put it back on
        // the positive side.
        Near(new(-4, 0, 0), asset.Min);

        var animator = Animate(asset);
        var hand = animator.Node.Get<Model>()!.Bone("hand")!;
        Near(new(-3, 0, 0), hand.Position);

        // The file turns the arm from its +x to its -z; in the game that is from -x to -z.
        // At 1, the clip would start again.
        animator.Play("wave", 0.9999);
        animator.Speed = 0;
        Game.Step(1);
        // The shoulder stays at x = -1, and the hand is 2 away from it along -z.
        Near(new(-1, 0, -2), hand.Position);
    }

    [Theory]
    [InlineData("hold", 0.8)]
    [InlineData("hold", 1.2)]
    [InlineData("loop", 1.8)]
    public void A_restarted_clip_blends_back_to_its_start(string ending, double seconds)
    {
        // The columns are state, clip, ending and next state. The first row starts by itself, so
        // Hit plays from the first frame.
        var animator = Animate(Read($"Hit\twave\t{ending}\t\n"));
        var hand = animator.Node.Get<Model>()!.Bone("hand")!;
        Near(new(-3, 0, 0), hand.Position);
        Game.Step(seconds);
        var place = hand.Position;
        // After 0.8 seconds the arm has turned by 72 degrees, which moves the hand by 2 * 2 *
        // sin(36°), about 2.35. At 1.2 a held clip stays at 90 degrees, and at 1.8 a loop is at 72
        // degrees again.
        Assert.True(Vector3.Distance(new(-3, 0, 0), place) > 1);

        animator.Play("Hit");
        Game.Step(0.001);
        // Right after the restart the hand is still near its old place; without blending it would
        // jump back to the start.
        Assert.True(Vector3.Distance(place, hand.Position) < 0.1f);

        Game.Step(0.2);
        // The blend must not hold the old pose for long: by now the clip itself is at about 18
        // degrees.
        Assert.True(Vector3.Distance(place, hand.Position) > 0.5f);
    }

    [Fact]
    public void States_play_at_their_speed_and_then_change_to_the_next()
    {
        var animator = Animate(Read("Idle\trest\tloop\t\nHit\twave\tonce\tIdle\nDie\twave\thold\t\n"));
        Assert.Equal(AnimationState.HashOf("Idle"), animator.State);

        Game.Step(1.5);
        // Time counts lengths of the clip and is not reset when a loop starts again, so one and a
        // half rounds read as 1.5.
        Assert.Equal(1.5, animator.Time, 3);
        Assert.False(animator.HasEnded);

        Assert.True(animator.Play("Hit"));
        Game.Step(0.9);
        Assert.Equal(AnimationState.HashOf("Hit"), animator.State);
        // After 1.1 seconds the clip of one second is over, and the last column of its row leads
        // back to Idle.
        Game.Step(0.2);
        Assert.Equal(AnimationState.HashOf("Idle"), animator.State);

        animator.Play("Die", 0.5);
        Game.Step(3);
        // A held clip ends after its remaining half second, but stays the current state since it
        // has no next one.
        Assert.Equal((AnimationState.HashOf("Die"), true), (animator.State, animator.HasEnded));

        animator.Speed = 0;
        var time = animator.Time;
        Game.Step(1);
        Assert.Equal(time, animator.Time);

        // An unknown name is reported by the return value and not by an exception.
        Assert.False(animator.Play("Fly"));
    }

    [Fact]
    public void A_model_without_states_does_not_keep_the_state_of_the_previous_model()
    {
        var animator = Animate(Read());
        animator.Node.Get<Model>()!.Asset = ModelAsset.FromPixels([Color.White], 1, 0);
        // The picture has no clips, and 0 stands for no state.
        Assert.Equal(0, animator.State);
    }

    [Fact]
    public void Gear_moves_with_the_bones_of_its_wearer()
    {
        var wearer = Animate(Read()).Node.Get<Model>()!;
        var glove = wearer.Node.Add(new Node("glove")).Add(new Model { Asset = Read(), Skeleton = wearer });

        // The glove has a bone of this name in its own file, but must return the very node of the
        // wearer, or it would not follow the wearer's clips.
        Assert.Same(wearer.Bone("hand"), glove.Bone("hand"));
        Assert.Null(glove.Node.Get<Animator>());
        Assert.Null(glove.Bone("tail"));
    }

    [Fact]
    public void Damaged_models_are_refused()
    {
        var file = Arm();
        // The first cut leaves an empty file, and the others end within the header, the JSON or
        // the binary data.
        for (var cut = 0; cut < file.Length; cut += 97)
            Assert.Throws<InvalidDataException>(() => ModelAsset.Read("cut", file[..cut]));
        // The fixed seed gives the same damage in each run, so that a failure can be repeated.
        var random = new Random(1);
        for (var i = 0; i < 300; i++)
        {
            var damaged = (byte[])file.Clone();
            for (var n = 0; n < 8; n++) damaged[random.Next(damaged.Length)] = (byte)random.Next(256);
            // Some damage leaves a readable file, so success is accepted as well. An exception of
            // another type fails the test.
            try { ModelAsset.Read("damaged", damaged); }
            catch (InvalidDataException) { }
        }
    }
}

/*
 * Builds small effects from JSON and checks what their components do to the node after some game
 * time. Make reads the template, places it at the player and adds it to the running scene; the
 * tests then step the game and inspect emitters, models or child nodes. Times and distances are
 * mostly checked as ranges, because frames rarely fall on the exact extremes. The last tests use a
 * sprite animation and a monster instead of an effect template.
 */
using System.Numerics;
using System.Text;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>Effect components that templates from a server may use. Our own templates use few of them.</summary>
public sealed class EffectPartTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// The doubled dollar sign keeps single braces as JSON text and inserts only what stands in
    /// double ones. Template.Read returns a factory, which is called at once to create the node.
    /// </summary>
    static Node Make(string components, string children = "")
    {
        var node = Template.Read(Talveria.Engine.Assets.BuiltIn!, "Effect",
            Encoding.UTF8.GetBytes($$"""{ "components": [{{components}}], "children": [{{children}}] }"""))();
        // Set before the node joins the scene, so its components start at the right place.
        node.Position = ViewportManager.Me!.Position;
        return Game.Scene!.Add(node);
    }

    [Fact]
    public void A_falling_particle_bursts_on_the_ground_and_its_effect_is_destroyed()
    {
        var rain = Make("""
            { "type": "Emitter", "count": 2, "start": [0, 2], "push": [0, -10, 0] }, { "type": "ElementalParticle", "elementalAttribute": 2 },
            { "type": "ParticleCollision", "explosionAsset": "ReaperSpawn" }, { "type": "ParticleDestroy" }
            """);
        // Each of the two particles must leave its own explosion. The nodes come from a pool, so
        // only active ones count.
        _game.WaitUntil(() => Game.Root.All<PoolReference>().Count(one => one.Node is { Name: "ReaperSpawn", Active: true }) == 2, 0.8);
        Assert.Equal([ElementAttributeType.GetColor(ElementAttributeType.WATER)], rain.Get<Emitter>()!.Colors);
        _game.Step(1);
        Assert.True(rain.IsDestroyed);
    }

    [Fact]
    public void A_scaled_emitter_keeps_its_size_when_it_is_disabled_and_enabled_again()
    {
        // The size comes from the child named in parentTransform, and the emitter sits in another
        // child that starts inactive.
        var effect = Make("""{ "type": "ParticleScalerV2", "parentTransform": "Size" }""",
            """{ "name": "Size", "scale": [3, 3, 3] }, { "active": false, "components": [{ "type": "Emitter" }] }""");
        // The second round shows that the factor is not applied twice, which would give 3 × 3 = 9.
        for (var use = 0; use < 2; use++)
        {
            // The first time, this disables the effect in the frame in which it was created.
            effect.Active = false;
            effect.Active = true;
            _game.Step(0.2);
            Assert.True(effect.GetBelow<Emitter>() is { IsOn: true, SizeFactor: 3 });
        }
    }

    [Fact]
    public void An_electric_line_connects_its_end_points_and_a_decal_pulses_within_its_range()
    {
        // The empty name for point A means the node itself, and End lies 5 units away from it.
        var effect = Make("""
            { "type": "Ribbon" }, { "type": "Electric", "transformPointA": "", "transformPointB": "End" },
            { "type": "Decal" }, { "type": "SimpleDecal", "opacity": true }
            """, """{ "name": "End", "position": [5, 0, 0] }""");
        _game.Step(0.5);
        var points = effect.Get<Ribbon>()!.Points;
        Assert.Equal((effect.Position, effect.Position + Vector3.UnitX * 5), (points[0], points[^1]));
        // The point in between must leave the straight line, but by no more than 0.18. The lower
        // limit catches a line without any flicker.
        Assert.InRange(Vector3.Distance(points[2], (points[0] + points[^1]) / 2), 1e-4, 0.18);
        Assert.InRange(effect.Get<Decal>()!.Color.A, 150, 230);
    }

    [Fact]
    public void Nodes_can_swing_bob_follow_the_ground_and_face_the_camera()
    {
        var effect = Make("""{ "type": "KeepAboveTerrain" }""", """
            { "components": [{ "type": "PingPong1DEffect", "angle": 20 }, { "type": "SinNoise1DEffect", "heightScale": 0.5 }] },
            { "components": [{ "type": "LookAtCamera" }] }
            """);
        // Lifts the node off the ground, so that KeepAboveTerrain has something to correct.
        effect.Position += Vector3.UnitY * 9;
        var seen = new List<(float Yaw, float Y)>();
        // Samples 80 × 0.05 = 4 seconds of the movement.
        for (var i = 0; i < 80; i++)
        {
            _game.Step(0.05);
            seen.Add((effect.Children[0].Yaw, effect.Children[0].LocalPosition.Y));
        }
        // An angle of 20 swings both ways, so the full spread is 40. Samples can miss the turning
        // points, hence the lower limit of 35. In the same way, a height scale of 0.5 gives a
        // spread of up to 1.
        Assert.InRange(seen.Max(one => one.Yaw) - seen.Min(one => one.Yaw), 35, 40.1);
        Assert.InRange(seen.Max(one => one.Y) - seen.Min(one => one.Y), 0.95, 1);
        Assert.Equal(WorldManager.GetHeight(effect.Position), effect.Position);
        // The dot product of two unit vectors is 1 when they point the same way.
        Assert.Equal(1, Vector3.Dot(effect.Children[1].Forward, Vector3.Normalize(CameraManager.CameraTransform!.Position - effect.Position)), 0.01);

        // After a week, the swing must still be smooth.
        Game.Step(7 * DAY);
        for (var i = 0; i < 9; i++)
        {
            var yaw = effect.Children[0].Yaw;
            Game.Step(0.01);
            // A week is 604,800 seconds, where neighbouring float values are 0.0625 apart. A float
            // clock would stand still for several steps of 0.01 and then jump; the two limits
            // catch both.
            Assert.InRange(MathF.Abs(effect.Children[0].Yaw - yaw), 0.01f, 0.51f);
        }
    }

    [Fact]
    public void A_door_can_open_by_turning_only_its_leaf()
    {
        var door = Make("""{ "type": "AI_SimpleDoor", "toRotate": "Leaf" }""", """{ "name": "Leaf" }""");
        door.Yaw = 90;
        // Moves the player onto the door, which makes it open.
        WorldManager.ChangeCoordinate(WorldData.Vector3toVector2(door.Position));
        _game.Step(5);
        Assert.Equal(90, door.Yaw, 0.01f);
        // A quarter turn about the vertical axis has the quaternion part sin 45° = √0.5. The door
        // itself keeps its yaw of 90.
        Assert.Equal(MathF.Sqrt(0.5f), door.Children[0].LocalRotation.Y, 0.001f);
    }

    [Fact]
    public void An_additive_model_plays_at_its_speed_fades_out_and_is_destroyed()
    {
        var ghost = Make("""
            { "type": "Model", "asset": "Soul", "blend": "add" }, { "type": "Animator" }, { "type": "AnimatorSpeed", "speed": 2 },
            { "type": "Fade", "fadeEnabled": true, "startingAlpha": 0.8, "waitSeconds": 0.5 }
            """);
        // Still within the wait of 0.5 seconds, so the opacity is the starting value and has not
        // begun to fall.
        _game.Step(0.2);
        var model = ghost.Get<Model>()!;
        Assert.Equal(Blend.Add, model.Blend);
        Assert.Equal(0.8f, model.Opacity);
        Assert.Equal(2, ghost.Get<Animator>()!.Speed);
        _game.WaitUntil(() => model.Opacity < 0.4f, 1);
        _game.WaitUntil(() => ghost.IsDestroyed, 1);
    }

    [Fact]
    public void Scaled_particles_fly_faster_on_a_larger_node()
    {
        var effect = Make("""{ "type": "Emitter", "rim": true, "size": [7, 7] }, { "type": "ParticleScaler", "startSpeed": 2 }""");
        // The start speed of 2 is multiplied by this scale, which gives 6. The size of 7 from the
        // template does not survive: the emitter ends up with 1.
        effect.LocalScale = new(3);
        _game.Step(0.2);
        var emitter = effect.Get<Emitter>()!;
        Assert.Equal(6, emitter.Particles[0].Velocity.Length(), 0.01);
        Assert.Equal(Vector2.One, emitter.Size);
    }

    [Fact]
    public void A_map_object_gets_its_effects_and_only_coloured_ones_are_scaled()
    {
        TestBundle.Add(AssetBundleID.WORLD, ("Smoke.json", """{ "components": [{ "type": "Emitter", "loop": true }] }"""));
        var chimney = Make("""{ "type": "WorldParticle", "data": [{ "name": "Smoke", "color": "#ff0000", "scale": 3 }, { "name": "Smoke", "scale": 2 }] }""");
        // The bundle's effects do not appear at once, so the test waits for both children.
        _game.WaitUntil(() => chimney.Children.Count == 2, 1);
        // The entry with a colour gets its scale of 3 and one colour. The other keeps the factor 1
        // although its data says 2.
        Assert.Equal([(3, 1), (1, 0)], chimney.All<Emitter>().Select(one => (one.SizeFactor, one.Colors.Length)));
        Assert.Equal(chimney.Position, chimney.Children[0].Position);
    }

    /// <summary>
    /// At 4 frames per second, 0.6 seconds reach frame 2 (0.6 × 4 = 2.4), and 1.1 seconds pass the
    /// end (4.4). A loop is then back at frame 0. Otherwise the last frame stays and DisableOnEnd
    /// hides the picture; in a loop that setting has no effect.
    /// </summary>
    [Theory, InlineData(false), InlineData(true)]
    public void A_sprite_animation_plays_its_frames_and_then_hides_or_loops(bool loop)
    {
        Sprite[] frames = [.. Enumerable.Range(0, 4).Select(static _ => Sprite.FromPixels(1, 1, [0, 0, 0, 255]))];
        var picture = Game.Scene!.Add(new Picture());
        picture.Node.Add(new SpriteAnimator(new(4, loop, frames)) { DisableOnEnd = true });
        _game.Step(0.6);
        Assert.Same(frames[2], picture.Sprite);
        _game.Step(0.5);
        Assert.Equal((loop, frames[loop ? 0 : 3]), (picture.IsOn, picture.Sprite));
    }

    [Fact]
    public void A_monster_takes_the_colour_of_its_element()
    {
        _game.Warp(TestGame.HUNTING_GROUND, 71, 131);
        _game.Step(2);
        var monster = ViewportManager.GetNearestTarget(0)!;
        var model = monster.Node.GetBelow<Model>()!;
        // Has to be on the model before the packet arrives, since it names the materials that take
        // the colour.
        model.Node.Add(new ElementalMaterial { Data = [new() { ID = 0 }, new() { ID = 9 }] });
        _game.Receive(PacketCode.ELEMENTAL_ATTRIBUTE_VIEWPORT, packet => packet.AddUInt32(monster.ID).AddUInt8(ElementAttributeType.WATER));
        var water = ElementAttributeType.GetColor(ElementAttributeType.WATER);
        // The colour has bytes from 0 to 255, while the material expects values from 0 to 1.
        Assert.Equal(new Vector4(water.R, water.G, water.B, water.A) / 255, model.MaterialAt(0).Get("_ElementColor"));
    }
}

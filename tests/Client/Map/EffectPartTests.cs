using System.Numerics;
using System.Text;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>Parts that a server's templates may hold, though ours do without them.</summary>
public sealed class EffectPartTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    static Node Make(string components, string children = "")
    {
        var node = Template.Read(null!, "Effect", Encoding.UTF8.GetBytes($$"""{ "components": [{{components}}], "children": [{{children}}] }"""))();
        node.Position = ViewportManager.Me!.Position;
        return Game.Scene!.Add(node);
    }

    [Fact]
    public void A_falling_piece_bursts_on_the_ground_and_its_effect_is_destroyed()
    {
        var rain = Make("""
            { "type": "Emitter", "count": 2, "start": [0, 2], "push": [0, -10, 0] }, { "type": "ElementalParticle", "elementalAttribute": 2 },
            { "type": "ParticleCollision", "explosionAsset": "ReaperSpawn" }, { "type": "ParticleDestroy" }
            """);
        _game.Until(() => Game.Root.All<PoolReference>().Count(one => one.Node is { Name: "ReaperSpawn", Active: true }) == 2, 0.8);
        Assert.Equal([ElementAttributeType.GetColor(ElementAttributeType.WATER)], rain.Get<Emitter>()!.Colors);
        _game.Step(1);
        Assert.True(rain.IsDestroyed);
    }

    [Fact]
    public void A_scaled_emitter_is_as_large_on_every_use_also_after_one_that_ended_at_once()
    {
        var effect = Make("""{ "type": "ParticleScalerV2", "parentTransform": "Size" }""",
            """{ "name": "Size", "scale": [3, 3, 3] }, { "active": false, "components": [{ "type": "Emitter" }] }""");
        for (var use = 0; use < 2; use++)
        {
            effect.Active = false;
            effect.Active = true;
            _game.Step(0.2);
            Assert.True(effect.GetBelow<Emitter>() is { IsOn: true, SizeFactor: 3 });
        }
    }

    [Fact]
    public void A_crackling_line_joins_its_ends_and_a_decal_pulses_within_its_range()
    {
        var effect = Make("""
            { "type": "Ribbon" }, { "type": "Electric", "transformPointA": "", "transformPointB": "End" },
            { "type": "Decal" }, { "type": "SimpleDecal", "opacity": true }
            """, """{ "name": "End", "position": [5, 0, 0] }""");
        _game.Step(0.5);
        var points = effect.Get<Ribbon>()!.Points;
        Assert.Equal((effect.Position, effect.Position + Vector3.UnitX * 5), (points[0], points[^1]));
        Assert.InRange(Vector3.Distance(points[2], (points[0] + points[^1]) / 2), 1e-4, 0.18);
        Assert.InRange(effect.Get<Decal>()!.Color.A, 150, 230);
    }

    [Fact]
    public void A_monster_takes_the_colour_of_its_element()
    {
        _game.Warp(2, 71, 131);
        _game.Step(2);
        var monster = ViewportManager.GetNearestTarget(0)!;
        var model = monster.Node.GetBelow<Model>()!;
        model.Node.Add(new ElementalMaterial { Data = [new() { ID = 0 }, new() { ID = 9 }] });
        _game.Receive(PacketCode.ELEMENTAL_ATTRIBUTE_VIEWPORT, packet => packet.AddUInt32(monster.ID).AddUInt8(ElementAttributeType.WATER));
        Assert.Equal(new Vector4(102, 179, 255, 255) / 255, model.MaterialAt(0).Get("_ElementColor"));
    }
}

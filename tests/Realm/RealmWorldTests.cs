/*
 * Plays a visit to the town and its gate through commands and packets of a test game, and checks
 * the outfits of 14 class ids. Each step gives the realm time to answer before the client's units
 * or the character's world are read.
 */
using System.Numerics;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class RealmWorldTests : IDisposable
{
    readonly TestGame _game = TestGame.InWorld(ArtFolder.Path);

    public void Dispose() => _game.Dispose();

    [Fact]
    public void The_town_is_full_of_people_and_its_gate_leads_to_the_monsters()
    {
        _game.Command("warp 1");
        // The test reports the loaded world itself after a warp, in place of a scene.
        OutPacket.SendSimple(PacketCode.WORLD_LOADED);
        _game.Step(0.5);
        Assert.True(ViewportManager.UnitList.OfType<WorldPlayer>().Count() > 6);
        Assert.Contains(ViewportManager.UnitList, unit => unit.Type == WorldObjectType.NPC && unit.MovementSpeed == 0);

        var starts = ViewportManager.UnitList.ToDictionary(unit => unit.ID, unit => unit.Position);
        _game.Step(20);
        // Units that came into view later have no start and are skipped. One that is more than 1
        // away from its start is enough.
        Assert.Contains(ViewportManager.UnitList, unit => starts.TryGetValue(unit.ID, out var start) && Vector3.Distance(start, unit.Position) > 1);

        // From afar nobody gets through.
        OutPacket.Create(PacketCode.GATE_USE).AddUInt16(1).Send();
        _game.Step();
        Assert.Equal(0, _game.Player.Character!.World);
        _game.Command("warp 1 193 126");
        OutPacket.SendSimple(PacketCode.WORLD_LOADED);
        _game.Step();
        OutPacket.Create(PacketCode.GATE_USE).AddUInt16(1).Send();
        _game.Step(0.2);
        Assert.Equal(1, _game.Player.Character!.World);
    }

    [Fact]
    public void Everybody_wears_what_fits_the_class()
    {
        for (byte id = 0; id < 14; id++)
            for (var tier = 1; tier <= 3; tier++)
            {
                var outfit = ItemList.Outfit(id, tier);
                // Two pieces for the same slot would make the second count smaller.
                Assert.Equal(outfit.Count, outfit.DistinctBy(piece => piece.Slot).Count());
                Assert.True(outfit.Count >= 6);
                Assert.All(outfit, piece => Assert.True(ItemList.Find(piece.Item)!.Fits(id)));
            }
    }
}

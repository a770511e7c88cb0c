/*
 * Checks what happens after the player presses or targets something: the character walks to NPCs
 * and chests, talks, opens or picks up, and drops the walk when another order arrives. Most tests
 * feed packets in with GameInWorld.Receive or press a collider, let game time pass with Step, and
 * then compare the client's state with the packets it has sent. Creature places a unit by cell,
 * while PressChest spawns a chest by packet and has to wait for its model. Distances in the tests
 * count from the character's start in cell 1, 2.
 */
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Targets, interactive objects, and the display settings of units.</summary>
public sealed class TargetTests : InWorld
{
    [Fact]
    public void The_character_walks_to_an_NPC_and_talks_to_it()
    {
        // The smith stands six cells from the start, so the talk can only be sent after a walk. At
        // a speed of 3, the three seconds below are enough for it.
        var smith = Creature(20, 1, 8, WorldObjectType.NPC);
        Press(smith);
        Assert.True(ViewportManager.IsManualTarget && smith.HasProjector(EntityProjectorId.Target));
        GameInWorld.Step(3);
        Assert.False(Me.IsMove);
        Assert.Equal(1, WorldData.DistanceToInt(Me.Position, smith.Position));
        Assert.Equal(20u, Assert.Single(GameInWorld.AllSent(PacketCode.NPC_TALK)).GetUInt32());

        var windows = new List<ushort>();
        using var listening = NpcManager.OnTalk.Listen(windows.Add);
        // Reaching the NPC only sends a request. The window number is known once this reply
        // arrives: 0100 is the little-endian number 1.
        GameInWorld.Receive(PacketCode.NPC_TALK, "0100");
        Assert.Equal(1, Assert.Single(windows));
        Assert.Equal(1, NpcManager.WindowID);

        NpcManager.CloseInterface();
        Assert.Equal(0, NpcManager.WindowID);

        // The first byte 00 removes a unit, here 14000000, which is index 20. The target and its
        // manual mark must go together with the unit.
        GameInWorld.Receive(PacketCode.VIEWPORT_REMOVE, "00 14000000");
        Assert.Equal(ViewportManager.NO_TARGET, ViewportManager.Target);
        Assert.False(ViewportManager.IsManualTarget);
    }

    [Fact]
    public void A_click_on_the_ground_ends_the_walk_to_an_NPC()
    {
        Press(Creature(20, 1, 12, WorldObjectType.NPC));
        // The NPC is ten cells away and half a second covers about 1.5 units, so the click on the
        // ground meets a walk that is still under way.
        GameInWorld.Step(0.5);
        Channels.TerrainClick.Invoke(TestMap.Middle(5, 5));
        GameInWorld.Step(5);
        Assert.Equal(TestMap.Middle(5, 5), Me.Position);
        Assert.Equal(0, GameInWorld.CountSent(PacketCode.NPC_TALK));
    }

    [Fact]
    public void A_click_on_a_near_NPC_ends_the_walk_to_another()
    {
        var start = Me.Position;
        Press(Creature(20, 1, 12, WorldObjectType.NPC));
        // Cell 2, 2 is next to the start, so this talk needs no step. The unchanged position and
        // the single talk packet show that the walk to the first NPC was dropped.
        Press(Creature(21, 2, 2, WorldObjectType.NPC));
        GameInWorld.Step(5);
        Assert.Equal(start, Me.Position);
        Assert.Equal(1, GameInWorld.CountSent(PacketCode.NPC_TALK));
    }

    static void Press(WorldUnit unit) => unit.Node.Get<Collider>()!.OnPress.Invoke();

    [Fact]
    public void The_nearest_and_the_weakest_monster_are_found_but_not_behind_walls()
    {
        // From the start, 101 is two cells away but behind the wall, 102 four, 104 five and 103
        // ten. 105 is closer than 102 but is an NPC, so the nearest target has to be 102.
        Creature(101, 3, 2);
        Creature(102, 1, 6, hp: 50);
        Creature(103, 1, 12, hp: 30);
        Creature(104, 1, 7, hp: 30);
        Creature(105, 0, 3, WorldObjectType.NPC);
        Assert.Equal(102u, ViewportManager.GetNearestTarget(0)!.ID);
        // 104 is nearer and as weak, but not as near as 102, which was found before.
        Assert.Equal(103u, ViewportManager.GetLowestHPTarget(0)!.ID);
        // This skill only works on poisoned targets.
        Assert.Null(ViewportManager.GetNearestTarget(SkillDef.POISON_STORM));
        var around = 0;
        var attacking = 0;
        ViewportManager.GetMonstersNearMe(ref around, ref attacking);
        Assert.Equal(3, around);
        Assert.Equal(0, attacking);
    }

    [Theory]
    [InlineData(100, 4)]
    [InlineData(50, 2)]
    [InlineData(40, 1)]
    [InlineData(0, 0)]
    public void The_setting_limits_how_many_monsters_are_shown_in_full(int percent, int shown)
    {
        // The limit is a percentage of the four monsters, rounded down: 40 percent of 4 is 1.6,
        // which leaves one visible. The player's own character does not count and stays visible
        // even at 0.
        for (var i = 1u; i <= 4; i++) Creature(100 + i, i, 9);
        GameplaySettings.OnMonsterSoulDisplay.Invoke(percent);
        Assert.Equal(shown, ViewportManager.UnitList.Count(unit => unit is WorldCreature { IsVisible: true }));
        Assert.True(Me.IsVisible);
    }

    /// <summary>
    /// The setting works like two bits: 1 stands for the names of creatures and 2 for those of
    /// players, so 3 shows both and 0 neither.
    /// </summary>
    [Theory]
    [InlineData(3, true, true)]
    [InlineData(2, false, true)]
    [InlineData(1, true, false)]
    [InlineData(0, false, false)]
    public void The_setting_decides_whose_names_are_shown(int setting, bool ofCreatures, bool ofPlayers)
    {
        TestTexts.Load((LanguageFile.Monster, 1, "Sand Crab"));
        var creature = Creature(101, 5, 5);
        GameplaySettings.OnNameDisplay.Invoke(setting);
        Assert.Equal(ofCreatures, creature.NamePlate!.IsNameShown);
        Assert.Equal(ofPlayers, Me.NamePlate!.IsNameShown);
    }

    [Fact]
    public void Loot_in_a_blocked_cell_can_be_picked_up_diagonally()
    {
        // The loot lies at 2.5, 1.5, one cell from the character on both axes, about 1.41 units
        // away. The distance check must accept that, because no walk into the blocked cell is
        // possible.
        GameInWorld.Receive(PacketCode.VIEWPORT_ITEM, packet => packet
            .AddUInt32(1).AddFloat(2.5f).AddFloat(1.5f).AddBool(false).AddThing(Thing.Coins(5)).AddUInt8(0));
        LootManager.Loot(1, checkDistance: true);
        GameInWorld.Step();
        Assert.Equal(1, GameInWorld.CountSent(PacketCode.ITEM_LOOT));
    }

    /// <summary>Spawns a chest at 6, 6 and clicks on it.</summary>
    Node PressChest()
    {
        TestBundle.Add("effect", ("IObject_1.json", """{ "components": [ { "type": "ObjectInteractable" } ] }"""));
        // The fields are index 5, a flag that the object is there, look 1, a flag that it can be
        // opened, and the place, where 0000C040 is 6. The look selects the model IObject_1, so the
        // bundle has to contain it beforehand.
        GameInWorld.Receive(PacketCode.OBJECT_VIEWPORT, "05000000 01 0100 01 0000C040 0000C040 00000000");
        Node? chest = null;
        // The model loads over several frames, and the chest has no collider to press until its
        // node appears below the pool.
        InMemoryHttpServer.StepUntil(() => (chest = Game.Persistent.Find("effect/IObject_1 (Pool)")?.Children.FirstOrDefault()) is not null);
        chest!.Get<Collider>()!.OnPress.Invoke();
        return chest;
    }

    [Fact]
    public void An_object_behind_a_blocked_cell_can_be_used()
    {
        // The place 6, 6 is the corner where cells 5, 5 and 6, 6 meet. The blocked cell is the one
        // on the character's side, so the walk has to end near the chest without entering it.
        WorldManager.UpdateAttribute(5, 5, TileType.NotWalk, true);
        PressChest();
        GameInWorld.Step(5);
        Assert.Equal(1, GameInWorld.CountSent(PacketCode.OBJECT_INTERACT));
    }

    [Fact]
    public void A_character_that_is_stopped_on_the_way_to_an_object_does_not_resume_the_walk()
    {
        PressChest();
        GameInWorld.Step(0.5);
        // The state 00 is a stop from the server. It must also discard the plan, or the character
        // would set off again during the next five seconds.
        GameInWorld.Receive(PacketCode.WALK, $"{OwnIndexHex} 00");
        GameInWorld.Step(5);
        Assert.Null(AutoAttackProc.Instance.Plan);
        Assert.Equal(0, GameInWorld.CountSent(PacketCode.OBJECT_INTERACT));
    }

    [Fact]
    public void The_character_walks_to_an_object_and_the_server_may_ask_for_confirmation()
    {
        var lines = new List<string>();
        using var listening = Channels.EventMessage.Listen((text, _) => lines.Add(text));
        var chest = PressChest();
        Assert.Empty(lines);
        Assert.Equal(0, GameInWorld.CountSent(PacketCode.OBJECT_INTERACT));

        GameInWorld.Step(5);
        // The request holds the index and a flag for the player's confirmation, which is still 0
        // here. After the question is accepted, the same packet ends in 01.
        Assert.Equal("05-00-00-00-00", Assert.Single(GameInWorld.AllSent(PacketCode.OBJECT_INTERACT)).ToLog());

        // A newer question about another object makes the first one invalid.
        GameInWorld.Receive(PacketCode.OBJECT_INTERACT, "00 05000000 00 01000000");
        GameInWorld.Receive(PacketCode.OBJECT_INTERACT, "00 06000000 00 01000000");
        GameInWorld.PopUps[0].OnAccept!();
        GameInWorld.Step();
        Assert.Equal(1, GameInWorld.CountSent(PacketCode.OBJECT_INTERACT));

        GameInWorld.PopUps[1].OnAccept!();
        GameInWorld.Step();
        Assert.Equal("06-00-00-00-01", GameInWorld.LastSent(PacketCode.OBJECT_INTERACT).ToLog());

        // The player is only told to come closer if no path leads to the chest.
        Me.UpdatePosition(1.5f, 2.5f, 0, Placement.AtOnce);
        // These six cells close the surroundings of cell 1, 2 as far as the map's own wall does
        // not. A gap would give the character a path, and it would walk instead of showing the
        // message.
        foreach (var (x, z) in new[] { (0, 1), (1, 1), (2, 1), (0, 2), (0, 3), (1, 3) }) WorldManager.UpdateAttribute(x, z, TileType.Hole, true);
        chest.Get<Collider>()!.OnPress.Invoke();
        Assert.Single(lines);

        // A flag of 00 takes the object away. Its node is switched off, which the test can still
        // read from the reference it kept.
        GameInWorld.Receive(PacketCode.OBJECT_VIEWPORT, "05000000 00");
        Assert.False(chest.Active);
    }
}

/*
 * Clicks on things through the camera of a running game and checks where the character goes, what
 * it picks up and which packets it sends. Every test gets its own game, which starts in town and
 * is moved to the hunting ground by the constructor. Foes and pearls are created in the realm and
 * reach the client from there, whereas ShowChest and Show hand packets straight to the client.
 * After each such step time has to pass, so that the client has built the node that is clicked
 * next.
 */
using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>What presses on things of the world do, as the camera sees them.</summary>
public sealed class PressTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown(CharacterClass.DarkKnight);

    public PressTests() => _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 64, 121);

    public void Dispose() => _game.Dispose();

    static WorldPlayer Me => ViewportManager.Me!;

    /// <summary>Two presses at the same place of the screen, whatever has come there meanwhile.</summary>
    void DoubleClick(Node thing)
    {
        _game.Click(thing);
        // Long enough for the character to set out and the view to move, so the same point of the
        // screen may now show something else.
        _game.Step(0.25);
        _game.Click(Game.Input.Pointer);
        _game.Step(3);
    }

    [Fact]
    public void The_second_of_two_quick_presses_leads_nobody_astray()
    {
        // While the character sets out, the view moves on, and the second press meets the ground.
        var person = _game.Player.Person!;
        var foe = _game.Realm.World.Spawn(0, person.Map, person.Place + new Vector2(4, 0), 50);
        foe.IsBusy = true;
        foe.MaxLife = 9999;
        _game.Step(0.5);
        DoubleClick(ViewportManager.FindUnit(foe.Index)!.Node);
        Assert.True(foe.Life < foe.MaxLife);

        // The foe must be gone, or it could catch the presses that are meant for the pearl.
        _game.Realm.World.Remove(foe);
        // A single pearl, 4 away: the second press finds nothing more to take, yet it must not
        // call the character off. The two pearls laid later are both at hand, so the bag then
        // holds 1 + 2 = 3.
        Lay(new(0, 4));
        DoubleClick(Pearl());
        Assert.Equal(1, _game.Player.Bags.Count(ItemId.LIVING_PEARL));

        // When a heap is at hand, the second press takes the next thing of it.
        Lay(new(0, 0.5f));
        Lay(new(0, 0.5f));
        DoubleClick(Pearl());
        Assert.Equal(3, _game.Player.Bags.Count(ItemId.LIVING_PEARL));

        // A chest at hand is used only once.
        DoubleClick(ShowChest(right: 1, up: 0));
        // Counts every such request since the game began, so no chest may be used earlier in this
        // test.
        Assert.Equal(1, _game.CountSent(PacketCode.OBJECT_INTERACT));
    }

    /// <summary>
    /// The offsets run along X and Z from the character. The packet is given to the client only, so
    /// the tests look at the request that it sends and not at an answer.
    /// </summary>
    Node ShowChest(float right, float up)
    {
        _game.Receive(PacketCode.OBJECT_VIEWPORT, packet => packet
            .AddUInt32(77).AddBool(true).AddUInt16(1).AddBool(true).AddFloat(Me.Position.X + right).AddFloat(Me.Position.Z + up).AddFloat(0));
        _game.Step(0.5);
        // Chests that are not shown are left out, and of the others the nearest is taken, since
        // there may be more than the one just announced.
        var chests = Game.Persistent.All<ObjectInteractable>().Where(static chest => chest.Node.ActiveInTree);
        return chests.MinBy(static chest => Vector3.Distance(chest.Node.Position, Me.Position))!.Node;
    }

    void Lay(Vector2 away)
    {
        var person = _game.Player.Person!;
        // This creature serves only to tell the realm where the pearl drops.
        var from = new Creature(0, person.Map, new("", person.Place + away, 0, 0), 0, WorldObjectType.Creature);
        _game.Realm.Get<LootAnswers>().Lay(new(ItemId.LIVING_PEARL), from, reach: 0);
        _game.Step(1);
    }

    /// <summary>
    /// Takes the last pearl in the list. Its node must exist already, which is why Lay lets a
    /// second pass.
    /// </summary>
    static Node Pearl() => LootManager.ItemList.Last(static loot => loot.Item.Id == ItemId.LIVING_PEARL).LootObject!.Node;

    [Fact]
    public void A_press_on_a_thing_that_takes_none_goes_to_the_ground()
    {
        Show(WorldObjectType.Object);
        var place = Me.Position;
        _game.Click(ViewportManager.FindUnit(20)!.Node);
        _game.Step(1);
        Assert.NotEqual(place, Me.Position);
    }

    [Fact]
    public void A_second_click_turns_the_character_round_at_once()
    {
        // The presses go past the ring of the gate, which would take them.
        var start = Me.Position;
        // The first press aims 6 units up and the second 3 units down. Ending more than 2 below
        // the start is possible only if the first walk was given up.
        var back = new Vector3(0, 0, 3);
        _game.Click(start + 2 * back);
        _game.Step(0.2);
        _game.Click(start - back);
        _game.Step(3);
        Assert.True(Me.Position.Z < start.Z - 2);

        // A press on a button is none on the ground.
        _game.Click(start + 2 * back);
        _game.Step(0.2);
        _game.Click(Screen.Find<Element>("UIAutoAttackButton")!);
        _game.Step(0.2);
        // The start is still the old one. The character now comes from about 3 below it, sets out
        // upwards, and has to turn back again.
        _game.Click(start - back);
        _game.Step(3);
        Assert.True(Me.Position.Z < start.Z - 2);
    }

    [Fact]
    public void A_chest_behind_a_closed_cell_is_reached()
    {
        // Closes the cell on the diagonal between the character and the chest at (2, 2), so that
        // the straight way is barred and a detour is needed.
        WorldManager.GetMapScene()!.UpdateAttribute(Me.Position.X + 1, Me.Position.Z + 1, TileType.NotWalk, apply: true);
        var chest = ShowChest(right: 2, up: 2);
        _game.Click(chest);
        _game.Step(3);
        Assert.Equal(1, _game.CountSent(PacketCode.OBJECT_INTERACT));
    }

    [Theory]
    [InlineData("stun"), InlineData("flinch"), InlineData("dig")]
    public void A_character_that_cannot_walk_just_now_goes_as_soon_as_it_can(string reason)
    {
        // A short walk first, so that the place from which the result is measured is one where the
        // character has come to rest.
        _game.Click(Me.Position + new Vector3(1, 0, 0));
        _game.Step(1);
        var start = Me.Position;
        if (reason == "flinch") Me.PlayInterrupt();
        else if (reason == "dig") Me.PlayAnimation(CharacterAction.Mining, loop: false);
        else _game.Command(reason);
        _game.Step(0.1);
        // Makes sure that the character really is held when the click comes. Otherwise the test
        // would only show an ordinary walk.
        Assert.False(Me.IsMoveAllowed());
        _game.Click(start - new Vector3(3, 0, 0));
        // Has to cover the rest of the hindrance as well as the walk of 3 units, of which more
        // than 2 must be done.
        _game.Step(6);
        Assert.True(Me.Position.X < start.X - 2);
    }

    [Fact]
    public void A_unit_that_becomes_a_foe_shows_its_health()
    {
        Show(WorldObjectType.NPC);
        Assert.False(ViewportManager.FindUnit(20)!.Plate!.IsHPShown);
        Show(WorldObjectType.Creature);
        Assert.True(ViewportManager.FindUnit(20)!.Plate!.IsHPShown);
    }

    /// <summary>
    /// The index is 20 on every call, so a second call changes the unit that is already shown and
    /// adds no other. It stands 3 to the right of the character.
    /// </summary>
    void Show(WorldObjectType type)
    {
        _game.Receive(PacketCode.VIEWPORT_CREATURE, packet => packet.AddUInt32(20).AddFloat(Me.Position.X + 3).AddFloat(Me.Position.Z).AddFloat(0)
            .AddUInt8(100).AddInt32(1).AddUInt16(0).AddUInt8(1).AddFloat(2).AddUInt8((byte)type).AddUInt8(0));
        _game.Step(0.5);
    }
}

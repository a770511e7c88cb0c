/*
 * Plays a game through pointer clicks on units, dropped items, chests and bare ground, then judges
 * the outcome by where the character stands, what its bags hold or how many packets went out. The
 * helpers put the targets there: ShowChest and Show hand the client viewport packets, while
 * DropPearl goes through the loot code of the realm. Nothing happens between calls until Step lets
 * game time pass, so a target has to be created, given time to appear and only then be looked up
 * and clicked.
 */
using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Clicks on objects in the world and on the ground.</summary>
public sealed class WorldClickTests : IDisposable
{
    /// <summary>
    /// xUnit creates the class anew for every test case, so a case starts with its own game and its
    /// packet count includes nothing from other cases.
    /// </summary>
    readonly TestGame _game = TestGame.InTown(CharacterClass.DarkKnight);

    public WorldClickTests() => _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 64, 121);

    public void Dispose() => _game.Dispose();

    static WorldPlayer Me => ViewportManager.Me!;

    /// <summary>Clicks on an object, then on the same place of the screen, even if the view has moved.</summary>
    void DoubleClick(Node target)
    {
        // The first click aims at the node, the second at the unchanged pointer. If the view has
        // moved by then, the same screen position covers another place in the world.
        _game.Click(target);
        _game.Step(0.25);
        _game.Click(Game.Input.Pointer);
        _game.Step(3);
    }

    [Fact]
    public void A_double_click_hits_its_target_even_if_the_view_moves()
    {
        // The view follows the character, so the second click is on the ground.
        var person = _game.Player.Person!;
        var monster = _game.Realm.World.Spawn(0, person.Map, person.Place + new Vector2(4, 0), 50);
        monster.IsControlled = true;
        monster.MaxLife = 9999;
        _game.Step(0.5);
        DoubleClick(ViewportManager.FindUnit(monster.Index)!.Node);
        Assert.True(monster.Life < monster.MaxLife);

        // With the monster gone, the next double click has the pearl as its target.
        _game.Realm.World.Remove(monster);
        DropPearl(new(0, 4));
        DoubleClick(LastPearl());
        Assert.Equal(1, _game.Player.Bags.Count(ItemId.LIVING_PEARL));

        // If several items are within reach, the second click takes the next one.
        DropPearl(new(0, 0.5f));
        // One pearl is in the bags already. The two clicks take one of these two each, which makes
        // 1 + 2 = 3.
        DropPearl(new(0, 0.5f));
        DoubleClick(LastPearl());
        Assert.Equal(3, _game.Player.Bags.Count(ItemId.LIVING_PEARL));

        // A chest within reach is opened only once.
        DoubleClick(ShowChest(right: 1, up: 0));
        Assert.Equal(1, _game.CountSent(PacketCode.OBJECT_INTERACT));
    }

    /// <summary>
    /// Places a chest relative to the character, right along X and up along Z, and returns its
    /// node. The map may have chests of its own, so the nearest active one is taken; a caller must
    /// therefore keep the offset small. MinBy gives null if there is none, and the test then fails
    /// here.
    /// </summary>
    Node ShowChest(float right, float up)
    {
        _game.Receive(PacketCode.OBJECT_VIEWPORT, packet => packet
            .AddUInt32(77).AddBool(true).AddUInt16(1).AddBool(true).AddFloat(Me.Position.X + right).AddFloat(Me.Position.Z + up).AddFloat(0));
        _game.Step(0.5);
        var chests = Game.Persistent.All<ObjectInteractable>().Where(static chest => chest.Node.ActiveInTree);
        return chests.MinBy(static chest => Vector3.Distance(chest.Node.Position, Me.Position))!.Node;
    }

    /// <summary>
    /// The offset counts from where the realm has the character. The creature made here is not
    /// added to the world; it gives the loot code a place to drop from. The second that follows
    /// lets the item reach the client, which LastPearl relies on.
    /// </summary>
    void DropPearl(Vector2 offset)
    {
        var person = _game.Player.Person!;
        var from = new Creature(0, person.Map, new("", person.Place + offset, 0, 0), 0, WorldObjectType.Creature);
        _game.Realm.Get<LootAnswers>().DropItem(new(ItemId.LIVING_PEARL), from, reach: 0);
        _game.Step(1);
    }

    /// <summary>
    /// Takes the pearl that is last in the list, so call it right after DropPearl. It throws if no
    /// pearl lies there.
    /// </summary>
    static Node LastPearl() => LootManager.ItemList.Last(static loot => loot.Item.Id == ItemId.LIVING_PEARL).LootObject!.Node;

    [Fact]
    public void A_click_on_an_object_without_a_function_is_a_click_on_the_ground()
    {
        Show(WorldObjectType.Object);
        var place = Me.Position;
        _game.Click(ViewportManager.FindUnit(20)!.Node);
        _game.Step(1);
        // The object stands three units away, so a changed position shows that the click was
        // passed on as a walk.
        Assert.NotEqual(place, Me.Position);
    }

    [Fact]
    public void A_second_click_changes_the_direction_of_a_walk_at_once()
    {
        // These clicks avoid the gate, which would react to them.
        var start = Me.Position;
        var back = new Vector3(0, 0, 3);
        // The targets lie on opposite sides of the start, at Z + 6 and Z - 3. After 0.2 seconds
        // the first walk is still under way, and ending below Z - 2 is possible only if the second
        // click replaced it.
        _game.Click(start + 2 * back);
        _game.Step(0.2);
        _game.Click(start - back);
        _game.Step(3);
        Assert.True(Me.Position.Z < start.Z - 2);

        // A click on a button in between makes no difference.
        _game.Click(start + 2 * back);
        _game.Step(0.2);
        _game.Click(Screen.Find<Element>("UIAutoAttackButton")!);
        _game.Step(0.2);
        _game.Click(start - back);
        _game.Step(3);
        Assert.True(Me.Position.Z < start.Z - 2);
    }

    [Fact]
    public void A_chest_behind_a_blocked_cell_can_be_opened()
    {
        // The blocked cell lies at (1, 1), on the straight line to the chest at (2, 2).
        WorldManager.GetMapScene()!.UpdateAttribute(Me.Position.X + 1, Me.Position.Z + 1, TileType.NotWalk, apply: true);
        var chest = ShowChest(right: 2, up: 2);
        _game.Click(chest);
        _game.Step(3);
        Assert.Equal(1, _game.CountSent(PacketCode.OBJECT_INTERACT));
    }

    [Theory]
    [InlineData("stun"), InlineData("flinch"), InlineData("dig")]
    public void A_character_that_cannot_walk_yet_follows_a_click_afterwards(string reason)
    {
        _game.Click(Me.Position + new Vector3(1, 0, 0));
        _game.Step(1);
        var start = Me.Position;
        // Flinching and digging are played directly on the client's character, whereas a stun
        // comes from the game command of that name.
        if (reason == "flinch") Me.PlayInterrupt();
        else if (reason == "dig") Me.PlayAnimation(CharacterAction.Mining, loop: false);
        else _game.Command(reason);
        _game.Step(0.1);
        // Makes sure that the hindrance is in force when the click comes. Without this, an
        // ordinary walk would pass the test as well.
        Assert.False(Me.IsMoveAllowed());
        _game.Click(start - new Vector3(3, 0, 0));
        // Six seconds cover both the rest of the hindrance and the walk of three units, of which
        // more than two must be done.
        _game.Step(6);
        Assert.True(Me.Position.X < start.X - 2);
    }

    [Fact]
    public void An_NPC_that_becomes_a_monster_shows_its_health()
    {
        Show(WorldObjectType.NPC);
        Assert.False(ViewportManager.FindUnit(20)!.NamePlate!.IsHPShown);
        // The second packet names index 20 again with another type, so the name plate has to
        // follow a change of a unit that is already known.
        Show(WorldObjectType.Creature);
        Assert.True(ViewportManager.FindUnit(20)!.NamePlate!.IsHPShown);
    }

    /// <summary>
    /// Announces unit 20 three units to the right of the character. The values have to be added in
    /// the order in which the client reads them, and the type is the one that callers vary.
    /// </summary>
    void Show(WorldObjectType type)
    {
        _game.Receive(PacketCode.VIEWPORT_CREATURE, packet => packet.AddUInt32(20).AddFloat(Me.Position.X + 3).AddFloat(Me.Position.Z).AddFloat(0)
            .AddUInt8(100).AddInt32(1).AddUInt16(0).AddUInt8(1).AddFloat(2).AddUInt8((byte)type).AddUInt8(0));
        _game.Step(0.5);
    }
}

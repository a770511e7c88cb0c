/*
 * Runs a client and the realm it plays on, with a second player connected to the same realm, and
 * checks that neither player blocks the other. Own is the realm's side of the player whom the
 * client controls, and Other is the second player, who can also send and read packets directly.
 * Most tests place people in the realm with Put, let time pass with Step so that the client learns
 * of it, and then click in the client. The outcome is read from the client's state, from the
 * realm, or from the packets that were sent.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Hud;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Two players in one place, who must not be in each other's way.</summary>
public sealed class MeetingTests : TwoPlayers
{
    [Fact]
    public void They_do_not_stand_inside_each_other() => Assert.True(Own.Person!.DistanceTo(Other.Session.Person!) >= 1);

    [Fact]
    public void Two_who_travel_together_arrive_beside_each_other()
    {
        // Both warps have the same target, so the second arrival has to be moved aside. The
        // coordinates are read from the realm's characters, and the client needs no time to catch
        // up.
        Town.Realm.World.Warp(Own, World.HUNTING_GROUND);
        Town.Realm.World.Warp(Other.Session, World.HUNTING_GROUND);
        Assert.True(Vector2.Distance(new(Own.Character.X, Own.Character.Y), new(Other.Session.Character.X, Other.Session.Character.Y)) >= 1);
    }

    [Fact]
    public void Both_find_a_place_beside_a_merchant()
    {
        // The first walk finds the place that is taken when nobody is there. The other player is
        // then put exactly on it, so the second walk has to end elsewhere.
        var usual = GoToTalk();
        Town.Realm.World.Put(Other.Session.Person!, new(usual.X, usual.Z));
        Assert.True(Vector3.Distance(usual, GoToTalk()) >= 0.8f);

        Vector3 GoToTalk()
        {
            // Each walk begins at the same point. Otherwise a different result could come from a
            // different approach and not from the other player.
            Town.Warp(World.TOWN, 128, 130);
            Town.Step(1);
            Town.Click(ViewportManager.UnitList.First(static unit => unit.Name.Contains("Smith")).Node);
            // The open window is the sign that the character has arrived. The directions are then
            // compared by remainder, because angles wrap round: 359 and 1 differ by 358, which
            // becomes -2 and lies within the tolerance of 10.
            Town.Until(static () => UIWindow.IsWindowOpen(WindowId.Vendor), 10);
            // The realm, and so the other players, know that the character faces the merchant.
            Assert.Equal(0, MathF.IEEERemainder(ViewportManager.Me!.LootAtDirection - Own.Person!.Direction, 360), 10f);
            return ViewportManager.Me!.Position;
        }
    }

    [Fact]
    public void Both_find_a_place_where_the_map_leads()
    {
        var start = Own.Person!.Place;
        var picture = Town.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        // The handler is called directly further down, so the map must have set it first.
        Town.Until(() => picture.Clicked is not null);
        var usual = GoByMap();
        Town.Realm.World.Put(Own.Person, start);
        Town.Realm.World.Put(Other.Session.Person!, usual);
        Town.Step(1);
        // The lower bound keeps the two apart. The upper one makes sure that the character still
        // went to the chosen spot, for the start is about 6 away from it.
        Assert.InRange(Vector2.Distance(usual, GoByMap()), 0.8f, 2);

        // A character that stops on the way gives up the rest of the walk.
        picture.Clicked!(start);
        // Short enough that the character is still on its way when it is stopped. After an arrival
        // the last check would prove nothing.
        Town.Step(0.7);
        ViewportManager.Me!.SetMoving(false);
        Town.Step(1);
        Assert.Null(AutoAttackProc.Instance.FollowingTarget);

        // The target is reckoned from the start that was stored once, so both calls aim at the
        // same spot, 6 below it. The result is the place that the realm knows, not the one that
        // the client shows.
        Vector2 GoByMap()
        {
            picture.Clicked!(start + new Vector2(0, -6));
            Town.Step(5);
            return Own.Person.Place;
        }
    }

    [Fact]
    public void A_player_before_a_merchant_is_in_nobodys_way()
    {
        var smith = ViewportManager.UnitList.First(static unit => unit.Name.Contains("Smith"));
        var place = smith.Position;
        Town.Realm.World.Put(Own.Person!, new(place.X + 2, place.Z));
        ClickPast(place);
        Assert.Equal(smith.ID, ViewportManager.Target);
    }

    [Fact]
    public void A_player_before_a_chest_leaves_it_to_others()
    {
        var place = Game.Persistent.All<ObjectInteractable>().First().Node.Position;
        Town.Realm.World.Put(Own.Person!, new(place.X + 3, place.Z));
        ClickPast(place);
        // Leaves time to walk the 3 units to the chest. Exactly one request must be sent: none
        // would mean that the other player caught the click.
        Town.Step(2);
        Assert.Equal(1, Town.CountSent(PacketCode.OBJECT_INTERACT));
    }

    /// <summary>Clicks on a thing while the other player stands between it and the camera.</summary>
    void ClickPast(Vector3 place)
    {
        // The camera's position is read next, so it first has to follow the character to its new
        // place.
        Town.Step(1);
        // Without the height the direction lies flat on the ground, and its length is 1 again.
        // With the camera at (0, 10, -8) from the thing it is (0, 0, -1), so the other player
        // stands 0.6 in front.
        var toCamera = Vector3.Normalize((Camera.Main!.Node.Position - place) with { Y = 0 });
        Town.Realm.World.Put(Other.Session.Person!, new(place.X + toCamera.X * .6f, place.Z + toCamera.Z * .6f));
        Town.Step(1);
        Town.Click(place + 0.6f * Vector3.UnitY);
    }

    [Fact]
    public void A_chest_that_one_player_has_emptied_is_still_full_for_the_other()
    {
        var world = Town.Realm.World;
        Town.Command("peace");
        world.Warp(Other.Session, World.HUNTING_GROUND);
        Other.Send(PacketCode.WORLD_LOADED);
        var shown = Other.Last(PacketCode.OBJECT_VIEWPORT);
        // The fields are read strictly in the order in which they were written, so those that are
        // not needed must be skipped and not left out.
        var index = shown.GetUInt32();
        // That the chest is there.
        shown.Skip(sizeof(bool));
        var look = shown.GetUInt16();
        // That it can be opened.
        shown.Skip(sizeof(bool));
        var place = shown.GetVector2();
        world.Put(Other.Session.Person!, place);
        Other.Send(PacketCode.OBJECT_INTERACT, packet => packet.AddUInt32(index).AddBool(false));
        Assert.True(Other.Last(PacketCode.OBJECT_INTERACT).Succeeded());
        // The realm sends the open chest as a new object, because the game never changes one that it shows already.
        var opened = Other.Last(PacketCode.OBJECT_VIEWPORT);
        // These checks read the packet as they go: index, presence, look. Changing their order
        // would read the wrong fields.
        Assert.Equal(index, opened.GetUInt32());
        Assert.True(opened.GetBool());
        Assert.NotEqual(look, opened.GetUInt16());

        Town.Warp(World.HUNTING_GROUND, place.X, place.Y);
        List<ObjectInteractable> chests = [];
        // The condition keeps the list that it finds, and the wait ends only when it has an entry.
        // This matters because the check of all chests would also pass on an empty list.
        Town.Until(() => (chests = Game.Persistent.All<ObjectInteractable>().FindAll(static chest => chest.Node.ActiveInTree)).Count > 0);
        Assert.All(chests, static chest => Assert.True(chest.Node.Get<Collider>()!.Enabled));
    }

    [Fact]
    public void They_do_not_sit_on_each_other()
    {
        var seat = Game.Root.All<AI_Rest>().MinBy(static rest => WorldData.Distance2(rest.Node.Position, ViewportManager.Me!.Position))!.Node;
        Town.Realm.World.Put(Other.Session.Person!, new(seat.Position.X, seat.Position.Z));
        Town.Step(1);
        // The press goes straight to the seat's collider. A click through the camera would meet
        // the player who sits there, as the next test shows, and would not try the seat itself.
        seat.Get<Collider>()!.OnPress.Invoke();
        Town.Step(5);
        Assert.NotEqual(PlayerState.SitChair, ViewportManager.Me!.State);
    }

    [Fact]
    public void A_click_on_a_taken_seat_meets_the_player_who_sits_there()
    {
        var seat = Game.Root.All<AI_Rest>().MinBy(static rest => WorldData.Distance2(rest.Node.Position, ViewportManager.Me!.Position))!.Node.Position;
        // Own stands aside, so that only the other player covers the seat.
        Town.Realm.World.Put(Own.Person!, new(seat.X + 2, seat.Z + 3));
        Town.Realm.World.Put(Other.Session.Person!, new(seat.X, seat.Z));
        Town.Step(1);
        Town.Click(seat + 0.4f * Vector3.UnitY);
        Assert.Equal(Other.Session.Index, ViewportManager.Target);
    }

    [Fact]
    public void A_player_who_waits_in_a_gate_closes_it_to_nobody()
    {
        var gate = Game.Root.GetBelow<GateObject>()!.Node;
        Town.Realm.World.Put(Own.Person!, new(gate.Position.X, gate.Position.Z));
        Town.Step(1);
        // The middle of the gate and four points 1.5 away from it. The other player stands on the
        // very spot that is clicked each time.
        foreach (var place in new Vector2[] { new(0, 0), new(1.5f, 0), new(-1.5f, 0), new(0, 1.5f), new(0, -1.5f) })
        {
            Town.Realm.World.Put(Other.Session.Person!, new(gate.Position.X + place.X, gate.Position.Z + place.Y));
            Town.Step(1);
            Town.Click(gate.Position + new Vector3(place.X, 0, place.Y));
            Assert.Contains("Ribwater", Town.PopUp.Text);
            // Closes the question, so that the next round cannot pass on the text of this one.
            Town.Cancel();
        }
    }
}

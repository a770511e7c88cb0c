/*
 * Runs a client and the realm together with a second player, and checks that the two can share a
 * place without losing access to merchants, chests, seats and gates. OwnSession is the realm's
 * side of the client under test, while Other is the second player, whose position the tests set
 * directly with Teleport. After a teleport, Step gives the client time to take over the new
 * positions before anything is clicked. Several tests do the same action twice, first alone and
 * then with the other player on the spot, and compare the results.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Hud;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Two players in the same place must not block each other.</summary>
public sealed class TwoPlayersInTheWorldTests : TwoPlayers
{
    /// <summary>
    /// The two enter one after the other without choosing a place, so the realm itself has to keep
    /// them at least one unit apart.
    /// </summary>
    [Fact]
    public void Players_do_not_enter_the_world_on_top_of_each_other() => Assert.True(OwnSession.Person!.DistanceTo(Other.Session.Person!) >= 1);

    [Fact]
    public void Players_who_warp_to_the_same_map_arrive_beside_each_other()
    {
        // Neither warp names a place, so both would arrive at the same point if the realm did not
        // look for a free one.
        GameInTown.Realm.World.Warp(OwnSession, World.HUNTING_GROUND);
        GameInTown.Realm.World.Warp(Other.Session, World.HUNTING_GROUND);
        Assert.True(Vector2.Distance(new(OwnSession.Character.X, OwnSession.Character.Y), new(Other.Session.Character.X, Other.Session.Character.Y)) >= 1);
    }

    [Fact]
    public void The_walk_to_a_merchant_ends_beside_a_player_who_stands_there()
    {
        // The first walk shows where the character stops when nobody is in the way. The other
        // player is then put on exactly that point, so the second walk has to end elsewhere.
        var usual = GoToTalk();
        GameInTown.Realm.World.Teleport(Other.Session.Person!, new(usual.X, usual.Z));
        Assert.True(Vector3.Distance(usual, GoToTalk()) >= 0.8f);

        Vector3 GoToTalk()
        {
            // The warp gives both walks the same start. Otherwise the second would begin beside
            // the merchant, and its end could not be compared with the first.
            GameInTown.Warp(World.TOWN, 128, 130);
            GameInTown.Step(1);
            GameInTown.Click(ViewportManager.UnitList.First(static unit => unit.Name.Contains("Smith")).Node);
            GameInTown.WaitUntil(static () => UIWindow.IsWindowOpen(WindowId.Vendor), 10);
            // The realm was told that the character faces the merchant.
            Assert.Equal(0, MathF.IEEERemainder(ViewportManager.Me!.LootAtDirection - OwnSession.Person!.Direction, 360), 10f);
            return ViewportManager.Me!.Position;
        }
    }

    [Fact]
    public void A_walk_by_the_world_map_ends_beside_a_player_who_stands_there()
    {
        // The start is kept because the character is put back there before the second walk, and
        // because the last click below uses it as the goal.
        var start = OwnSession.Person!.Place;
        var picture = GameInTown.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        GameInTown.WaitUntil(() => picture.Clicked is not null);
        var usual = GoByMap();
        GameInTown.Realm.World.Teleport(OwnSession.Person, start);
        GameInTown.Realm.World.Teleport(Other.Session.Person!, usual);
        GameInTown.Step(1);
        // The lower limit shows that the character does not stand inside the other player, the
        // upper one that it still comes close to the chosen point.
        Assert.InRange(Vector2.Distance(usual, GoByMap()), 0.8f, 2);

        // A character that is stopped does not resume the walk.
        picture.Clicked!(start);
        // The walk back is about six units long, so after 0.7 seconds the character is still on
        // its way when it is stopped.
        GameInTown.Step(0.7);
        ViewportManager.Me!.SetMoving(false);
        GameInTown.Step(1);
        Assert.Null(AutoAttackProc.Instance.FollowingTarget);

        Vector2 GoByMap()
        {
            // The goal lies six units from the start, and five seconds are enough to reach it. The
            // result is the realm's position, so it also shows that the walk was reported.
            picture.Clicked!(start + new Vector2(0, -6));
            GameInTown.Step(5);
            return OwnSession.Person.Place;
        }
    }

    [Fact]
    public void A_merchant_behind_another_player_can_be_clicked()
    {
        var smith = ViewportManager.UnitList.First(static unit => unit.Name.Contains("Smith"));
        var place = smith.Position;
        // The character stands to the side of the merchant, so that only the other player is
        // placed on the line to the camera.
        GameInTown.Realm.World.Teleport(OwnSession.Person!, new(place.X + 2, place.Z));
        ClickBehindOther(place);
        Assert.Equal(smith.ID, ViewportManager.Target);
    }

    [Fact]
    public void A_chest_behind_another_player_can_be_opened()
    {
        var place = Game.Persistent.All<ObjectInteractable>().First().Node.Position;
        GameInTown.Realm.World.Teleport(OwnSession.Person!, new(place.X + 3, place.Z));
        ClickBehindOther(place);
        // The character starts three units from the chest and has to walk before it can send the
        // request.
        GameInTown.Step(2);
        Assert.Equal(1, GameInTown.CountSent(PacketCode.OBJECT_INTERACT));
    }

    /// <summary>Clicks on a place while the other player stands between it and the camera.</summary>
    void ClickBehindOther(Vector3 place)
    {
        // The camera's place is read in the next line, so the client first needs time to follow
        // the character's teleport.
        GameInTown.Step(1);
        // The height is removed before normalizing, so the direction is level and the other player
        // stands exactly 0.6 units from the place on the ground.
        var toCamera = Vector3.Normalize((Camera.Main!.Node.Position - place) with { Y = 0 });
        GameInTown.Realm.World.Teleport(Other.Session.Person!, new(place.X + toCamera.X * .6f, place.Z + toCamera.Z * .6f));
        GameInTown.Step(1);
        GameInTown.Click(place + 0.6f * Vector3.UnitY);
    }

    [Fact]
    public void A_chest_that_one_player_has_opened_is_still_full_for_the_other()
    {
        var world = GameInTown.Realm.World;
        GameInTown.Command("peace");
        world.Warp(Other.Session, World.HUNTING_GROUND);
        Other.Send(PacketCode.WORLD_LOADED);
        // The fields have to be read in the order of the packet, since each read moves the
        // position on. The look is kept to compare it with the one sent after opening.
        var shown = Other.Last(PacketCode.OBJECT_VIEWPORT);
        var index = shown.GetUInt32();
        // Whether the chest is there.
        shown.Skip(sizeof(bool));
        var look = shown.GetUInt16();
        // Whether the chest can be opened.
        shown.Skip(sizeof(bool));
        var place = shown.GetVector2();
        // The request is sent from the chest's own place, so that distance cannot be the reason
        // for a refusal.
        world.Teleport(Other.Session.Person!, place);
        Other.Send(PacketCode.OBJECT_INTERACT, packet => packet.AddUInt32(index).AddBool(false));
        Assert.True(Other.Last(PacketCode.OBJECT_INTERACT).GetSuccess());
        // The realm removes the chest and sends it again, because the client never changes the model of an object.
        var opened = Other.Last(PacketCode.OBJECT_VIEWPORT);
        Assert.Equal(index, opened.GetUInt32());
        Assert.True(opened.GetBool());
        Assert.NotEqual(look, opened.GetUInt16());

        // Now the first player visits the same place. An opened chest has its collider off, so an
        // enabled one means that the realm keeps the state for each player separately.
        GameInTown.Warp(World.HUNTING_GROUND, place.X, place.Y);
        List<ObjectInteractable> chests = [];
        // The list is filled again at each check, because the models appear some time after the
        // warp. Inactive nodes are left out, as they may be waiting in a pool.
        GameInTown.WaitUntil(() => (chests = Game.Persistent.All<ObjectInteractable>().FindAll(static chest => chest.Node.ActiveInTree)).Count > 0);
        Assert.All(chests, static chest => Assert.True(chest.Node.Get<Collider>()!.Enabled));
    }

    [Fact]
    public void Two_players_cannot_sit_on_the_same_seat()
    {
        var seat = Game.Root.All<AI_Rest>().MinBy(static rest => WorldData.Distance2(rest.Node.Position, ViewportManager.Me!.Position))!.Node;
        GameInTown.Realm.World.Teleport(Other.Session.Person!, new(seat.Position.X, seat.Position.Z));
        GameInTown.Step(1);
        // The press goes straight to the seat's collider. A click on the place would hit the
        // player who stands there, as the next test shows.
        seat.Get<Collider>()!.OnPress.Invoke();
        GameInTown.Step(5);
        Assert.NotEqual(PlayerState.SitChair, ViewportManager.Me!.State);
    }

    [Fact]
    public void A_click_on_an_occupied_seat_selects_the_player_there()
    {
        var seat = Game.Root.All<AI_Rest>().MinBy(static rest => WorldData.Distance2(rest.Node.Position, ViewportManager.Me!.Position))!.Node.Position;
        // The character is moved off the seat, so that the click can only meet the other player or
        // the seat itself.
        GameInTown.Realm.World.Teleport(OwnSession.Person!, new(seat.X + 2, seat.Z + 3));
        GameInTown.Realm.World.Teleport(Other.Session.Person!, new(seat.X, seat.Z));
        GameInTown.Step(1);
        GameInTown.Click(seat + 0.4f * Vector3.UnitY);
        Assert.Equal(Other.Session.Index, ViewportManager.Target);
    }

    [Fact]
    public void A_gate_can_be_clicked_while_another_player_stands_in_it()
    {
        var gate = Game.Root.GetBelow<GateObject>()!.Node;
        GameInTown.Realm.World.Teleport(OwnSession.Person!, new(gate.Position.X, gate.Position.Z));
        GameInTown.Step(1);
        // The other player stands in the middle of the gate and then 1.5 units away on each side.
        // The second number of a place is used as Z.
        foreach (var place in new Vector2[] { new(0, 0), new(1.5f, 0), new(-1.5f, 0), new(0, 1.5f), new(0, -1.5f) })
        {
            GameInTown.Realm.World.Teleport(Other.Session.Person!, new(gate.Position.X + place.X, gate.Position.Z + place.Y));
            GameInTown.Step(1);
            GameInTown.Click(gate.Position + new Vector3(place.X, 0, place.Y));
            Assert.Contains("Ribwater", GameInTown.PopUp.Text);
            // The pop-up has to be closed before the next round, or its text could pass the check
            // although the new click had no effect.
            GameInTown.Cancel();
        }
    }
}

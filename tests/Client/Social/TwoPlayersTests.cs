/*
 * Plays one realm with two players. The own player is driven through the client, by clicks,
 * windows and targets; Bertram has a session but no screen, so the tests send his packets or call
 * the realm for him, and read what he was told with Last. The constructor brings both into the
 * town. Step and Until let the game's time run, so that packets and walks take effect before
 * something is checked. Where Bertram must take part on a new map, WORLD_LOADED is sent on his
 * behalf.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Events;
using Talveria.Client.Hud;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using Purse = Talveria.Realm.Purse;

namespace Talveria.Tests.Client;

/// <summary>What two players do with each other, who are not of the realm's own people.</summary>
public sealed class TwoPlayersTests : IDisposable
{
    const byte NO = 0, YES = 1;

    readonly TestGame _game = TestGame.InTown();
    readonly Session _own;
    readonly OtherPlayer _other;

    /// <summary>
    /// The second at the end brings Bertram into the client's view; tests look him up with FindUnit
    /// right away and would meet null without it.
    /// </summary>
    public TwoPlayersTests()
    {
        _own = _game.Player;
        _other = new(_game, "Bertram");
        _game.Step(1);
    }

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// The menu belongs to the target's frame, so Bertram must be the target before it is opened.
    /// The line names a node of ActionMenu; the step afterwards carries the request on before the
    /// caller lets Bertram answer.
    /// </summary>
    void Choose(string line)
    {
        ViewportManager.Target = _other.Session.Index;
        _game.Click("UITargetFrame/_menuButton");
        _game.Click($"ActionMenu/{line}");
        _game.Step();
    }

    void Answer(ushort code, byte answer) => _other.Send(code, packet => packet.AddUInt8(answer));

    /// <summary>
    /// The game's Warp counts maps from one and the realm's from zero, so SNOW + 1 leads to the map
    /// on which Bertram already waits by the fire. One second later his name must be fully opaque.
    /// </summary>
    [Fact]
    public void The_name_of_a_friend_is_there_as_soon_as_both_have_arrived()
    {
        var fire = _game.Realm.World.Map(World.SNOW).Find("Fire")!.Value.Place;
        _game.Realm.World.Warp(_other.Session, World.SNOW, fire);
        _other.Send(PacketCode.WORLD_LOADED);
        _game.Warp(World.SNOW + 1, fire.X, fire.Y);
        _game.Step(1);
        Assert.Equal(1, ViewportManager.FindPlayer(_other.Session.Index)!.Plate!.Node.GetBelow<NamePlate>()!.Alpha);
    }

    /// <summary>
    /// Nothing has moved them since the constructor, so this measures the places they were given on
    /// arrival.
    /// </summary>
    [Fact]
    public void They_do_not_stand_inside_each_other() => Assert.True(_own.Person!.DistanceTo(_other.Session.Person!) >= 1);

    /// <summary>
    /// GoToTalk runs twice from the same place. The first run finds the usual spot; then Bertram is
    /// put there, and the second run must end at least 0.8 from it.
    /// </summary>
    [Fact]
    public void Both_find_a_place_beside_a_merchant()
    {
        var usual = GoToTalk();
        _game.Realm.World.Put(_other.Session.Person!, new(usual.X, usual.Z));
        Assert.True(Vector3.Distance(usual, GoToTalk()) >= 0.8f);

        Vector3 GoToTalk()
        {
            _game.Warp(1, 128, 130);
            _game.Step(1);
            _game.Click(ViewportManager.UnitList.First(static unit => unit.Name.Contains("Smith")).Node);
            _game.Until(static () => UIWindow.IsWindowOpen(WindowId.Vendor), 10);
            // Others see them face the merchant, too.
            Assert.Equal(0, MathF.IEEERemainder(ViewportManager.Me!.LootAtDirection - _own.Person!.Direction, 360), 10f);
            return ViewportManager.Me!.Position;
        }
    }

    [Fact]
    public void Who_stands_before_a_merchant_is_in_nobodys_way()
    {
        var smith = ViewportManager.UnitList.First(static unit => unit.Name.Contains("Smith"));
        var place = smith.Position;
        _game.Realm.World.Put(_own.Person!, new(place.X + 2, place.Z));
        ClickPast(place);
        Assert.Equal(smith.ID, ViewportManager.Target);
    }

    [Fact]
    public void Who_stands_before_a_chest_leaves_it_to_others()
    {
        var place = Game.Persistent.All<ObjectInteractable>().First().Node.Position;
        _game.Realm.World.Put(_own.Person!, new(place.X + 3, place.Z));
        ClickPast(place);
        _game.Step(2);
        Assert.Equal(1, _game.CountSent(PacketCode.OBJECT_INTERACT));
    }

    /// <summary>Clicks on something while the other player stands between it and the camera.</summary>
    void ClickPast(Vector3 place)
    {
        _game.Step(1);
        // Height is dropped before normalising, so that Bertram stands the full 0.6 away on the
        // ground however steeply the camera looks down. An offset of (0, 10, 8) becomes (0, 0, 1)
        // and puts him 0.6 along Z; with the height kept it would be less than 0.4.
        var toCamera = Vector3.Normalize((Camera.Main!.Node.Position - place) with { Y = 0 });
        _game.Realm.World.Put(_other.Session.Person!, new(place.X + toCamera.X * .6f, place.Z + toCamera.Z * .6f));
        _game.Step(1);
        _game.Click(place + 0.6f * Vector3.UnitY);
    }

    /// <summary>
    /// The seat is pressed through its collider, since a click on the screen would meet Bertram,
    /// who is in the way. After five seconds the own player must still not be seated.
    /// </summary>
    [Fact]
    public void They_do_not_sit_on_each_other()
    {
        var seat = Game.Root.All<AI_Rest>().MinBy(static rest => WorldData.Distance2(rest.Node.Position, ViewportManager.Me!.Position))!.Node;
        _game.Realm.World.Put(_other.Session.Person!, new(seat.Position.X, seat.Position.Z));
        _game.Step(1);
        seat.Get<Collider>()!.OnPress.Invoke();
        _game.Step(5);
        Assert.NotEqual(PlayerState.SitChair, ViewportManager.Me!.State);
    }

    [Fact]
    public void Who_sits_is_met_by_a_click_and_not_the_seat()
    {
        var seat = Game.Root.All<AI_Rest>().MinBy(static rest => WorldData.Distance2(rest.Node.Position, ViewportManager.Me!.Position))!.Node.Position;
        _game.Realm.World.Put(_own.Person!, new(seat.X + 2, seat.Z + 3));
        _game.Realm.World.Put(_other.Session.Person!, new(seat.X, seat.Z));
        _game.Step(1);
        _game.Click(seat + 0.4f * Vector3.UnitY);
        Assert.Equal(_other.Session.Index, ViewportManager.Target);
    }

    [Fact]
    public void Who_waits_in_a_gate_closes_it_to_nobody()
    {
        var gate = Game.Root.GetBelow<GateObject>()!.Node;
        _game.Realm.World.Put(_own.Person!, new(gate.Position.X, gate.Position.Z));
        _game.Step(1);
        // The middle of the gate and four points 1.5 around it. Y of these pairs is the ground's
        // second axis and goes into Z.
        foreach (var place in new Vector2[] { new(0, 0), new(1.5f, 0), new(-1.5f, 0), new(0, 1.5f), new(0, -1.5f) })
        {
            _game.Realm.World.Put(_other.Session.Person!, new(gate.Position.X + place.X, gate.Position.Z + place.Y));
            _game.Step(1);
            _game.Click(gate.Position + new Vector3(place.X, 0, place.Y));
            Assert.Contains("Ribwater", _game.PopUp.Text);
            // An open box would still be there in the next round, and its old text would satisfy
            // the next check.
            _game.Cancel();
        }
    }

    /// <summary>
    /// Two runs from the same start against a beast that cannot move: the first shows where the own
    /// player stops to strike, the second starts with Bertram on that spot. The last check shows
    /// that the beast was also hurt and the blows were not merely sent.
    /// </summary>
    [Fact]
    public void Both_find_a_place_before_the_same_beast()
    {
        _game.Warp(2, 64, 121);
        var person = _own.Person!;
        var start = person.Place;
        var beast = _game.Realm.World.Spawn(0, person.Map, start + new Vector2(6, 0), 1);
        beast.Speed = 0;
        var usual = GoToStrike();
        _game.Realm.World.Put(person, start);
        _game.Realm.World.Warp(_other.Session, person.Map.Number, usual);
        _other.Send(PacketCode.WORLD_LOADED);
        Assert.True(Vector2.Distance(usual, GoToStrike()) >= 0.8f);
        Assert.True(beast.Life < beast.MaxLife);

        Vector2 GoToStrike()
        {
            _game.Step(1);
            var before = _game.CountSent(PacketCode.ATTACK);
            // One call is enough: the client walks up by itself while the game steps, and the wait
            // is for one ATTACK more than had been sent before this run.
            AttackManager.ProcessAttack(beast.Index, false, AttackManager.NoPoint);
            _game.Until(() => _game.CountSent(PacketCode.ATTACK) > before, 10);
            _game.Step(0.1);
            return new(ViewportManager.Me!.Position.X, ViewportManager.Me.Position.Z);
        }
    }

    [Fact]
    public void Both_find_a_place_where_the_map_leads()
    {
        var start = _own.Person!.Place;
        var picture = _game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        // The picture has no handler at first; calling it before this wait has ended would meet
        // null.
        _game.Until(() => picture.Clicked is not null);
        var usual = GoByMap();
        _game.Realm.World.Put(_own.Person, start);
        _game.Realm.World.Put(_other.Session.Person!, usual);
        _game.Step(1);
        Assert.InRange(Vector2.Distance(usual, GoByMap()), 0.8f, 2);

        // A walk that is broken off after 0.7 seconds must leave no target behind that the client
        // would go on following.
        picture.Clicked!(start);
        _game.Step(0.7);
        ViewportManager.Me!.SetMoving(false);
        _game.Step(1);
        Assert.Null(AutoAttackProc.Instance.FollowingTarget);

        Vector2 GoByMap()
        {
            picture.Clicked!(start + new Vector2(0, -6));
            _game.Step(5);
            return _own.Person.Place;
        }
    }

    /// <summary>
    /// Bertram stands off by the same amount on both axes, so 0.3 means a distance of about 0.42
    /// and 0.4 about 0.57; at 0 both stand on one point.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(0.3f)]
    [InlineData(0.4f)]
    public void Their_names_are_read_however_near_they_stand(float way)
    {
        var (me, other) = (ViewportManager.Me!, ViewportManager.FindUnit(_other.Session.Index)!);
        _game.Realm.World.Put(_other.Session.Person!, new(me.Position.X + way, me.Position.Z - way));
        var plates = new[] { me, other }.Select(static unit => unit.Plate!.Node.All<NamePlate>().Single()).ToArray();
        foreach (var (number, unit) in new[] { me, other }.Index()) unit.Plate!.SetGuild(new GuildInfo((uint)number + 1).Load("Watch", []), "");
        // The name of the land shows first, and names make way for that.
        _game.Step(5);
        foreach (var target in new[] { ViewportManager.NO_TARGET, other.ID })
        {
            ViewportManager.Target = target;
            _game.Step(0.5);
            Assert.All(plates, static plate => Assert.Equal(1, plate.Alpha));
            // One plate must lie wholly above the other, whichever it is; an overlap of up to 1
            // passes. A top of 120 against a bottom of 121 compares 120 with 120 and holds.
            Assert.True(plates[0].ScreenBox.Top >= plates[1].ScreenBox.Bottom - 1 || plates[1].ScreenBox.Top >= plates[0].ScreenBox.Bottom - 1);
        }
    }

    /// <summary>
    /// Bertram opens the chest through packets alone, and only then does the own player come to the
    /// same map. The chests shown there must still take clicks, which an enabled collider stands
    /// for.
    /// </summary>
    [Fact]
    public void What_one_takes_out_of_a_chest_the_other_still_finds_there()
    {
        var world = _game.Realm.World;
        _game.Command("peace");
        world.Warp(_other.Session, World.HUNTING_GROUND);
        _other.Send(PacketCode.WORLD_LOADED);
        var chest = _other.Last(PacketCode.OBJECT_VIEWPORT);
        // The fields must be read in the order they were written: index, a flag, look, a flag,
        // place. Skipping a flag by its size keeps the reader aligned with what follows.
        var index = chest.GetUInt32();
        chest.Skip(sizeof(bool));
        var look = chest.GetUInt16();
        chest.Skip(sizeof(bool));
        var place = chest.GetVector2();
        world.Put(_other.Session.Person!, place);
        _other.Send(PacketCode.OBJECT_INTERACT, packet => packet.AddUInt32(index).AddBool(false));
        Assert.True(_other.Last(PacketCode.OBJECT_INTERACT).Succeeded());
        // It stands open, and anew, since a game changes nothing that it shows already.
        var opened = _other.Last(PacketCode.OBJECT_VIEWPORT);
        // The flag that was skipped in the first packet is the open state, now true under the same
        // index.
        Assert.Equal((index, true), (opened.GetUInt32(), opened.GetBool()));
        Assert.NotEqual(look, opened.GetUInt16());

        _game.Warp(2, place.X, place.Y);
        List<ObjectInteractable> chests = [];
        _game.Until(() => (chests = Game.Persistent.All<ObjectInteractable>().FindAll(static one => one.Node.ActiveInTree)).Count > 0);
        Assert.All(chests, static one => Assert.True(one.Node.Get<Collider>()!.Enabled));
    }

    /// <summary>
    /// A wound is enough for a share, whoever makes the kill: each hunter wounds the first burr by
    /// 1 and both count it. The second is wounded by Bertram and then healed to full, which wipes
    /// out his claim, so the amounts become 2 and 1.
    /// </summary>
    [Fact]
    public void A_monster_counts_for_both_who_have_struck_it()
    {
        var (world, blows, hunters) = (_game.Realm.World, _game.Realm.Get<Blows>(), new[] { _own, _other.Session });
        var burr = world.Spawn(0, world.Town, _own.Person!.Place);
        foreach (var hunter in hunters) blows.Wound(hunter.Person!, burr, 1, 0);
        world.Kill(burr, _own.Person);
        Assert.All(hunters, static hunter => Assert.Equal(1, QuestAnswers.UnderWay(hunter).Single(static errand => errand.Quest == 1).Amounts[0]));

        burr = world.Spawn(0, world.Town, _own.Person!.Place);
        blows.Wound(_other.Session.Person!, burr, 1, 0);
        world.Heal(burr, burr.MaxLife);
        world.Kill(burr, _own.Person);
        Assert.Equal([2, 1], hunters.Select(static hunter => QuestAnswers.UnderWay(hunter).Single(static errand => errand.Quest == 1).Amounts[0]));
    }

    [Theory]
    [InlineData("Trade", "Two players of a practice realm cannot trade. Drop what you want to give, and Bertram can pick it up.")]
    [InlineData("Party", "Two players of a practice realm cannot form a party, but you can hunt side by side. The people of the town like to join you.")]
    public void What_two_players_cannot_do_is_said(string line, string why)
    {
        Choose(line);
        Assert.Equal(why, _game.PopUp.Text);
        _game.Accept();
    }

    [Fact]
    public void Only_what_all_may_hear_stands_over_a_head()
    {
        var plate = ViewportManager.FindUnit(_other.Session.Index)!.Plate!;
        // The whisper comes first, because after the spoken line the plate could no longer be
        // checked for being empty.
        Talk(ChatType.Whisper, "Psst!");
        Assert.Contains("Psst!", _game.Look<UIChat>().Tab((int)ChatType.Whisper).Texts.Single());
        Assert.Equal("", plate.Dialog);
        Talk(ChatType.Normal, "Ahoy!");
        Assert.Equal("Ahoy!", plate.Dialog);

        void Talk(ChatType channel, string text) =>
            _other.Send(PacketCode.TALK, packet => packet.AddUInt8((byte)channel).AddString("corva").AddString(text));
    }

    /// <summary>
    /// Benno enters with the own player's account. Twelve seconds are stepped to show that the
    /// first client does not come back by itself: it must still be at the login with one box, while
    /// the second visit goes on playing.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_logs_in_somewhere_else_ends_the_first_visit_for_good(bool isChoosing)
    {
        if (isChoosing)
        {
            Channels.RequestLogout.Invoke(LogoutKind.CharacterSelect);
            _game.Until(() => SceneLoader.CurrentScene == SceneID.CharacterSelect);
        }
        var elsewhere = new OtherPlayer(_game, "Benno", _own.Account);
        _game.Step(12);
        Assert.Equal((SceneID.Login, 1), (SceneLoader.CurrentScene, TestGame.Boxes.Count));
        Assert.Equal("Your account has been logged in somewhere else.", _game.PopUp.Text);
        Assert.True(elsewhere.Session.IsPlaying);
    }

    [Fact]
    public void Who_holds_the_castle_is_sent_home_when_another_besieges_it_and_hears_of_its_fall()
    {
        var guilds = _game.Realm.Get<Guilds>();
        _game.Realm.Get<CastleAnswers>().HandTo(guilds.Found(_other.Session.Person!, "Netters", []));
        _game.Realm.World.Warp(_other.Session, Grounds.CROWN_ATOLL);
        _other.Send(PacketCode.WORLD_LOADED);
        _game.Command("event siege").Until(() => _own.Person?.Map.Number == Grounds.CROWN_ATOLL);
        _other.Send(PacketCode.WORLD_LOADED);
        Assert.Equal(World.TOWN, _other.Session.Person?.Map.Number);
        _game.Step(8);
        _game.Command("verdict won").Step(1);
        var news = _other.Last(PacketCode.MESSAGE);
        // A MESSAGE has a byte and a uint before its text, five bytes to pass over before the
        // string can be read.
        news.Skip(sizeof(byte) + sizeof(uint));
        Assert.Equal($"The castle belongs to {guilds.Of(_own)!.Name} now.", news.GetString());
    }

    [Fact]
    public void An_event_has_all_its_people_though_half_the_town_is_out_hunting()
    {
        var parties = _game.Realm.Get<PartyAnswers>();
        foreach (var player in (Session[])[_own, _other.Session])
            foreach (var friend in parties.Free(player).Take(4)) parties.Take(player, friend);
        _game.Realm.World.Warp(_other.Session, World.HUNTING_GROUND);
        _other.Send(PacketCode.WORLD_LOADED);
        _game.Warp(2, 68, 130);
        _game.Command("event hold").Until(() => _own.Person?.Map.Number == Grounds.CHAOS_HOLD);
        _game.Step(1);
        Assert.Equal(10, _game.Realm.World.On(_own.Person!.Map).OfType<Person>().Count());
    }

    /// <summary>
    /// Twelve seconds leave room for an attempt to return; the client must still be at the login. A
    /// LastSeen other than zero shows that Bertram's visit was recorded as well.
    /// </summary>
    [Fact]
    public void Who_visits_a_realm_that_ends_is_told_and_seeks_it_no_longer()
    {
        _game.Realm.Get<NetworkAnswers>().SayGoodbye();
        _game.Step(12);
        Assert.Equal(SceneID.Login, SceneLoader.CurrentScene);
        Assert.Equal("The game that held this practice realm has ended, and the realm with it.", _game.PopUp.Text);
        Assert.NotEqual(0, _game.Realm.Accounts.Characters.First(static one => one.Name == "Bertram").Kept<FriendsAnswers.Circle>().LastSeen);
    }

    [Fact]
    public void Whoever_would_end_the_realm_of_others_is_asked_first()
    {
        // HostsOthers belongs to the class and outlives the test, so the last line sets it back to
        // a plain false; otherwise it would go on reading the game of this test.
        AppHelper.HostsOthers = () => _game.Realm.PlayingCount > 1;
        MenuTile.Of(MenuEntry.Quit)!.Choose();
        Assert.StartsWith("Others still play in your practice realm", _game.PopUp.Text);
        _game.Step(0.5);
        _game.Strike(Key.Escape);
        // Escape counts as a no: the box is gone and nothing was sent. The second box, accepted,
        // lets the LOGOUT go out.
        Assert.Equal((0, 0), (TestGame.Boxes.Count(), _game.CountSent(PacketCode.LOGOUT)));
        MenuTile.Of(MenuEntry.Quit)!.Choose();
        _game.Accept();
        Assert.Equal((byte)LogoutKind.Quit, _game.LastSent(PacketCode.LOGOUT).GetUInt8());
        _other.Session.Close();
        _game.Step(0.5);
        Assert.False(AppHelper.HostsOthers());
        AppHelper.HostsOthers = static () => false;
    }

    [Fact]
    public void Who_is_asked_for_friendship_is_a_friend_only_after_a_yes()
    {
        Choose("Friend");
        Assert.Empty(TestGame.Boxes);
        _other.Send(PacketCode.SOCIAL_INCOMING_RESPONSE, packet => packet.AddUInt32(_own.Character.Id).AddUInt8(NO));
        Assert.Empty(Game.Root.GetBelow<UIFriendList>()!.Models);
        Assert.Contains("Bertram does not want to be your friend just now.", _game.Look<UIChat>().Tab((int)ChatType.System).Texts);

        _game.Open<UISocial>().Click("AddFriend");
        _game.Look<UISocialAdd>().Type("_addInput", "Bertram").Click("_addButton");
        _game.Step();
        // The request is settled before Bertram has answered; the list does not wait until he
        // makes up his mind.
        Assert.False(Request.IsWaiting(Game.Root.GetBelow<UIFriendList>()!));
        _other.Send(PacketCode.SOCIAL_INCOMING_RESPONSE, packet => packet.AddUInt32(_own.Character.Id).AddUInt8(YES));
        Assert.Equal("Bertram is on your list of friends now.", _game.PopUp.Text);
        Assert.Equal("Bertram", Assert.Single(Game.Root.GetBelow<UIFriendList>()!.Models).Name);
    }

    [Fact]
    public void Who_accepts_a_duel_hears_that_the_other_has_left()
    {
        _other.Send(PacketCode.DUEL_REQUEST, packet => packet.AddUInt32(_own.Index));
        _other.Session.Close();
        _game.Step(0.5).Look<UIPlayerRequest>().Click("_acceptButton");
        Assert.Contains("Bertram has left.", _game.Step(0.5).Look<UIChat>().Tab((int)ChatType.System).Texts);
    }

    /// <summary>
    /// The characters' places are compared straight after the two warps, without a step, so the
    /// free spot must be chosen during the warp itself and not on arrival.
    /// </summary>
    [Fact]
    public void Two_who_travel_together_arrive_beside_each_other()
    {
        _game.Realm.World.Warp(_own, 1);
        _game.Realm.World.Warp(_other.Session, 1);
        Assert.True(Vector2.Distance(new(_own.Character.X, _own.Character.Y), new(_other.Session.Character.X, _other.Session.Character.Y)) >= 1);
    }

    /// <summary>
    /// Follows one friendship from the request over a whisper, a change of name and a death to its
    /// end. The stages build on each other: the later lines expect Bertold, and the whisper must be
    /// there before the name changes.
    /// </summary>
    [Fact]
    public void One_asks_for_friendship_and_the_other_returns_it()
    {
        _other.Send(PacketCode.SOCIAL_FRIEND_ADD, static packet => packet.AddString("corva"));
        _game.Click("UIIncomingFriendButton");
        _game.Look<UISocial>().Click("Accept");
        _game.Step();
        Assert.Equal("Bertram", Assert.Single(Game.Root.GetBelow<UIFriendList>()!.Models).Name);
        var added = _other.Last(PacketCode.SOCIAL_FRIEND_ADD);
        Assert.Equal((true, _own.Character.Id), (added.Succeeded(), added.GetUInt32()));

        _other.Send(PacketCode.TALK, static packet => packet.AddUInt8((byte)ChatType.Whisper).AddString("Corva").AddString("ahoy"));
        var whispers = _game.Step(0.5).Look<UIChat>().Tab((int)ChatType.Whisper);
        Assert.Equal("Bertram", whispers.Text("_nameInput"));
        whispers.Click("UIChatMessage");
        _other.Session.Bags.Give(new Thing(Item.ChangeNameTicket()));
        _other.Send(PacketCode.CHANGE_NAME, static packet => packet.AddString("Bertold"));
        Assert.Equal("Bertold", Assert.Single(Game.Root.GetBelow<UIFriendList>()!.Models).Name);
        // The new name must reach what is already on the screen: the list, the field for the
        // recipient, the selected name and the line received earlier.
        Assert.Equal(("Bertold", "Bertold"), (whispers.Text("_nameInput"), whispers.Text("_selectedText")));
        Assert.Equal("[From <b>Bertold</b>] ahoy", Assert.Single(whispers.Texts, static text => text.Contains("ahoy")));
        Assert.Contains("Bertram is called Bertold now.", _game.Look<UIChat>().Tab((int)ChatType.System).Texts);

        _game.Realm.World.Kill(_other.Session.Person!);
        Assert.Contains("Bertold has fallen.", _game.Step(0.3).Look<UIChat>().Tab((int)ChatType.System).Texts);

        _other.Send(PacketCode.SOCIAL_FRIEND_REMOVE, packet => packet.AddUInt32(_own.Character.Id));
        Assert.Empty(Game.Root.GetBelow<UIFriendList>()!.Models);
    }

    /// <summary>
    /// A refusal must leave the way open for a second request. Once that is accepted, DUEL_START
    /// gives Bertram the index of his opponent.
    /// </summary>
    [Fact]
    public void A_duel_is_refused_and_fought()
    {
        Choose("Duel");
        Answer(PacketCode.DUEL_ANSWER, NO);
        Assert.Contains("Bertram does not want to fight.", _game.Look<UIChat>().Tab((int)ChatType.System).Texts);

        Choose("Duel");
        Answer(PacketCode.DUEL_ANSWER, YES);
        _other.Send(PacketCode.WORLD_LOADED);
        _game.Until(() => _game.Look("UIUpperTimer").IsShown);
        Assert.Equal("Corva: 0<br>Bertram: 0", _game.Look("UIUpperTimer").Text("_descriptionText"));
        Assert.Contains("Click your opponent; the first to fall twice loses.", _game.Look<UIChat>().Tab((int)ChatType.System).Texts);
        Assert.Equal(_own.Index, _other.Last(PacketCode.DUEL_START).GetUInt32());
    }

    /// <summary>
    /// Two falls decide the duel. Three seconds after the second, Bertram is still on the ring's
    /// map; after five he is back in town, while the winner stays there with the banner and follows
    /// within another five.
    /// </summary>
    [Fact]
    public void Who_wins_a_duel_sees_the_banner_to_its_end_though_the_other_has_gone()
    {
        Choose("Duel");
        Answer(PacketCode.DUEL_ANSWER, YES);
        _other.Send(PacketCode.WORLD_LOADED);
        var (duel, world) = (_game.Realm.Get<Ring>().Bout!, _game.Realm.World);
        for (var points = 1; points <= 2; points++)
        {
            _game.Step(points == 1 ? 6 : 3.3);
            _other.Send(PacketCode.WORLD_LOADED);
            world.Kill(_other.Session.Person!);
            Assert.Equal(points, duel.Score[0]);
        }
        _game.Step(3);
        Assert.Equal(Grounds.DRY_DOCK, _other.Session.Character.World);
        _game.Step(2);
        Assert.Equal((World.TOWN, true), (_other.Session.Character.World, TestGame.IsOpen<UIPVPMessage>()));
        Assert.Equal(Grounds.DRY_DOCK, _own.Person?.Map.Number);
        _game.Until(() => _own.Person?.Map.Number == World.TOWN, 5);
    }

    [Fact]
    public void Nobody_of_the_town_is_seen_there_while_fighting_elsewhere()
    {
        // InView is fetched once and read three times, which works because it is one collection
        // changed in place; a copy would still hold Tolvar after he has gone.
        var (tolvar, view) = (_game.Realm.World.Townsfolk.First(static person => person.Name == "Tolvar"), _own.Person!.InView);
        _game.Realm.World.Put(_own.Person, tolvar.Place);
        _game.Step(0.5);
        Assert.Contains(tolvar, view);
        // Tolvar is drawn into Bertram's duel and so vanishes from the town. When Bertram leaves
        // the realm, Tolvar must be in view again.
        _game.Realm.Get<CommandAnswers>().Obey(_other.Session, "duel");
        Answer(PacketCode.DUEL_ANSWER, YES);
        _game.Step(0.5);
        Assert.DoesNotContain(tolvar, view);
        _game.Realm.Leave(_other.Session);
        _game.Step(0.5);
        Assert.Contains(tolvar, view);
    }

    [Fact]
    public void Who_looks_on_at_a_duel_neither_harms_nor_helps()
    {
        var (ring, blows) = (_game.Realm.Get<Ring>(), _game.Realm.Get<Blows>());
        _game.Realm.Get<CommandAnswers>().Obey(_other.Session, "duel");
        Answer(PacketCode.DUEL_ANSWER, YES);
        _game.Step(0.5);
        _other.Send(PacketCode.WORLD_LOADED);
        ring.Watch(_own);
        _game.AwaitMap(Grounds.DRY_DOCK);
        _game.Step(6);
        var (friend, foe) = (_other.Session.Person!, ring.Bout!.Fighters.Single(static one => one.Player is null).Person!);
        Assert.Equal((true, false, false), (blows.CanMeet(friend, foe), blows.CanMeet(_own.Person!, foe), blows.CanMeet(friend, _own.Person!)));

        // With a life of 1 even a small healing would show. The range allows 0 as well, since the
        // duel goes on during the step.
        friend.Life = 1;
        _game.Realm.Get<AttackAnswers>().Attack(_own.Person!, SkillInfo.Of(SkillDef.HEAL), 1, friend, friend.Place, 0);
        _game.Step(0.1);
        Assert.InRange(friend.Life, 0, 1);

        // A line says why, and not at every blow.
        AttackManager.IsPVP = true;
        // Until repeats the call until ProcessAttack returns true, so two blows are really taken
        // up; after just one, a single line in the chat would prove nothing.
        for (var blow = 0; blow < 2; blow++) _game.Until(() => AttackManager.ProcessAttack(foe.Index, false, AttackManager.NoPoint));
        _game.Step(0.5);
        Assert.Single(_game.Look<UIChat>().Tab((int)ChatType.System).Texts, static line => line.Contains("neither harm nor help"));
    }

    /// <summary>
    /// The list is found before the war begins, so the same open rows must change twice: one enemy
    /// after Bertram's yes, none after he takes it back with the other guild's id.
    /// </summary>
    [Fact]
    public void An_open_list_of_enemies_shows_war_and_peace_at_once()
    {
        var guilds = _game.Realm.Get<Guilds>();
        var (own, theirs) = (guilds.Provide(_own), guilds.Provide(_other.Session));
        _game.Step(0.5);
        var enemies = _game.Open<UIGuild>().Tab(3).Find<Rows<RelatedGuild>>("_hostiles");
        _game.Step();
        Choose("Hostility");
        Answer(PacketCode.GUILD_HOSTILE_ANSWER, YES);
        Assert.Equal(theirs.Name, Assert.Single(enemies.Models).Name);

        _other.Send(PacketCode.GUILD_HOSTILE_REMOVE, packet => packet.AddUInt32(own.Id));
        Assert.Empty(enemies.Models);
        Assert.Contains($"{theirs.Name} and {own.Name} have made peace.", _game.Look<UIChat>().Tab((int)ChatType.System).Texts);
    }

    /// <summary>
    /// The two share one guild, which Bertram founded and the own player joins. What Bertram does
    /// at the clerk must change the window that the own player has open: first the registration,
    /// later the new holder of the castle.
    /// </summary>
    [Fact]
    public void Who_stands_at_the_siege_clerk_hears_at_once_what_the_master_does_there()
    {
        const ushort CLERK = 52;
        const string TAKEN = "Bertram plays there now, and a practice realm has room for one player in each event.";

        var (realm, guilds) = (_game.Realm, _game.Realm.Get<Guilds>());
        guilds.Join(guilds.Found(_other.Session.Person!, "Netters", []), _own.Person!);
        _game.TalkTo(CLERK);
        var clerk = _game.Step(1).Look<UICastleSiegeNPC>();
        var before = string.Join('|', clerk.Texts);
        // Bertram has clicked on no clerk; he is given the own player's partner in talk and his
        // place, so that the realm finds him there when his packet comes.
        _other.Session.TalksTo = _own.TalksTo;
        realm.World.Put(_other.Session.Person!, _own.Person!.Place);
        _other.Send(PacketCode.CASTLE_SIEGE_REGISTER);
        _game.Step(0.5);
        Assert.NotEqual(before, string.Join('|', clerk.Texts));
        _game.Step(61);
        Assert.True(clerk.Find<Button>("_enterButton").Interactable);

        Assert.True(realm.Get<SiegeAnswers>().Begin(_other.Session));
        clerk.Click("_enterButton");
        _game.Accept();
        _game.Step(0.5);
        Assert.Equal(TAKEN, _game.PopUp.Text);
        _game.Accept();

        _other.Send(PacketCode.WORLD_LOADED);
        _game.Step(1);
        _own.Bags.Give(new Thing(Item.Pennant, 5));
        _game.TalkTo(CLERK);
        Assert.Contains(TAKEN, _game.Look<UIChat>().Tab((int)ChatType.System).Texts);
        // Sent as a packet and not through the window, while Bertram's siege is under way; these
        // five must outlast the verdict.
        OutPacket.Create(PacketCode.CASTLE_SIEGE_REGISTER_SIGN).AddInt32(5).Send();
        _game.Step(1);
        realm.Get<CommandAnswers>().Obey(_other.Session, "verdict won");
        _game.Step(1);
        Assert.Contains(clerk.Texts, static text => text.EndsWith("Netters"));
        // They brought nobody to the siege that had begun.
        Assert.Equal(5, realm.Kept<Castle>().StakeOf(guilds.Of(_own)!).Signs);
    }

    [Fact]
    public void Who_looks_at_the_lists_of_a_war_sees_what_another_of_the_guild_adds()
    {
        const ushort CLERK = 52;

        var (realm, guilds) = (_game.Realm, _game.Realm.Get<Guilds>());
        _game.Command("beacons signed");
        guilds.Join(guilds.Of(_own)!, _other.Session.Person!);
        var keeper = _game.Step(1).Look<UIArkaWarNPC>().Click("_tabs5");
        _game.Step(0.5);
        Assert.DoesNotContain(_other.Session.Character.Name, keeper.Texts);
        StandBeside();
        _other.Send(PacketCode.ARKA_WAR_GUILD_MEMBER_REGISTER);
        _game.Step(0.5);
        Assert.Contains(_other.Session.Character.Name, keeper.Texts);

        _game.TalkTo(CLERK);
        _game.Step(1);
        OutPacket.SendSimple(PacketCode.CASTLE_SIEGE_REGISTER);
        _game.Step(0.5);
        _game.Accept();
        var clerk = _game.Step(0.5).Look<UICastleSiegeNPC>().Tab(2);
        StandBeside();
        _other.Session.Bags.Give(new Thing(Item.Pennant, 77));
        _other.Send(PacketCode.CASTLE_SIEGE_REGISTER_SIGN, static packet => packet.AddInt32(77));
        _game.Step(0.5);
        Assert.Contains("77", clerk.Texts);

        // Called once for each of the two windows, since it copies whom the own player is talking
        // to at that moment, and the second talk is with someone else.
        void StandBeside()
        {
            _other.Session.TalksTo = _own.TalksTo;
            realm.World.Put(_other.Session.Person!, _own.Person!.Place);
        }
    }

    /// <summary>
    /// The ark's window stays open while Bertram, in the same guild, deposits coins, buys a gate
    /// and improves it. He is given coins and pearls before the steps that use them.
    /// </summary>
    [Fact]
    public void Who_looks_into_the_ark_sees_what_another_puts_in()
    {
        const ushort ARK = 49;

        _game.Command("atoll");
        _game.Realm.Get<Guilds>().Join(_game.Realm.Get<Guilds>().Of(_own)!, _other.Session.Person!);
        _game.Warp(31, 114, 150);
        _game.TalkTo(ARK);
        var ark = _game.Step(0.5).Look<UiCastleSiegeArk>();
        var before = ark.Texts.ToList();
        _game.Realm.World.Warp(_other.Session, WorldLocation.CastleSiege, _own.Person!.Place, 0);
        _other.Send(PacketCode.WORLD_LOADED);
        _other.Session.TalksTo = _own.TalksTo;
        _other.Session.Purse.Give(1000);
        _other.Send(PacketCode.CASTLE_SIEGE_ARK_ITEM_TRANSACTION, static packet => packet.AddUInt8(ArkVault.DEPOSIT).AddUInt16(Purse.COINS).AddInt64(1000));
        _game.Step(0.5);
        // Except leaves the texts that were not there before, so exactly one new text may have
        // appeared.
        Assert.Equal(["1.000 / 2.000.000.000"], ark.Texts.Except(before));

        ark.Tab(1);
        _game.Step(0.5);
        _game.Click(ark.Shown<UiArkGateStatue>()[1]);
        _game.Step(0.5);
        Assert.Contains("It lies in ruins", ark.Texts);
        _other.Session.Purse.Give(1_000_000);
        _other.Send(PacketCode.CASTLE_SIEGE_ARK_GATE_TRANSACTION, static packet => packet.AddUInt8(0).AddUInt8(1).AddUInt8(ArkStructures.BUY));
        _game.Step(0.5);
        Assert.DoesNotContain("It lies in ruins", ark.Texts);

        // The same with an open question; whoever answers it too late pays nothing.
        _game.Click("UiArkUpgradeItem/Button");
        var dialog = _game.Step(0.5).Look<UiArkUpgrade>();
        Assert.Equal("Armour [0 / 3]", dialog.Text("_nameText"));
        _other.Session.Bags.Give(new Thing(ItemId.BRIGHT_PEARL, 3));
        Improve();
        _game.Step(0.5);
        Assert.Equal("Armour [1 / 3]", dialog.Text("_nameText"));
        // Coins are noted after the first improvement. The second request is the same and asks
        // again for step 1, which has been reached, so neither the coins nor the 1 of 3 may move.
        var coins = _other.Session.Purse.Coins;
        Improve();
        _game.Step(0.5);
        Assert.Equal((coins, "Armour [1 / 3]"), (_other.Session.Purse.Coins, dialog.Text("_nameText")));

        // What comes late does not open it again.
        var asked = _game.CountSent(PacketCode.CASTLE_SIEGE_ARK_GATE_UPGRADE_DATA);
        // This deposit makes the client ask for the upgrade data again. Stepping by hundredths
        // stops right after the question has gone out, so that the dialog is hidden before the
        // answer comes.
        _other.Send(PacketCode.CASTLE_SIEGE_ARK_ITEM_TRANSACTION, static packet => packet.AddUInt8(ArkVault.DEPOSIT).AddUInt16(Purse.COINS).AddInt64(1));
        while (_game.CountSent(PacketCode.CASTLE_SIEGE_ARK_GATE_UPGRADE_DATA) == asked) _game.Step(0.01);
        UIWindow.GetWindow<UiArkUpgrade>()!.Hide();
        Assert.False(_game.Step(1).Look<UiArkUpgrade>().IsShown);

        void Improve() => _other.Send(PacketCode.CASTLE_SIEGE_ARK_GATE_TRANSACTION, static packet =>
            packet.AddUInt8(0).AddUInt8(1).AddUInt8(ArkStructures.UPGRADE).AddUInt8(Improvement.Armour.Id).AddUInt8(1));
    }

    /// <summary>
    /// The own player deals a single point and Bertram makes the kill. One line in the chat, not
    /// one for each of them, must name Bertram.
    /// </summary>
    [Fact]
    public void A_boss_that_both_have_struck_is_slain_once()
    {
        const ushort TOLLEN = 7;

        var (world, person) = (_game.Realm.World, _own.Person!);
        var boss = world.Spawn(TOLLEN, person.Map, person.Place, 1);
        world.Hurt(boss, 1, person);
        world.Kill(boss, _other.Session.Person);
        _game.Step(0.5);
        Assert.StartsWith("Bertram", Assert.Single(_game.Look<UIChat>().Tab((int)ChatType.System).Texts, static text => text.Contains("has slain")));
    }

    /// <summary>
    /// The rows are found once and kept; when Bertram leaves the realm he stays in the list of
    /// members and his Online turns false.
    /// </summary>
    [Fact]
    public void An_open_list_of_members_shows_who_goes()
    {
        var guilds = _game.Realm.Get<Guilds>();
        guilds.Join(guilds.Provide(_own), _other.Session.Person!);
        _game.Step(0.5);
        var members = _game.Open<UIGuild>().Tab(1).Find<Rows<GuildMember>>("_members");
        _game.Step();
        Assert.True(members.Models.Single(static member => member.Name == "Bertram").Online);
        _game.Realm.Leave(_other.Session);
        _game.Step(1);
        Assert.False(members.Models.Single(static member => member.Name == "Bertram").Online);
    }

    /// <summary>
    /// GUILD_LEAVE serves two ends. Bertram sends it with his own id and leaves; the own player
    /// sends it with Bertram's id and expels him, after the realm has put him back into the guild.
    /// </summary>
    [Fact]
    public void An_invitation_to_a_guild_is_refused_and_accepted()
    {
        _game.Command("found");
        Choose("Guild");
        Answer(PacketCode.GUILD_JOIN_ANSWER, NO);
        Assert.Equal("Your invitation was refused.", _game.PopUp.Text);
        _game.Accept();

        Choose("Guild");
        Answer(PacketCode.GUILD_JOIN_ANSWER, YES);
        var news = _other.Last(PacketCode.MESSAGE);
        news.Skip(sizeof(byte) + sizeof(uint));
        Assert.Equal("Bertram has joined Saltborn.", news.GetString());
        Assert.Contains("Bertram", _game.Open<UIGuild>().Tab(1).Texts);

        _other.Send(PacketCode.GUILD_LEAVE, packet => packet.AddUInt32(_other.Session.Character.Id));
        Assert.Contains("Bertram has left Saltborn.", _game.Look<UIChat>().Tab((int)ChatType.System).Texts);

        var guilds = _game.Realm.Get<Guilds>();
        guilds.Join(guilds.Of(_own)!, _other.Session.Person!);
        OutPacket.Create(PacketCode.GUILD_LEAVE).AddUInt32(_other.Session.Character.Id).Send();
        _game.Step();
        news = _other.Last(PacketCode.MESSAGE);
        news.Skip(sizeof(byte) + sizeof(uint));
        Assert.Equal("Corva has expelled you from Saltborn.", news.GetString());
    }

    /// <summary>
    /// The own player is an assistant in Bertram's guild. The recruit makes three members, and the
    /// offer must go to Bertram, though he invited nobody himself.
    /// </summary>
    [Fact]
    public void The_master_is_offered_an_alliance_also_when_an_assistant_brings_in_the_third_member()
    {
        var (world, guilds) = (_game.Realm.World, _game.Realm.Get<Guilds>());
        guilds.Join(guilds.Found(_other.Session.Person!, "Netters", []), _own.Person!, GuildRankingType.ASSISTANT);
        var recruit = world.People.First(person => guilds.Of(person) is null);
        world.Put(_own.Person!, recruit.Place);
        OutPacket.Create(PacketCode.GUILD_JOIN).AddUInt32(recruit.Index).Send();
        _game.Step(8);
        Assert.Equal(3, guilds.Of(_own)!.Members.Count);
        // Nothing is read from the packet; what counts is that Last finds one among those sent to
        // Bertram.
        _other.Last(PacketCode.GUILD_ALLIANCE_JOIN_ANSWER);
    }
}

/*
 * Plays duels through a client and its realm together, and checks scores, banners, windows, party
 * and the way back to town. Tests that need a real bout go through BeginDuel and then follow the
 * score text. The others hand the client a packet with Receive, so the realm has no bout behind
 * it. Time moves only as Step and WaitUntil run the game, so the order of packets, steps and
 * checks is part of each test. xUnit builds a new instance for each test, which gives it its own
 * game, disposed afterwards.
 */
using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class DuelTests : IDisposable
{
    const ushort RINGMASTER = 360;

    const byte WON = 1, LOST = 2;
    const byte NO = 0, YES = 1;

    readonly TestGame _game = TestGame.InTown(CharacterClass.DarkKnight);

    public void Dispose() => _game.Dispose();

    RingFights RingFights => _game.Realm.Get<RingFights>();
    Locator Clock => _game.Locate("UIUpperTimer");
    /// <summary>
    /// An empty text stands for a closed banner, so one comparison covers both the wording and the
    /// absence.
    /// </summary>
    string Banner => TestGame.IsOpen<UIPVPMessage>() ? _game.Locate<UIPVPMessage>().Text("_word") : "";

    /// <summary>
    /// Compares the whole text, so the order of the fighters matters: the player, Corva, stands
    /// first in a duel of their own.
    /// </summary>
    void AwaitScore(string lines) => _game.WaitUntil(() => Clock.IsShown && Clock.Text("_descriptionText") == lines);
    /// <summary>
    /// The pattern also fails while Person is null, as it can be between two maps, so the wait
    /// simply goes on until a living person stands in town.
    /// </summary>
    void AwaitTown() => _game.WaitUntil(() => _game.Player.Person is { IsDead: false, Map.Number: World.TOWN });

    void BeginDuel()
    {
        _game.Command("duel").Locate<UIPlayerRequest>().Click("_acceptButton");
        AwaitScore("Corva: 0<br>Tolvar: 0");
        _game.Step(1);
    }

    /// <summary>
    /// The seconds are the time limit of the request. The realm knows nothing of this challenge, so
    /// only the client's side of it is tested.
    /// </summary>
    void ReceiveChallenge(int seconds) =>
        _game.Receive(PacketCode.DUEL_ANSWER, packet => packet.AddUInt8(0).AddUInt32(5).AddString("Pell").AddInt32(seconds));

    /// <summary>
    /// The click lands on the ground 2 units beside the person while the request is still open, so
    /// the test fails if the window swallows clicks meant for the world.
    /// </summary>
    [Fact]
    public void A_challenged_player_can_still_walk()
    {
        ReceiveChallenge(30);
        Assert.True(_game.Locate<UIPlayerRequest>().IsShown);
        var from = ViewportManager.Me!.Position;
        _game.Click(from + new Vector3(2, 0, 0));
        _game.WaitUntil(() => ViewportManager.Me.Position != from, 2);
    }

    [Fact]
    public void A_banner_lets_clicks_through_to_the_world()
    {
        _game.Receive(PacketCode.DUEL_END, static packet => packet.AddUInt8(WON));
        _game.Step(1);
        Assert.Null(Screen.Hit(Game.Root.GetBelow<UIPVPMessage>()!.ScreenMiddle));
    }

    /// <summary>
    /// The result comes before the death. IsLive proves that the player really died; without it, a
    /// hidden message would show nothing.
    /// </summary>
    [Fact]
    public void A_result_banner_replaces_the_death_message()
    {
        _game.Receive(PacketCode.DUEL_END, static packet => packet.AddUInt8(LOST));
        _game.Command("die").Step(1);
        Assert.False(ViewportManager.Me!.IsLive);
        Assert.Equal(0, _game.Find<Element>("DeathMessage").Alpha);
    }

    [Fact]
    public void A_player_who_attacks_wins_and_returns_to_the_previous_place()
    {
        // Taken before the duel moves the person, for comparison after the return.
        var place = _game.Player.Person!.Place;
        BeginDuel();
        var rival = RingFights.Bout!.Fighters[1].SimulatedPerson!;
        for (var round = 1; round <= 2; round++)
        {
            // In the second round the rival is still dead from the first, so the click has to wait
            // until he lives again and has come near. Round 1 gives "Corva: 1", round 2 gives
            // "Corva: 2" and ends the duel.
            _game.WaitUntil(() => !rival.IsDead && rival.DistanceTo(_game.Player.Person!) < 5);
            _game.Click(ViewportManager.FindPlayer(rival.Index)!.Node);
            AwaitScore($"Corva: {round}<br>Tolvar: 0");
        }
        Assert.Equal("Victory", Banner);
        AwaitTown();
        Assert.Equal(place, _game.Player.Person.Place);
        Assert.Null(RingFights.Bout);
    }

    [Fact]
    public void Windows_close_when_a_duel_begins()
    {
        UIWindow.Open(WindowId.Inventory);
        UIWindow.Open(WindowId.Character);
        BeginDuel();
        Assert.False(UIWindow.IsWindowOpen());
    }

    /// <summary>
    /// The exception to the closing of windows: text typed by the player must not be lost.
    /// </summary>
    [Fact]
    public void An_unfinished_letter_stays_open_when_a_duel_begins()
    {
        var letter = _game.Open<UIMailWrite>().Type("_messageInput", "Meet me at the anchor.");
        BeginDuel();
        Assert.True(letter.IsShown);
    }

    [Fact]
    public void A_party_member_leaves_for_a_duel_with_the_player_and_rejoins_afterwards()
    {
        var parties = _game.Realm.Get<PartyAnswers>();
        parties.Join(_game.Player, [FindPerson("Tolvar"), FindPerson("Maedra")]);
        _game.Step(0.3);
        BeginDuel();
        // The realm's list and the client's are checked separately, because the client learns of
        // the change only through packets.
        Assert.Equal(["Maedra", "Corva"], parties.Of(_game.Player)!.Members.Select(static member => member.Name));
        Assert.Equal(["Maedra", "Corva"], PartyManager.Members.Values.Select(static member => member.Name));

        _game.Command("verdict won");
        AwaitTown();
        _game.Step(6);
        // Tolvar stands first again, so he gets his former place back and is not added at the end.
        Assert.Equal(["Tolvar", "Maedra", "Corva"], parties.Of(_game.Player)!.Members.Select(static member => member.Name));

        Person FindPerson(string name) => _game.Realm.World.SimulatedPlayersInTown.First(person => person.Name == name);
    }

    [Fact]
    public void A_player_who_does_not_fight_dies_twice_and_loses()
    {
        var place = _game.Player.Person!.Place;
        BeginDuel();
        AwaitScore("Corva: 0<br>Tolvar: 1");
        _game.WaitUntil(() => Banner == "Defeat");
        _game.Step(1);
        // Both deaths are over by now, and the result banner must have kept the death message
        // hidden.
        Assert.Equal(0, _game.Find<Element>("DeathMessage").Alpha);
        AwaitTown();
        _game.Step(2);
        Assert.Equal(place, _game.Player.Person.Place);
        Assert.True(ViewportManager.Me!.IsLive);
    }

    [Fact]
    public void A_warp_or_a_restart_ends_the_duel()
    {
        BeginDuel();
        Assert.True(ViewportManager.Me!.HasProjector(EntityProjectorId.PvP));
        _game.Warp(TestGame.HUNTING_GROUND, 68, 130);
        Assert.Null(RingFights.Bout);
        Assert.False(ViewportManager.Me!.HasProjector(EntityProjectorId.PvP));

        // A second duel can only begin if the warp has cleared the first one completely.
        BeginDuel();
        _game.Restart();
        AwaitTown();
    }

    [Fact]
    public void A_player_who_respawns_in_a_duel_can_still_confirm_to_leave_it()
    {
        const ushort RETURN_SCROLL = 7178;

        BeginDuel();
        _game.Player.Bags.Give(new Thing(RETURN_SCROLL));
        _game.Open(WindowId.Inventory);
        var scroll = _game.Player.Bags.In(StorageType.Inventory).First(static one => one.Thing.Id == RETURN_SCROLL);
        _game.RightClick(_game.Slot(StorageType.Inventory, scroll.Spot.Slot));
        _game.Step(0.5);
        // One death only: it gives the rival a point and the duel goes on. A second would end it
        // and bring the player to town without the scroll.
        _game.Realm.World.Kill(_game.Player.Person!);
        _game.WaitUntil(() => _game.Player.Person is { IsDead: false });
        // Confirms the question that the scroll opened before the death, so it must have outlived
        // both the death and the respawn.
        _game.Accept();
        Assert.Equal(World.TOWN, _game.Player.Character.World);
    }

    [Fact]
    public void A_duel_from_the_ringmasters_list_can_be_watched_to_its_end()
    {
        _game.TalkTo(RINGMASTER);
        _game.Click(_game.Locate<UIDuelList>().Find<Rows<UIDuelList.Running>>("_duels").RowAt(0));
        _game.Accept();
        AwaitScore("Tolvar: 0<br>Odrec: 0");
        Assert.False(TestGame.IsOpen<UIDuelList>());
        // Either fighter may win, so the higher score is watched. The long limit leaves the
        // simulated players time to fight it out.
        _game.WaitUntil(() => RingFights.Bout!.Score.Max() == 2, 120);
        Assert.Equal("", Banner);
        AwaitTown();
    }

    [Fact]
    public void A_duel_that_can_no_longer_be_watched_is_removed_from_the_list()
    {
        _game.TalkTo(RINGMASTER);
        var duels = _game.Locate<UIDuelList>().Find<Rows<UIDuelList.Running>>("_duels");
        // Kept as a model, not as a row, because another duel may move up to the first row once
        // this one is removed.
        var gone = duels.Models[0];
        // Simulated players in a party do not duel each other.
        _game.Realm.Get<PartyAnswers>().Join(_game.Player, [_game.Realm.World.SimulatedPlayersInTown.First(person => person.Name == gone.Name01)]);
        _game.Click(duels.RowAt(0));
        _game.Accept();
        _game.Step();
        // The second check is needed too: a list that was emptied altogether would pass the first.
        Assert.DoesNotContain(gone, duels.Models);
        Assert.NotEmpty(duels.Models);
    }

    /// <summary>
    /// A has index 7 and 5 points, B has index 8 and 6 points. With (8, 7) the points 1 and 2 go to
    /// B and A, though A is shown first. With (7, 9) A gets 1, and 9 matches nobody, so B keeps 6.
    /// </summary>
    [Theory]
    [InlineData(8, 7, "A: 2<br>B: 1")]
    [InlineData(7, 9, "A: 1<br>B: 6")]
    public void Scores_are_assigned_by_the_fighters_indexes(uint first, uint second, string lines)
    {
        // The score is shown below the timer.
        _game.Command("timer 60");
        _game.Receive(PacketCode.DUEL_SPECTATOR, static packet =>
            packet.AddUInt8(0).AddUInt32(7).AddUInt32(8).AddString("A").AddString("B").AddInt32(5).AddInt32(6));
        _game.Receive(PacketCode.DUEL_SCORE, packet => packet.AddUInt32(first).AddUInt32(second).AddInt32(1).AddInt32(2));
        Assert.Equal(lines, Clock.Text("_descriptionText"));
    }

    [Fact]
    public void A_request_that_times_out_closes_without_an_answer()
    {
        ReceiveChallenge(2);
        // Enter focuses the chat and does not accept the request.
        _game.PressKey(Key.Enter);
        _game.Step(2);
        Assert.False(TestGame.IsOpen<UIPlayerRequest>());
        Assert.Equal(0, _game.CountSent(PacketCode.DUEL_ANSWER));
    }

    /// <summary>
    /// After 2 seconds the challenge's limit of 1 has passed, yet the guild request is still open.
    /// The replaced challenge is not answered, not even with a refusal.
    /// </summary>
    [Fact]
    public void A_new_request_replaces_the_last_one_and_its_time_limit()
    {
        ReceiveChallenge(1);
        _game.Receive(PacketCode.GUILD_JOIN_ANSWER, static packet => packet.AddUInt8(0).AddString("Pell").AddString("Gulls").AddInt32(9));
        _game.Step(2);
        _game.Locate<UIPlayerRequest>().Click("_acceptButton");
        Assert.Equal(YES, Assert.Single(_game.AllSent(PacketCode.GUILD_JOIN_ANSWER)).GetUInt8());
        Assert.Equal(0, _game.CountSent(PacketCode.DUEL_ANSWER));
    }

    /// <summary>
    /// Unlike a timeout, which sends nothing, closing sends NO. Assert.Single also fails if hiding
    /// the window sends it twice.
    /// </summary>
    [Fact]
    public void Closing_a_request_refuses_it_once()
    {
        ReceiveChallenge(9);
        UIWindow.GetWindow<UIPlayerRequest>()!.Hide();
        _game.Step();
        Assert.Equal(NO, Assert.Single(_game.AllSent(PacketCode.DUEL_ANSWER)).GetUInt8());
    }

    [Fact]
    public void A_second_banner_does_not_extend_the_time()
    {
        // This result of a ball match has no banner.
        _game.Receive(PacketCode.BATTLE_SOCCER_END, static packet => packet.AddUInt8(2));
        Assert.Equal("", Banner);
        _game.Receive(PacketCode.DUEL_END, static packet => packet.AddUInt8(WON));
        _game.Step(3);
        // Byte 1 means a defeat here, although it is WON in DUEL_END. The text changes at second
        // 3, but the banner still closes by second 5, counted from the first result.
        _game.Receive(PacketCode.LAST_MAN_STANDING_RESULT, static packet => packet.AddUInt8(1));
        Assert.Equal("Defeat", Banner);
        _game.Step(2);
        Assert.Equal("", Banner);
    }
}

/*
 * Tests the guild war over five beacons, from registration at the keeper to the result window and
 * the return to town. Most tests act through clicks or commands and then compare the client's
 * panel and pedestal models with the realm's own state. AtWar gives a running war to those that
 * don't care how it began, while others go through the keeper, the event window or a command. A
 * few send packets by hand, to bring about orders of arrival that a normal war would not show.
 * Pedestals and Rings read the models in the scene, so their values are only as fresh as the last
 * step of the game.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Events;
using Talveria.Client.Hud;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public class BeaconWarTests
{
    const ushort KEEPER = 69;

    /// <summary>Indexes of the tabs in the keeper's window.</summary>
    const int REGISTER = 1, PENNANTS = 3, FIELD = 6;

    /// <summary>
    /// The scene is searched on every read, so a stored result would go stale. Models that are
    /// hidden, or whose parent is hidden, are left out, and an empty list therefore means that none
    /// can be seen.
    /// </summary>
    static List<ArkaWarPedestal> Pedestals => [.. Game.Root.All<ArkaWarPedestal>().Where(static pedestal => pedestal.Node.ActiveInTree)];

    /// <summary>The number of burning rings of a pedestal.</summary>
    static int Rings(ArkaWarPedestal pedestal) => pedestal.StateEffect!.Children.Count(static ring => ring.Active);

    /// <summary>
    /// Returns as soon as the client reports the battle. Callers that need the models or the panel
    /// must step on first.
    /// </summary>
    static TestGame AtWar()
    {
        var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("hero").Command("event beacons").WaitUntil(() => ArkaWar.IsBattle);
        return game;
    }

    [Fact]
    public void A_guild_registers_hands_in_pennants_and_wins_with_three_beacons()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        // The command also creates a guild and opens the keeper's window.
        game.Command("hero").Command("beacons").Step(1).PressKey(Key.Escape);
        // Simulated players help a guild that has too few members.
        game.Realm.Get<Guilds>().Of(game.Player)!.Members.RemoveAll(static member => !member.IsCharacter);
        // Only the player's character is left in the guild now. Two helpers fill it up on
        // registration, which gives the 3 that the keeper shows.
        game.Step(1).TalkTo(KEEPER);
        var keeper = game.Step(1).Locate<UIArkaWarNPC>();
        Assert.False(keeper.Find<ListRow>($"_tabs{FIELD}").Interactable);

        keeper.Click($"_tabs{REGISTER}").Click("_registerGuildButton");
        game.Accept();
        Assert.Contains("Registered: <b>3</b>", game.Step(0.5).Locate<UIArkaWarNPC>().Texts);
        Assert.Equal(2, keeper.Texts.Count(static text => text.EndsWith(", who helps out", StringComparison.Ordinal)));

        keeper.Click($"_tabs{PENNANTS}");
        game.Player.Bags.Give(new Thing(Item.Pennant, 4));
        game.Step(0.5);
        // Owning pennants is not enough: the button stays unusable until an amount is entered.
        Assert.False(keeper.Find<Button>("_registerSignButton").IsUsable);
        // The amount is far above the 4 in the bags. The register must show 4 and the bags 0, so
        // no more is handed in than the player owns.
        keeper.Find<NumberInput>("_signAmountInput").Value = 99;
        keeper.Click("_registerSignButton");
        game.Accept();
        Assert.Contains("Pennants of your guild: <b>4</b>", game.Step(0.5).Locate<UIArkaWarNPC>().Texts);
        Assert.Equal(0, game.Player.Bags.Count(Item.Pennant));

        keeper.Click($"_tabs{FIELD}").Click("_enterButton");
        game.Accept();
        game.WaitUntil(() => ArkaWar.IsBattle);
        game.Step(7);
        // Three at each of the five beacons
        Assert.Equal(15, Pedestals.Count);
        Assert.False(keeper.IsShown);
        // Two helpers always come along, and two more for a pennant each. The other two pennants are kept.
        Assert.Equal(4, game.Realm.Get<Companions>().Following(game.Player).Count);

        var panel = game.Locate<UIArkaWarInformation>();
        var guild = game.Realm.Get<Guilds>().Of(game.Player)!;
        var obelisks = game.Player.Person!.Map.Marks.FindAll(static mark => mark.Name == "Obelisk");
        // Auto hunt captures one beacon after another.
        for (byte zone = 0; zone < obelisks.Count && panel.IsShown; zone++)
        {
            // Auto hunt is stopped before the teleport and started again a second later, so that
            // it begins at the new beacon.
            AutoAttack.StartStopAutoAttack(false);
            game.Realm.World.Teleport(game.Player.Person!, obelisks[zone].Place + new Vector2(2, -2));
            game.Step(1);
            AutoAttack.StartStopAutoAttack(true);
            // The third capture can end the war and hide the panel while this row is being
            // watched, so a hidden panel ends the wait as well as the guild's name does. The loop
            // checks the panel again before it goes to another beacon.
            var row = game.Locate(Game.Root.All<UIArkaWarInformation>().Single().GetObeliskData(zone));
            game.WaitUntil(() => !panel.IsShown || row.Texts.Contains(guild.Name), 80);
        }

        var result = game.Step(1).Locate<UIArkaWarResult>();
        Assert.Contains("Victory", result.Texts);
        Assert.Equal(3, result.Texts.Count(text => text.Contains(guild.Name)));
        Assert.Empty(Pedestals);

        game.AwaitMap(World.TOWN);
        // Of the 4 pennants handed in, 2 paid for the additional helpers, so 2 are left. The roll
        // outlives the war, but the player's enrolment does not and has to be made again.
        Assert.Equal(2, game.Realm.GetSaved<BeaconKeeperAnswers.Book>().Rolls[guild.Id].Pennants);
        Assert.False(game.Realm.Get<BeaconKeeperAnswers>().IsEnrolled(game.Player));
    }

    [Theory]
    [InlineData(CharacterClass.DarkKnight, false), InlineData(CharacterClass.DarkKnight, true), InlineData(CharacterClass.DarkWizard, false)]
    public void The_war_can_be_won_by_clicks_and_nobody_walks_through_obelisks(byte kind, bool isHero)
    {
        // One turn lasts 0.7 seconds, so the player spends about 5.6 seconds at a pedestal. Turns
        // 0 to 7 go to the first, 8 to 15 to the second, 16 to 23 to the third, and turn 24 starts
        // over.
        const int TURNS_AT_A_PEDESTAL = 8;

        using var game = TestGame.InTown(kind);
        if (isHero) game.Command("hero").Step(2);
        game.Command("event beacons").Step(8);
        var match = game.Realm.Get<FiveBeaconsAnswers>().Match!;
        var world = game.Realm.World;
        // The index of a beacon is used for its square, its three pedestals and its row in the
        // panel. This relies on the marks coming in the same order for obelisks and pedestals,
        // with the three pedestals of a beacon next to each other.
        var squares = match.Marks("Obelisk").ConvertAll(static mark => mark.Place);
        var pedestals = match.Marks("Pedestal").Chunk(3).ToList();
        var ownGuild = game.Realm.Get<Guilds>().Of(game.Player)!.Name;
        var panel = Game.Root.All<UIArkaWarInformation>().Single();
        // The rivals hold the first beacon from the start, but not the second.
        var zone = 1;
        // Together with the turn counter, this lets Walk notice that the last click led nowhere.
        var placeBefore = Vector2.Zero;
        var walkersInObelisks = 0;
        var turns = 0;
        for (; match.IsWon is null; turns++)
        {
            game.Step(0.7);
            // Nothing can be clicked while the player is dead or not yet in view. Such turns still
            // count, so the choice of pedestal moves on meanwhile.
            if (match.IsWon is not null || game.Player.Person is not { IsDead: false } me || ViewportManager.Me is null) continue;
            if (me.Life < me.MaxLife / 2) UserManager.HPPotionUse();
            var obelisks = world.On(match.Map).OfType<Creature>().Where(static one => !one.IsDead).ToList();
            // Only simulated people are counted, not the player, and only obelisks that still
            // stand, because the place of a fallen one may be entered. The sum runs over the whole
            // war, so a single sighting fails the test.
            walkersInObelisks += world.On(match.Map).OfType<Person>().Count(person =>
                person.Player is null && obelisks.Exists(obelisk => obelisk.DistanceTo(person) < obelisk.Radius));
            // The player moves on once the panel names the own guild, and after the last beacon
            // comes the first again. A beacon that is already held is passed over after one turn.
            if (game.Locate(panel.GetObeliskData((byte)zone)).Texts.Contains(ownGuild)) zone = (zone + 1) % squares.Count;

            // Nearby enemies come first, then the obelisk, then its three pedestals in turn.
            if (ViewportManager.GetNearestTarget(0) is { } foe && WorldData.DistanceFloor(foe.Position, ViewportManager.Me.Position) < 6)
                game.Click(foe.Position + Vector3.UnitY * 0.6f);
            else if (obelisks.Exists(obelisk => obelisk.Place == squares[zone])) Walk(me, squares[zone]);
            else Walk(me, pedestals[zone][turns / TURNS_AT_A_PEDESTAL % 3].Place);
        }
        Assert.True(match.IsWon);
        // Time must be left over, so the victory comes from the captures and not from the clock
        // running out.
        Assert.True(match.SecondsLeft > 100);
        Assert.Equal(0, walkersInObelisks);

        // Clicks the ground on the way to the goal. The turn number serves as an angle in radians
        // when the player is stuck, so successive tries point about 57 degrees apart. A step of
        // one cell or less is not clicked, and the player stays where he is.
        void Walk(Person me, Vector2 goal)
        {
            // The step is at most 3.5 cells long: a goal 7 cells away gives the factor 0.5, and
            // one 2 cells away is taken whole. At the goal itself the division yields infinity,
            // which Math.Min turns into 1, so the step is zero rather than invalid.
            var step = (goal - me.Place) * Math.Min(1, 3.5f / Vector2.Distance(me.Place, goal));
            // A player who has not moved since the last click tries another direction.
            if (me.Place == placeBefore) step = Vector2.Transform(step, Matrix3x2.CreateRotation(turns));
            var place = me.Place + step;
            placeBefore = me.Place;
            if (step.Length() > 1) game.Click(WorldManager.GetHeight(place.X, place.Y));
        }
    }

    [Fact]
    public void Rivals_capture_the_free_beacons_if_the_player_only_waits()
    {
        using var game = AtWar();
        var panel = game.Step(1).Locate<UIArkaWarInformation>();
        // The rivals start with three of the five beacons, which leaves two without a holder.
        Assert.Equal(2, panel.Texts.Count(static text => text == "Nobody"));
        game.WaitUntil(() => !panel.Texts.Contains("Nobody"), 180);
        // The command decides the war at once, so the test need not wait for its end.
        game.Command("verdict lost").Step(1);
        Assert.Contains("Defeat", game.Locate<UIArkaWarResult>().Texts);
    }

    [Fact]
    public void The_world_map_opens_with_all_five_beacons_in_view()
    {
        using var game = AtWar();
        var picture = game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        game.Step(0.5);
        Check(5);
        // On another server, a single marker in a corner may arrive after the map has opened.
        game.Receive(PacketCode.MINIMAP, static packet => packet.AddFloat(20).AddFloat(20).AddUInt8(MiniMapData.OBELISK).AddString(""));
        // The new list replaces the old markers instead of adding to them, so one beacon remains.
        // It has to lie inside the picture as well, although the map was opened for the other
        // five.
        game.Step(0.2);
        Check(1);

        // The number is checked first, because Assert.All passes on an empty list. The markers are
        // read again on each call, as a packet may have replaced them.
        void Check(int count)
        {
            var marks = UIWindow.Find<UIMap>()!.Markers.Where(static mark => mark.Look == MarkerLook.Obelisk);
            var beacons = marks.Select(mark => picture.PlaceOf(mark.Position)).ToList();
            Assert.Equal(count, beacons.Count);
            Assert.All(beacons, place => Assert.True(picture.Box.Contains(place.X, place.Y)));
        }
    }

    [Fact]
    public void A_player_who_dies_respawns_in_the_war_and_the_pedestals_keep_their_state()
    {
        using var game = AtWar();
        game.Step(8);
        // Counted before the death, for comparison with the state after the respawn. Pedestals of
        // the two free beacons add nothing to the sum of 3 × 3 × 3 = 27.
        var lit = Pedestals.Sum(Rings);
        game.Realm.World.Kill(game.Player.Person!);
        game.Step(8);
        // The rivals hold three beacons from the start, each with three pedestals of three rings.
        Assert.Equal((27, 27), (lit, Pedestals.Sum(Rings)));
        Assert.True(game.Locate<UIArkaWarInformation>().IsShown);
    }

    [Fact]
    public void The_event_window_only_admits_registered_players()
    {
        using var game = TestGame.InTown();
        game.Open<UIEventV2>();
        var events = game.Step(1).Locate<UIEventV2>();
        ListWars();
        // The player may not enter yet, so the list has not selected the war and its banner must
        // be clicked.
        game.Click(Game.Root.All<UIEventButtonV2>().Last(static banner => banner.Node.ActiveInTree));
        Enter();
        Assert.False(ArkaWar.IsBattle);
        Assert.Contains("Ansa Wick", game.PopUp.Text);
        game.Accept();

        // Changing the tab reloads the list, which now selects the war, because the player may enter it.
        game.Realm.Get<BeaconKeeperAnswers>().Enrol(game.Player);
        ListWars();
        Enter();
        Assert.True(ArkaWar.IsBattle);

        // Visits another tab first, so that the click on the guild wars is a real change of tab
        // and loads the list again, even if that tab was open before.
        void ListWars()
        {
            events.Click($"_tabs{EventListing.BATTLES}");
            game.Step(1);
            events.Click($"_tabs{EventListing.GUILD_WARS}");
            game.Step(1);
        }

        // The click only asks for confirmation. The steps after it leave time for either the
        // refusal or the change of map.
        void Enter()
        {
            game.Step(1);
            events.Click("_enterButton");
            game.Accept();
            game.Step(2);
        }
    }

    [Fact]
    public void The_keeper_explains_why_a_player_without_a_guild_cannot_register()
    {
        using var game = TestGame.InTown();
        game.TalkTo(KEEPER);
        var keeper = game.Step(1).Locate<UIArkaWarNPC>().Click($"_tabs{REGISTER}").Click("_registerGuildButton");
        game.Accept();
        game.Step(0.5);
        Assert.Equal("Only the master of a guild can register it.", game.PopUp.Text);
        // A refusal must give the button back, so that the player can try again without opening
        // the window anew.
        Assert.True(keeper.Find<Button>("_registerGuildButton").Interactable);
    }

    [Fact]
    public void The_button_for_pennants_stays_disabled_after_the_last_one()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("hero").Command("beacons signed").Step(1);
        game.Player.Bags.Give(new Thing(Item.Pennant, 4));
        var keeper = game.Step(0.5).Locate<UIArkaWarNPC>().Click($"_tabs{PENNANTS}");
        keeper.Find<NumberInput>("_signAmountInput").Value = 99;
        keeper.Click("_registerSignButton");
        game.Accept();
        // Even the timeout of the request must not enable the button.
        game.Step(Request.TIMEOUT + 1);
        // The amount of 99 uses up all 4 pennants. With none left there is nothing to hand in, so
        // neither the answer nor the timeout may enable the button.
        Assert.Equal(0, game.Player.Bags.Count(Item.Pennant));
        Assert.False(keeper.Find<Button>("_registerSignButton").Interactable);
    }

    [Fact]
    public void Pedestals_only_appear_on_their_own_map_and_keep_a_state_that_arrived_earlier()
    {
        // Any number other than that of the town will do, since the player stays there.
        const ushort ELSEWHERE = 77;

        using var game = TestGame.InTown();
        game.Receive(PacketCode.ARKA_WAR_STATE, static packet => packet.AddUInt8(ArkaWarState.STANDBY).AddInt32(9));
        game.Player.Send(PacketCode.ARKA_WAR_OBELISK_DATA, static packet =>
        {
            // Zone 4 lies on another map and zone 5 in the town where the player stands. Both
            // belong in the panel, but only zone 5 may get models.
            foreach (var (zone, world) in new (byte, ushort)[] { (4, ELSEWHERE), (5, World.TOWN) })
            {
                packet.AddUInt8(zone).AddString($"Zone {zone}").AddUInt8(ElementAttributeType.WATER).AddUInt16(world).AddFloat(120).AddFloat(120)
                    .AddUInt8(UIArkaWarObeliskData.HELD).AddString("Holders");
                // Three pedestals, one of them a duplicate
                packet.AddUInt8(3);
                // The count written before must match the number of entries here. The repeated 1
                // must not lead to a second model.
                foreach (var id in new byte[] { 1, 1, 2 }) packet.AddUInt8(id).AddFloat(120 + id).AddFloat(124);
            }
        });
        // These states arrive before the models.
        SetState(id: 1, state: 2);
        SetState(id: 2, ArkaWarPedestal.GONE);
        // A later state does not bring a removed pedestal back.
        SetState(id: 2, state: 1);
        game.Step(1);

        // Of the entries 1, 1 and 2 for zone 5, the duplicate is dropped and 2 is gone, so only
        // pedestal 1 remains. It burns two rings, because its state 2 was kept until the model
        // existed.
        var pedestal = Assert.Single(Pedestals);
        Assert.Equal((5, 1), (pedestal.ZoneID, pedestal.PedestalID));
        Assert.Equal(2, Rings(pedestal));
        Assert.Superset(new HashSet<string> { "Zone 4", "Zone 5", "Water", "Held", "Holders" }, game.Locate<UIArkaWarInformation>().Texts.ToHashSet());
        // A packet without content lists no zones, so the rows and the models of the earlier list
        // must both vanish.
        game.Receive(PacketCode.ARKA_WAR_OBELISK_DATA);
        Assert.DoesNotContain("Zone 5", game.Step(0.5).Locate<UIArkaWarInformation>().Texts);
        Assert.Empty(Pedestals);

        // The states go to zone 5 only, the one whose pedestals can appear here.
        void SetState(byte id, byte state) =>
            game.Player.Send(PacketCode.ARKA_WAR_PEDESTAL_STATE, packet => packet.AddUInt8(5).AddUInt8(id).AddUInt8(state));
    }

    // After two seconds the countdown is still running, after nine the fight has begun.
    [Theory]
    [InlineData("beacons", EventMaps.FIVE_BEACONS, 2, "link")]
    [InlineData("beacons", EventMaps.FIVE_BEACONS, 9, "link")]
    [InlineData("beacons", EventMaps.FIVE_BEACONS, 9, "warp")]
    [InlineData("soccer", EventMaps.DRY_DOCK, 2, "warp")]
    [InlineData("soccer", EventMaps.DRY_DOCK, 9, "link")]
    [InlineData("soccer", EventMaps.DRY_DOCK, 9, "death")]
    public void Leaving_a_war_or_a_match_cleans_up_everything(string name, ushort ground, int seconds, string way)
    {
        using var game = TestGame.InTown();
        game.Command($"event {name}");
        game.AwaitMap(ground);
        game.Step(seconds);
        game.LeaveEvent(ground, way);

        Assert.False(game.Locate<UIArkaWarInformation>().IsShown);
        Assert.Empty(Pedestals);
        Assert.False(WorldCallbacks.IsArkaWarRunning());
        // Starting the same event again shows that the realm has let go of the first one too, and
        // not just the client's windows and models.
        game.Command($"event {name}").WaitUntil(() => WorldManager.World == ground);
    }
}

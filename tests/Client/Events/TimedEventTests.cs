/*
 * Plays the timed events, which the commands call keep, hold, deck and tide, and checks the
 * windows, effects and records that belong to them. Tests that need a running event mostly start
 * it with In, which returns once the player has arrived, while others begin in town and feed the
 * client single packets with Receive, so that no event has to run. Kill and Put change the realm
 * directly and then step the game, because the client learns of such changes only as time passes.
 * Waiting is bound to game time, so the order of commands, steps and assertions matters
 * throughout.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Map;
using Talveria.Client.Quests;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using EventState = Talveria.Client.Events.EventState;

namespace Talveria.Tests.Client;

public class TimedEventTests
{
    const ushort TICKET = EventListing.TICKET, FERRYMAN = 310;

    /// <summary>The living monsters and simulated players on the player's map.</summary>
    static List<Being> Opponents(TestGame game) =>
        game.Realm.World.On(game.Player.Person!.Map).FindAll(static being => being is Person { Player: null } or Creature { Role: null } && !being.IsDead);

    /// <summary>Waits for matching opponents and kills them on behalf of the player.</summary>
    static void Kill(TestGame game, Func<Being, bool> which)
    {
        // The opponents of the next stage may not exist yet when the previous ones have died, so
        // callers can chain stages without waiting themselves.
        game.WaitUntil(() => Opponents(game).Any(which));
        // The player is passed as the killer, so that the deaths count for the match. Opponents
        // returns a list of its own, which the kills do not change during the loop.
        foreach (var being in Opponents(game).Where(which)) game.Realm.World.Kill(being, game.Player.Person);
        game.Step(0.5);
    }

    /// <summary>
    /// Moves the player within the current map, then waits long enough for the client to follow and
    /// for the event to react to the new position.
    /// </summary>
    static void Put(TestGame game, float x, float z)
    {
        game.Realm.World.Teleport(game.Player.Person!, new Vector2(x, z));
        game.Step(1.5);
    }

    /// <summary>Starts an event with peaceful monsters and waits until the player has arrived.</summary>
    static TestGame In(string name, ushort ground)
    {
        // The monsters are made peaceful before the event starts, so they do no harm on arrival.
        // The caller owns the returned game and has to dispose it.
        var game = TestGame.InTown();
        game.Command("peace").Command($"event {name}");
        game.AwaitMap(ground);
        return game;
    }

    [Fact]
    public void The_blood_keep_costs_one_ticket_and_is_won_by_delivering_the_blade()
    {
        using var game = TestGame.InTown();
        var events = game.Command("peace").Open<UIEventV2>();
        game.Step(1);
        // Without a ticket the button is disabled. This is checked before the tickets are given,
        // so the entry below proves that they make the difference.
        Assert.False(events.Find<Button>("_enterButton").Interactable);
        game.PressKey(Key.Escape);

        game.Player.Bags.Give(new Thing(TICKET, 2));
        Assert.True(game.Step(0.5).Locate<EventsToggleIcon>().IsShown);

        game.Open<UIEventV2>();
        game.Step(1).Click("UIEventV2/_enterButton");
        game.Accept();
        game.WaitUntil(() => BloodCastle.Instance.SubState == BloodCastleSubState.MONSTER_KILL);
        // Two tickets were given and one is left, so entering took exactly one.
        Assert.Equal(1, game.Player.Bags.Count(TICKET));
        Assert.False(events.IsShown);
        Assert.False(game.Locate<UITutorialQuest>().IsShown);
        Assert.Contains("Clear the causeway: 0 / 6", game.Step(0.5).Locate("UIUpperTimer").Texts);
        // A place on the causeway that serves as a probe: closed while the first monsters live,
        // open after they are dead.
        var bridge = new Vector2(128, 108);
        Assert.False(game.Player.Person!.Map.IsOpen(bridge));

        // Kills the monsters, but not the gate, which the event controls.
        Kill(game, static being => !being.IsControlled);
        game.Step(3.5);
        // Checks both sides of the opening. The client has no active bridge object left, and the
        // realm lets people walk on the probed place.
        Assert.DoesNotContain(Game.Root.All<AI_BloodCastleBridge>(), static bridge => bridge.Node.Active);
        Assert.True(game.Player.Person.Map.IsOpen(bridge));

        // Kills the gate, its two keepers and the statue.
        for (var stage = 0; stage < 3; stage++) Kill(game, static _ => true);
        // The blade is visible from afar, but the window for picking it up stays hidden until the
        // player stands near it.
        Assert.NotNull(BloodCastle.Instance.WeaponEffect);
        Assert.False(game.Locate<UIBloodCastleWeapon>().IsShown);

        Put(game, 128.5f, 142);
        game.Locate<UIBloodCastleWeapon>().Click("_pickUpButton");
        game.Step(0.5);
        // A carried blade hangs on the node of its carrier, so it follows the player without
        // further packets.
        Assert.Same(ViewportManager.Me!.Node, BloodCastle.Instance.WeaponEffect!.Parent);
        Assert.Contains("Carry the blade to the ferryman", game.Locate("UIUpperTimer").Texts);

        Put(game, 127, 66);
        game.TalkTo(FERRYMAN);
        Assert.Contains("Victory", game.Step(1.5).Locate<UIBloodCastleScore>().Texts);
        Assert.Null(BloodCastle.Instance.WeaponEffect);

        // Nothing is sent to leave the keep: after the victory the realm brings the player back by
        // itself.
        game.AwaitMap(World.TOWN);
        Assert.True(game.Step(0.5).Locate<UITutorialQuest>().IsShown);
        Assert.Equal(1, game.Player.Character.GetSaved<EventRecord>().Of("keep").WonTiers);
        // The reward window may open some time after the return, so the test waits for it and does
        // not check at once.
        game.WaitUntil(static () => TestGame.IsOpen<UiGenericWindowReward>());
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_blade_appears_whichever_packet_comes_first(bool isWeaponFirst)
    {
        using var game = In("keep", WorldLocation.BloodCastle);
        game.AwaitWorld();
        SetStage(BloodCastleSubState.STATUE_KILL);
        // One of the two conditional calls runs in each case. With false, the stage changes before
        // the blade's packet arrives, with true after it, and the blade must appear both times.
        if (!isWeaponFirst) SetStage(BloodCastleSubState.DELIVER_WEAPON);
        // The carrier (nobody), the kind, the position, and the distance from which the blade can be picked up.
        game.Receive(PacketCode.EVENT_BLOOD_CASTLE_WEAPON, static packet =>
            packet.AddUInt32(uint.MaxValue).AddUInt8(1).AddFloat(128).AddFloat(140).AddUInt8(3));
        if (isWeaponFirst) SetStage(BloodCastleSubState.DELIVER_WEAPON);
        game.Step(0.3);
        Assert.NotNull(BloodCastle.Instance.WeaponEffect);

        // Sends the stage as the server would, with the event and its playing state in front, and
        // leaves the realm's own match untouched.
        void SetStage(byte stage) => game.Receive(PacketCode.EVENT_STATE, packet =>
            packet.AddUInt8(EventID.BLOOD_CASTLE).AddUInt8(EventState.PLAYING).AddUInt8(stage));
    }

    [Fact]
    public void Buffs_can_be_cast_in_the_safe_zone_of_the_blood_keep()
    {
        using var game = In("keep", WorldLocation.BloodCastle);
        game.AwaitWorld();
        game.Command($"skill {SkillDef.MANA_SHIELD}");
        SkillManager.SelectSkill(SkillDef.MANA_SHIELD);
        // The buff falls on the caster, so the skill is used with neither a target nor a point on
        // the ground.
        AttackManager.ProcessAttack(ViewportManager.NO_TARGET, true, AttackManager.NoPoint);
        game.WaitUntil(() => game.Player.Person!.HasBuff(Buffs.MANA_SHIELD), 3);
    }

    [Fact]
    public void Results_stay_open_after_the_return_and_close_on_a_later_warp()
    {
        using var game = TestGame.InTown();
        // The three result windows are opened by packets alone, without playing the events. The
        // warp that follows comes at once and stands for the return to town.
        game.Receive(PacketCode.EVENT_BLOOD_CASTLE_SCORE, static packet => packet.AddBool(true));
        game.Receive(PacketCode.EVENT_DEVIL_SQUARE_RANKING);
        game.Receive(PacketCode.ARKA_WAR_RESULT);
        game.Warp(World.HUNTING_GROUND, 68, 130);
        Assert.True(TestGame.IsOpen<UIBloodCastleScore>() && TestGame.IsOpen<UIDevilSquare>() && TestGame.IsOpen<UIArkaWarResult>());

        // A warp closes results that have been open for more than fifteen seconds.
        game.Command($"reward {ItemId.BRIGHT_PEARL}").Command("message Ahoy").Command("peace").Step(16);
        // The message must be open at this point. Otherwise the later check that no pop-up remains
        // would pass without the warp having closed anything.
        Assert.Single(TestGame.OpenPopUps);
        game.Warp(World.TOWN, 128, 118);
        Assert.False(TestGame.IsOpen<UIBloodCastleScore>() || TestGame.IsOpen<UIDevilSquare>() || TestGame.IsOpen<UIArkaWarResult>()
            || TestGame.IsOpen<UiGenericWindowReward>() || TestGame.OpenPopUps is not []);
    }

    [Fact]
    public void Every_death_in_the_chaos_hold_shows_an_explosion()
    {
        using var game = In("hold", WorldLocation.ChaosCastle);
        game.AwaitWorld();
        // The second round matters: the explosion has to show again after it has been used once.
        for (var death = 1; death <= 2; death++)
        {
            game.Receive(PacketCode.DIE, static packet => packet.AddUInt32(UserManager.Index).AddUInt32(0));
            game.Step(0.1);
            Assert.True(Game.Root.Find("ChaosCastleExplosion")!.Active);
            game.Receive(PacketCode.RESPAWN, static packet => packet.AddUInt16(WorldLocation.ChaosCastle).AddFloat(34).AddFloat(90).AddFloat(0).AddInt64(1));
            // Puts time between the two deaths, so that the second check does not see the
            // explosion of the first.
            game.Step(4);
        }
    }

    [Fact]
    public void A_prize_that_does_not_fit_into_the_inventory_is_stored()
    {
        using var game = In("hold", WorldLocation.ChaosCastle);
        var sword = new Thing(1);
        // Replaces what the player already carries, then adds swords until Give refuses one. No
        // free place is left, nor a stack of something else that could take in the prize.
        foreach (var (spot, _) in game.Player.Bags.In(StorageType.Inventory)) game.Player.Bags.Replace(spot, sword);
        while (game.Player.Bags.Give(sword)) { }
        game.Step(1).Command("verdict won").Step(1);
        // Single also rules out that the prize was stored twice.
        Assert.Equal("Event", Assert.Single(game.Player.Character.GetSaved<GremoryAnswers.Shelf>().Parcels).Source);
    }

    [Fact]
    public void The_rings_of_the_chaos_hold_collapse_and_kill_players_on_them()
    {
        var outerRing = ChaosCastle.TrapZones[0].SelectMany(static zone => zone.Cells).ToList();
        using var game = In("hold", WorldLocation.ChaosCastle);
        // Each entry stands for one state of the deck, in the order of the zones. The first is
        // shown while all rings stand, the second once the outer ring is gone.
        Assert.Equal([true, false, false, false], Shown());
        game.WaitUntil(() => ChaosCastle.Instance.State == EventState.PLAYING);
        // Leaves a single rival, who is stunned in the middle of the deck, and moves the player there too.
        foreach (var rival in Opponents(game).Skip(1)) game.Realm.World.Kill(rival);
        // One rival has to survive, because the player wins as soon as no opponent is left. The
        // stun keeps that rival from moving or fighting while the rings fall.
        game.Realm.World.Buff(Opponents(game)[0], Buffs.STUNNED, 100, game.Player.Person);
        game.Realm.World.Teleport(Opponents(game)[0], new(34, 96));
        Put(game, 34, 88);

        // Smoke rises on every cell of the outer ring as a warning. The cells turn into holes
        // afterwards, which is why the two waits come in this order.
        game.WaitUntil(() => Smoke() == outerRing.Count);
        game.WaitUntil(() => WorldManager.IsHoleZone(outerRing[0].X, outerRing[0].Y));
        Assert.Equal(0, Smoke());
        Assert.Equal([false, true, false, false], Shown());

        // A death soon after a hit counts as the attacker's kill, but a fall with the next ring does not.
        game.Realm.Get<AttackResolver>().Show(Opponents(game)[0], AttackType.NORMAL, 0, game.Player.Person, new(34, 88));
        game.Step();
        // Confirms that the hit was noted. Without this, the null after the fall would prove
        // nothing.
        Assert.NotNull(AttackManager.LikelyKiller);
        // This place lies on the ring that collapses next, while the middle of the deck still
        // holds.
        Put(game, 25.5f, 90);
        game.WaitUntil(() => game.Player.Person!.IsDead);
        Assert.Null(AttackManager.LikelyKiller);
        Assert.Contains("Defeat", game.Step(0.5).Locate<UIChaosCastleScore>().Texts);

        static bool[] Shown() => [.. Game.Root.All<ChaosCastleProp>().OrderBy(static prop => prop.Zone).Select(static prop => prop.Node.Children[0].Active)];
    }

    /// <summary>
    /// Counts active smoke only, since objects that are switched off stay in the collection.
    /// </summary>
    static int Smoke() => ChaosCastle.Instance.Smoke.Count(static smoke => smoke.Active);

    [Fact]
    public void The_last_one_standing_wins_the_hold()
    {
        using var game = In("hold", WorldLocation.ChaosCastle);
        game.WaitUntil(() => ChaosCastle.Instance.State == EventState.PLAYING);
        Kill(game, static _ => true);
        Assert.Contains("Last one standing", game.Locate<UIChaosCastleScore>().Texts);
        // The result window must also close with the Enter key, not just with a click.
        game.PressKey(Key.Enter);
        Assert.False(TestGame.IsOpen<UIChaosCastleScore>());
    }

    [Theory]
    [InlineData("deck", EventMaps.DEVILS_DECK)]
    [InlineData("tide", EventMaps.GHOST_TIDE)]
    public void A_knight_can_win_with_auto_hunt_alone(string name, ushort ground)
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("hero").Command($"event {name}");
        game.AwaitMap(ground);
        game.Step(9);
        // Without haste, the last ghosts of a tide sometimes reach the lamp.
        game.Realm.World.Buff(game.Player.Person!, Buffs.HASTE, 300);
        AutoAttack.StartStopAutoAttack(true);
        // IsWon is null until a match is decided, so this ends on a defeat as well. The count of
        // wins at the end tells the two apart.
        game.WaitUntil(() => game.Realm.All<EventAnswers>().Any(static one => one.Match?.IsWon is not null), 250);
        game.Step(0.5);

        // The deck lists the player's name once in its ranking, whereas the tide reports its end
        // in the newest pop-up.
        if (name == "deck") Assert.Single(game.Locate<UIDevilSquare>().Texts, text => text == game.Player.Character.Name);
        else Assert.Equal("Ghost Tide", game.PopUps[^1].Title);
        Assert.Equal(1, game.Player.Character.GetSaved<EventRecord>().Of(name).Wins);
    }

    [Fact]
    public void A_defeat_on_the_devils_deck_is_announced()
    {
        using var game = In("deck", EventMaps.DEVILS_DECK);
        game.Step(1).Command("verdict lost").Step(1);
        Assert.Equal("The deck has beaten you this time.", game.PopUp.Text);
    }

    [Fact]
    public void The_third_ghost_at_the_tower_puts_out_the_lamp()
    {
        using var game = In("tide", EventMaps.GHOST_TIDE);
        // The condition runs again and again, so the heal command inside it keeps the player alive
        // while the ghosts walk. Seeing the count at 1 first shows that the lamp does not go out
        // with the first ghost.
        game.WaitUntil(() => game.Command("heal").Locate<UiDoppelgangerInformation>().Texts.Any(static text => text.StartsWith("Ghosts at the tower: 1")), 90);
        game.WaitUntil(() => game.PopUps.Count > 0);
        Assert.Contains("The lamp is theirs", game.PopUp.Text);
        Assert.False(game.Locate<UiDoppelgangerInformation>().IsShown);
    }

    [Fact]
    public void The_countdown_of_the_ghost_tide_skips_no_second()
    {
        using var game = TestGame.InTown();
        // 100 seconds are 1 minute and 40 seconds, which gives the first expected text.
        game.Receive(PacketCode.DOPPELGANGER_STATE, static packet => packet.AddUInt8(UiDoppelgangerInformation.PLAYING).AddUInt32(100));
        var times = new List<string>();
        // Four samples per second leave no displayed second unseen. Ten of them cover two and a
        // half seconds, and Distinct then removes the repeats.
        for (var i = 0; i < 10; i++) times.AddRange(game.Step(0.25).Locate<UiDoppelgangerInformation>().Texts.Where(static text => text.StartsWith("Time")));
        Assert.Equal(["Time: 01:40", "Time: 01:39", "Time: 01:38", "Time: 01:37"], times.Distinct().Take(4));
    }

    // Covers the wait before the fight, the fight itself and, in the hold, the smoke on the first ring.
    [Theory]
    [InlineData("keep", EventMaps.BLOOD_KEEP, 2, "link")]
    [InlineData("keep", EventMaps.BLOOD_KEEP, 8, "death")]
    [InlineData("hold", EventMaps.CHAOS_HOLD, 21, "warp")]
    [InlineData("hold", EventMaps.CHAOS_HOLD, 21, "link")]
    [InlineData("deck", EventMaps.DEVILS_DECK, 3, "warp")]
    [InlineData("deck", EventMaps.DEVILS_DECK, 12, "death")]
    [InlineData("tide", EventMaps.GHOST_TIDE, 9, "link")]
    [InlineData("tide", EventMaps.GHOST_TIDE, 9, "death")]
    public void Leaving_an_event_early_cleans_everything_up(string name, ushort ground, int seconds, string way)
    {
        using var game = In(name, ground);
        // Heals after every half second, so that the player is still there when the chosen moment
        // comes. For 21 seconds these are 42 steps.
        for (var i = 0; i < seconds * 2; i++) game.Step(0.5).Command("heal");
        game.LeaveEvent(ground, way);

        var map = game.Realm.World.Map(ground);
        // Places that the match had closed or broken must be open again. A map without marks
        // passes this check, since there is nothing to look at.
        Assert.All(map.Marks, mark => Assert.True(map.IsOpen(mark.Place)));
        Assert.False(game.Locate<UiDoppelgangerInformation>().IsShown);
        Assert.Equal(0, Smoke());
        // Entering the same event once more shows that the abandoned match no longer blocks it.
        game.Command($"event {name}").WaitUntil(() => WorldManager.World == ground);
    }

    [Fact]
    public void Leaving_a_match_asks_for_confirmation_first()
    {
        const ushort SCROLL = 7178;
        const int ANNOUNCEMENT = 10145;

        using var game = In("deck", EventMaps.DEVILS_DECK);
        game.Player.Bags.Give(new Thing(SCROLL, 2));
        game.Step(1);
        // Counted, not assumed to be two, so the later comparisons hold whatever else the bags
        // contain.
        var scrolls = game.Player.Bags.Count(SCROLL);
        Action[] ways = [Warp, ReadScroll, static () => Channels.RequestLogout.Invoke(LogoutKind.CharacterSelect)];
        foreach (var leave in ways)
        {
            leave();
            // The repeated attempt must not open a second question on top of the first.
            leave();
            game.Step(0.5);
            Assert.Single(TestGame.OpenPopUps);
            Assert.Equal("Leaving ends the match that you are in now. Do you want to leave?", game.PopUp.Text);
            game.Cancel();
            // Waits after the refusal, so that a departure that was merely delayed would still be
            // noticed.
            game.Step(4);
            Assert.Equal((EventMaps.DEVILS_DECK, scrolls), (game.Player.Person?.Map.Number, game.Player.Bags.Count(SCROLL)));
        }

        // Announcements of the match must not show in town.
        ReadScroll();
        game.Step(0.5);
        // Announced while the question is open, so the text is on its way when the player leaves.
        // The list in town may contain nothing but the message about leaving.
        game.Realm.All<EventAnswers>().Single(static one => one.Match is not null).Match!.Announce(ANNOUNCEMENT);
        game.Step(2).Accept();
        game.AwaitMap(World.TOWN);
        game.WaitUntil(() => game.Locate("UIEventMessage").Texts.Any());
        Assert.Equal(["The match has ended because you left it."], game.Locate("UIEventMessage").Texts);
        // The scroll is used up now that the player has agreed. After each refusal above the
        // number was unchanged.
        Assert.Equal(scrolls - 1, game.Player.Bags.Count(SCROLL));

        static void Warp() => OutPacket.Create(PacketCode.WARP).AddUInt16(1).Send();

        void ReadScroll()
        {
            // The inventory has to be open, because the scroll is used by a right click on its
            // visible slot.
            game.Open(WindowId.Inventory);
            var scroll = game.Player.Bags.In(StorageType.Inventory).First(static one => one.Thing.Id == SCROLL);
            game.RightClick(game.Slot(StorageType.Inventory, scroll.Spot.Slot));
        }
    }

    [Fact]
    public void The_selected_tier_stays_when_a_ticket_arrives()
    {
        using var game = TestGame.InTown();
        game.Command("level 400");
        game.Player.Character.GetSaved<EventRecord>().Of("keep").WonTiers = 2;
        game.Open<UIEventV2>();
        var tier = game.Step(1).Locate<UIEventV2>().Find<UISwitchSelect>("_selectTierField");
        // The index counts from zero. With two tiers won, the third is preselected, which has the
        // index 2.
        Assert.Equal(2, tier.SelectedIndex);
        // Picks a tier other than the suggested one. If the update caused by the ticket applied
        // the suggestion again, the index would jump back to 2.
        tier.SelectedIndex = 1;
        game.Player.Bags.Give(new Thing(TICKET));
        Assert.Equal(1, game.Step(1).Locate<UIEventV2>().Find<UISwitchSelect>("_selectTierField").SelectedIndex);
    }

    [Fact]
    public void The_open_event_window_updates_when_a_ticket_arrives_or_the_event_closes()
    {
        using var game = TestGame.InTown();
        var events = game.Open<UIEventV2>();
        Assert.False(game.Step(1).Locate<UIEventV2>().Find<Button>("_enterButton").Interactable);

        // With a new ticket, the player can enter even before the server has answered about the tier.
        game.IgnoredCodes.Add(PacketCode.EVENT_UPDATE_DATA);
        game.Player.Bags.Give(new Thing(TICKET));
        game.Step(0.5).Locate<UIEventV2>().Click("_enterButton");
        // Declines the question that the click has opened. The player stays in town, where the
        // rest of the test watches the window.
        game.Cancel();
        // Answers must flow again before the next wait.
        game.IgnoredCodes.Clear();

        var rows = events.Find<Rows<EventEntry>>("_events");
        var chosen = rows.Selected!.Id;
        // Lets the schedule run, for at most 1200 seconds, until the selected event closes.
        game.WaitUntil(() => rows.Selected is { IsOpen: false }, 1200);
        // The player still owns a ticket, so the disabled button is due to the closed event.
        // Comparing the ids shows that the selection did not move to another row.
        Assert.Equal((chosen, false), (rows.Selected!.Id, game.Step(0.5).Locate<UIEventV2>().Find<Button>("_enterButton").Interactable));
    }

    [Fact]
    public void The_list_of_the_open_tab_is_requested_again_when_an_event_opens_or_closes()
    {
        using var game = TestGame.InTown();
        game.Open<UIEventV2>();
        game.Step(1).Click($"UIEventV2/_tabs{EventListing.GUILD_WARS}");
        game.Step(1);
        // Keeps the realm's own answer from replacing the list that is fed in below.
        game.IgnoredCodes.Add(PacketCode.EVENT_DATA);
        game.Receive(PacketCode.EVENT_DATA, static packet =>
        {
            const byte TYPE = 7, CHOSEN = 0, COUNT = 1, EVENT = 0;
            packet.AddUInt8(TYPE).AddUInt8(CHOSEN).AddUInt8(COUNT);
            // The event is open for two more seconds.
            packet.AddUInt8(EVENT).AddInt64(2).AddBool(true);
        });
        // Forgets the requests made when the tab was opened, so that the one found at the end must
        // have been sent afterwards.
        game.Sent.Clear();
        // Four seconds go well past the two for which the event is open.
        game.Step(4);
        Assert.Equal(EventListing.GUILD_WARS, game.LastSent(PacketCode.EVENT_DATA).GetUInt8());
    }

    /// <summary>
    /// In the first case 2 tickets are fewer than 3. In the second 1500 are enough, and a count
    /// this large is shown as a tilde. In the third 3 are enough, but the event is closed.
    /// </summary>
    [Theory]
    [InlineData(2, 3, true, "2 / 3", false)]
    [InlineData(1500, 3, true, "~ / 3", true)]
    [InlineData(3, 3, false, "3 / 3", false)]
    public void The_enter_button_needs_enough_tickets_and_an_open_event(int owned, int needed, bool isOpen, string shown, bool isEnabled)
    {
        const byte TAB = 0, EVENT = 3, SUITED_TIER = 4;

        using var game = TestGame.InTown();
        var events = game.Open<UIEventV2>();
        game.Step(1);
        game.Receive(PacketCode.EVENT_SELECT, packet =>
        {
            packet.AddUInt8(TAB).AddUInt8(EVENT).AddBool(isOpen);
            // Parties may enter, with 2 to 5 players.
            packet.AddBool(true).AddInt32(2).AddInt32(5);
            packet.AddThing(new(TICKET)).AddInt32(needed).AddInt32(owned);
            // The tier cannot be chosen, only the first one is unlocked, there are none to list, and the fifth suits the player.
            packet.AddUInt8(0).AddUInt8(0).AddUInt8(0).AddUInt8(SUITED_TIER);
            // Only a victory uses up the ticket. All three entries of the day are used, and no other is allowed.
            packet.AddUInt8(2).AddBool(true).AddUInt8(3).AddUInt8(3).AddBool(false);
        });
        game.Step(0.5);

        var asked = game.LastSent(PacketCode.EVENT_UPDATE_DATA);
        // Reads the bytes in the order in which they were sent. The client must ask about the tier
        // that the packet names as suitable, index 4, although the player cannot choose it.
        Assert.Equal([TAB, EVENT, SUITED_TIER], new[] { asked.GetUInt8(), asked.GetUInt8(), asked.GetUInt8() });
        Assert.Equal(shown, events.Find<UIItemSlot>("_ticketSlot").Count);
        Assert.Equal(isEnabled, events.Find<Button>("_enterButton").Interactable);
        // The cases with a disabled button end here, as there is nothing to click. In the
        // remaining case the button is enabled even though the day's entries are used up, and the
        // click is then refused.
        if (!isEnabled) return;
        events.Click("_enterButton");
        Assert.Equal("You have no entries left today.", game.PopUp.Text);
    }

    /// <summary>
    /// 3661 seconds are 1 hour, 1 minute and 1 second. The plain duration drops the last second,
    /// and the number gets a dot between the thousands.
    /// </summary>
    [Theory]
    [InlineData(EventManager.Argument.Duration, "It begins in 1 hour 1 minute")]
    [InlineData(EventManager.Argument.DurationWithSeconds, "It begins in 1 hour 1 minute 1 second")]
    [InlineData(EventManager.Argument.Number, "It begins in 3.661")]
    public void A_notification_formats_its_value_as_the_server_specifies(EventManager.Argument argument, string text)
    {
        using var game = TestGame.InTown();
        game.Receive(PacketCode.EVENT_NOTIFICATION, packet =>
            packet.AddInt32(EventTexts.BEGINS).AddUInt8((byte)argument).AddUInt8((byte)EventManager.Display.PopUp).AddInt32(3661));
        game.Step(0.5);
        Assert.Equal(text, game.PopUp.Text);
    }
}

/*
 * Plays the castle siege and what surrounds it, from signing a guild up with the clerk to trading
 * at the ark and paying for the trials, on a client and a realm that a test can both reach
 * directly. A typical test creates its own TestGame, brings it to a starting state with commands
 * or a helper such as InSiege, AtTheArk or SignUp, and then acts as a player through clicks, typed
 * text or raw packets. Time passes in Step and the waiting calls, so a result that needs an answer
 * from the realm is checked after one of them. The checks look at both ends: windows and static
 * client state on one side, the world and the saved Castle of game.Realm on the other.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Events;
using Talveria.Client.Hud;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Quests;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using Purse = Talveria.Realm.Purse;

namespace Talveria.Tests.Client;

/// <summary>
/// The client side is reached through statics such as CastleSiege.Instance, Game.Root and
/// ViewportManager, which two games would share. That works because xUnit runs the tests of one
/// class one after another; splitting this class would let its parts run in parallel by default.
/// </summary>
public class SiegeTests
{
    /// <summary>
    /// These ids are compared with Creature.Id in All or passed to TalkTo. HARPOONER is also the
    /// key of that kind in Stake.Mercenaries and the kind in mercenary packets.
    /// </summary>
    const ushort GATE = 44, STATUE = 45, TOWER = 46, SWITCH = 47, LEVER = 48, ARK = 49, HARPOONER = 50, CLERK = 52, GUARD = 53;
    /// <summary>
    /// The pearl serves as an item in the bags, as the currency of the trials' price and as a key
    /// in a guild's vault.
    /// </summary>
    const ushort PEARL = ItemId.BRIGHT_PEARL;

    /// <summary>The gate that leads back from the Land of Trials.</summary>
    const ushort GATE_HOME = 31;

    /// <summary>The indexes of a tab in the clerk's window and of a switch at the crown.</summary>
    const byte REGISTRATION = 1, SECOND_SWITCH = 1;

    /// <summary>
    /// Asks the realm again on each call instead of keeping the object, so the same expression also
    /// reads the loaded state after game.Restart().
    /// </summary>
    static Castle CastleOf(TestGame game) => game.Realm.GetSaved<Castle>();
    /// <summary>
    /// The player must belong to a guild, or the lookup has nothing to find. The stake holds what a
    /// guild owns at the castle, such as its vault and its hired mercenaries.
    /// </summary>
    static Castle.Stake StakeOf(TestGame game) => CastleOf(game).StakeOf(game.Realm.Get<Guilds>().Of(game.Player)!);
    static List<Being> Beings(TestGame game) => game.Realm.World.On(game.Realm.World.Map(WorldLocation.CastleSiege));
    /// <summary>
    /// Builds a new list of the living, so indexes shift as creatures die: once the first gate has
    /// fallen, All(game, GATE)[0] is the next one. Keep the Creature itself, not its index, to
    /// follow one object. Because the list is a snapshot, a loop over it may kill its members.
    /// </summary>
    static List<Creature> All(TestGame game, ushort id) => [.. Beings(game).OfType<Creature>().Where(one => one.Id == id && !one.IsDead)];
    /// <summary>
    /// Single throws unless exactly one shield exists in the scene. The flag that matters is that
    /// of its first child node, not of the node that carries the component.
    /// </summary>
    static bool IsShieldShown => Game.Root.All<AI_CastleSiegeShield>().Single().Node.Children[0].Active;

    /// <summary>Moves the player and restores full health.</summary>
    static void Put(TestGame game, Vector2 place)
    {
        game.Realm.World.Teleport(game.Player.Person!, place);
        // The client needs the 1.5 seconds to follow the teleport, since callers go on to look up
        // and click units near the new place. Healing comes last, so damage taken during the wait
        // is made good too.
        game.Step(1.5).Command("heal");
    }

    /// <summary>Waits for a condition and keeps the player alive.</summary>
    static void Survive(TestGame game, Func<bool> until, double seconds = 60) => game.WaitUntil(() =>
    {
        // Heals before each check of the condition, so the player survives as long as no damage
        // between two checks exceeds full health.
        game.Command("heal");
        return until();
    }, seconds);

    /// <summary>Moves the player next to an object of the castle and clicks it.</summary>
    static void Use(TestGame game, Creature target)
    {
        // Stands about 2.1 cells away on the diagonal, beside the object instead of on its cell,
        // and brings it into the client's view before the lookup below.
        Put(game, target.Place + new Vector2(1.5f, -1.5f));
        // Realm and client share the Index of a being, which is how a creature of the realm is
        // turned into the node to click.
        game.Click(ViewportManager.FindUnit(target.Index)!.Node);
        game.Step(1.5);
    }

    /// <summary>Types a new number over the old one.</summary>
    static void Retype(TestGame game, Locator window, string input, string text)
    {
        // The click gives the field the focus and SelectAll marks the old digits, so that typing
        // replaces them. Without the selection, typing 2 into a field with 700 would add a digit
        // to the old number.
        window.Click($"{input}/_field").Find<TextField>($"{input}/_field").SelectAll();
        Game.Input.Type(text);
        game.Step();
    }

    /// <summary>Sets the number of pearls in the player's inventory.</summary>
    static void SetPearls(TestGame game, int count)
    {
        // Gives one more than wanted first, so that the amount to take is at least 1 whatever the
        // player holds. From 0 pearls to 1: give 2, take 1. From 1 to 2: give 3, which makes 4,
        // and take 2.
        game.Player.Bags.Give(new Thing(PEARL, count + 1));
        game.Player.Bags.Take(new Thing(PEARL, game.Player.Bags.Count(PEARL) - count));
    }

    /// <summary>Waits until the player has arrived on a map and it is visible.</summary>
    static void Await(TestGame game, ushort map)
    {
        game.AwaitMap(map);
        game.Step(2);
    }

    /// <summary>A game shortly before the siege, with the player at the castle.</summary>
    static TestGame InSiege(bool isHolder = false)
    {
        var game = TestGame.InTown();
        // The holder is decided before the siege begins, so that the player's guild starts it as
        // the defender. Without this command the player comes as an attacker.
        if (isHolder) game.Command("atoll");
        game.Command("event siege");
        Await(game, WorldLocation.CastleSiege);
        return game;
    }

    /// <summary>
    /// Warps to the castle outside a siege, talks to the ark and returns its window whether or not
    /// it has opened. For a player whose guild does not hold the castle it stays hidden, so a
    /// caller that expects it open must be a holder first.
    /// </summary>
    static Locator AtTheArk(TestGame game)
    {
        const ushort WARP_TO_CASTLE = 12;
        OutPacket.Create(PacketCode.WARP).AddUInt16(WARP_TO_CASTLE).Send();
        Await(game, WorldLocation.CastleSiege);
        game.TalkTo(ARK);
        return game.Step(0.5).Locate<UiCastleSiegeArk>();
    }

    /// <summary>Whether a path leads from the camp to the crown on the realm's map.</summary>
    static bool IsBreached(Map map)
    {
        var seen = new HashSet<Vector2>();
        // A flood fill over cell centres. Start and goal both end in .5 and the steps are whole
        // cells, so positions stay exact and can be compared as set entries; a goal off this grid
        // would never be found. A closed cell is rejected before it enters the set, and a cell
        // seen before makes Add return false, which ends the search. Steps go in four directions,
        // so a diagonal gap between two blocked cells does not count as a way through.
        for (var open = new Stack<Vector2>([new(128.5f, 60.5f)]); open.TryPop(out var cell);)
            if (map.IsOpen(cell) && seen.Add(cell))
                foreach (var step in new[] { Vector2.UnitX, -Vector2.UnitX, Vector2.UnitY, -Vector2.UnitY }) open.Push(cell + step);
        return seen.Contains(new(128.5f, 124.5f));
    }

    [Fact]
    public void An_idle_player_is_reminded_of_the_objective()
    {
        const string OBJECTIVE = "Break the outer gate";

        using var game = TestGame.InTown();
        game.Command("event siege").WaitUntil(static () => CastleSiege.Instance.IsRunning);
        game.Step(9);
        ChatManager.Instance.FillList(ChatType.System, ids =>
            Assert.Contains(ids, static id => ChatManager.Instance.FindMessage(id)!.Message.StartsWith(OBJECTIVE)));

        // Listening starts after the first announcement, so the list holds repeats alone. Exactly
        // one must arrive within the 15 seconds: Assert.Single fails on none as well as on two.
        var reminders = new List<string>();
        using var listening = ChatManager.OnAddEventMessage.Listen((message, _) => reminders.Add(message));
        game.Step(15);
        Assert.StartsWith(OBJECTIVE, Assert.Single(reminders));
        // Opening the map repeats the reminder at once.
        game.Open<UIMap>();
        game.Step(1);
        Assert.Equal(2, reminders.Count);
    }

    [Fact]
    public void The_quest_below_the_minimap_is_hidden_during_a_siege_but_not_on_a_visit()
    {
        using var game = TestGame.InTown();
        // The visit comes first, and the player is on the castle's map for both checks. The hiding
        // must therefore follow from the running siege, not from the map.
        AtTheArk(game);
        Assert.True(game.Locate<UITutorialQuest>().IsShown);
        game.Command("event siege").WaitUntil(static () => CastleSiege.Instance.IsRunning);
        Assert.False(game.Step(1.5).Locate<UITutorialQuest>().IsShown);
    }

    [Fact]
    public void The_world_map_shows_all_standing_statues_at_any_distance()
    {
        using var game = InSiege();
        game.Open<UIMap>();
        // The player is still where the siege began and has approached no statue, so the three
        // markers cannot come from what is nearby.
        game.WaitUntil(() => Statues().Count == 3);
        game.Realm.World.Kill(All(game, STATUE)[0]);
        game.Step(0.5);
        // Compares sequences, so the markers must also have the order of the realm's list. The
        // killed statue is missing on the left because All skips the dead, and its marker must
        // have gone within the half second.
        Assert.Equal(All(game, STATUE).Select(static one => one.Place), Statues().Select(static mark => mark.Position));

        static List<UIMiniMapObject> Statues() =>
            [.. UIWindow.Find<UIMap>()!.Markers.Where(static mark => mark.Look == MarkerLook.OfData(MiniMapData.STATUE))];
    }

    [Fact]
    public void No_simulated_player_takes_part_twice()
    {
        using var game = TestGame.InTown();
        game.Command("level 100").Command("found");
        // Simulated players of other guilds help a guild with only one member.
        game.Realm.Get<Guilds>().Of(game.Player)!.Members.RemoveAll(static member => !member.IsCharacter);
        game.Command("event siege");
        Await(game, WorldLocation.CastleSiege);
        game.Step(5).Command("breach").Step(1);
        // A simulated player who was added both as a member of a guild and as a helper would
        // appear here twice under one name.
        Assert.Distinct(Beings(game).OfType<Person>().Select(static person => person.Name));
    }

    [Fact]
    public void Auto_hunt_goes_around_the_wall_to_a_gate()
    {
        using var game = InSiege();
        game.Step(6);
        var gate = All(game, GATE)[0];
        // Starts six cells to the side of the gate and two in front of it, so attacking from the
        // spot is not enough: the hunt has to find the way along the wall within the five seconds
        // below.
        Put(game, gate.Place - new Vector2(6, 2));
        AutoAttack.StartStopAutoAttack(true);
        game.Step(5);
        Assert.True(gate.Life < gate.MaxLife);
    }

    [Fact]
    public void The_guards_come_to_the_gate_that_a_player_breaks()
    {
        using var game = InSiege();
        game.Step(6);
        var gate = All(game, GATE)[0];
        // Persons with neither a Player nor a FollowedPlayer are simulated and do not belong to
        // the player's own followers. The list is taken before the attack, so the last check
        // follows the same persons instead of whoever stands near the gate by then.
        var guards = game.Realm.World.Near<Person>(gate, 10).FindAll(static one => one is { Player: null, FollowedPlayer: null });
        Put(game, gate.Place - new Vector2(0, 2.5f));
        game.Click(ViewportManager.FindUnit(gate.Index)!.Node);
        game.Step(4);
        // Assert.All passes on an empty list, so this line makes sure that there were guards to
        // come at all.
        Assert.NotEmpty(guards);
        Assert.All(guards, guard => Assert.InRange(guard.DistanceTo(gate), 0, 4));
    }

    [Fact]
    public void A_click_on_the_world_map_behind_a_closed_gate_walks_up_to_the_gate()
    {
        using var game = InSiege();
        var picture = game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        // The delegate is null until the picture has been set up, and the next line calls it
        // directly with a target on the map.
        game.WaitUntil(() => picture.Clicked is not null);
        picture.Clicked!(new(128, 77));
        game.Step(8);
        // The target at y = 77 lies behind the gate, which blocks (128, 74) while it is closed.
        // Ending between 68 and 74 means that the player walked up to it and neither stayed in the
        // camp nor got through.
        Assert.InRange(game.Player.Person!.Place.Y, 68, 74);
    }

    /// <summary>Founds a guild, registers it with the clerk, and returns the clerk's window.</summary>
    static Locator SignUp(TestGame game)
    {
        game.Command("found").TalkTo(CLERK);
        var clerk = game.Locate<UICastleSiegeNPC>().Tab(REGISTRATION).Click("_registerGuildButton");
        game.Accept();
        // Two dialogs have to be accepted. The first opens with the click, the second appears only
        // once the realm has had time to answer.
        game.Step(0.5).Accept();
        return clerk;
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_guild_that_is_ready_is_announced_in_the_clerks_window_or_if_that_is_closed_in_chat(bool isClosed)
    {
        using var game = TestGame.InTown();
        var clerk = SignUp(game);
        if (isClosed) game.PressKey(Key.Escape);
        var messages = new List<string>();
        using var listening = ChatManager.AddMessageEvent.Listen(id => messages.Add(ChatManager.Instance.FindMessage(id)!.Message));
        // The clerk takes pennants for a minute.
        game.Step(65);
        // Both directions are checked. With the window closed, the line must be in the chat, and
        // the window must stay closed with its button disabled. With the window open, the chat
        // must not have the line, and the button must be enabled instead.
        Assert.Equal(isClosed, messages.Exists(static line => line.StartsWith("Your guild is ready")));
        Assert.Equal((!isClosed, !isClosed), (clerk.IsShown, clerk.Find<Button>("_enterButton").Interactable));
        // The new stage began when the one for pennants ended, not at midnight.
        if (!isClosed) Assert.DoesNotContain("00:00", clerk.Text("_startDateText"));
    }

    [Fact]
    public void A_player_who_has_closed_the_clerks_window_can_hand_in_pennants_later()
    {
        using var game = TestGame.InTown();
        var clerk = SignUp(game);
        game.PressKey(Key.Escape);
        game.Step(65);
        game.Player.Bags.Give(new Thing(Item.Pennant, 2));
        // Each talk switches between waiting for the pennants and letting the player enter without them.
        foreach (var isReady in new[] { false, true, false })
        {
            // An odd number of talks leaves the clerk waiting for pennants again, the state in
            // which the hand-in below is possible. Adding or removing one talk would end on the
            // other state.
            game.TalkTo(CLERK);
            Assert.Equal(isReady, clerk.Find<Button>("_enterButton").Interactable);
        }
        clerk.Tab(REGISTRATION).Type("_registerSignInput/_field", "2").Click("_registerSignButton");
        game.Accept();
        game.Step(0.5);
        Assert.Equal((0, true), (game.Player.Bags.Count(Item.Pennant), clerk.Find<Button>("_enterButton").Interactable));
    }

    [Fact]
    public void A_player_at_the_clerk_can_still_hand_in_pennants_when_the_time_is_up()
    {
        using var game = TestGame.InTown();
        var clerk = SignUp(game);
        game.Player.Bags.Give(new Thing(Item.Pennant, 2));
        game.Step(65);
        clerk.Type("_registerSignInput/_field", "2");
        // An update from the server must not reset the typed number.
        game.Realm.Get<CastleAnswers>().UpdateWindows();
        game.Step(0.5);
        clerk.Click("_registerSignButton");
        game.Accept();
        game.Step(0.5);
        // No pennant is left only if the typed 2 outlived both the end of the minute and the
        // update; a field that had been reset would have handed in a different number.
        Assert.Equal((0, true), (game.Player.Bags.Count(Item.Pennant), clerk.Find<Button>("_enterButton").Interactable));
    }

    [Fact]
    public void A_guild_registers_takes_the_castle_and_still_holds_it_after_a_restart()
    {
        const int SCORE_OF_A_WAR = 500, TRIBUTE = 50_000;

        using var game = TestGame.InTown();
        game.Command("found").TalkTo(CLERK);
        // Read before the war, so that the last checks can compare the score with a gain of 500
        // instead of a fixed total.
        var score = game.Realm.Get<Guilds>().Of(game.Player)!.Score;
        var clerk = game.Locate<UICastleSiegeNPC>();
        Assert.False(clerk.Find<Button>("_enterButton").Interactable);
        clerk.Tab(REGISTRATION).Click("_registerGuildButton");
        game.Accept();
        game.Step(0.5).Accept();
        game.Step(0.5);
        Assert.False(clerk.Find<Button>("_registerSignButton").Interactable);
        game.Player.Bags.Give(new Thing(Item.Pennant, 3));
        game.Step(0.5);
        clerk.Type("_registerSignInput/_field", "2").Click("_registerSignButton");
        game.Accept();
        game.Step(0.5);
        // Two of three pennants were typed in, so one must remain: the clerk takes the number in
        // the field, not the whole stack.
        Assert.Equal(1, game.Player.Bags.Count(Item.Pennant));
        clerk.Click("_enterButton");
        game.Accept();

        Await(game, WorldLocation.CastleSiege);
        var map = game.Player.Person!.Map;
        // Keeps the reference to compare it by identity after the victory, when the emblem must
        // have been replaced by another object.
        var emblem = AI_CastleSiegeManager.Emblem;
        Assert.Equal(4, game.Realm.Get<Companions>().Following(game.Player).Count);
        Assert.NotNull(CastleSiege.Instance.EnvironmentEffect);
        Assert.NotNull(emblem);

        Put(game, new(128, 71));
        var gate = ViewportManager.FindUnit(All(game, GATE)[0].Index)!;
        // The collider spans the gate, so that both ends can be clicked.
        Assert.InRange(gate.Collider!.GetExtents().X, 2, 3);
        game.Click(gate.Node);
        // One of the six gates falls.
        Survive(game, () => All(game, GATE).Count == 5);
        // A tower shoots at a player nearby.
        Put(game, new(160, 96));
        game.WaitUntil(static () => Game.Root.All<Projectile>().Any(static shot => shot.IsOn && shot.Node.Name.StartsWith("CastleSiegeTower")));
        // A gate of the middle ring and one of the inner ring are still in the way.
        foreach (var z in new[] { 128, 110 })
        {
            // The check before each kill proves that the gates fallen so far are not enough, and
            // the one after the loop that the last was the only thing left in the way. The number
            // is compared with Place.Y, and First throws if no such gate stands any more.
            Assert.False(IsBreached(map));
            game.Realm.World.Kill(All(game, GATE).First(gate => gate.Place.Y == z));
        }
        Assert.True(IsBreached(map));

        // Standing statues lock the switches, and the crown is shielded until both switches are held.
        Use(game, All(game, SWITCH)[0]);
        // The click on the switch must have no effect while statues stand, so the siege panel
        // stays hidden.
        Assert.False(game.Locate<UICastleSiege>().IsShown);
        Assert.False(CastleSiege.IsCrownAvailable(ViewportManager.FindCreature(All(game, CastleSiege.CROWN)[0].Index)));
        foreach (var statue in All(game, STATUE)) game.Realm.World.Kill(statue);
        Use(game, All(game, SWITCH)[0]);
        Assert.True(IsShieldShown);
        // One player operates both switches in turn, so the hold on the first must outlast the
        // walk to the second for the shield to fall.
        Use(game, All(game, SWITCH)[1]);
        Assert.False(IsShieldShown);

        // Two critical hits at once would kill a beginner despite the healing.
        game.Player.Person!.MaxLife = 10_000;
        // Use heals through Put before it clicks, which fills the health up to the maximum that
        // has just been raised.
        Use(game, All(game, CastleSiege.CROWN)[0]);
        Assert.Contains($"{game.Player.Character.Name} is taking the crown", game.Locate<UICastleSiege>().Texts);
        Survive(game, static () => !CastleSiege.Instance.IsRunning, 120);
        Assert.NotSame(emblem, AI_CastleSiegeManager.Emblem);

        Await(game, World.TOWN);
        game.Restart();
        // After the restart, the owner, the score, the tribute and the ruined gate can only come
        // from what was saved.
        Assert.True(game.Realm.Get<CastleAnswers>().Holds(game.Player));
        Assert.Equal(score + SCORE_OF_A_WAR, game.Realm.Get<Guilds>().Of(game.Player)!.Score);
        Assert.Equal(TRIBUTE, StakeOf(game).Vault[Purse.COINS]);
        Assert.Equal(0, CastleOf(game).StructureOf(StructureKind.Gate, 0).Health);
    }

    [Long, Theory]
    [InlineData(CharacterClass.DarkWizard, "level 1")]
    [InlineData(CharacterClass.DarkKnight, "hero")]
    public void The_castle_can_be_taken_by_clicks_alone_within_a_few_minutes(byte classId, string growth)
    {
        using var game = TestGame.InTown(classId);
        game.Command(growth).Command("event siege");
        Await(game, WorldLocation.CastleSiege);
        var hand = new SlowPlayer(game);
        var panel = game.Locate<UICastleSiege>();
        // Keeps the Creature objects in a list of their own, so a fallen gate stays at its index
        // and is passed over by its IsDead flag. The filter must leave at least three gates, in
        // the order that the path below relies on.
        var gates = All(game, GATE).Where(static gate => gate.Place is { X: >= 128, Y: <= 128 }).ToList();
        // The gates and statues on the eastern path to the crown, in order.
        List<Creature> obstacles = [gates[0], gates[1], .. All(game, STATUE).OrderByDescending(static statue => statue.Place.X), gates[2]];

        hand.Play(Choose, static () => !CastleSiege.Instance.IsRunning);
        Assert.True(game.Realm.Get<CastleAnswers>().Holds(game.Player));

        // Tried from left to right on each choice: an enemy within 5 cells, then the first
        // obstacle on the path that still stands, and a switch or the crown once none is left.
        Being Choose(Person me) => (Being?)hand.NearestEnemyOf(me, 5) ?? obstacles.Find(static obstacle => !obstacle.IsDead) ?? SwitchOrCrown();

        // The two switches lower the shield, and then the crown can be taken.
        Creature SwitchOrCrown()
        {
            // With the shield up, the panel tells which switch is next: a text that starts with
            // "Switch 1" means that the first is held, so the second is chosen. If the first is
            // lost again, its text goes and the player returns to it.
            if (!AI_CastleSiegeManager.IsCrownShield) return All(game, CastleSiege.CROWN)[0];
            var isFirstHeld = panel.Texts.Any(static text => text.StartsWith("Switch 1"));
            return All(game, SWITCH)[isFirstHeld ? 1 : 0];
        }
    }

    [Long, Theory]
    [InlineData(CharacterClass.DarkWizard, "level 12")]
    [InlineData(CharacterClass.DarkKnight, "level 30")]
    [InlineData(CharacterClass.Elf, "level 60")]
    public void The_castle_can_be_defended_by_clicks_alone(byte classId, string growth)
    {
        using var game = TestGame.InTown(classId);
        game.Command(growth).Command("atoll").Command("event siege");
        Await(game, WorldLocation.CastleSiege);
        var hand = new SlowPlayer(game);
        var crown = All(game, CastleSiege.CROWN)[0];
        Put(game, new(130, 126));
        hand.Play(Choose, static () => !CastleSiege.Instance.IsRunning);
        Assert.True(game.Realm.Get<CastleAnswers>().Holds(game.Player));

        // Attacks enemies at the crown first, then those nearby, and otherwise returns to the crown.
        Being? Choose(Person me)
        {
            // The radius of 9 is measured from the crown, that of 8 from the player. A foe 8.5
            // cells from the crown is therefore chosen before one who stands right beside the
            // player.
            if ((hand.NearestEnemyOf(crown, 9) ?? hand.NearestEnemyOf(me, 8)) is { } foe) return foe;
            // The crown itself is the target that leads the player back. Within 5 cells of it
            // there is nothing to do, and null says so.
            return me.DistanceTo(crown) > 5 ? crown : null;
        }
    }

    [Fact]
    public void Only_a_ready_guild_can_enter_from_the_event_window_and_no_warp_bypasses_the_gates()
    {
        using var game = TestGame.InTown();
        game.Command("found");
        // The guild exists but has not signed up, so this packet must leave the player in town.
        // The same packet has to work below, after Admit has made the guild ready without the
        // clerk.
        Enter();
        game.Step(2);
        Assert.Equal(World.TOWN, WorldManager.World);
        game.Realm.Get<CastleAnswers>().Admit(game.Realm.Get<Guilds>().Of(game.Player)!);
        Enter();
        Await(game, WorldLocation.CastleSiege);
        game.Warp(WorldLocation.CastleSiege, 114, 150);
        // The warp asks for a cell beyond the gates. Wherever the realm puts the player instead,
        // it must be a cell of the camp.
        var isInCamp = game.Player.Person!.Map.IsSafe(game.Player.Person.Place);
        Assert.True(isInCamp);

        static void Enter()
        {
            const byte SIEGE = 0, FIRST_TIER = 0;
            OutPacket.Create(PacketCode.EVENT_ENTER).AddUInt8(EventListing.GUILD_WARS).AddUInt8(SIEGE).AddUInt8(FIRST_TIER).Send();
        }
    }

    [Fact]
    public void Raiders_take_an_undefended_castle_but_its_upgrades_return_with_the_former_owner()
    {
        using var game = InSiege(isHolder: true);
        // Writes the level straight into the saved castle while the player's guild holds it, so it
        // belongs to that guild's gate.
        CastleOf(game).StructureOf(StructureKind.Gate, 0).Levels[Improvement.Armour.Id] = 2;
        Put(game, new(130, 126));
        var alarms = new List<string>();
        using var listening = ChatManager.AddMessageEvent.Listen(id =>
        {
            // Keeps the lines in the warning colour and skips an id whose message can no longer be
            // found. The last line kept must be the loss of the crown.
            if (ChatManager.Instance.FindMessage(id) is { } line && line.Color == Theme.Bad) alarms.Add(line.Message);
        });
        game.WaitUntil(static () => !CastleSiege.Instance.IsRunning, 200);
        Assert.Contains("The raiders have broken through: South gate, outer ring", alarms);
        Assert.Contains(alarms, static line => line.Contains("is taking the crown!"));
        Assert.StartsWith("The crown is lost to", alarms[^1]);
        Assert.False(game.Realm.Get<CastleAnswers>().Holds(game.Player));
        // The same lookup gives 0 under the new owner and 2 again once the command has returned
        // the castle, so levels are kept for each owner and not lost with a defeat.
        Assert.Equal(0, CastleOf(game).StructureOf(StructureKind.Gate, 0).LevelOf(Improvement.Armour));
        game.Command("atoll");
        Assert.Equal(2, CastleOf(game).StructureOf(StructureKind.Gate, 0).LevelOf(Improvement.Armour));
    }

    [Fact]
    public void A_player_who_has_joined_the_guild_that_holds_the_castle_defends_it()
    {
        using var game = TestGame.InTown();
        var castle = game.Realm.Get<CastleAnswers>();
        game.Realm.Get<Guilds>().Join(castle.Owner, game.Player.Person!);
        game.Command("event siege");
        Await(game, WorldLocation.CastleSiege);
        // Holding goes by membership, so joining the owner's guild is enough; the player has
        // neither founded a guild nor used the command that hands over the castle.
        Assert.True(castle.Holds(game.Player));
        game.Step(6).Command("verdict lost").Step(1);
        Assert.False(castle.Holds(game.Player));
    }

    [Fact]
    public void Defenders_can_operate_gates_call_mercenaries_and_win()
    {
        using var game = InSiege(isHolder: true);
        Use(game, All(game, LEVER)[0]);
        var lever = game.Locate<UICastleSiegeGateSwitch>().Click("_button");
        game.Step(0.5);
        // The button names the next action, so "Close the gate" means that it is open now. The
        // second value asks the client's own walking map about the gate's cell, which has to agree
        // with the text.
        Assert.Equal(("Close the gate", true), (lever.Text("_button"), WorldManager.IsWalkZone(128, 74, WorldManager.NO_CLEARANCE)));
        lever.Click("_button");
        game.Step(0.5);
        Assert.Equal(("Open the gate", false), (lever.Text("_button"), WorldManager.IsWalkZone(128, 74, WorldManager.NO_CLEARANCE)));
        game.PressKey(Key.Escape);

        var panel = game.Locate<UICastleSiegeMercenary>().Click("_useButton");
        game.Step(0.5);
        // Single also returns the mercenary, whose cell is checked next. The guild starts with
        // four, so calling one leaves the three that the panel shows and that are still in the
        // stake after the siege.
        var called = Assert.Single(All(game, HARPOONER));
        // A mercenary moves, so it must not block its cell as a static creature does.
        Assert.Equal(("3 left", true), (panel.Text("_amountText"), WorldManager.IsWalkZone(called.Place.X, called.Place.Y, WorldManager.NO_CLEARANCE)));
        Assert.Equal("Halberdier", panel.Click("_previousButton").Text("_nameText"));
        game.WaitUntil(() =>
        {
            // The condition itself does the fighting: on each check it kills the persons who are
            // neither the player nor a follower of the player, so that those who arrive later fall
            // too, until the siege ends.
            var raiders = Beings(game).OfType<Person>().Where(static person => person is { Player: null, FollowedPlayer: null });
            foreach (var raider in raiders) game.Realm.World.Kill(raider);
            return !CastleSiege.Instance.IsRunning;
        });
        Assert.True(game.Realm.Get<CastleAnswers>().Holds(game.Player));
        Assert.Equal(3, StakeOf(game).Mercenaries[HARPOONER]);
        Assert.False(panel.IsShown);
    }

    [Fact]
    public void The_castles_owners_enter_the_trials_without_a_time_limit_and_a_gate_leads_back()
    {
        using var game = TestGame.InTown();
        game.Command("atoll").TalkTo(GUARD);
        game.Locate<UILandOfTrialsGuard>().Click("_enterButton");
        Await(game, WorldLocation.LandOfTrials);
        // For guests this timer counts down the time they have paid for, so its absence shows that
        // holders have no limit.
        Assert.False(game.Locate("UIUpperTimer").IsShown);
        OutPacket.Create(PacketCode.GATE_USE).AddUInt16(GATE_HOME).Send();
        Await(game, World.TOWN);
    }

    [Theory]
    [InlineData("warp", false)]
    [InlineData("link", false)]
    [InlineData("warp", true)]
    [InlineData("link", true)]
    public void Leaving_a_siege_cleans_everything_up(string way, bool isHolder)
    {
        using var game = InSiege(isHolder);
        // Attackers leave from an advanced siege, so that there is progress at the crown to clean
        // up and not just a fresh start.
        if (!isHolder) game.Command("breach");
        game.Step(7);
        game.LeaveEvent(WorldLocation.CastleSiege, way);

        // Between sieges, all gates are open.
        Assert.True(IsBreached(game.Realm.World.Map(WorldLocation.CastleSiege)));
        Assert.False(game.Locate<UICastleSiege>().IsShown || game.Locate<UICastleSiegeMercenary>().IsShown);
        // Instance is static and outlives the siege, so its state has to be reset explicitly or
        // the next siege would begin with leftovers.
        Assert.Equal((false, null), (CastleSiege.Instance.IsRunning, CastleSiege.Instance.EnvironmentEffect));
    }

    [Fact]
    public void A_player_who_dies_at_the_crown_loses_it_and_respawns_in_the_siege()
    {
        using var game = InSiege();
        game.Command("breach").Step(2);
        game.Realm.World.Kill(game.Player.Person!);
        game.Step(2);
        Assert.False(game.Locate<UICastleSiege>().Find<Element>("_crownTime").Visible);
        // The pattern also fails while Person is null, so the wait ends when there is a living
        // person again.
        game.WaitUntil(() => game.Player.Person is { IsDead: false });
        game.Step(2);
        Assert.Equal(WorldLocation.CastleSiege, WorldManager.World);
        Assert.True(CastleSiege.Instance.IsRunning);
        // The timer and the surroundings must still be there after the respawn, although the
        // player has died and come back in the meantime.
        Assert.True(game.Locate("UIUpperTimer").IsShown);
        Assert.NotNull(CastleSiege.Instance.EnvironmentEffect);
    }

    /// <summary>Receives an offer of free mercenaries.</summary>
    static void Quote(TestGame game, uint id, long hired, long most, long quantity)
    {
        const byte NO_COSTS = 0;
        // The values have to be added in the order in which the client reads them. The count of
        // costs is zero, so no cost follows it and the state of the button comes next.
        game.Receive(PacketCode.CASTLE_SIEGE_ARK_MERCENARY_DATA, packet => packet.AddUInt32(id).AddUInt16(HARPOONER).AddString("")
            .AddInt64(hired).AddInt64(most).AddInt64(quantity).AddUInt8(NO_COSTS).AddUInt8(ArkButton.AVAILABLE));
    }

    [Fact]
    public void Deposits_and_purchases_at_the_ark_are_paid_and_saved()
    {
        using var game = TestGame.InTown();
        game.Command("atoll");
        game.Player.Bags.Give(Thing.Coins(100_000));
        SetPearls(game, 1);
        var coins = game.Player.Purse.Coins;
        var ark = AtTheArk(game);
        // 700 in and 200 out leave 500, which the window shows and which is missing from the purse
        // in the sum at the end.
        Press("_depositButton", "_depositInput", "700");
        Press("_withdrawButton", "_withdrawInput", "200");
        Assert.Contains("500 / 2.000.000.000", ark.Texts);

        OpenTab(UiCastleSiegeArk.MERCENARIES);
        Retype(game, ark, "_mercenaryInput", "2");
        game.Step(0.5);
        Assert.Contains("4.000", ark.Texts);
        Press("_mercenaryButtonBuy");
        // The guild starts with four of the eight mercenaries it may have, so the two bought here
        // make six.
        Assert.Contains("6 / 8", ark.Texts);

        // Other servers may offer fewer mercenaries than were asked for.
        game.IgnoredCodes.Add(PacketCode.CASTLE_SIEGE_ARK_MERCENARY_DATA);
        Retype(game, ark, "_mercenaryInput", "2");
        // Answers the request for two with an offer of one. The realm's own answer is being
        // ignored, so this is the price that the window goes by, and the 1 to which the field
        // later returns.
        Quote(game, HARPOONER, hired: 6, most: 8, quantity: 1);
        Assert.True(ark.Find<Button>("_mercenaryButtonBuy").Interactable);
        // Without an answer, the field returns to the last number that has a price.
        Retype(game, ark, "_mercenaryInput", "2");
        game.Step(16);
        Assert.Equal((1, true), (ark.Find<NumberInput>("_mercenaryInput").Value, ark.Find<Button>("_mercenaryButtonBuy").Interactable));
        game.IgnoredCodes.Clear();

        // The command #atoll has ruined one gate and damaged another.
        OpenTab(UiCastleSiegeArk.GATES);
        SelectGate(1);
        Press("_buyButton");
        SelectGate(3);
        Assert.Contains("9.000 / 20.000", ark.Texts);
        Press("_repairButton");
        Press("UiArkUpgradeItem/Button");
        var dialog = game.Locate<UiArkUpgrade>().Click("_upgradeButton");
        game.Step(0.5);
        // One of three levels has been bought, and the button is disabled for the next.
        Assert.Equal(("Armour [1 / 3]", false), (dialog.Text("_nameText"), dialog.Find<Button>("_upgradeButton").Interactable));

        game.Restart();
        // Paid: the coins in the vault, two mercenaries, a new gate, a repair and an upgrade.
        Assert.Equal((coins - 500 - 4000 - 8000 - 4400 - 5000, 0), (game.Player.Purse.Coins, game.Player.Bags.Count(PEARL)));
        Assert.Equal((500, 6), (StakeOf(game).Vault[Purse.COINS], StakeOf(game).Mercenaries[HARPOONER]));
        Assert.Equal((100, 1), (CastleOf(game).StructureOf(StructureKind.Gate, 1).Health, CastleOf(game).StructureOf(StructureKind.Gate, 3).LevelOf(Improvement.Armour)));

        void Press(string button, string? input = null, string text = "")
        {
            // The input is left out for buttons that need no number; otherwise the text is typed
            // right before the click that uses it.
            if (input is not null) ark.Type($"{input}/_field", text);
            ark.Click(button);
            game.Step(0.5);
        }

        void OpenTab(int tab) => ark.Tab(tab).Driver.Step(0.5);

        void SelectGate(int gate)
        {
            // The index counts the gate pictures in the order of the window's nodes. It has to
            // match the index of StructureOf, because the checks after the restart look up gates 1
            // and 3 by the same numbers.
            game.Click(ark.Node.All<UiArkGateStatue>()[gate]);
            game.Step(0.5);
        }
    }

    [Fact]
    public void The_ark_refuses_other_guilds_and_invalid_amounts()
    {
        using var game = TestGame.InTown();
        Assert.False(AtTheArk(game).IsShown);
        var coins = game.Player.Purse.Coins;
        // A raw packet, because the hidden window offers no button to a stranger. The realm has to
        // refuse on its own.
        Transfer(ArkVault.DEPOSIT, 1);
        game.Command("atoll").TalkTo(ARK);
        // These go beyond what a holder may move: a withdrawal from an empty vault, a negative
        // deposit, which would add coins if it were simply subtracted, and one coin more than the
        // purse contains.
        Transfer(ArkVault.WITHDRAW, 1);
        Transfer(ArkVault.DEPOSIT, -5);
        Transfer(ArkVault.DEPOSIT, coins + 1);

        void Transfer(byte kind, long amount)
        {
            OutPacket.Create(PacketCode.CASTLE_SIEGE_ARK_ITEM_TRANSACTION).AddUInt8(kind).AddUInt16(Purse.COINS).AddInt64(amount).Send();
            game.Step(0.2);
            Assert.Equal(coins, game.Player.Purse.Coins);
        }
    }

    [Fact]
    public void A_guest_pays_for_the_trials_and_is_sent_home_when_the_time_is_up()
    {
        using var game = TestGame.InTown();
        game.Command("atoll").TalkTo(GUARD);
        // One step of the currency switch leads from coins to pearls, and one step of the time
        // switch to 1800 seconds, as the saved settings confirm below.
        var guard = game.Locate<UILandOfTrialsGuard>().Click("_currencySwitch/_next").Click("_timeSwitch/_next");
        Retype(game, guard, "_priceInput", "2");
        guard.Click("_saveButton");
        game.Step(0.5).PressKey(Key.Escape);
        Assert.Equal(new(IsOpen: true, PEARL, Price: 2, Seconds: 1800), CastleOf(game).Trials);

        var rival = game.Realm.Get<CastleAnswers>().Rival;
        // Changing the owner directly turns the player into a guest without a siege, while the
        // settings saved above stay in force.
        CastleOf(game).OwnerId = rival.Id;
        game.TalkTo(GUARD);
        Assert.Equal("You can go down to the Land of Trials from level 95 on.", game.Step(0.5).PopUp.Text);
        game.Accept();

        game.Command("level 95");
        SetPearls(game, 1);
        game.TalkTo(GUARD);
        Assert.Contains("You have only 1.", guard.Texts);
        guard.Click("_enterButton");
        Assert.Equal("You cannot pay what the entrance costs.", game.Step(0.5).PopUp.Text);
        game.Accept();
        SetPearls(game, 2);

        // Players pay only a price that they have seen: not after losing the castle, nor after the price has risen.
        CastleOf(game).OwnerId = game.Realm.Get<Guilds>().Of(game.Player)!.Id;
        // As a member of the holding guild, the player is shown no price to pay. The packet sent
        // after the change of owner must therefore cost nothing.
        game.TalkTo(GUARD);
        CastleOf(game).OwnerId = rival.Id;
        OutPacket.SendSimple(PacketCode.CASTLE_SIEGE_LOT_ENTER);
        game.Step(0.5);
        Assert.Equal(2, game.Player.Bags.Count(PEARL));
        CastleOf(game).Trials = CastleOf(game).Trials with { Price = 1 };
        game.TalkTo(GUARD);
        CastleOf(game).Trials = CastleOf(game).Trials with { Price = 2 };
        guard.Click("_enterButton");
        game.Step(0.5);
        Assert.Equal(2, game.Player.Bags.Count(PEARL));
        // The same button works now without another talk, because the refused click has made the
        // price of 2 the one that the player has seen.
        guard.Click("_enterButton");
        Await(game, WorldLocation.LandOfTrials);
        Assert.Equal(0, game.Player.Bags.Count(PEARL));
        // The pearls do not vanish but go into the vault of the guild that holds the castle at
        // that moment.
        Assert.Equal(2, CastleOf(game).StakeOf(rival).Vault[PEARL]);
        Assert.True(game.Locate("UIUpperTimer").IsShown);

        game.Command("die").WaitUntil(() => game.Player.Person is { IsDead: true });
        game.WaitUntil(() => game.Player.Person is { IsDead: false });
        // Dying does not end the stay: the player wakes up in the trials with the timer still
        // running.
        Assert.Equal((WorldLocation.LandOfTrials, true), (game.Player.Character.World, game.Step(1).Locate("UIUpperTimer").IsShown));

        // A guest who leaves can use the rest of the time later.
        OutPacket.Create(PacketCode.GATE_USE).AddUInt16(GATE_HOME).Send();
        Await(game, World.TOWN);
        Assert.False(game.Locate("UIUpperTimer").IsShown);
        game.TalkTo(GUARD);
        // No pearls are left, so this entry succeeds only because the remaining time is already
        // paid for.
        guard.Click("_enterButton");
        Await(game, WorldLocation.LandOfTrials);
        // Shortens the half hour to two seconds; the player must then arrive in town without doing
        // anything.
        game.Player.Character.GetSaved<TrialsAnswers.Stay>().Seconds = 2;
        Await(game, World.TOWN);
        Assert.False(game.Locate("UIUpperTimer").IsShown);
    }

    [Fact]
    public void The_selected_currency_is_kept_when_the_server_refuses_the_price()
    {
        using var game = TestGame.InTown();
        game.Command("atoll").TalkTo(GUARD);
        var guard = game.Locate<UILandOfTrialsGuard>().Click("_currencySwitch/_next");
        // A price of 9000 is refused while pearls are selected, so the saved currency is still
        // coins. The second round types 2 without touching the switch, so pearls can be saved only
        // if the window has kept the selection.
        foreach (var (price, currency) in ((string, ushort)[])[("9000", Purse.COINS), ("2", PEARL)])
        {
            Retype(game, guard, "_priceInput", price);
            guard.Click("_saveButton");
            game.Step(0.5);
            Assert.Equal(currency, CastleOf(game).Trials.Currency);
        }
    }

    [Fact]
    public void The_guard_refuses_guests_while_the_trials_are_closed_and_asks_members_to_confirm()
    {
        using var game = TestGame.InTown();
        CastleOf(game).Trials = new(IsOpen: false);
        game.Command("level 95").TalkTo(GUARD);
        Assert.False(game.Locate<UILandOfTrialsGuard>().IsShown);
        Assert.Contains("The holders of the castle have closed the way to the trials.", game.Locate().Texts);

        game.Command("atoll");
        game.Receive(PacketCode.CASTLE_SIEGE_LOT_STATE, static packet => packet.AddUInt8(UILandOfTrialsGuard.CONFIRM));
        game.Cancel();
        // Counts what was sent since the game began; cancelling must not send the packet, whereas
        // accepting the same question below leads into the trials.
        Assert.Equal(0, game.CountSent(PacketCode.CASTLE_SIEGE_LOT_ENTER));
        game.Step(0.5);
        game.Receive(PacketCode.CASTLE_SIEGE_LOT_STATE, static packet => packet.AddUInt8(UILandOfTrialsGuard.CONFIRM));
        game.Accept();
        Await(game, WorldLocation.LandOfTrials);
    }

    [Fact]
    public void The_remaining_time_from_the_server_shows_only_on_the_atoll_also_after_a_return()
    {
        using var game = TestGame.InTown();
        // Each map comes up twice, so that a text left over from the castle would show in town and
        // a display that works only once would fail on the return.
        foreach (var map in (int[])[World.TOWN, WorldLocation.CastleSiege, World.TOWN, WorldLocation.CastleSiege])
        {
            game.Warp(map, 114, 150);
            game.Receive(PacketCode.CASTLE_SIEGE_REMAIN_TIME, static packet => packet.AddUInt8(1).AddUInt8(45));
            // The two bytes 1 and 45 become "1:45" at the castle. In town the same packet must
            // leave no text at all.
            Assert.Equal(map == WorldLocation.CastleSiege ? ["1:45"] : [], game.Locate("UIUpperTimer").Texts);
        }
    }

    [Fact]
    public void The_mercenary_panel_is_visible_while_any_are_left()
    {
        using var game = TestGame.InTown();
        // One kind, of which none is left.
        game.Receive(PacketCode.CASTLE_SIEGE_MERCENARY_LIST, static packet => packet.AddUInt8(1).AddUInt32(9).AddUInt16(HARPOONER).AddString("").AddInt32(0));
        // An update for id 8, which is not in the list, changes nothing despite its amount of 5.
        // Id 9 is known: with 2 the panel appears, and with 0 it goes again.
        foreach (var (id, amount, isShown) in ((uint, int, bool)[])[(8, 5, false), (9, 2, true), (9, 0, false)])
        {
            game.Receive(PacketCode.CASTLE_SIEGE_MERCENARY_UPDATE, packet => packet.AddUInt32(id).AddInt32(amount));
            Assert.Equal(isShown, game.Locate<UICastleSiegeMercenary>().Texts.Contains($"{amount} left"));
        }
    }

    [Fact]
    public void The_first_click_on_a_button_uses_the_number_that_is_still_being_typed()
    {
        using var game = TestGame.InTown();
        game.Command("atoll").Command("coins 100000");
        var ark = AtTheArk(game).Type("_depositInput/_field", "700");
        // New coins must not reset the number.
        game.Player.Purse.Give(7);
        game.Step(0.5);
        ark.Click("_depositButton");
        game.Step(0.5);

        // The first click only reduces an excessive number to the maximum, so that the player sees what will be sent.
        Retype(game, ark, "_withdrawInput", "9");
        // Continues in the same field, so 9 becomes 900, more than the 700 in the vault. The first
        // click lowers it to 700 and sends nothing, and the second empties the vault.
        Game.Input.Type("00");
        game.Step();
        ark.Click("_withdrawButton");
        game.Step(0.5);
        Assert.Equal(700, StakeOf(game).Vault[Purse.COINS]);
        ark.Click("_withdrawButton");
        game.Step(0.5);
        Assert.Equal(0, StakeOf(game).Vault[Purse.COINS]);

        ark.Tab(UiCastleSiegeArk.MERCENARIES).Driver.Step(0.5);
        Hire("2");
        Assert.Equal(6, StakeOf(game).Mercenaries[HARPOONER]);
        // With six of eight hired, 9 is cut down to 2. The first click shows the price of 4.000
        // and buys nothing, and the click after it brings the number to eight.
        Hire("9");
        Assert.Equal((6, true), (StakeOf(game).Mercenaries[HARPOONER], ark.Texts.Contains("4.000")));
        ark.Click("_mercenaryButtonBuy");
        game.Step(0.5);
        Assert.Equal(8, StakeOf(game).Mercenaries[HARPOONER]);

        void Hire(string count)
        {
            Retype(game, ark, "_mercenaryInput", count);
            game.Step(0.2);
            ark.Click("_mercenaryButtonBuy");
            game.Step(0.5);
        }
    }

    [Fact]
    public void The_field_takes_over_the_quantity_of_mercenaries_that_the_server_offers()
    {
        using var game = TestGame.InTown();
        game.Command("atoll");
        var ark = AtTheArk(game).Tab(UiCastleSiegeArk.MERCENARIES);
        game.Step(0.5);
        // The numbers differ from what the realm would offer this guild, and nothing has been
        // typed, so the 3 in the field can come only from this packet.
        Quote(game, id: 1, hired: 0, most: 9, quantity: 3);
        Assert.Equal((3, true), (ark.Find<NumberInput>("_mercenaryInput").Value, ark.Find<Button>("_mercenaryButtonBuy").Interactable));
    }

    [Fact]
    public void A_gate_can_be_attacked_diagonally()
    {
        using var game = InSiege();
        var gate = All(game, GATE).Single(static gate => gate.Place.X == 164);
        Put(game, new(165.5f, 127.5f));
        game.Click(ViewportManager.FindUnit(gate.Index)!.Node);
        // The limit of five seconds makes the test fail when the player cannot reach the gate from
        // the corner.
        game.WaitUntil(() => gate.LifePercent < 100, 5);
    }

    [Fact]
    public void The_countdown_replaces_the_switches_and_messages_expire()
    {
        using var game = TestGame.InTown();
        var panel = game.Locate<UICastleSiege>();
        CrownTime(UICastleSiege.COUNTING);
        // The switch is reported while the crown is being counted, so its text must wait until the
        // count has stopped.
        game.Receive(PacketCode.CASTLE_SIEGE_SWITCH, static packet =>
            packet.AddUInt8(SECOND_SWITCH).AddBool(true).AddString("Odrec").AddString("Keelwardens"));
        game.Receive(PacketCode.CASTLE_SIEGE_PROGRESS, static packet => packet.AddUInt8(UICastleSiege.TAKEN).AddString("Odrec"));
        game.Step(3.5);
        // The bar has counted on from 45 seconds. The two texts are the message, which has not expired yet, and the count.
        Assert.Equal((48 / 60f, 2), (panel.Find<Bar>("_crownTimeProgress").Value, panel.Texts.Count()));
        Assert.Contains("The count stands at 48 of 60 seconds.", panel.Texts);
        CrownTime(UICastleSiege.STOPPED);
        game.Step(3);
        // After 6.5 seconds in all, the message has expired and the stopped count is gone, so the
        // switch's text is the one left. Index 1 in the packet is shown as "Switch 2".
        Assert.StartsWith("Switch 2", Assert.Single(panel.Texts));

        // Sends 45 seconds for either state; after COUNTING the client has to go on from there by
        // itself.
        void CrownTime(byte state) => game.Receive(PacketCode.CASTLE_SIEGE_CROWN_TIME, packet => packet.AddUInt8(state).AddInt32(45));
    }

    // Only the second pixel of the emblem is red. The emblem is four pixels from each edge of the flag.
    [Theory]
    [InlineData(0, 8, 204, 153, 0)]
    [InlineData(8, 1, 204, 153, 0)]
    [InlineData(1, 2, 77, 77, 77)]
    [InlineData(14, 13, 77, 77, 77)]
    [InlineData(5, 4, 255, 0, 0)]
    [InlineData(11, 11, 255, 255, 255)]
    public void A_flag_shows_the_emblem_on_grey_with_a_gold_border(int x, int y, byte red, byte green, byte blue) =>
        Assert.Equal(new Color(red, green, blue), AI_CastleSiegeManager.PaintFlag([0, 4, .. new byte[62]])[y * 16 + x]);
}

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

public class SiegeTests
{
    const ushort GATE = 44, STATUE = 45, TOWER = 46, SWITCH = 47, LEVER = 48, ARK = 49, HARPOONER = 50, CLERK = 52, GUARD = 53;
    const ushort PEARL = ItemId.BRIGHT_PEARL;

    /// <summary>The gate that leads back from the land of trials.</summary>
    const ushort GATE_HOME = 31;

    const int ATOLL = WorldLocation.CastleSiege;

    /// <summary>The pages of the clerk's window and the switches of the siege, counted from 0.</summary>
    const byte REGISTRATION = 1, SECOND_SWITCH = 1;

    static Castle CastleOf(TestGame game) => game.Realm.Kept<Castle>();
    static Castle.Stake StakeOf(TestGame game) => CastleOf(game).StakeOf(game.Realm.Get<Guilds>().Of(game.Player)!);
    static List<Being> Beings(TestGame game) => game.Realm.World.On(game.Realm.World.Map(WorldLocation.CastleSiege));
    static List<Creature> All(TestGame game, ushort id) => [.. Beings(game).OfType<Creature>().Where(one => one.Id == id && !one.IsDead)];
    static bool IsShieldShown => Game.Root.All<AI_CastleSiegeShield>().Single().Node.Children[0].Active;

    /// <summary>Puts the player somewhere, in full health.</summary>
    static void Put(TestGame game, Vector2 place)
    {
        game.Realm.World.Put(game.Player.Person!, place);
        game.Step(1.5).Command("heal");
    }

    /// <summary>Waits for something, and keeps the player alive meanwhile.</summary>
    static void Survive(TestGame game, Func<bool> until, double seconds = 60) => game.Until(() =>
    {
        game.Command("heal");
        return until();
    }, seconds);

    /// <summary>Takes the player to a thing of the castle, and clicks it.</summary>
    static void Use(TestGame game, Creature thing)
    {
        Put(game, thing.Place + new Vector2(1.5f, -1.5f));
        game.Click(ViewportManager.FindUnit(thing.Index)!.Node);
        game.Step(1.5);
    }

    /// <summary>Types a new number over the old one.</summary>
    static void Retype(TestGame game, Sight window, string input, string text)
    {
        window.Click($"{input}/_field").Find<TextField>($"{input}/_field").SelectAll();
        Game.Input.Type(text);
        game.Step();
    }

    /// <summary>Leaves the player so many pearls.</summary>
    static void KeepPearls(TestGame game, int count)
    {
        game.Player.Bags.Give(new Thing(PEARL, count + 1));
        game.Player.Bags.Take(new Thing(PEARL, game.Player.Bags.Count(PEARL) - count));
    }

    /// <summary>Waits until the player stands on a map and sees it.</summary>
    static void Await(TestGame game, ushort map)
    {
        game.AwaitMap(map);
        game.Step(2);
    }

    /// <summary>A player on the ground of a siege, which begins after five seconds.</summary>
    static TestGame InSiege(bool isHolder = false)
    {
        var game = TestGame.InTown();
        if (isHolder) game.Command("atoll");
        Await((TestGame)game.Command("event siege"), WorldLocation.CastleSiege);
        return game;
    }

    static Sight AtTheArk(TestGame game)
    {
        const ushort LANDING = 12;
        OutPacket.Create(PacketCode.WARP).AddUInt16(LANDING).Send();
        Await(game, WorldLocation.CastleSiege);
        game.TalkTo(ARK);
        return game.Step(0.5).Look<UiCastleSiegeArk>();
    }

    /// <summary>Whether there is a way from the camp to the crown, by the realm's cells.</summary>
    static bool IsBreached(Map map)
    {
        var seen = new HashSet<Vector2>();
        for (var open = new Stack<Vector2>([new(128.5f, 60.5f)]); open.TryPop(out var cell);)
            if (map.IsOpen(cell) && seen.Add(cell))
                foreach (var step in new[] { Vector2.UnitX, -Vector2.UnitX, Vector2.UnitY, -Vector2.UnitY }) open.Push(cell + step);
        return seen.Contains(new(128.5f, 124.5f));
    }

    [Fact]
    public void A_player_who_stands_about_is_told_again_what_to_do()
    {
        const string AIM = "Break the outer gate";

        using var game = TestGame.InTown();
        game.Command("event siege").Until(static () => CastleSiege.Instance.IsRunning);
        game.Step(9);
        ChatManager.Instance.FillList(ChatType.System, ids =>
            Assert.Contains(ids, static id => ChatManager.Instance.FindMessage(id)!.Message.StartsWith(AIM)));

        var told = new List<string>();
        using var listening = ChatManager.OnAddEventMessage.Listen((message, _) => told.Add(message));
        game.Step(15);
        Assert.StartsWith(AIM, Assert.Single(told));
        // A player who opens the map seems to look where to go, and is told at once.
        game.Open<UIMap>();
        game.Step(1);
        Assert.Equal(2, told.Count);
    }

    [Fact]
    public void The_task_under_the_corner_map_waits_during_a_siege_but_not_on_a_visit()
    {
        using var game = TestGame.InTown();
        AtTheArk(game);
        Assert.True(game.Look<UITutorialQuest>().IsShown);
        game.Command("event siege").Until(static () => CastleSiege.Instance.IsRunning);
        Assert.False(game.Step(1.5).Look<UITutorialQuest>().IsShown);
    }

    [Fact]
    public void The_map_shows_the_statues_that_stand_from_everywhere()
    {
        using var game = InSiege();
        game.Open<UIMap>();
        game.Until(() => Statues().Count == 3);
        game.Realm.World.Kill(All(game, STATUE)[0]);
        game.Step(0.5);
        Assert.Equal(All(game, STATUE).Select(static one => one.Place), Statues().Select(static mark => mark.Position));

        static List<UIMiniMapObject> Statues() =>
            [.. UIWindow.Find<UIMap>()!.Markers.Where(static mark => mark.Look == MarkerLook.OfData(MiniMapData.STATUE))];
    }

    [Fact]
    public void Nobody_stands_twice_in_the_field()
    {
        using var game = TestGame.InTown();
        game.Command("level 100").Command("found");
        // A guild of one player is helped by people of other guilds.
        game.Realm.Get<Guilds>().Of(game.Player)!.Members.RemoveAll(static member => !member.IsCharacter);
        game.Command("event siege");
        Await(game, WorldLocation.CastleSiege);
        game.Step(5).Command("breach").Step(1);
        Assert.Distinct(Beings(game).OfType<Person>().Select(static person => person.Name));
    }

    [Fact]
    public void Auto_hunt_goes_around_the_wall_to_a_gate()
    {
        using var game = InSiege();
        game.Step(6);
        var gate = All(game, GATE)[0];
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
        var guards = game.Realm.World.Near<Person>(gate, 10).FindAll(static one => one is { Player: null, Follows: null });
        Put(game, gate.Place - new Vector2(0, 2.5f));
        game.Click(ViewportManager.FindUnit(gate.Index)!.Node);
        game.Step(4);
        Assert.NotEmpty(guards);
        Assert.All(guards, guard => Assert.InRange(guard.DistanceTo(gate), 0, 4));
    }

    [Fact]
    public void A_click_on_the_map_behind_a_closed_gate_leads_up_to_it()
    {
        using var game = InSiege();
        var picture = game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        game.Until(() => picture.Clicked is not null);
        picture.Clicked!(new(128, 77));
        game.Step(8);
        Assert.InRange(game.Player.Person!.Place.Y, 68, 74);
    }

    /// <summary>Founds a guild, registers it with the clerk, and returns the clerk's window.</summary>
    static Sight SignUp(TestGame game)
    {
        game.Command("found").TalkTo(CLERK);
        var clerk = game.Look<UICastleSiegeNPC>().Tab(REGISTRATION).Click("_registerGuildButton");
        game.Accept();
        game.Step(0.5).Accept();
        return clerk;
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_clerk_shows_that_a_guild_is_ready_and_calls_after_whoever_has_turned_away(bool isLeaving)
    {
        using var game = TestGame.InTown();
        var clerk = SignUp(game);
        if (isLeaving) game.Strike(Key.Escape);
        var told = new List<string>();
        using var listening = ChatManager.AddMessageEvent.Listen(id => told.Add(ChatManager.Instance.FindMessage(id)!.Message));
        // The clerk takes pennants for a minute.
        game.Step(65);
        Assert.Equal(isLeaving, told.Exists(static line => line.StartsWith("Your guild is ready")));
        Assert.Equal((!isLeaving, !isLeaving), (clerk.IsShown, clerk.Find<Button>("_enterButton").Interactable));
        // This stage follows the one for pennants, and does not reach back to the morning.
        if (!isLeaving) Assert.DoesNotContain("00:00", clerk.Text("_startDateText"));
    }

    [Fact]
    public void A_player_who_has_turned_away_may_fetch_pennants_however_long_that_takes()
    {
        using var game = TestGame.InTown();
        var clerk = SignUp(game);
        game.Strike(Key.Escape);
        game.Step(65);
        game.Player.Bags.Give(new Thing(Item.Pennant, 2));
        // By turns, the clerk waits for the pennants and lets the player go without handing them in.
        foreach (var isReady in new[] { false, true, false })
        {
            game.TalkTo(CLERK);
            Assert.Equal(isReady, clerk.Find<Button>("_enterButton").Interactable);
        }
        clerk.Tab(REGISTRATION).Type("_registerSignInput/_field", "2").Click("_registerSignButton");
        game.Accept();
        game.Step(0.5);
        Assert.Equal((0, true), (game.Player.Bags.Count(Item.Pennant), clerk.Find<Button>("_enterButton").Interactable));
    }

    [Fact]
    public void Whoever_has_come_with_pennants_when_the_time_is_up_may_still_hand_them_in()
    {
        using var game = TestGame.InTown();
        var clerk = SignUp(game);
        game.Player.Bags.Give(new Thing(Item.Pennant, 2));
        game.Step(65);
        clerk.Type("_registerSignInput/_field", "2");
        // News of the siege leaves the typed number as it is.
        game.Realm.Get<CastleAnswers>().SendNews();
        game.Step(0.5);
        clerk.Click("_registerSignButton");
        game.Accept();
        game.Step(0.5);
        Assert.Equal((0, true), (game.Player.Bags.Count(Item.Pennant), clerk.Find<Button>("_enterButton").Interactable));
    }

    [Fact]
    public void The_castle_is_taken_from_the_clerk_to_the_crown_and_is_kept()
    {
        const int SCORE_OF_A_WAR = 500, TRIBUTE = 50_000;

        using var game = TestGame.InTown();
        game.Command("found").TalkTo(CLERK);
        var score = game.Realm.Get<Guilds>().Of(game.Player)!.Score;
        var clerk = game.Look<UICastleSiegeNPC>();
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
        Assert.Equal(1, game.Player.Bags.Count(Item.Pennant));
        clerk.Click("_enterButton");
        game.Accept();

        Await(game, WorldLocation.CastleSiege);
        var map = game.Player.Person!.Map;
        var emblem = AI_CastleSiegeManager.Emblem;
        Assert.Equal(4, game.Realm.Get<Companions>().Following(game.Player).Count);
        Assert.NotNull(CastleSiege.Instance.EnvironmentEffect);
        Assert.NotNull(emblem);

        Put(game, new(128, 71));
        var gate = ViewportManager.FindUnit(All(game, GATE)[0].Index)!;
        // The gate can be pressed on either end.
        Assert.InRange(gate.Collider!.GetExtents().X, 2, 3);
        game.Click(gate.Node);
        // One of the six gates falls.
        Survive(game, () => All(game, GATE).Count == 5);
        // A tower shoots at whoever comes near.
        Put(game, new(160, 96));
        game.Until(static () => Game.Root.All<Projectile>().Any(static shot => shot.IsOn && shot.Node.Name.StartsWith("CastleSiegeTower")));
        // A gate of the middle ring and one of the inner ring are still in the way.
        foreach (var z in new[] { 128, 110 })
        {
            Assert.False(IsBreached(map));
            game.Realm.World.Kill(All(game, GATE).First(gate => gate.Place.Y == z));
        }
        Assert.True(IsBreached(map));

        // The statues lock the switches, and the switches shield the crown.
        Use(game, All(game, SWITCH)[0]);
        Assert.False(game.Look<UICastleSiege>().IsShown);
        Assert.False(CastleSiege.IsCrownAvailable(ViewportManager.FindCreature(All(game, CastleSiege.CROWN)[0].Index)));
        foreach (var statue in All(game, STATUE)) game.Realm.World.Kill(statue);
        Use(game, All(game, SWITCH)[0]);
        Assert.True(IsShieldShown);
        Use(game, All(game, SWITCH)[1]);
        Assert.False(IsShieldShown);

        // Two critical hits at once would slay a beginner before the crown is taken.
        game.Player.Person!.MaxLife = 10_000;
        Use(game, All(game, CastleSiege.CROWN)[0]);
        Assert.Contains($"{game.Player.Character.Name} is taking the crown", game.Look<UICastleSiege>().Texts);
        Survive(game, static () => !CastleSiege.Instance.IsRunning, 120);
        Assert.NotSame(emblem, AI_CastleSiegeManager.Emblem);

        Await(game, World.TOWN);
        game.Restart();
        Assert.True(game.Realm.Get<CastleAnswers>().Holds(game.Player));
        Assert.Equal(score + SCORE_OF_A_WAR, game.Realm.Get<Guilds>().Of(game.Player)!.Score);
        Assert.Equal(TRIBUTE, StakeOf(game).Vault[Purse.COINS]);
        Assert.Equal(0, CastleOf(game).WorkOf(WorkKind.Gate, 0).Health);
    }

    [Long, Theory]
    [InlineData(CharacterClass.DarkWizard, "level 1")]
    [InlineData(CharacterClass.DarkKnight, "hero")]
    public void The_castle_is_taken_by_clicks_alone_within_a_few_minutes(byte classId, string growth)
    {
        using var game = TestGame.InTown(classId);
        Await((TestGame)game.Command(growth).Command("event siege"), WorldLocation.CastleSiege);
        var hand = new ByHand(game);
        var panel = game.Look<UICastleSiege>();
        var gates = All(game, GATE).Where(static gate => gate.Place is { X: >= 128, Y: <= 128 }).ToList();
        // What stands in the way to the crown along the eastern side.
        List<Creature> works = [gates[0], gates[1], .. All(game, STATUE).OrderByDescending(static statue => statue.Place.X), gates[2]];

        hand.Play(Choose, static () => !CastleSiege.Instance.IsRunning);
        Assert.True(game.Realm.Get<CastleAnswers>().Holds(game.Player));

        Being Choose(Person me) => (Being?)hand.FoeOf(me, 5) ?? works.Find(static work => !work.IsDead) ?? Throne();

        // The two switches lower the shield, and then the crown can be taken.
        Creature Throne()
        {
            if (!AI_CastleSiegeManager.IsCrownShield) return All(game, CastleSiege.CROWN)[0];
            var isFirstHeld = panel.Texts.Any(static text => text.StartsWith("Switch 1"));
            return All(game, SWITCH)[isFirstHeld ? 1 : 0];
        }
    }

    [Long, Theory]
    [InlineData(CharacterClass.DarkWizard, "level 12")]
    [InlineData(CharacterClass.DarkKnight, "level 30")]
    [InlineData(CharacterClass.Elf, "level 60")]
    public void The_castle_is_held_by_clicks_alone(byte classId, string growth)
    {
        using var game = TestGame.InTown(classId);
        Await((TestGame)game.Command(growth).Command("atoll").Command("event siege"), WorldLocation.CastleSiege);
        var hand = new ByHand(game);
        var crown = All(game, CastleSiege.CROWN)[0];
        Put(game, new(130, 126));
        hand.Play(Choose, static () => !CastleSiege.Instance.IsRunning);
        Assert.True(game.Realm.Get<CastleAnswers>().Holds(game.Player));

        // Foes at the crown come first, and the player stays near it.
        Being? Choose(Person me)
        {
            if ((hand.FoeOf(crown, 9) ?? hand.FoeOf(me, 8)) is { } foe) return foe;
            return me.DistanceTo(crown) > 5 ? crown : null;
        }
    }

    [Fact]
    public void The_event_window_takes_only_a_guild_that_is_ready_and_no_warp_leads_past_the_gates()
    {
        using var game = TestGame.InTown();
        game.Command("found");
        Enter();
        game.Step(2);
        Assert.Equal(World.TOWN, WorldManager.World);
        game.Realm.Get<CastleAnswers>().Admit(game.Realm.Get<Guilds>().Of(game.Player)!);
        Enter();
        Await(game, WorldLocation.CastleSiege);
        game.Warp(ATOLL, 114, 150);
        Assert.True(game.Player.Person!.Map.IsSafe(game.Player.Person.Place));

        static void Enter()
        {
            const byte SIEGE = 0, FIRST_TIER = 0;
            OutPacket.Create(PacketCode.EVENT_ENTER).AddUInt8(EventListing.GUILD_WARS).AddUInt8(SIEGE).AddUInt8(FIRST_TIER).Send();
        }
    }

    [Fact]
    public void Raiders_take_a_castle_that_nobody_defends_and_not_what_was_built_there()
    {
        using var game = InSiege(isHolder: true);
        CastleOf(game).WorkOf(WorkKind.Gate, 0).Levels[Improvement.Armour.Id] = 2;
        Put(game, new(130, 126));
        var alarms = new List<string>();
        using var listening = ChatManager.AddMessageEvent.Listen(id =>
        {
            if (ChatManager.Instance.FindMessage(id) is { } line && line.Color == Theme.Bad) alarms.Add(line.Message);
        });
        game.Until(static () => !CastleSiege.Instance.IsRunning, 200);
        Assert.Contains("The raiders have broken through: South gate, outer ring", alarms);
        Assert.Contains(alarms, static line => line.Contains("is taking the crown!"));
        Assert.StartsWith("The crown is lost to", alarms[^1]);
        Assert.False(game.Realm.Get<CastleAnswers>().Holds(game.Player));
        Assert.Equal(0, CastleOf(game).WorkOf(WorkKind.Gate, 0).LevelOf(Improvement.Armour));
        game.Command("atoll");
        Assert.Equal(2, CastleOf(game).WorkOf(WorkKind.Gate, 0).LevelOf(Improvement.Armour));
    }

    [Fact]
    public void A_player_who_has_joined_the_towns_holders_defends_the_castle_against_another_guild()
    {
        using var game = TestGame.InTown();
        var castle = game.Realm.Get<CastleAnswers>();
        game.Realm.Get<Guilds>().Join(castle.Owner, game.Player.Person!);
        Await((TestGame)game.Command("event siege"), WorldLocation.CastleSiege);
        Assert.True(castle.Holds(game.Player));
        game.Step(6).Command("verdict lost").Step(1);
        Assert.False(castle.Holds(game.Player));
    }

    [Fact]
    public void The_holders_work_the_levers_call_their_mercenaries_and_hold_out()
    {
        using var game = InSiege(isHolder: true);
        Use(game, All(game, LEVER)[0]);
        var lever = game.Look<UICastleSiegeGateSwitch>().Click("_button");
        game.Step(0.5);
        Assert.Equal(("Close the gate", true), (lever.Text("_button"), WorldManager.IsWalkZone(128, 74, WorldManager.POINT)));
        lever.Click("_button");
        game.Step(0.5);
        Assert.Equal(("Open the gate", false), (lever.Text("_button"), WorldManager.IsWalkZone(128, 74, WorldManager.POINT)));
        game.Strike(Key.Escape);

        var panel = game.Look<UICastleSiegeMercenary>().Click("_useButton");
        game.Step(0.5);
        var called = Assert.Single(All(game, HARPOONER));
        // A mercenary walks about, and so must not close the ground under its feet.
        Assert.Equal(("3 left", true), (panel.Text("_amountText"), WorldManager.IsWalkZone(called.Place.X, called.Place.Y, WorldManager.POINT)));
        Assert.Equal("Halberdier", panel.Click("_previousButton").Text("_nameText"));
        game.Until(() =>
        {
            var raiders = Beings(game).OfType<Person>().Where(static person => person is { Player: null, Follows: null });
            foreach (var raider in raiders) game.Realm.World.Kill(raider);
            return !CastleSiege.Instance.IsRunning;
        });
        Assert.True(game.Realm.Get<CastleAnswers>().Holds(game.Player));
        Assert.Equal(3, StakeOf(game).Mercenaries[HARPOONER]);
        Assert.False(panel.IsShown);
    }

    [Fact]
    public void The_holders_enter_the_trials_without_a_clock_and_a_gate_leads_home()
    {
        using var game = TestGame.InTown();
        game.Command("atoll").TalkTo(GUARD);
        game.Look<UILandOfTrialsGuard>().Click("_enterButton");
        Await(game, WorldLocation.LandOfTrials);
        Assert.False(game.Look("UIUpperTimer").IsShown);
        OutPacket.Create(PacketCode.GATE_USE).AddUInt16(GATE_HOME).Send();
        Await(game, World.TOWN);
    }

    [Theory]
    [InlineData("warp", false)]
    [InlineData("link", false)]
    [InlineData("warp", true)]
    [InlineData("link", true)]
    public void Leaving_a_siege_leaves_nothing_behind(string way, bool isHolder)
    {
        using var game = InSiege(isHolder);
        if (!isHolder) game.Command("breach");
        game.Step(7);
        game.LeaveEvent(WorldLocation.CastleSiege, way);

        Assert.True(IsBreached(game.Realm.World.Map(WorldLocation.CastleSiege)));
        Assert.False(game.Look<UICastleSiege>().IsShown || game.Look<UICastleSiegeMercenary>().IsShown);
        Assert.Equal((false, null), (CastleSiege.Instance.IsRunning, CastleSiege.Instance.EnvironmentEffect));
    }

    [Fact]
    public void A_player_who_dies_at_the_crown_lets_go_of_it_and_wakes_in_the_siege()
    {
        using var game = InSiege();
        game.Command("breach").Step(2);
        game.Realm.World.Kill(game.Player.Person!);
        game.Step(2);
        Assert.False(game.Look<UICastleSiege>().Find<Element>("_crownTime").Visible);
        game.Until(() => game.Player.Person is { IsDead: false });
        game.Step(2);
        Assert.Equal(WorldLocation.CastleSiege, WorldManager.World);
        Assert.True(CastleSiege.Instance.IsRunning);
        Assert.True(game.Look("UIUpperTimer").IsShown);
        Assert.NotNull(CastleSiege.Instance.EnvironmentEffect);
    }

    /// <summary>Offers so many mercenaries of a kind for nothing.</summary>
    static void Quote(TestGame game, uint id, long hired, long most, long quantity)
    {
        const byte NO_COSTS = 0;
        game.Receive(PacketCode.CASTLE_SIEGE_ARK_MERCENARY_DATA, packet => packet.AddUInt32(id).AddUInt16(HARPOONER).AddString("")
            .AddInt64(hired).AddInt64(most).AddInt64(quantity).AddUInt8(NO_COSTS).AddUInt8(ArkButton.AVAILABLE));
    }

    [Fact]
    public void What_the_ark_takes_is_paid_and_kept()
    {
        using var game = TestGame.InTown();
        game.Command("atoll");
        game.Player.Bags.Give(Thing.Coins(100_000));
        KeepPearls(game, 1);
        var coins = game.Player.Purse.Coins;
        var ark = AtTheArk(game);
        Press("_depositButton", "_depositInput", "700");
        Press("_withdrawButton", "_withdrawInput", "200");
        Assert.Contains("500 / 2.000.000.000", ark.Texts);

        Turn(UiCastleSiegeArk.MERCENARIES);
        Retype(game, ark, "_mercenaryInput", "2");
        game.Step(0.5);
        Assert.Contains("4.000", ark.Texts);
        Press("_mercenaryButtonBuy");
        Assert.Contains("6 / 8", ark.Texts);

        // Other servers may offer fewer mercenaries than were asked for.
        game.Unanswered.Add(PacketCode.CASTLE_SIEGE_ARK_MERCENARY_DATA);
        Retype(game, ark, "_mercenaryInput", "2");
        Quote(game, HARPOONER, hired: 6, most: 8, quantity: 1);
        Assert.True(ark.Find<Button>("_mercenaryButtonBuy").Interactable);
        // When no price comes for a number, the field goes back to the last number that has one.
        Retype(game, ark, "_mercenaryInput", "2");
        game.Step(16);
        Assert.Equal((1, true), (ark.Find<NumberInput>("_mercenaryInput").Value, ark.Find<Button>("_mercenaryButtonBuy").Interactable));
        game.Unanswered.Clear();

        // One gate of these holders lies in ruins, and another one is damaged.
        Turn(UiCastleSiegeArk.GATES);
        Choose(1);
        Press("_buyButton");
        Choose(3);
        Assert.Contains("9.000 / 20.000", ark.Texts);
        Press("_repairButton");
        Press("UiArkUpgradeItem/Button");
        var dialog = game.Look<UiArkUpgrade>().Click("_upgradeButton");
        game.Step(0.5);
        Assert.Equal(("Armour [1 / 3]", false), (dialog.Text("_nameText"), dialog.Find<Button>("_upgradeButton").Interactable));

        game.Restart();
        // Paid: the coins in the vault, two mercenaries, a new gate, a repair and an upgrade.
        Assert.Equal((coins - 500 - 4000 - 8000 - 4400 - 5000, 0), (game.Player.Purse.Coins, game.Player.Bags.Count(PEARL)));
        Assert.Equal((500, 6), (StakeOf(game).Vault[Purse.COINS], StakeOf(game).Mercenaries[HARPOONER]));
        Assert.Equal((100, 1), (CastleOf(game).WorkOf(WorkKind.Gate, 1).Health, CastleOf(game).WorkOf(WorkKind.Gate, 3).LevelOf(Improvement.Armour)));

        void Press(string button, string? input = null, string text = "")
        {
            if (input is not null) ark.Type($"{input}/_field", text);
            ark.Click(button);
            game.Step(0.5);
        }

        void Turn(int tab) => ark.Tab(tab).Visitor.Step(0.5);

        void Choose(int gate)
        {
            game.Click(ark.Node.All<UiArkGateStatue>()[gate]);
            game.Step(0.5);
        }
    }

    [Fact]
    public void The_ark_refuses_strangers_and_what_it_does_not_hold()
    {
        using var game = TestGame.InTown();
        Assert.False(AtTheArk(game).IsShown);
        var coins = game.Player.Purse.Coins;
        Transfer(ArkVault.DEPOSIT, 1);
        game.Command("atoll").TalkTo(ARK);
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
    public void A_guest_pays_the_masters_price_for_the_trials_and_is_sent_home_in_time()
    {
        using var game = TestGame.InTown();
        game.Command("atoll").TalkTo(GUARD);
        var guard = game.Look<UILandOfTrialsGuard>().Click("_currencySwitch/_next").Click("_timeSwitch/_next");
        Retype(game, guard, "_priceInput", "2");
        guard.Click("_saveButton");
        game.Step(0.5).Strike(Key.Escape);
        Assert.Equal(new(IsOpen: true, PEARL, Price: 2, Seconds: 1800), CastleOf(game).Trials);

        var rival = game.Realm.Get<CastleAnswers>().Rival;
        CastleOf(game).OwnerId = rival.Id;
        game.TalkTo(GUARD);
        Assert.Equal("You can go down to the land of trials from level 95 on.", game.Step(0.5).PopUp.Text);
        game.Accept();

        game.Command("level 95");
        KeepPearls(game, 1);
        game.TalkTo(GUARD);
        Assert.Contains("You have only 1.", guard.Texts);
        guard.Click("_enterButton");
        Assert.Equal("You cannot pay what the entrance costs.", game.Step(0.5).PopUp.Text);
        game.Accept();
        KeepPearls(game, 2);

        // Nobody pays a price unseen: neither a master who has just lost the castle, nor a guest after the price has risen.
        CastleOf(game).OwnerId = game.Realm.Get<Guilds>().Of(game.Player)!.Id;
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
        guard.Click("_enterButton");
        Await(game, WorldLocation.LandOfTrials);
        Assert.Equal(0, game.Player.Bags.Count(PEARL));
        Assert.Equal(2, CastleOf(game).StakeOf(rival).Vault[PEARL]);
        Assert.True(game.Look("UIUpperTimer").IsShown);

        game.Command("die").Until(() => game.Player.Person is { IsDead: true });
        game.Until(() => game.Player.Person is { IsDead: false });
        Assert.Equal((WorldLocation.LandOfTrials, true), (game.Player.Character.World, game.Step(1).Look("UIUpperTimer").IsShown));

        // A guest who leaves can use the rest of the time later.
        OutPacket.Create(PacketCode.GATE_USE).AddUInt16(GATE_HOME).Send();
        Await(game, World.TOWN);
        Assert.False(game.Look("UIUpperTimer").IsShown);
        game.TalkTo(GUARD);
        guard.Click("_enterButton");
        Await(game, WorldLocation.LandOfTrials);
        game.Player.Character.Kept<TrialsAnswers.Stay>().Seconds = 2;
        Await(game, World.TOWN);
        Assert.False(game.Look("UIUpperTimer").IsShown);
    }

    [Fact]
    public void Refused_terms_do_not_change_what_the_next_save_sends()
    {
        using var game = TestGame.InTown();
        game.Command("atoll").TalkTo(GUARD);
        var guard = game.Look<UILandOfTrialsGuard>().Click("_currencySwitch/_next");
        foreach (var (price, currency) in ((string, ushort)[])[("9000", Purse.COINS), ("2", PEARL)])
        {
            Retype(game, guard, "_priceInput", price);
            guard.Click("_saveButton");
            game.Step(0.5);
            Assert.Equal(currency, CastleOf(game).Trials.Currency);
        }
    }

    [Fact]
    public void The_guard_turns_guests_away_from_a_closed_way_and_only_asks_a_member()
    {
        using var game = TestGame.InTown();
        CastleOf(game).Trials = new(IsOpen: false);
        game.Command("level 95").TalkTo(GUARD);
        Assert.False(game.Look<UILandOfTrialsGuard>().IsShown);
        Assert.Contains("The holders of the castle have closed the way to the trials.", game.Look().Texts);

        game.Command("atoll");
        game.Receive(PacketCode.CASTLE_SIEGE_LOT_STATE, static packet => packet.AddUInt8(UILandOfTrialsGuard.CONFIRM));
        game.Cancel();
        Assert.Equal(0, game.CountSent(PacketCode.CASTLE_SIEGE_LOT_ENTER));
        game.Step(0.5);
        game.Receive(PacketCode.CASTLE_SIEGE_LOT_STATE, static packet => packet.AddUInt8(UILandOfTrialsGuard.CONFIRM));
        game.Accept();
        Await(game, WorldLocation.LandOfTrials);
    }

    [Fact]
    public void The_servers_own_clock_shows_on_the_atoll_only_and_again_after_a_change_of_map()
    {
        using var game = TestGame.InTown();
        foreach (var map in (int[])[World.TOWN, ATOLL, World.TOWN, ATOLL])
        {
            game.Warp(map, 114, 150);
            game.Receive(PacketCode.CASTLE_SIEGE_REMAIN_TIME, static packet => packet.AddUInt8(1).AddUInt8(45));
            Assert.Equal(map == ATOLL ? ["1:45"] : [], game.Look("UIUpperTimer").Texts);
        }
    }

    [Fact]
    public void The_mercenaries_show_while_one_is_left()
    {
        using var game = TestGame.InTown();
        // One kind, of which none is left.
        game.Receive(PacketCode.CASTLE_SIEGE_MERCENARY_LIST, static packet => packet.AddUInt8(1).AddUInt32(9).AddUInt16(HARPOONER).AddString("").AddInt32(0));
        foreach (var (id, amount, isShown) in ((uint, int, bool)[])[(8, 5, false), (9, 2, true), (9, 0, false)])
        {
            game.Receive(PacketCode.CASTLE_SIEGE_MERCENARY_UPDATE, packet => packet.AddUInt32(id).AddInt32(amount));
            Assert.Equal(isShown, game.Look<UICastleSiegeMercenary>().Texts.Contains($"{amount} left"));
        }
    }

    [Fact]
    public void A_number_that_is_still_being_typed_counts_at_the_first_click()
    {
        using var game = TestGame.InTown();
        game.Command("atoll").Command("coins 100000");
        var ark = AtTheArk(game).Type("_depositInput/_field", "700");
        // Coins that come in meanwhile leave the number as it is.
        game.Player.Purse.Give(7);
        game.Step(0.5);
        ark.Click("_depositButton");
        game.Step(0.5);

        // A number that is too high becomes all that there is. The player shall see that before it is sent.
        Retype(game, ark, "_withdrawInput", "9");
        Game.Input.Type("00");
        game.Step();
        ark.Click("_withdrawButton");
        game.Step(0.5);
        Assert.Equal(700, StakeOf(game).Vault[Purse.COINS]);
        ark.Click("_withdrawButton");
        game.Step(0.5);
        Assert.Equal(0, StakeOf(game).Vault[Purse.COINS]);

        ark.Tab(UiCastleSiegeArk.MERCENARIES).Visitor.Step(0.5);
        Hire("2");
        Assert.Equal(6, StakeOf(game).Mercenaries[HARPOONER]);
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
    public void As_many_mercenaries_are_hired_as_the_server_names()
    {
        using var game = TestGame.InTown();
        game.Command("atoll");
        var ark = AtTheArk(game).Tab(UiCastleSiegeArk.MERCENARIES);
        game.Step(0.5);
        Quote(game, id: 1, hired: 0, most: 9, quantity: 3);
        Assert.Equal((3, true), (ark.Find<NumberInput>("_mercenaryInput").Value, ark.Find<Button>("_mercenaryButtonBuy").Interactable));
    }

    [Fact]
    public void A_gate_is_struck_across_a_corner()
    {
        using var game = InSiege();
        var gate = All(game, GATE).Single(static gate => gate.Place.X == 164);
        Put(game, new(165.5f, 127.5f));
        game.Click(ViewportManager.FindUnit(gate.Index)!.Node);
        game.Until(() => gate.Health < 100, 5);
    }

    [Fact]
    public void The_countdown_covers_the_switches_and_messages_end_by_themselves()
    {
        using var game = TestGame.InTown();
        var panel = game.Look<UICastleSiege>();
        CrownTime(UICastleSiege.COUNTING);
        game.Receive(PacketCode.CASTLE_SIEGE_SWITCH, static packet =>
            packet.AddUInt8(SECOND_SWITCH).AddBool(true).AddString("Odrec").AddString("Keelwardens"));
        game.Receive(PacketCode.CASTLE_SIEGE_PROGRESS, static packet => packet.AddUInt8(UICastleSiege.TAKEN).AddString("Odrec"));
        game.Step(3.5);
        // The bar went on from 45 seconds, and the message has still to end: it and the count are the two texts.
        Assert.Equal((48 / 60f, 2), (panel.Find<Bar>("_crownTimeProgress").Value, panel.Texts.Count()));
        Assert.Contains("The count stands at 48 of 60 seconds.", panel.Texts);
        CrownTime(UICastleSiege.STOPPED);
        game.Step(3);
        Assert.StartsWith("Switch 2", Assert.Single(panel.Texts));

        void CrownTime(byte state) => game.Receive(PacketCode.CASTLE_SIEGE_CROWN_TIME, packet => packet.AddUInt8(state).AddInt32(45));
    }

    // Only the second field of the emblem is painted, in red. The emblem lies four pixels from each edge of the flag.
    [Theory]
    [InlineData(0, 8, 204, 153, 0)]
    [InlineData(8, 1, 204, 153, 0)]
    [InlineData(1, 2, 77, 77, 77)]
    [InlineData(14, 13, 77, 77, 77)]
    [InlineData(5, 4, 255, 0, 0)]
    [InlineData(11, 11, 255, 255, 255)]
    public void A_flag_shows_the_emblem_on_grey_in_gold(int x, int y, byte red, byte green, byte blue) =>
        Assert.Equal(new Color(red, green, blue), AI_CastleSiegeManager.Paint([0, 4, .. new byte[62]])[y * 16 + x]);
}

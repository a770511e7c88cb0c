/*
 * Runs a game with its realm and client together and checks what the realm does for a player: bags
 * and purse, events, NPCs, gates and chat commands. The constructor adds a Listener to the realm
 * of _game after the player has entered, and its handlers note events in News and Deeds for the
 * tests to compare. Input goes in as commands, clicks or packets, and a step lets realm and client
 * work on it before results are read. Several tests also compare the client's managers with the
 * realm's bags.
 */
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

/// <summary>What the realm provides for its subjects: hooks, bags, NPCs and commands.</summary>
public sealed class SubjectTests : IDisposable
{
    const int PRICE_PER_USE = 3000;

    const ushort PEARL = 7190, SWORD = 1, LETTER = 7186, TOVRA = 6706;

    readonly TestGame _game = TestGame.InTown();
    readonly Listener _listener;

    sealed class Listener : Answers
    {
        public Listener(PracticeRealm realm) : base(realm)
        {
            OnEntered(_ => News.Add("windows"));
            OnEntered(_ => News.Add("skills"), HookOrder.Skills);
            OnFirstEntered(_ => News.Add("first"));
            OnMonsterKilled((_, creature) => News.Add($"killed {creature.Id}"));
            OnLeft(player => News.Add($"left {player.Person?.Name}"));
            OnDeed((_, deed) => Deeds.Add(deed));
            // The result of TryPay decides about the letter: true consumes one, false leaves the
            // stack as it was.
            OnItemUsed(LETTER, (player, _) => player.Purse.TryPay(PRICE_PER_USE));
        }

        public List<string> News { get; } = [];
        public List<Deed> Deeds { get; } = [];

        /// <summary>
        /// Registering a talk also places an NPC for the role in town, which the test with the
        /// twenty Millers relies on.
        /// </summary>
        public void AddNpc(Role role) => OnTalk(role, (player, _) => News.Add($"talked {player.IsAt(role.Name)}"));
    }

    public SubjectTests() => _listener = new(_game.Realm);

    public void Dispose() => _game.Dispose();

    Bags Bags => _game.Player.Bags;

    /// <summary>Checks that client and realm have the same items in the inventory.</summary>
    void AssertInventoriesMatch()
    {
        // The client learns of changes in a step, so one must come before the comparison. Slot, id
        // and a third number must agree in the same order. The client keeps that number as
        // Durability: it is the remaining durability if the thing has one, otherwise its count.
        _game.Step();
        Assert.Equal(
            Bags.In(StorageType.Inventory)
                .Select(static one => ((int)one.Spot.Slot, one.Thing.Id, one.Thing.WithCalculatedValues().Durability?.Now ?? (int)one.Thing.Count)),
            InventoryManager.Instance.GetItems().Select(static one => (one.Key, one.Value.Id, one.Value.Durability)));
    }

    /// <summary>Runs a chat command, and returns the lines after the one that repeats it.</summary>
    List<string> Run(string command)
    {
        var lines = new List<string>();
        using var listening = ChatManager.AddMessageEvent.Listen(id => lines.Add(ChatManager.Instance.FindMessage(id)!.Message));
        _game.Command(command);
        // Needs at least one line: the slice throws if the command has written nothing.
        return lines[1..];
    }

    [Fact]
    public void Bags_stack_items_respect_pages_and_undo_incomplete_changes()
    {
        // A stack holds 100 pearls. The 150 become 100 and 50, the 60 fill up the second stack and
        // leave 10, and the 5 with the BIND flag stay apart.
        Assert.True(Bags.Give(new(PEARL, 150), new(PEARL, 60), new Thing(PEARL, 5).WithFlags(ItemChainedFlag.BIND)));
        Assert.Equal([100, 100, 10, 5], Bags.In(StorageType.Inventory).Where(static one => one.Thing.Id == PEARL).Select(static one => one.Thing.Count));
        var free = Bags.FreeSlots(StorageType.Inventory).Count();
        var coins = _game.Player.Purse.Coins;
        _listener.Deeds.Clear();

        // Each of these three changes has a part that could succeed and one that cannot: a sword
        // more than there are free slots, a coin more than the purse holds, a pearl more than the
        // 215. The possible part must be undone as well.
        Assert.False(Bags.Give(Thing.Coins(9), new(SWORD, free + 1)));
        Assert.False(Bags.Take(new(PEARL, 200), Thing.Coins(coins + 1)));
        Assert.False(Bags.TryTransaction(() => _game.Player.Purse.TryPay(1) && Bags.Take(new Thing(PEARL, 216))));
        Assert.False(_game.Player.Purse.TryPay(-1) || _game.Player.Purse.Give(-1) || _game.Player.Purse.Give(long.MaxValue));
        Assert.True(Bags.HasRoom(new Thing(SWORD, free)));
        // None of these calls has changed anything.
        Assert.Equal(215, Bags.Count(PEARL));
        Assert.Equal(0, Bags.Count(SWORD));
        Assert.Equal(coins, _game.Player.Purse.Coins);
        Assert.Empty(_listener.Deeds);
        AssertInventoriesMatch();

        // Removed items make room for new ones.
        Assert.True(Bags.TryTransaction(() => _game.Player.Purse.TryPay(7, PEARL) && Bags.Give(new Thing(SWORD, free + 1))));
        // Seven pearls free a slot only if the stack of 5 is emptied and 2 come from another one.
        // Taken from the stack of 10, they would leave 3 and no room for the last sword. The deeds
        // must appear once each, in the order of the changes.
        Assert.Equal([new(Deed.SPEND, PEARL, 7), new(Deed.GET, SWORD, free + 1)], _listener.Deeds);

        Assert.True(Bags.AddPage(StorageType.Inventory) && Bags.Give(new(SWORD), new(TOVRA)));
        AssertInventoriesMatch();
        // The sword is in the first slot of the new page, and the tovra behind the slots of active tovras.
        Assert.Equal(1, InventoryManager.Instance.Expansions);
        // The bags were full before the page was added, and slots count from zero, so this is the
        // first index after the first page.
        Assert.Equal(SWORD, InventoryManager.Instance.GetItemID(Bags.SLOTS_PER_PAGE));
        Assert.Equal(TOVRA, TovraManager.Instance.GetItemID(TovraManager.TYPES));
    }

    [Fact]
    public void An_item_is_only_consumed_if_it_could_be_used()
    {
        // The coins are enough for one use, but not for two.
        var coins = _game.Player.Purse.Coins;
        Assert.InRange(coins, PRICE_PER_USE, 2 * PRICE_PER_USE - 1);
        Bags.Replace(Spot.InBag(29), new(LETTER, 5));
        // Both uses are sent before the step, and the second finds the purse already charged. With
        // 5000 coins, for example, 2000 would be left, which is less than the price, so that
        // letter stays.
        for (var i = 0; i < 2; i++) OutPacket.Create(PacketCode.ITEM_USE).AddSpot(Spot.InBag(29)).Send();
        _game.Step();
        Assert.Equal(4, Bags.Count(LETTER));
        Assert.Equal(coins - PRICE_PER_USE, _game.Player.Purse.Coins);
        AssertInventoriesMatch();
    }

    [Fact]
    public void The_hero_command_can_be_repeated_and_its_result_is_saved()
    {
        _game.Command("hero");
        var things = Bags.In(StorageType.Inventory).Count;
        _game.Command("hero");
        Assert.Equal(things, Bags.In(StorageType.Inventory).Count);
        _game.Restart();
        // The player is read from _game again, so these values are the saved ones.
        Assert.Equal(400, _game.Player.Character.Level);
        Assert.Equal(50_000_000, _game.Player.Purse.Coins);
        var armour = WardrobeManager.Instance.GetItem(EquipmentType.ARMOR)!;
        Assert.Equal(9, armour.Level);
        Assert.True(armour.IsClassAllowed(CharacterClass.DarkWizard));
        AssertInventoriesMatch();
    }

    [Fact]
    public void Handlers_are_called_in_order_for_entries_kills_and_leaving()
    {
        // A dead body must still be in the client's list shortly after the kill, and must be gone
        // from the world when this time and one more second have passed.
        const int BODY_SECONDS = 12;

        // The player entered before the listener was created, and must do so again.
        _game.Warp(TestGame.TOWN, _game.Player.Person!.Place.X, _game.Player.Person.Place.Y);
        var world = _game.Realm.World;
        var me = _game.Player.Person!;
        var crab = world.Spawn(1, me.Map, me.Place, level: 5);
        _game.Step(0.3);
        Assert.Same(crab, world.Near<Creature>(me, 5)[0]);

        world.Hurt(crab, crab.MaxLife - 1, me);
        Assert.Equal((1, false), (crab.Life, crab.IsDead));
        // The second hit is on a dead monster, and must not count as another kill.
        world.Hurt(crab, 1, me);
        world.Hurt(crab, 1, me);
        _game.Step(0.1);
        Assert.False(ViewportManager.UnitList.Single(unit => unit.ID == crab.Index).IsLive);
        _game.Step(BODY_SECONDS + 1);
        Assert.Null(world.Find(crab.Index));

        _game.Realm.Leave(_game.Player);
        // The windows handler was registered first, but HookOrder.Skills puts the other one before
        // it. There is no "first", as the player had entered before. The name in the last entry
        // shows that Person is still set while the handlers for leaving run.
        Assert.Equal(["skills", "windows", "killed 1", "left Corva"], _listener.News);
        Assert.Contains(new(Deed.KILL, 1), _listener.Deeds);
    }

    [Fact]
    public void NPCs_without_a_mark_are_placed_apart_from_each_other_in_town()
    {
        // In the town of _game, the NPCs have already been placed.
        using var realm = new PracticeRealm(ArtFolder.Path);
        var listener = new Listener(realm);
        for (var i = 0; i < 20; i++) listener.AddNpc(new($"Miller{i}", 300));
        var npcs = realm.World.On(realm.World.Town).OfType<Creature>().Where(static npc => npc.Role?.Name.StartsWith("Miller") == true).ToList();
        Assert.Equal(20, npcs.Count);
        Assert.All(npcs, npc => Assert.Empty(realm.World.Near<Creature>(npc, 3)));
    }

    [Fact]
    public void A_talk_is_handled_by_the_subject_of_the_role()
    {
        // The handler is stored under the name of the role, while the talk is started with the
        // NPC's id. IsAt must be true for this role and false for another.
        _game.Realm.Hooks.TalkHandlers["Ferryman"] = (player, npc) => _listener.News.Add($"{npc.Id} {player.IsAt("Ferryman")} {player.IsAt("Smith")}");
        const ushort FERRYMAN = 310;

        _game.TalkTo(FERRYMAN);
        Assert.Equal($"{FERRYMAN} True False", _listener.News[^1]);
    }

    [Fact]
    public void A_visible_gate_can_be_used_from_a_distance()
    {
        var gate = _game.Realm.World.Town.Find("GateRibwater")!.Value.Place;
        _game.Warp(TestGame.TOWN, gate.X - 9, gate.Y);
        _game.Click(Assert.Single(Game.Root.All<GateObject>()).Node);
        _game.Accept();
        _game.WaitUntil(() => _game.Player.Character.World == 1, 5);
    }

    [Fact]
    public void Commands_refuse_invalid_arguments_and_help_is_short()
    {
        var character = _game.Player.Character;
        var person = _game.Player.Person;
        // The arguments are out of range, unknown, zero, missing or not a number. NaN is a special
        // case: it parses as a floating-point number, and every comparison with a limit using < or
        // > is false for it.
        string[] refused =
            ["class 99", "warp 2 -5 9999", "warp 77", "warp 1 0 0", "level 0", "item 60000", "item 7169 0", "speed NaN", "ride 7169", "coins"];
        // The first line is the error, the second one the usage.
        foreach (var line in refused) Assert.StartsWith($"#{line.Split(' ')[0]} ", Run(line)[1]);
        Assert.Equal(CharacterClass.DarkWizard, character.ClassData.Id);
        Assert.Equal(1, character.Level);
        Assert.Same(person, _game.Player.Person);

        Assert.InRange(Run("help").Count, 3, 12);
        Assert.Contains(Run("help items"), static line => line.StartsWith("#wear "));
        Assert.StartsWith("#stun ", Assert.Single(Run("help stun")));
    }

    [Fact]
    public void No_command_throws_for_invalid_arguments()
    {
        const string ENDS_THE_CONNECTION = "drop";

        // The names come from the realm, so a new command is covered without a change here.
        // Nothing is asserted; the test fails if an exception leaves Run. The words cover no
        // argument, text, negative numbers and a whole number too large for a long.
        foreach (var name in _game.Realm.Commands.Keys.Except([ENDS_THE_CONNECTION]))
            foreach (var words in (string[])["", "x", "-1 -1 -1", "99999999999999999999 1e40"])
                _game.Realm.Get<CommandAnswers>().Run(_game.Player, $"{name} {words}");
    }
}

using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

/// <summary>What the realm gives its subjects to work with.</summary>
public sealed class SubjectTests : IDisposable
{
    /// <summary>What the use of a letter costs here.</summary>
    const int PRICE = 3000;

    const ushort PEARL = 7190, SWORD = 1, LETTER = 7186, TOVRA = 6706;

    readonly TestGame _game = TestGame.InTown();
    readonly Listener _heard;

    sealed class Listener : Answers
    {
        public Listener(PracticeRealm realm) : base(realm)
        {
            Entered(_ => News.Add("windows"));
            Entered(_ => News.Add("skills"), Turn.Skills);
            EnteredFirst(_ => News.Add("first"));
            Killed((_, creature) => News.Add($"killed {creature.Id}"));
            Left(player => News.Add($"left {player.Person?.Name}"));
            Done((_, deed) => Deeds.Add(deed));
            Used(LETTER, (player, _) => player.Purse.TryPay(PRICE));
        }

        public List<string> News { get; } = [];
        public List<Deed> Deeds { get; } = [];

        public void Bring(Role role) => Talked(role, (player, _) => News.Add($"talked {player.IsAt(role.Name)}"));
    }

    public SubjectTests() => _heard = new(_game.Realm);

    public void Dispose() => _game.Dispose();

    Bags Bags => _game.Player.Bags;

    /// <summary>Checks that the game shows the same things in the bag as the realm keeps there.</summary>
    void AssertAgreed()
    {
        _game.Step();
        Assert.Equal(
            Bags.In(StorageType.Inventory)
                .Select(static one => ((int)one.Spot.Slot, one.Thing.Id, one.Thing.Complete().Durability?.Now ?? (int)one.Thing.Count)),
            InventoryManager.Instance.GetItems().Select(static one => (one.Key, one.Value.Id, one.Value.Durability)));
    }

    /// <summary>The lines with which the chat answers a command, after the one that repeats it.</summary>
    List<string> Say(string command)
    {
        var lines = new List<string>();
        using var heard = ChatManager.AddMessageEvent.Listen(id => lines.Add(ChatManager.Instance.FindMessage(id)!.Message));
        _game.Command(command);
        return lines[1..];
    }

    [Fact]
    public void Bags_stack_respect_their_pages_and_do_all_or_nothing()
    {
        Assert.True(Bags.Give(new(PEARL, 150), new(PEARL, 60), new Thing(PEARL, 5).With(ItemChainedFlag.BIND)));
        Assert.Equal([100, 100, 10, 5], Bags.In(StorageType.Inventory).Where(static one => one.Thing.Id == PEARL).Select(static one => one.Thing.Count));
        var free = Bags.Free(StorageType.Inventory).Count();
        var coins = _game.Player.Purse.Coins;
        _heard.Deeds.Clear();

        Assert.False(Bags.Give(Thing.Coins(9), new(SWORD, free + 1)));
        Assert.False(Bags.Take(new(PEARL, 200), Thing.Coins(coins + 1)));
        Assert.False(Bags.Try(() => _game.Player.Purse.TryPay(1) && Bags.Take(new Thing(PEARL, 216))));
        Assert.False(_game.Player.Purse.TryPay(-1) || _game.Player.Purse.Give(-1) || _game.Player.Purse.Give(long.MaxValue));
        Assert.True(Bags.HasRoom(new Thing(SWORD, free)));
        // None of that has changed anything.
        Assert.Equal(215, Bags.Count(PEARL));
        Assert.Equal(0, Bags.Count(SWORD));
        Assert.Equal(coins, _game.Player.Purse.Coins);
        Assert.Empty(_heard.Deeds);
        AssertAgreed();

        // What is taken makes room for what is given.
        Assert.True(Bags.Try(() => _game.Player.Purse.TryPay(7, PEARL) && Bags.Give(new Thing(SWORD, free + 1))));
        Assert.Equal([new(Deed.SPEND, PEARL, 7), new(Deed.GET, SWORD, free + 1)], _heard.Deeds);

        Assert.True(Bags.AddPage(StorageType.Inventory) && Bags.Give(new(SWORD), new(TOVRA)));
        AssertAgreed();
        // The sword lies in the first slot of the new page, and the tovra behind the places of those that are called out.
        Assert.Equal(1, InventoryManager.Instance.Expansions);
        Assert.Equal(SWORD, InventoryManager.Instance.GetItemID(Bags.PAGE));
        Assert.Equal(TOVRA, TovraManager.Instance.GetItemID(TovraManager.TYPES));
    }

    [Fact]
    public void An_item_is_used_up_only_when_it_has_done_something()
    {
        // The purse has coins for one use, and not for two.
        var coins = _game.Player.Purse.Coins;
        Assert.InRange(coins, PRICE, 2 * PRICE - 1);
        Bags.Change(Spot.InBag(29), new(LETTER, 5));
        for (var i = 0; i < 2; i++) OutPacket.Create(PacketCode.ITEM_USE).AddSpot(Spot.InBag(29)).Send();
        _game.Step();
        Assert.Equal(4, Bags.Count(LETTER));
        Assert.Equal(coins - PRICE, _game.Player.Purse.Coins);
        AssertAgreed();
    }

    [Fact]
    public void A_hero_is_made_once_however_often_it_is_asked_for_and_stays_one()
    {
        _game.Command("hero");
        var things = Bags.In(StorageType.Inventory).Count;
        _game.Command("hero");
        Assert.Equal(things, Bags.In(StorageType.Inventory).Count);
        _game.Restart();
        Assert.Equal(400, _game.Player.Character.Level);
        Assert.Equal(50_000_000, _game.Player.Purse.Coins);
        var armour = WardrobeManager.Instance.GetItem(EquipmentType.ARMOR)!;
        Assert.Equal(9, armour.Level);
        Assert.True(armour.IsClassAllowed(CharacterClass.DarkWizard));
        AssertAgreed();
    }

    [Fact]
    public void Subjects_hear_in_their_turn_of_entries_kills_and_leaving()
    {
        // The player has entered before the subject was there, and must do so again.
        _game.Warp(TestGame.TOWN, _game.Player.Person!.Place.X, _game.Player.Person.Place.Y);
        var world = _game.Realm.World;
        var me = _game.Player.Person!;
        var crab = world.Spawn(1, me.Map, me.Place, level: 5);
        _game.Step(0.3);
        Assert.Same(crab, world.Near<Creature>(me, 5)[0]);

        world.Hurt(crab, crab.MaxLife - 1, me);
        Assert.Equal((1, false), (crab.Life, crab.IsDead));
        // The last blow meets a dead one, and must not count as another kill.
        world.Hurt(crab, 1, me);
        world.Hurt(crab, 1, me);
        _game.Step(0.1);
        Assert.False(ViewportManager.UnitList.Single(unit => unit.ID == crab.Index).IsLive);
        _game.Step(13);
        Assert.Null(world.Find(crab.Index));

        _game.Realm.Leave(_game.Player);
        Assert.Equal(["skills", "windows", "killed 1", "left Corva"], _heard.News);
        Assert.Contains(new(Deed.KILL, 1), _heard.Deeds);
    }

    [Fact]
    public void A_role_without_a_mark_finds_a_place_of_its_own_in_town()
    {
        using var realm = new PracticeRealm(ArtFolder.Path);
        var listener = new Listener(realm);
        for (var i = 0; i < 20; i++) listener.Bring(new($"Miller{i}", 300));
        var npcs = realm.World.On(realm.World.Town).OfType<Creature>().Where(static npc => npc.Role?.Name.StartsWith("Miller") == true).ToList();
        Assert.Equal(20, npcs.Count);
        Assert.All(npcs, npc => Assert.Empty(realm.World.Near<Creature>(npc, 3)));
    }

    [Fact]
    public void A_talk_goes_to_the_subject_of_the_role()
    {
        _game.Realm.Hooks.Talks["Ferryman"] = (player, npc) => _heard.News.Add($"{npc.Id} {player.IsAt("Ferryman")} {player.IsAt("Smith")}");
        const ushort FERRYMAN = 310;

        _game.TalkTo(FERRYMAN);
        Assert.Equal($"{FERRYMAN} True False", _heard.News[^1]);
    }

    [Fact]
    public void A_gate_that_is_seen_can_be_used()
    {
        var gate = _game.Realm.World.Town.Find("GateRibwater")!.Value.Place;
        _game.Warp(TestGame.TOWN, gate.X - 9, gate.Y);
        _game.Click(Assert.Single(Game.Root.All<GateObject>()).Node);
        _game.Accept();
        _game.Until(() => _game.Player.Character.World == 1, 5);
    }

    [Fact]
    public void Commands_check_their_numbers_and_help_is_short()
    {
        var character = _game.Player.Character;
        var person = _game.Player.Person;
        string[] refused =
            ["class 99", "warp 2 -5 9999", "warp 77", "warp 1 0 0", "level 0", "item 60000", "item 7169 0", "speed NaN", "ride 7169", "coins"];
        // After what is wrong, the second line tells how the command is used.
        foreach (var line in refused) Assert.StartsWith($"#{line.Split(' ')[0]} ", Say(line)[1]);
        Assert.Equal(CharacterClass.DarkWizard, character.ClassData.Id);
        Assert.Equal(1, character.Level);
        Assert.Same(person, _game.Player.Person);

        Assert.InRange(Say("help").Count, 3, 12);
        Assert.Contains(Say("help items"), static line => line.StartsWith("#wear "));
        Assert.StartsWith("#stun ", Assert.Single(Say("help stun")));
    }

    [Fact]
    public void No_command_throws_whatever_it_is_given()
    {
        const string ENDS_THE_CONNECTION = "drop";

        foreach (var name in _game.Realm.Commands.Keys.Except([ENDS_THE_CONNECTION]))
            foreach (var words in (string[])["", "x", "-1 -1 -1", "99999999999999999999 1e40"])
                _game.Realm.Get<CommandAnswers>().Obey(_game.Player, $"{name} {words}");
    }
}

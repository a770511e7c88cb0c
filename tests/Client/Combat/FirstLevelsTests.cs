/*
 * Plays whole stretches of a character's life through the client and the practice realm, then
 * judges the recorded fights. One test levels a beginner by errands, hunting, looting and
 * shopping; the other sets fixed levels, buys the best gear and fights a few monsters at each.
 * Hunt adds a Fight to _fights for each monster it engages, and Describe sums these up per level
 * for a diary that serves as the failure message. Shopping works on the vendor window, so TalkTo
 * must come before Buy. Times are seconds of the game clock, and each request is followed by a
 * short step that lets the answer arrive.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Plays beginners of several classes to check that fights and gear in the practice realm are balanced.</summary>
public sealed class FirstLevelsTests : IDisposable
{
    const ushort SMITH = 300, APOTHECARY = 301, POTION = ItemId.SMALL_HEALING_POTION, MANA_POTION = ItemId.SMALL_MANA_POTION;
    const int LAST_LEVEL = 10;

    /// <summary>The stock of potions that the player buys, as far as the coins last.</summary>
    const int POTIONS = 30, MANA_POTIONS = 15;

    /// <summary>The hunting grounds, each with the lowest level for it.</summary>
    static readonly (int Level, ushort Map, string Mark)[] s_grounds =
    [
        (1, World.HUNTING_GROUND, "Burrs"), (5, World.HUNTING_GROUND, "Crabs"), (9, World.HUNTING_GROUND, "Gliders"),
        (15, World.HUNTING_GROUND, "Hounds"), (18, World.HUNTING_GROUND, "Wreckers"), (26, World.HUNTING_GROUND, "Jellies"),
        (37, World.HUNTING_GROUND, "Golems"), (47, World.SNOW, "Burrs"), (54, World.SNOW, "Hounds"), (64, World.SNOW, "Wreckers"),
        (74, World.SNOW, "Jellies"), (86, World.SNOW, "Golems"),
    ];

    /// <summary>
    /// One engagement, filed under the level at which it began. Potions is the number drunk,
    /// LowestLife a percentage. IsLost means that the hero was dead or absent at the end; a fight
    /// that merely ran out of time is not lost.
    /// </summary>
    sealed record Fight(int Level, double Seconds, int Attacks, int Potions, int LowestLife, bool IsLost);

    readonly TestGame _game = new(ArtFolder.Path);
    readonly List<Fight> _fights = [];

    public void Dispose() => _game.Dispose();

    Session Player => _game.Player;
    /// <summary>
    /// Can be null as well as dead, so the pattern { IsDead: false } is used to test for both at
    /// once.
    /// </summary>
    Person? Hero => Player.Person;
    int Level => Player.Character.Level;
    int Potions => (int)Player.Bags.Count(POTION);
    Thing? Worn(int slot) => Player.Bags[Spot.Worn(slot)];

    [Theory, Long]
    [InlineData(CharacterClass.DarkWizard), InlineData(CharacterClass.DarkKnight), InlineData(CharacterClass.Elf)]
    [InlineData(CharacterClass.DarkLord), InlineData(CharacterClass.Summoner), InlineData(CharacterClass.Slayer)]
    public void The_first_ten_levels_are_neither_too_easy_nor_too_hard(byte classId)
    {
        _game.EnterTown(classId, isBeginner: true);
        // Starts the tutorial.
        _game.Command("steps");
        // Remembers the starting gear of all slots, so that the end of the test can count the
        // slots that improved.
        var first = Enumerable.Range(0, 16).Select(Worn).ToList();
        var diary = new List<string>();
        while (Level < LAST_LEVEL)
        {
            // Level is read live from the character, so a copy is needed to notice the level-up.
            var level = Level;
            var start = Game.Clock.Now;
            // Errands run before the first check and after each round, because a reward alone may
            // bring the next level. After 1200 seconds without a level-up the loop gives up, and
            // the assertion below fails with the diary.
            for (RunErrands(); Level == level && Game.Clock.Now < start + 1200; RunErrands())
            {
                Hunt();
                PickUpLoot();
            }
            // Shopping comes first, so that the next call can equip what was bought.
            Shop();
            SpendPointsAndEquip();
            diary.Add(Describe(level, Game.Clock.Now - start));
            Assert.True(Level > level, string.Join('\n', diary));
        }
        // Fights below level 5 are left out of the averages for attacks and life, but a defeat
        // there still counts.
        var hard = _fights.FindAll(static fight => fight.Level >= 5);
        // A slot that was empty at the start has the value -1, so any piece in it now counts as an
        // improvement.
        var better = Enumerable.Range(0, 16).Count(slot => Worn(slot) is { } thing && Value(thing) > Value(first[slot]));
        var report = string.Join('\n', diary);
        Assert.True(_fights.Count(static fight => fight.IsLost) <= 1, report);
        Assert.True(better >= 6, report);
        Assert.True(hard.Average(static fight => fight.Attacks) > 2.5, report);
        Assert.True(hard.Average(static fight => fight.LowestLife) is > 30 and < 90, report);
    }

    /// <summary>The smith sells better gear for each of these levels, and fights with it are neither too easy nor too hard.</summary>
    [Theory, Long, MemberData(nameof(FightTests.Classes), MemberType = typeof(FightTests))]
    public void Gear_and_fights_stay_balanced_up_to_level_100(byte classId)
    {
        _game.EnterTown(classId, isBeginner: true);
        var diary = new List<string>();
        // The value of weapon and armor at the previous level. If it was 100, the next purchase
        // must reach more than 115.
        var gear = 0;
        foreach (var level in (int[])[12, 20, 35, 55, 75, 100])
        {
            var start = Game.Clock.Now;
            // The level has to be set first, because the skills to learn, the gear that may be
            // worn and the hunting ground all depend on it.
            CharacterSheet.SetLevel(Player, level);
            // Gives only the difference to a million, so savings from earlier levels do not add
            // up: with 400,000 coins left, 600,000 are added.
            Player.Purse.Give(1_000_000 - Player.Purse.Coins);
            Learn();
            SpendPointsAndEquip();
            BuyBestGear();
            // Follows the purchase of gear, so that the replaced pieces are sold here and potions
            // are stocked for the fights.
            Shop();
            // A round in which Hunt finds no monster also counts, so there can be fewer than eight
            // fights.
            for (var fights = 0; fights < 8; fights++)
            {
                // Prevents a level-up.
                Player.Character.Experience = 0;
                Hunt();
            }
            diary.Add(Describe(level, Game.Clock.Now - start));
            var worn = Value(Worn(EquipmentType.WEAPON_01)) + Value(Worn(EquipmentType.ARMOR));
            Assert.True(worn > 1.15 * gear, string.Join('\n', diary));
            gear = worn;
        }
        var report = string.Join('\n', diary);
        Assert.True(_fights.Count(static fight => fight.IsLost) <= 2, report);
        Assert.True(_fights.Average(static fight => fight.Seconds) is > 2.5 and < 15, report);
    }

    /// <summary>
    /// Enters the skills directly in the realm's skill book, then sends the book to the client,
    /// which chooses its attacks from its own skill bar.
    /// </summary>
    void Learn()
    {
        foreach (var skill in SkillInfo.OfClass(Player.Character.ClassData.Id).Where(skill => skill.Level <= Level))
            SkillAnswers.Learn(Player.Character.GetSaved<SkillBook>(), skill.Id);
        SkillAnswers.Send(Player);
        _game.Step(0.3);
    }

    /// <summary>
    /// Covers only fights that began at the given level. Potions, coins, stats and gear are read at
    /// the moment of the call, which is after shopping in the first test and after the fights in
    /// the second.
    /// </summary>
    string Describe(int level, double seconds)
    {
        var fights = _fights.FindAll(fight => fight.Level == level);
        return $"Level {level}: {seconds:0} s, {fights.Count} fights of {Mean(static one => one.Seconds)} s with "
            + $"{Mean(static one => one.Attacks)} attacks and {Mean(static one => one.Potions)} potions, "
            + $"{fights.Count(static one => one.IsLost)} lost, down to {Mean(static one => one.LowestLife)} %; "
            + $"then {Potions} potions, {Player.Purse.Coins} coins, "
            + $"life {Hero!.MaxLife}, attack {CombatFormulas.Attack(Hero)}, defence {CombatFormulas.Defense(Hero)}, "
            + string.Join(", ", Player.Bags.In(StorageType.Wardrobe).Select(static one => $"{one.Thing.Info.Name} +{one.Thing.Level}"));

        // DefaultIfEmpty turns a level without fights into 0.0, where Average would otherwise
        // throw.
        string Mean(Func<Fight, double> of) => $"{fights.Select(of).DefaultIfEmpty().Average():0.0}";
    }

    // Hunting

    Creature? Foe()
    {
        var near = _game.Realm.World.Near<Creature>(Hero!, 14).FindAll(AttackResolver.IsMonster);
        // A monster that already fights the hero takes precedence, so callers need to test only
        // this one to know whether the hero is under attack.
        return near.Find(IsFighting) ?? near.FirstOrDefault();
    }

    bool IsFighting(Creature monster) => _game.Realm.Get<MonsterAnswers>().FoeOf(monster) == Hero;

    /// <summary>Fights the monster that attacks the player's character, or else the nearest one.</summary>
    void Hunt()
    {
        // The grounds are sorted by level, so the last one that qualifies is the hardest allowed.
        // Level 12 leads to the Gliders (9), level 55 to the Hounds in the snow (54).
        var (_, map, mark) = s_grounds.Last(ground => ground.Level <= Level);
        var ground = _game.Realm.World.Map(map).Find(mark)!.Value;
        // Being up to 10 beyond the edge is tolerated, so that chasing a monster does not cause a
        // warp. The warp below ends 3 outside the edge, well within this limit.
        if (Hero is not { IsDead: false } me || me.Map.Number != map || Vector2.Distance(me.Place, ground.Place) > ground.Radius + 10)
        {
            _game.WaitUntil(() => Hero is { IsDead: false });
            _game.Warp(map, ground.Place.X - ground.Radius - 3, ground.Place.Y);
        }
        // Gives monsters a second to appear; nothing is recorded, and the caller decides whether
        // to try again.
        if (Foe() is not { } foe)
        {
            _game.Step(1);
            return;
        }
        // Taken before the fight, because the kill itself may raise the level and the fight would
        // then be missing from the diary entry.
        var level = Level;
        var start = Game.Clock.Now;
        var lowest = 100;
        var potions = Potions;
        // Makes the number of attack packets at the end belong to this fight alone.
        _game.Sent.Clear();
        // The hero is fetched anew in each round, since it can die or disappear. The limit of 90
        // seconds ends fights that lead nowhere.
        while (!foe.IsDead && Hero is { IsDead: false } hero && Game.Clock.Now < start + 90)
        {
            _game.Step(0.1);
            lowest = Math.Min(lowest, hero.LifePercent);
            if (hero.LifePercent < 45) UserManager.HPPotionUse();
            // While the character is still walking to its target, a new order is not needed.
            if (AutoAttackProc.Instance.FollowingTarget is not null) continue;
            // With no skill ready, 0 is passed on as a plain attack.
            var skill = StrongestReadySkill();
            if (skill != 0) SkillManager.SelectSkill(skill);
            AttackManager.ProcessAttack(foe.Index, skill != 0, AttackManager.NoPoint);
        }
        _fights.Add(new(level, Game.Clock.Now - start, _game.CountSent(PacketCode.ATTACK), potions - Potions, lowest, Hero is not { IsDead: false }));
    }

    /// <summary>The strongest skill in the bar that is ready; 0 for none.</summary>
    static ushort StrongestReadySkill()
    {
        var bar = Enumerable.Range(0, SkillManager.BIND_SLOTS).Select(SkillManager.GetSkillBind);
        // When no skill qualifies, DefaultIfEmpty supplies a single 0; MaxBy would throw on an
        // empty sequence of numbers.
        return bar.Where(IsReadyAttack).DefaultIfEmpty().MaxBy(static id => SkillInfo.Of(id).Power);

        static bool IsReadyAttack(ushort id) =>
            SkillInfo.Of(id) is { IsHostile: true, Power: > 0 } && !SkillManager.IsSkillCooldown(id) && SkillManager.IsAllowedToUseSkill(id);
    }

    /// <summary>Picks up nearby loot until a monster attacks.</summary>
    void PickUpLoot()
    {
        // The hero is checked before Foe, which needs one. Forty tries of 0.3 seconds limit the
        // search to about 12 seconds, in case some loot cannot be fetched.
        for (var tries = 0; tries < 40 && Hero is { IsDead: false } && (Foe() is not { } foe || !IsFighting(foe)); tries++)
        {
            if (!LootManager.ItemList.Any(static one => Vector3.Distance(one.Position, ViewportManager.Me!.Position) < 8)) return;
            LootManager.AutoLoot(static (_, _, _) => true);
            _game.Step(0.3);
        }
    }

    // Quests

    /// <summary>Does the tasks of the tutorial and of quests that need no hunting, and claims the rewards.</summary>
    void RunErrands()
    {
        // Claiming a finished step can make the next one active, so the first step is looked up
        // again each time until one cannot be done here.
        while (TutorialAnswers.ActiveSteps(Player).FirstOrDefault() is { } step && Do(step))
            Send(PacketCode.TUTORIAL_QUEST_CLICK, packet => packet.AddInt32(step.Quest));
        // Works on a copy, because claiming a reward may change the active quests during the loop.
        foreach (var errand in QuestAnswers.ActiveQuests(Player).ToList())
            if (Do(errand)) Send(PacketCode.QUEST_CLAIM, packet => packet.AddInt32(errand.Quest));
    }

    /// <summary>
    /// Returns true once no step is left. Each pass tries the current step and asks again; if it is
    /// still the same, nothing here can advance it, as with a step that demands kills, and the
    /// result is false.
    /// </summary>
    bool Do(Errand errand)
    {
        while (errand.CurrentStep() is { } step)
        {
            if (step.Deed == Deed.TALK) TalkTo((ushort)step.Ids[0]);
            else if (step.Deed is Deed.STAT or Deed.WEAR) SpendPointsAndEquip();
            else if (step.Deed is Deed.BUY or Deed.SELL) Shop();
            else if (step.Deed is Deed.VISIT) _game.Warp(TestGame.HUNTING_GROUND, 68, 121);
            else if (step.Deed is Deed.CHEST or Deed.UPGRADE) _game.Command($"deed {step.Deed} {step.Ids.FirstOrDefault()} 1");
            if (step == errand.CurrentStep()) return false;
        }
        return true;
    }

    /// <summary>
    /// The step after sending lets the realm's answer arrive, so callers can read bags, coins and
    /// quests right away.
    /// </summary>
    void Send(ushort code, Action<OutPacket> body)
    {
        OutPacket.Create(code, body).Send();
        _game.Step(0.3);
    }

    void TalkTo(ushort npc)
    {
        // The hero may have died in the last hunt, and the distance below needs a living one.
        _game.WaitUntil(() => Hero is { IsDead: false });
        var person = _game.Realm.World.On(_game.Realm.World.Town).OfType<Creature>().First(one => one.Id == npc);
        // Talking requires being within reach, so the hero is warped next to the person only when
        // too far away.
        if (person.DistanceTo(Hero!) > Role.REACH) _game.Warp(TestGame.TOWN, person.Place.X, person.Place.Y);
        Send(PacketCode.NPC_TALK, packet => packet.AddUInt32(person.Index));
    }

    // Gear

    /// <summary>How much an item helps in a fight; -1 for null.</summary>
    static int Value(Thing? thing)
    {
        // The -1 ranks an empty slot below even an item that is worth 0, so the first piece for a
        // slot always counts as better.
        if (thing?.WithCalculatedValues() is not { } whole) return -1;
        return (whole.Damage?.Max ?? 0) + (whole.Defense ?? 0) + whole.Resistance.Sum(static resistance => resistance.Value);
    }

    /// <summary>
    /// Does not look at the required level; MayWear does that.
    /// </summary>
    bool IsBetter(Thing thing) => thing.Info.Slot >= 0 && thing.Info.Fits(Player.Character.ClassData.Id) && Value(thing) > Value(Worn(thing.Info.Slot));

    /// <summary>Spends a third of the stat points on vitality and the rest on the class's main stat, then equips the best gear.</summary>
    void SpendPointsAndEquip()
    {
        var stats = StartupAnswers.NewStats(Player.Character.ClassData.Id);
        var points = new int[CharacterStats.Max];
        points[CharacterStats.Vitality] = Player.Character.Points / 3;
        // Adds rather than assigns, because vitality may itself be the main stat. Of 10 points, 3
        // go to vitality and 7 to the main stat; if they are the same, it gets 3 + 7 = 10.
        points[Array.IndexOf(stats, stats.Max())] += Player.Character.Points - points[CharacterStats.Vitality];
        Send(PacketCode.ADD_POINTS, packet => { foreach (var more in points) packet.AddInt32(more); });
        foreach (var (spot, thing) in Player.Bags.Carried(static thing => thing.Info.Slot >= 0))
        {
            // An earlier move in this loop may have emptied the spot or equipped something better,
            // so both are checked again just before moving.
            if (Player.Bags[spot] != thing || !IsBetter(thing)) continue;
            UserManager.StorageItemMove(StorageType.Inventory, spot.Slot, StorageType.Wardrobe, thing.Info.Slot);
            _game.Step(0.3);
        }
    }

    /// <summary>Sells all gear that is no upgrade, then buys an upgrade and potions, if the coins suffice.</summary>
    void Shop()
    {
        TalkTo(SMITH);
        // A better piece that the hero's level does not allow yet is kept for later.
        foreach (var (spot, _) in Player.Bags.Carried(thing => thing.Info.Slot >= 0 && !IsBetter(thing)))
            Send(PacketCode.NPC_ITEM_SELL, packet => packet.AddSpot(spot));
        Buy(IsWorthItsPrice);
        TalkTo(APOTHECARY);
        // BuyStack returns false when no coins were spent, which ends the loop when money runs out
        // or the ware is missing.
        while (Potions < POTIONS && BuyStack(POTION)) { }
        while (Player.Bags.Count(MANA_POTION) < MANA_POTIONS && BuyStack(MANA_POTION)) { }

        // With 1000 coins the price must be below 700. The new piece must also beat the worn one
        // by more than a fifth: a value of 50 calls for more than 60, while an empty slot accepts
        // any piece.
        bool IsWorthItsPrice(Ware ware)
        {
            // Keeps some coins for potions.
            if (ware.Price >= Player.Purse.Coins - 300) return false;
            var thing = ToThing(ware);
            return IsBetter(thing) && MayWear(thing) && Value(thing) > 1.2 * Value(Worn(thing.Info.Slot));
        }

        bool BuyStack(ushort potion) => Buy(ware => ware.Item.Id == potion && ware.Item.Durability > 1);
    }

    /// <summary>
    /// An item without a required level may be worn by anyone.
    /// </summary>
    bool MayWear(Thing thing) => (thing.WithCalculatedValues().RequiredLevel ?? 0) <= Level;

    /// <summary>
    /// Builds the item that the ware would become, so that Value and IsBetter can judge it before
    /// it is bought.
    /// </summary>
    static Thing ToThing(Ware ware) => Ratings.WithQuality(new(ware.Item.Id) { Level = (byte)ware.Item.Level }, ware.Item.Quality);

    /// <summary>Buys and equips the best piece for each slot, at any price.</summary>
    void BuyBestGear()
    {
        TalkTo(SMITH);
        var wares = _game.Find<Rows<Ware>>("UIVendor/_items").Models.ToList();
        // FindAll picks the candidates at once, before the first purchase changes what is worn,
        // and the groups leave one purchase per slot.
        foreach (var part in wares.FindAll(ware => IsDue(ToThing(ware))).GroupBy(static ware => ware.Item.SlotId))
        {
            var best = part.MaxBy(static ware => Value(ToThing(ware)));
            Buy(ware => ware == best);
            // Equips at once, so the piece is worn before the next slot is dealt with.
            SpendPointsAndEquip();
        }

        // Besides being better and wearable, the piece must belong to the outfit listed for this
        // class at its tier, which leaves out gear that merely fits.
        bool IsDue(Thing thing) => IsBetter(thing) && MayWear(thing)
            && ItemList.Outfit(Player.Character.ClassData.Id, thing.Info.Tier).Exists(piece => piece.Item == thing.Id);
    }

    /// <summary>
    /// Buys the first matching ware in the open vendor window. Success is judged by the coins
    /// having dropped, so a refused purchase gives false, as does a missing ware.
    /// </summary>
    bool Buy(Func<Ware, bool> which)
    {
        var coins = Player.Purse.Coins;
        if (_game.Find<Rows<Ware>>("UIVendor/_items").Models.FirstOrDefault(which) is not { } ware) return false;
        Send(PacketCode.NPC_ITEM_BUY, packet => packet.AddUInt8(ware.SlotId).AddInt32(1));
        return Player.Purse.Coins < coins;
    }
}

using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>The fight as a player has it, against the practice realm.</summary>
public sealed class FightTests
{
    /// <summary>The creatures that these tests meet; Tollen is a boss.</summary>
    const ushort CRAB = 1, HOUND = 3, GOLEM = 6, TOLLEN = 7;

    public static TheoryData<byte> Classes => [.. Enumerable.Range(0, Character.CLASSES).Select(id => (byte)id)];

    static WorldPlayer Me => ViewportManager.Me!;

    /// <summary>Puts a monster before the character, on the road behind the gate.</summary>
    static Creature Meet(TestGame game, ushort kind = 0, int level = 1, float distance = 3)
    {
        if (WorldManager.World != TestGame.HUNTING_GROUND) game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        var person = game.Player.Person!;
        var monster = game.Realm.World.Spawn(kind, person.Map, person.Place + new Vector2(distance, 0), level);
        game.Step(0.5);
        return monster;
    }

    /// <summary>Puts a monster before the character that stands still and outlives the test.</summary>
    static Creature MeetDummy(TestGame game, int life = 10_000, float distance = 3)
    {
        var dummy = Meet(game, distance: distance);
        dummy.MaxLife = life;
        dummy.IsBusy = true;
        return dummy;
    }

    static void Cast(TestGame game, ushort skill, Being? target)
    {
        SkillManager.SelectSkill(skill);
        var before = game.CountSent(PacketCode.ATTACK);
        game.Until(TryCast, 20);

        bool TryCast()
        {
            if (game.CountSent(PacketCode.ATTACK) > before) return true;
            // The character casts by itself when it has walked up to its target.
            if (AutoAttackProc.Instance.FollowingTarget is not null) return false;
            return AttackManager.ProcessAttack(target?.Index ?? ViewportManager.NO_TARGET, isSkill: true, AttackManager.NoPoint);
        }
    }

    [Theory, MemberData(nameof(Classes))]
    public void Every_class_goes_from_the_gate_to_its_first_level_within_two_minutes(byte classId)
    {
        using var game = TestGame.InTown(classId);
        var gate = game.Realm.World.Map(1).Find("GateSaltgate")!.Value.Place;
        game.Warp(TestGame.HUNTING_GROUND, gate.X + 3, gate.Y);
        Channels.AutoPotionUpdate.Invoke(new(AutoPotionData.HP, Enabled: true, Damage: false, Always: false, Percent: 50));
        var start = Game.Clock.Now;
        var skill = SkillManager.GetSkillBind(0);
        Assert.True(SkillManager.IsAllowedToUseSkill(skill));

        for (var kills = 0; CharacterManager.Level == 1; kills++)
        {
            var prey = ViewportManager.GetNearestTarget(0)!;
            if (WorldData.Distance2(Me.Position, prey.Position) > 4) Me.FindPath(prey.Position, WalkSource.Click);
            game.Until(() => WorldData.Distance2(Me.Position, prey.Position) <= 4 || !Me.IsMove);

            // The first falls to a click, the others to a skill.
            if (kills == 0) prey = game.Attack();
            SkillManager.SelectSkill(skill);
            while (kills > 0 && prey.IsLive)
            {
                if (AutoAttackProc.Instance.FollowingTarget is null) AttackManager.ProcessAttack(prey.ID, isSkill: true, AttackManager.NoPoint);
                game.Step(0.2);
            }
            game.Until(() => !prey.IsLive, 30);
            game.Step(0.5);
        }
        Assert.InRange(Game.Clock.Now - start, 5, 120);

        // Not every monster leaves coins, and one may stand before them.
        game.Command("loot 15").Step(1);
        var loot = LootManager.ItemList.First(static loot => loot.Item.Id == Item.Zen && Visitor.SeenPartOf(loot.LootObject!.Node) is not null);
        var coins = game.Player.Purse.Coins;
        game.Click(loot.LootObject!.Node);
        game.Until(() => game.Player.Purse.Coins > coins, 10);
    }

    [Theory, MemberData(nameof(Classes))]
    public void What_a_class_is_told_to_raise_first_makes_its_blows_harder(byte classId)
    {
        using var game = TestGame.InTown(classId);
        // The last of the three texts about a class names the stats to raise, the most important one first.
        var advice = LanguageManager.GetText(LanguageFile.ClassRecommendationsDesc, classId * 3 + 2);
        var attack = Might.Attack(game.Player.Person!);
        var first = Enumerable.Range(0, CharacterStats.Max).Single(stat => advice.StartsWith($"{CharacterStats.GetStatName(stat)}", StringComparison.Ordinal));
        game.Player.Character.Stats[first] += 10;
        Assert.InRange(Might.Attack(game.Player.Person!), attack + 2, attack + 3);
    }

    [Theory, MemberData(nameof(Classes))]
    public void Every_skill_of_a_class_does_something_also_when_its_target_is_gone(byte classId)
    {
        using var game = TestGame.InTown(classId);
        game.Command("hero").Command("peace");
        var dummy = MeetDummy(game, life: 10_000_000);
        var person = game.Player.Person!;
        foreach (var skill in SkillInfo.OfClass(classId).Where(skill => skill.Shape != SkillShape.Blink).Reverse())
        {
            game.Command($"level {person.Level + 1}").Command("hurt 50");
            if (skill.Id == SkillDef.RECOVERY) Sheet.Fill(person, Sheet.SHIELD, -9999);
            if (skill.Shape == SkillShape.Cure) game.Realm.World.Buff(person, Buffs.WEAKENED, 9.0);
            var life = dummy.Life;
            var ownLife = person.Life;
            var numbers = new List<DamageNumber>();
            using var listening = AttackManager.OnDamageNumber.Listen(numbers.Add);
            Cast(game, skill.Id, dummy);
            game.Step(0.9);
            Assert.True(skill.Shape switch
            {
                _ when skill.Id == SkillDef.RECOVERY => Sheet.Left(person, Sheet.SHIELD) > Sheet.Most(person, Sheet.SHIELD) / 3,
                SkillShape.Heal => person.Life > ownLife + person.MaxLife / 10,
                SkillShape.Cure => !Me.HasBuff(Buffs.WEAKENED),
                SkillShape.Boon or SkillShape.Self => Me.HasBuff(skill.Buff),
                SkillShape.Curse => ViewportManager.FindUnit(dummy.Index)!.HasBuff(skill.Buff),
                _ => dummy.Life < life || numbers.Exists(number => number.Word == DamageWord.Miss),
            }, $"Skill {skill.Id} did nothing.");
            // The three curses share one cooldown.
            if (skill.Shape == SkillShape.Curse) game.Step(skill.Cooldown);
        }
        Cast(game, SkillManager.GetSkillBind(0), dummy);
        game.Realm.World.Remove(dummy);
        game.Step(2);
    }

    [Theory, InlineData("event hold", Grounds.CHAOS_HOLD), InlineData("duel", Grounds.DRY_DOCK)]
    public void What_cuts_all_around_spares_people_but_for_the_foes_of_a_match(string command, ushort ground)
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        Assert.False(IsCut(game.Realm.World.Townsfolk.First()));
        game.Command(command);
        if (command == "duel") game.Look<UIPlayerRequest>().Click("_acceptButton");
        game.AwaitMap(ground);
        game.Step(6);
        Assert.True(IsCut(game.Realm.World.On(game.Player.Person!.Map).OfType<Person>().First(static person => person.Player is null)));

        bool IsCut(Person other)
        {
            var person = game.Player.Person!;
            game.Realm.World.Remove(other);
            other.Map = person.Map;
            other.Place = person.Place + Vector2.UnitX;
            other.Life = other.MaxLife;
            game.Realm.World.Spawn(other);
            game.Realm.World.Buff(other, Buffs.STUNNED, 9, person);
            game.Step(0.5);
            Cast(game, SkillDef.TWISTING_SLASH, null);
            game.Step(0.9);
            return other.Life < other.MaxLife;
        }
    }

    [Theory, InlineData("stun"), InlineData("root")]
    public void A_hold_that_ends_between_two_maps_lets_go(string hold)
    {
        using var game = TestGame.InTown();
        // A hold lasts three seconds.
        game.Command(hold).Step(2.9);
        Assert.False(ViewportManager.Me!.IsMoveAllowed());
        game.Command("warp 2").Step(3);
        Assert.True(ViewportManager.Me.IsMoveAllowed());
    }

    [Fact]
    public void A_monster_notices_strikes_gives_up_and_comes_home_whole()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        var hound = Meet(game, HOUND, level: 6);
        var home = hound.Place;
        var person = game.Player.Person!;
        game.Until(() => UserManager.GetPower(UnitPower.Life) < person.MaxLife, 15);
        Assert.InRange(hound.DistanceTo(person), 0.8 * (hound.Body + person.Body), hound.Body + person.Body + 0.6);

        game.Realm.World.Hurt(hound, 9);
        game.Command("speed 2");
        Assert.True(Me.FindPath(WorldManager.GetHeight(84, 126), WalkSource.Click));
        game.Until(() => Vector2.Distance(hound.Place, home) > 8, 30);
        game.Until(() => !hound.IsBusy, 30);
        Assert.Equal(hound.MaxLife, hound.Life);
        Assert.InRange(Vector2.Distance(hound.Place, home), 0, 1);
    }

    [Fact]
    public void A_click_on_the_ground_during_a_blow_ends_the_fight_and_is_walked_to()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        Meet(game).MaxLife = 9000;
        game.Attack();
        game.Until(() => Me.IsNonLoopAnimation());
        var goal = WorldManager.GetHeight(Me.Position - new Vector3(2, 0, 0));
        game.Click(goal);
        game.Sent.Clear();
        game.Until(() => Me.IsSameCoordinate(goal), 3);
        Assert.Equal(0, game.CountSent(PacketCode.ATTACK));
    }

    [Fact]
    public void Potions_help_the_living_and_the_dead_wake_in_town_knowing_by_whom()
    {
        using var game = TestGame.InTown();
        var potion = Spot.InBag((byte)InventoryManager.Instance.SearchItem(ItemId.SMALL_HEALING_POTION));
        var potions = game.Player.Bags.Count(ItemId.SMALL_HEALING_POTION);
        // A character in full health drinks no potion.
        UserManager.HPPotionUse();
        game.Step(1).Command("hurt 60");
        var life = UserManager.GetPower(UnitPower.Life);
        UserManager.HPPotionUse();
        game.Step(0.2);
        Assert.True(UserManager.GetPower(UnitPower.Life) > life + 30);

        // A friend who heals the character does not count as its last attacker.
        var friend = game.Realm.World.Townsfolk.First();
        game.Realm.Get<Blows>().Show(friend, AttackType.SKILL, SkillDef.HEAL, game.Player.Person, friend.Place);
        game.Step();
        Assert.Null(AttackManager.LastStriker);

        Meet(game, GOLEM, level: 45);
        game.Until(() => !Me.IsLive, 30);
        // The server tells of the death twice, and the dead try to drink.
        game.Receive(PacketCode.DIE, static packet => packet.AddUInt32(Me.ID));
        OutPacket.Create(PacketCode.ITEM_USE).AddSpot(potion).Send();
        game.Until(() => WorldManager.World == 0 && !WorldManager.IsLoading && Me.IsLive, 20);
        game.Step(1);
        Assert.Empty(TestGame.Boxes);
        Assert.Equal(potions - 1, game.Player.Bags.Count(ItemId.SMALL_HEALING_POTION));
        Assert.Equal(100f, UserManager.GetPowerPercent(UnitPower.Life));
        Assert.False(Me.IsStun);

        var chat = game.Look<UIChat>();
        chat.Tab((int)ChatType.System);
        var lines = chat.Texts;
        Assert.Single(lines, $"{LanguageManager.GetText(LanguageFile.Monster, GOLEM)} has slain you.");
        Assert.Contains("You are back in Saltgate. Death has taken nothing from you.", lines);
    }

    [Fact]
    public void A_blink_goes_where_the_player_points_and_binds_are_kept()
    {
        using var game = TestGame.InTown();
        game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        var from = Me.Position;
        SkillManager.SelectSkill(SkillDef.TELEPORT);
        game.Click(WorldManager.GetHeight(from + new Vector3(3, 0, 0)), MouseButton.Right);
        game.Step(1);
        Assert.False(CharacterManager.IsTeleporting);
        Assert.InRange(Me.Position.X - from.X, 3, 6.1);

        // The server breaks the next blink off without a word, so the character reappears by itself.
        game.Receive(PacketCode.ATTACK, packet => packet.AddUInt32(Me.ID).AddUInt8((byte)AttackType.SKILL).AddUInt16(SkillDef.TELEPORT).AddUInt32(Me.ID)
            .AddArray(new byte[18]));
        Assert.True(CharacterManager.IsTeleporting);
        game.Step(4);
        Assert.False(CharacterManager.IsTeleporting);

        const int PLACE = 7;
        game.Command($"skill {SkillDef.FIRE_BLOW}");
        SkillManager.BindSkill(PLACE, SkillDef.FIRE_BLOW);
        game.Step();
        game.Restart();
        Assert.Equal(SkillDef.FIRE_BLOW, SkillManager.GetSkillBind(PLACE));
        Assert.Equal(SkillRequirement.OK, SkillManager.IsRequiredStat(SkillDef.FIRE_BLOW, basic: true));
    }

    [Fact]
    public void The_realm_refuses_what_a_character_cannot_do()
    {
        using var game = TestGame.InTown();
        game.Command("peace");
        var near = Meet(game, distance: 2);
        var far = Meet(game, distance: 12);
        // The weapon and a spell that do not reach so far, and a skill that the character has not learned.
        foreach (var (monster, skill) in new[] { (far, 0), (far, SkillDef.FIRE_BALL), (near, SkillDef.METEOR_STRIKE) })
        {
            OutPacket.Create(PacketCode.ATTACK).AddUInt32(UserManager.Index).AddUInt32(monster.Index).AddBool(skill != 0).AddUInt16((ushort)skill).Send();
            game.Step(1);
            Assert.Equal(monster.MaxLife, monster.Life);
        }
    }

    [Fact]
    public void Old_Tollen_is_a_long_fight_with_a_bounty()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("hero");
        var boss = game.Realm.World.On(game.Realm.World.Map(1)).OfType<Creature>().Single(one => one.Id == TOLLEN);
        game.Warp(TestGame.HUNTING_GROUND, boss.Place.X - 4, boss.Place.Y);
        var coins = game.Player.Purse.Coins;
        ViewportManager.Target = boss.Index;
        MouseAttack.Instance.Strike(ViewportManager.FindUnit(boss.Index));
        game.Until(() => Me.IsStun, 20);
        game.Step(20);
        Assert.InRange(boss.Health, 80, 99);

        game.Realm.World.Hurt(boss, boss.Life - 1);
        game.Until(() => boss.IsDead, 20);
        Assert.True(game.Player.Purse.Coins > coins);
        game.Until(() => LootManager.ItemList.Any(loot => loot.Item.IsExcellent), 1);
        Assert.Empty(game.Misses);

        // The boss stays away while his loot is gathered.
        game.Step(30);
        Assert.Null(ViewportManager.FindUnit(boss.Index));
        Assert.True(game.Look("UIMapBoss").IsShown);
        game.Warp(TestGame.TOWN, 128, 130);
        Assert.False(game.Look("UIMapBoss").IsShown);

        game.Warp(TestGame.HUNTING_GROUND, boss.Place.X - 4, boss.Place.Y);
        Assert.True(game.Look("UIMapBoss").IsShown);
        game.Until(() => !game.Look("UIMapBoss").IsShown, 170);
        game.Until(() => ViewportManager.FindUnit(boss.Index) is { IsLive: true }, 3);
    }

    [Fact]
    public void Each_boss_slams_by_himself_while_friends_fight_another()
    {
        using var game = TestGame.InTown();
        var world = game.Realm.World;
        Assert.All([world.Map(1), world.Map(2)], map =>
        {
            var boss = world.On(map).OfType<Creature>().Single(BossAnswers.IsBoss);
            world.Hurt(boss, 1);
            Assert.True(game.Realm.Get<BossAnswers>().TrySlam(boss));
        });
    }

    [Theory, InlineData(true), InlineData(false)]
    public void An_empty_bow_is_loaded_from_the_bag_also_when_the_last_try_had_no_answer(bool isLinkBroken)
    {
        using var game = TestGame.InTown(CharacterClass.Elf);
        game.Command("peace");
        var monster = MeetDummy(game);
        game.Player.Bags.Swap(new(StorageType.Wardrobe, EquipmentType.WEAPON_02), game.Player.Bags.Free(StorageType.Inventory).First());
        game.Player.Bags.Send(StorageType.Wardrobe);
        game.Player.Bags.Send(StorageType.Inventory);
        game.Unanswered.Add(PacketCode.STORAGE_ITEM_MOVE);
        game.Step(0.2);
        game.Attack();
        game.Until(() => AttackManager.IsArrowBoltReload, 2);

        if (isLinkBroken) game.CutLink();
        else game.Step(16);
        game.Unanswered.Clear();
        game.ComeBack();
        game.Step(1);
        game.Attack();
        game.Until(() => monster.Life < monster.MaxLife, 20);
    }

    [Theory]
    [InlineData(MouseButton.Left)]
    [InlineData(MouseButton.Right)]
    public void Whoever_stands_on_safe_ground_goes_out_to_a_foe(MouseButton button)
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        var foe = Meet(game, distance: 4);
        WorldManager.UpdateAttribute(Me.Position.X, Me.Position.Z, TileType.Safe, apply: true);
        Assert.True(Me.IsSafe());
        game.Click(ViewportManager.FindUnit(foe.Index)!.Node, button);
        game.Until(() => foe.Life < foe.MaxLife, 5);
        Assert.Empty(game.Look<UIEventMessage>().Texts);
    }

    [Fact]
    public void Nobody_leaves_safe_ground_for_a_blow_that_cannot_be_struck()
    {
        using var game = TestGame.InTown(CharacterClass.Slayer);
        game.Command("hero").Command("peace");
        var foe = Meet(game, distance: 4);
        WorldManager.UpdateAttribute(Me.Position.X, Me.Position.Z, TileType.Safe, apply: true);
        SkillManager.SelectSkill(SkillDef.BLOODYING_HIT);
        var place = Me.Position;
        game.Click(ViewportManager.FindUnit(foe.Index)!.Node, MouseButton.Right);
        game.Step(2);
        Assert.Equal(place, Me.Position);
        Assert.Equal(["First your foe must suffer from this: Open Wound."], game.Look<UIEventMessage>().Texts);
        game.Click(WorldManager.GetHeight(Me.Position - new Vector3(2, 0, 0)), MouseButton.Right);
        Assert.Equal(["No skill works on safe ground."], game.Look<UIEventMessage>().Texts);
    }

    [Fact]
    public void A_skill_that_is_pointed_at_the_ground_strikes_the_foe_at_hand_and_says_so_where_none_works()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Click(WorldManager.GetHeight(Me.Position - new Vector3(2, 0, 0)), MouseButton.Right);
        Assert.Equal(["No skill works on safe ground."], game.Look<UIEventMessage>().Texts);
        var foe = Meet(game, distance: 2);
        game.Click(WorldManager.GetHeight(Me.Position - new Vector3(2, 0, 0)), MouseButton.Right);
        game.Until(() => foe.Life < foe.MaxLife, 3);
    }

    [Fact]
    public void A_skill_for_open_wounds_says_so_where_there_is_none()
    {
        using var game = TestGame.InTown(CharacterClass.Slayer);
        game.Command("hero").Command("peace");
        var foe = MeetDummy(game, life: 1_000_000, distance: 2);
        SkillManager.SelectSkill(SkillDef.BLOODYING_HIT);
        var figure = ViewportManager.FindUnit(foe.Index)!.Node;
        game.Click(figure, MouseButton.Right);
        Assert.Contains("First your foe must suffer from this: Open Wound.", game.Look<UIEventMessage>().Texts);
        Assert.Equal(foe.MaxLife, foe.Life);
        game.Realm.World.Buff(foe, Buffs.OPEN_WOUND, 9);
        game.Step(0.2);
        game.Click(figure, MouseButton.Right);
        game.Until(() => foe.Life < foe.MaxLife, 3);
    }

    [Fact]
    public void A_click_of_the_right_button_uses_the_skill_once_and_holding_it_goes_on()
    {
        using var game = TestGame.InTown(CharacterClass.GunCrusher);
        game.Command("peace");
        var foe = MeetDummy(game);
        game.Click(ViewportManager.FindUnit(foe.Index)!.Node, MouseButton.Right);
        game.Step(2);
        Assert.Equal(1, Blows(pressed: 0.15));
        Assert.InRange(Blows(pressed: 3), 3, 10);

        int Blows(double pressed)
        {
            var before = game.CountSent(PacketCode.ATTACK);
            Game.Input.Set(MouseButton.Right, true);
            game.Step(pressed);
            Game.Input.Set(MouseButton.Right, false);
            game.Step(2);
            return game.CountSent(PacketCode.ATTACK) - before;
        }
    }

    [Theory]
    [InlineData(6, false, true)]
    [InlineData(1, true, true)]
    [InlineData(6, false, false)]
    public void A_fight_goes_on_after_a_skill(float distance, bool isSkillForAnother, bool isFightUnderWay)
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("peace");
        var foe = Meet(game, distance: distance);
        var struck = isSkillForAnother ? Meet(game, distance: 2) : foe;
        foreach (var monster in new[] { foe, struck })
        {
            monster.MaxLife = 10_000;
            monster.IsBusy = true;
        }
        if (isFightUnderWay) game.Click(ViewportManager.FindUnit(foe.Index)!.Node);
        game.Step(0.3);
        game.Click(ViewportManager.FindUnit(struck.Index)!.Node, MouseButton.Right);
        game.Step(4);
        var life = struck.Life;
        game.Step(3);
        Assert.True(struck.Life < life);
    }

    [Fact]
    public void Who_throws_three_blades_stays_where_he_stands()
    {
        using var game = TestGame.InTown(CharacterClass.Slayer);
        game.Command("peace");
        var foe = MeetDummy(game);
        Cast(game, SkillDef.SWORD_INERTIA, foe);
        var chest = Me.GetChestBone()!;
        var actions = new HashSet<int>();
        var farthest = 0f;
        for (var frame = 0; frame < 180; frame++)
        {
            game.Step();
            actions.Add(Me.CurrentAction);
            farthest = Math.Max(farthest, WorldData.Distance2(chest.Position, Me.Position));
        }
        Assert.Contains((int)CharacterAction.SwordInertia01, actions);
        Assert.Contains((int)CharacterAction.SwordInertia02, actions);
        Assert.Contains((int)CharacterAction.SwordInertia03, actions);
        Assert.InRange(farthest, 0, 1.2f);
    }

    [Fact]
    public void A_foe_whose_body_one_has_walked_into_makes_room()
    {
        using var game = TestGame.InTown();
        var crab = Meet(game, CRAB, distance: 0.1f);
        crab.MaxLife = 10_000;
        var person = game.Player.Person!;
        game.Realm.Get<MonsterAnswers>().Provoke(crab, person);
        game.Until(() => crab.DistanceTo(person) > 0.8f * (crab.Body + person.Body), 5);
    }

    [Fact]
    public void A_newcomer_whose_skill_has_met_three_beasts_has_time_to_drink()
    {
        using var game = TestGame.InTown();
        foreach (var distance in (float[])[1.5f, -1.5f, 2])
            game.Realm.Get<MonsterAnswers>().Provoke(Meet(game, distance: distance), game.Player.Person!);
        game.Step(9);
        Assert.InRange(UserManager.GetPowerPercent(UnitPower.Life), 10, 80);
    }

    [Fact]
    public void A_curse_does_what_its_name_says()
    {
        using var game = TestGame.InTown();
        game.Command("peace");
        var foe = Meet(game);
        var person = game.Player.Person!;
        var attack = Might.Attack(person);
        var wound = Might.Through(foe, person);
        game.Realm.World.Buff(person, Buffs.WEAKENED, 9.0);
        Assert.Equal(attack, Might.Attack(person));
        Assert.True(Might.Through(foe, person) > wound);
        Assert.Equal("You take 25 % more damage.", LanguageManager.GetText(LanguageFile.BuffDescription, Buffs.WEAKENED, ""));
    }

    [Fact]
    public void A_boon_does_what_its_name_says()
    {
        using var game = TestGame.InTown();
        var world = game.Realm.World;
        var person = game.Player.Person!;
        static (int, int) Life() => (UserManager.GetPower(UnitPower.Life), UserManager.GetPowerMax(UnitPower.Life));
        var life = person.MaxLife;
        world.Buff(person, Buffs.FORTITUDE, 2);
        game.Step(0.5);
        Assert.Equal((life * 5 / 4, life * 5 / 4), Life());
        game.Step(3);
        Assert.Equal((life, life), Life());
    }

    [Theory]
    [InlineData(Buffs.ASLEEP)]
    [InlineData(Buffs.ROOTED)]
    public void Who_is_held_goes_nowhere_whoever_leads_him(ushort hold)
    {
        using var game = TestGame.InTown();
        game.Command("peace").Warp(TestGame.HUNTING_GROUND, 68, 130);
        var world = game.Realm.World;
        var beings = world.Near<Being>(game.Player.Person!, 20);
        foreach (var being in beings) world.Buff(being, hold, 60);
        var places = beings.ConvertAll(static being => being.Place);
        game.Step(20);
        Assert.Equal(places, beings.ConvertAll(static being => being.Place));

        // A player who comes now sees that they are held.
        game.Warp(TestGame.HUNTING_GROUND, 68, 130);
        Assert.All(beings, static being => Assert.True(ViewportManager.FindUnit(being.Index) is { IsStun: true } or { IsImmobilized: true }));
    }

    [Fact]
    public void A_death_takes_harms_and_leaves_what_one_has_drunk()
    {
        using var game = TestGame.InTown();
        var world = game.Realm.World;
        var own = game.Player.Person!;
        world.Buff(own, Buffs.HASTE, 600);
        world.Buff(own, Buffs.POISONED, 600);
        world.Kill(own);
        game.Until(() => game.Player.Person is { IsDead: false });
        Assert.True(game.Player.Person!.HasBuff(Buffs.HASTE));
        Assert.False(game.Player.Person.HasBuff(Buffs.POISONED));
    }

    [Fact]
    public void Two_hits_share_the_damage_and_a_deadly_blow_still_shows_its_element()
    {
        using var game = TestGame.InTown();
        var foe = Meet(game);
        var own = game.Player.Person!;
        var blows = game.Realm.Get<Blows>();
        var numbers = new List<DamageNumber>();
        using var listening = AttackManager.OnDamageNumber.Listen(numbers.Add);
        foe.MaxLife = 1000;
        blows.Wound(own, foe, 100, DamageData.PROP_DOUBLE);
        game.Step();
        Assert.Equal(900, foe.Life);
        Assert.Equal(50, Assert.Single(numbers).Damage);
        Assert.Equal(1, numbers[0].Echoes);

        numbers.Clear();
        foe.Life = 1;
        blows.Strike(own, foe, element: ElementAttributeType.FIRE, isHeavy: true);
        game.Step();
        Assert.True(foe.IsDead);
        Assert.Equal(2, numbers.Count(static number => number.Damage > 0));
    }

    [Fact]
    public void As_many_blows_are_excellent_as_the_details_say_however_many_are_critical()
    {
        const uint EXCELLENT_CHANCE = 19;
        const int MAIN_SECTION = 0, EXCELLENT_HITS = 11;

        using var game = TestGame.InTown();
        var foe = Meet(game);
        var own = game.Player.Person!;
        var blows = game.Realm.Get<Blows>();
        var excellent = 0;
        game.Command("hero");
        game.Player.Bags.Change(Spot.Worn(EquipmentType.RING_01), new(ItemId.RIME_RING) { StatAttributes = [new(EXCELLENT_CHANCE, 30, 0, 0)] });
        game.Step(0.3);
        foe.MaxLife = int.MaxValue / 2;
        using var listening = AttackManager.OnDamageNumber.Listen(number => excellent += number.Color == Theme.Excellent ? 1 : 0);
        for (var i = 0; i < 1000; i++) blows.Strike(own, foe, isHeavy: true);
        game.Step();
        // Three percent come without any gear.
        Assert.Equal(30 + 3, CharacterManager.GetStatData(MAIN_SECTION, EXCELLENT_HITS)!.Value1);
        Assert.True(Might.CriticalChance(own) > 40);
        Assert.InRange(excellent, 280, 380);
    }

    [Fact]
    public void A_beast_whose_foe_is_gone_turns_to_the_next_who_has_struck_it()
    {
        using var game = TestGame.InTown();
        var beast = Meet(game, distance: 8);
        var monsters = game.Realm.Get<MonsterAnswers>();
        beast.MaxLife = 1000;
        game.Realm.World.Hurt(beast, 400, game.Player.Person!);
        monsters.Provoke(beast, game.Realm.World.Townsfolk.First());
        game.Step(0.5);
        Assert.Equal(game.Player.Person, monsters.FoeOf(beast));
        Assert.Equal(600, beast.Life);

        // A beast that was led away comes back to the player on its ground.
        beast.Place += new Vector2(0, 20);
        game.Step(1);
        Assert.Equal(game.Player.Person, monsters.FoeOf(beast));
        Assert.Equal(600, beast.Life);
    }

    [Fact]
    public void What_is_under_way_between_two_ends_when_one_of_them_leaves()
    {
        using var game = TestGame.InTown();
        var foe = Meet(game);
        var world = game.Realm.World;
        var own = game.Player.Person!;
        var other = new OtherPlayer(game, "Pell").Session;
        game.Until(() => other.Person is not null);
        world.Buff(foe, Buffs.POISONED, 60, other.Person);
        game.Realm.Get<Blows>().Wound(other.Person!, foe, 1, DamageData.TYPE_NORMAL);
        game.Realm.Get<AttackAnswers>().Attack(own, SkillInfo.Of(SkillDef.HEAL), 0, other.Person, default, motion: 1);
        other.Close();
        game.Step(1);
        var life = foe.Life;
        // The poison no longer works, and does not keep other spells from ending.
        world.Buff(own, Buffs.HASTE, 2);
        game.Step(4);
        Assert.Equal(life, foe.Life);
        Assert.False(own.HasBuff(Buffs.HASTE));
    }

    [Fact]
    public void One_strikes_equally_often_at_any_frame_rate()
    {
        Assert.Equal(Strike(25), Strike(144), 1.0);

        static double Strike(int rate)
        {
            using var game = TestGame.InTown(CharacterClass.DarkKnight);
            game.Command("peace");
            var foe = MeetDummy(game, life: int.MaxValue, distance: 1);
            for (var i = 0; i < 20 * rate; i++)
            {
                AttackManager.ProcessAttack(foe.Index, isSkill: false, AttackManager.NoPoint);
                game.Step(1.0 / rate);
            }
            return game.CountSent(PacketCode.ATTACK);
        }
    }

    [Fact]
    public void A_foe_that_hurries_away_is_caught_up_with_and_struck()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("peace");
        var foe = Meet(game);
        foe.IsBusy = true;
        foe.Speed = 4;
        game.Realm.World.Tell(foe, PacketCode.VIEWPORT_MOVEMENT_SPEED, packet => packet.AddFloat(foe.Speed));
        game.Realm.World.Go(foe, foe.Place + new Vector2(40, 0));
        game.Click(ViewportManager.FindUnit(foe.Index)!.Node);
        game.Until(() => game.CountSent(PacketCode.ATTACK) > 0, 4);
        Assert.InRange(WorldData.DistanceFloor(Me.Position, ViewportManager.FindUnit(foe.Index)!.Position), 0, 1);
        game.Until(() => foe.Life < foe.MaxLife, 2);
    }

    [Fact]
    public void A_foe_that_one_has_walked_up_to_is_struck_as_often_as_one_at_hand()
    {
        Assert.Equal(Strike(distance: 1), Strike(distance: 6));

        static int Strike(float distance)
        {
            using var game = TestGame.InTown(CharacterClass.DarkKnight);
            game.Command("peace");
            var foe = MeetDummy(game, distance: distance);
            game.Click(ViewportManager.FindUnit(foe.Index)!.Node);
            game.Until(() => game.CountSent(PacketCode.ATTACK) > 0, 5);
            game.Step(4);
            return game.CountSent(PacketCode.ATTACK);
        }
    }

    [Fact]
    public void A_monster_that_was_struck_does_not_cry_as_if_it_had_just_come()
    {
        using var game = TestGame.InTown();
        var golem = Meet(game, GOLEM);
        golem.IsBusy = true;
        var heard = new List<string>();
        var cries = DatabaseManager.GetMonsterSound(MonsterManager.GetModel(GOLEM))!.Idle;
        using var listening = AudioManager.OnPlayClip.Listen(sound => heard.Add(sound.Asset));
        game.Receive(PacketCode.DAMAGE, packet => packet.AddUInt32(golem.Index).AddInt32(5).AddInt32(0).AddUInt32(DamageData.PROP_INTERRUPT));
        game.Step(3);
        Assert.True(heard.Count > 0 && !heard.Exists(cries.Contains));
    }

    [Fact]
    public void A_huge_body_is_struck_from_its_edge_unless_the_server_ignores_that()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("hero").Command("peace");
        var giant = Meet(game, TOLLEN, level: 900, distance: 6);
        giant.IsBusy = true;
        var seen = ViewportManager.FindUnit(giant.Index)!;
        game.Click(seen.Node);
        game.Until(() => giant.Life < giant.MaxLife * 0.9, 20);
        Assert.InRange(WorldData.DistanceFloor(Me.Position, seen.Position), 2, 3);

        game.Unanswered.Add(PacketCode.ATTACK);
        game.Until(() => WorldData.DistanceFloor(Me.Position, seen.Position) <= 1, 5);
    }

    [Fact]
    public void Numbers_are_made_as_needed_up_to_what_the_server_allows()
    {
        using var game = TestGame.InTown();
        game.Receive(PacketCode.DAMAGE_SETTING, packet => packet.AddInt32(3));
        for (var i = 1; i <= 5; i++) game.Receive(PacketCode.DAMAGE, packet => packet.AddUInt32(UserManager.Index).AddInt32(123_456_780 + i));
        var numbers = Game.Scene!.All<DamageComponent>().ToList();
        Assert.Equal(["123456783", "123456784", "123456785"], numbers.Select(number => number.Node.GetBelow<Label>()!.Text).Order());
        game.Step(1);
        Assert.DoesNotContain(numbers, number => number.Visible);
    }
}

/*
 * Fights in the practice realm through clicks, client calls and hand-made packets, and checks the
 * outcome on both sides. A unit exists twice: as a Being in the realm, with Place and Life, and as
 * a figure in the client, found through ViewportManager.FindUnit by the same Index. Tests change
 * the realm's side directly and then let time pass with game.Step or game.WaitUntil, so that the
 * client learns of it. SpawnMonster and SpawnDummy place opponents beside the character, and Cast
 * repeats a skill until an attack is sent. The client's managers are static, so the TestGame must
 * exist before they are used.
 */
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

/// <summary>Fights in the practice realm, as a player controls them.</summary>
public sealed class FightTests
{
    /// <summary>Monsters of the practice realm. Tollen is a boss.</summary>
    const ushort CRAB = 1, HOUND = 3, GOLEM = 6, TOLLEN = 7;

    /// <summary>
    /// Gives one row for each class id from 0 to CLASSES - 1, so a further class is tested as soon
    /// as the constant grows.
    /// </summary>
    public static TheoryData<byte> Classes => [.. Enumerable.Range(0, Character.CLASSES).Select(id => (byte)id)];

    /// <summary>
    /// Looked up anew at each use, so it is the character that the viewport holds at that moment.
    /// There must be one, because the null warning is merely silenced.
    /// </summary>
    static WorldPlayer Me => ViewportManager.Me!;

    /// <summary>Spawns a monster next to the player's character, on the hunting ground.</summary>
    static Creature SpawnMonster(TestGame game, ushort kind = 0, int level = 1, float distance = 3)
    {
        // Warps only from another map, so a second monster appears around the place where the
        // character stands by then.
        if (WorldManager.World != TestGame.HUNTING_GROUND) game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        // Read after the warp, because the map and place must be those of the hunting ground.
        var person = game.Player.Person!;
        // The distance runs along X, so a negative one puts the monster on the character's other
        // side.
        var monster = game.Realm.World.Spawn(kind, person.Map, person.Place + new Vector2(distance, 0), level);
        // Gives the client time to show the monster, since callers look up its figure by Index
        // right afterwards.
        game.Step(0.5);
        return monster;
    }

    /// <summary>Spawns a monster that stands still and survives the test.</summary>
    static Creature SpawnDummy(TestGame game, int life = 10_000, float distance = 3)
    {
        var dummy = SpawnMonster(game, distance: distance);
        // Raising MaxLife fills Life too, which the tests rely on: with MaxLife 1000, a blow of
        // 100 leaves a Life of 900.
        dummy.MaxLife = life;
        dummy.IsControlled = true;
        return dummy;
    }

    /// <summary>
    /// Selects the skill and tries to use it at each check until the number of sent attacks has
    /// grown or an attempt succeeds. An attempt can fail, for example during a cooldown, so the
    /// wait lasts up to 20 seconds. Without a target, NO_TARGET is passed on, as an area skill
    /// needs it.
    /// </summary>
    static void Cast(TestGame game, ushort skill, Being? target)
    {
        SkillManager.SelectSkill(skill);
        var before = game.CountSent(PacketCode.ATTACK);
        game.WaitUntil(TryCast, 20);

        bool TryCast()
        {
            // Checked first, because the attack may have left during the last step. Another
            // attempt would then use the skill a second time.
            if (game.CountSent(PacketCode.ATTACK) > before) return true;
            // The character uses the skill by itself when it reaches its target.
            if (AutoAttackProc.Instance.FollowingTarget is not null) return false;
            return AttackManager.ProcessAttack(target?.Index ?? ViewportManager.NO_TARGET, isSkill: true, AttackManager.NoPoint);
        }
    }

    /// <summary>
    /// Plays a new character as a beginner would: it walks to the nearest monster, clicks on the
    /// first, uses its skill on the others, and finally picks up coins. The automatic potion at 50
    /// percent health helps it to last until level 2.
    /// </summary>
    [Theory, MemberData(nameof(Classes))]
    public void Every_class_reaches_level_2_within_two_minutes(byte classId)
    {
        using var game = TestGame.InTown(classId);
        var gate = game.Realm.World.Map(1).Find("GateSaltgate")!.Value.Place;
        game.Warp(TestGame.HUNTING_GROUND, gate.X + 3, gate.Y);
        Channels.AutoPotionUpdate.Invoke(new(AutoPotionData.HP, Enabled: true, Damage: false, Always: false, Percent: 50));
        var start = Game.Clock.Now;
        var skill = SkillManager.GetSkillBind(0);
        // The loop below kills with the skill in slot 0, so that skill must be usable at level 1.
        Assert.True(SkillManager.IsAllowedToUseSkill(skill));

        for (var kills = 0; CharacterManager.Level == 1; kills++)
        {
            var prey = ViewportManager.GetNearestTarget(0)!;
            if (WorldData.Distance2(Me.Position, prey.Position) > 4) Me.FindPath(prey.Position, WalkSource.Click);
            // The wait also ends when the character stands still, so a path that stops short does
            // not block the test. The attack covers the rest of the way.
            game.WaitUntil(() => WorldData.Distance2(Me.Position, prey.Position) <= 4 || !Me.IsMove);

            // The first monster is killed by a click, the others by a skill.
            if (kills == 0) prey = game.Attack();
            SkillManager.SelectSkill(skill);
            while (kills > 0 && prey.IsLive)
            {
                // Nothing is requested while the character is following a target. Otherwise the
                // request is repeated each 0.2 seconds, as it fails while the skill is not ready.
                if (AutoAttackProc.Instance.FollowingTarget is null) AttackManager.ProcessAttack(prey.ID, isSkill: true, AttackManager.NoPoint);
                game.Step(0.2);
            }
            game.WaitUntil(() => !prey.IsLive, 30);
            game.Step(0.5);
        }
        // Measured in game time, so the speed of the computer does not matter. The lower limit
        // catches a level that comes without a real fight.
        Assert.InRange(Game.Clock.Now - start, 5, 120);

        // Not every monster drops coins, and a monster may hide them.
        game.Command("loot 15").Step(1);
        var loot = LootManager.ItemList.First(static loot => loot.Item.Id == Item.Zen && GameDriver.FindClickablePoint(loot.LootObject!.Node) is not null);
        var coins = game.Player.Purse.Coins;
        game.Click(loot.LootObject!.Node);
        game.WaitUntil(() => game.Player.Purse.Coins > coins, 10);
    }

    /// <summary>
    /// Compares the advice given to players with the damage formula. There are three texts for each
    /// class, so the one for class 1 has the index 1 * 3 + 2 = 5.
    /// </summary>
    [Theory, MemberData(nameof(Classes))]
    public void The_first_stat_recommended_to_a_class_raises_its_attack(byte classId)
    {
        using var game = TestGame.InTown(classId);
        // The last of the three texts about a class names the stats to raise, the most important one first.
        var advice = LanguageManager.GetText(LanguageFile.ClassRecommendationsDesc, classId * 3 + 2);
        var attack = CombatFormulas.Attack(game.Player.Person!);
        // Single fails both when no stat name starts the text and when two do, for example if one
        // name were the beginning of another.
        var first = Enumerable.Range(0, CharacterStats.Max).Single(stat => advice.StartsWith($"{CharacterStats.GetStatName(stat)}", StringComparison.Ordinal));
        game.Player.Character.Stats[first] += 10;
        // Ten points in the recommended stat have to add 2 to 3 points of attack.
        Assert.InRange(CombatFormulas.Attack(game.Player.Person!), attack + 2, attack + 3);
    }

    /// <summary>
    /// Uses the skills of a class one after another on one dummy and judges each by its shape:
    /// healing, a buff, a curse or damage. Skills of the Blink shape are left out, as they have
    /// none of these results. At the end, the target vanishes during a skill.
    /// </summary>
    [Theory, MemberData(nameof(Classes))]
    public void Every_class_skill_has_an_effect_and_copes_with_the_loss_of_its_target(byte classId)
    {
        using var game = TestGame.InTown(classId);
        game.Command("hero").Command("peace");
        var dummy = SpawnDummy(game, life: 10_000_000);
        var person = game.Player.Person!;
        // In reverse order, because Blood Howling opens the wound that Bloodying Hit needs.
        foreach (var skill in SkillInfo.OfClass(classId).Where(skill => skill.Shape != SkillShape.Blink).Reverse())
        {
            // A new level refills mana and stamina.
            game.Command($"level {person.Level + 1}").Command("hurt 50");
            // Gives the skill something to repair: Recovery gets an empty shield and a cure gets a
            // debuff. Life is read after this and after the "hurt" command, so that only the
            // skill's own result is compared.
            if (skill.Id == SkillDef.RECOVERY) CharacterSheet.Fill(person, CharacterSheet.SHIELD, -9999);
            if (skill.Shape == SkillShape.Cure) game.Realm.World.Buff(person, Buffs.WEAKENED, 9.0);
            var life = dummy.Life;
            var ownLife = person.Life;
            // A blow that misses leaves the dummy's life unchanged, so the damage numbers are
            // collected and a miss also counts as a result.
            var numbers = new List<DamageNumber>();
            using var listening = AttackManager.OnDamageNumber.Listen(numbers.Add);
            Cast(game, skill.Id, dummy);
            game.Step(0.9);
            // Recovery is recognised by its id before the shapes are looked at, because it is
            // judged by the shield and not by life. A heal must restore more than a tenth of the
            // maximum: with 200 points, more than 20.
            Assert.True(skill.Shape switch
            {
                _ when skill.Id == SkillDef.RECOVERY => CharacterSheet.CurrentOf(person, CharacterSheet.SHIELD) > CharacterSheet.MaxOf(person, CharacterSheet.SHIELD) / 3,
                SkillShape.Heal => person.Life > ownLife + person.MaxLife / 10,
                SkillShape.Cure => !Me.HasBuff(Buffs.WEAKENED),
                SkillShape.Boon or SkillShape.Self => Me.HasBuff(skill.Buff),
                SkillShape.Curse => ViewportManager.FindUnit(dummy.Index)!.HasBuff(skill.Buff),
                _ => dummy.Life < life || numbers.Exists(number => number.Word == DamageWord.Miss),
            }, $"Skill {skill.Id} did nothing.");
            // The three curses share one cooldown.
            if (skill.Shape == SkillShape.Curse) game.Step(skill.Cooldown);
        }
        // The dummy disappears right after the attack was sent. Nothing is compared afterwards:
        // the test passes if two more seconds run without an exception.
        Cast(game, SkillManager.GetSkillBind(0), dummy);
        game.Realm.World.Remove(dummy);
        game.Step(2);
    }

    /// <summary>
    /// Tries the same area skill twice on a simulated player beside the character. On the hunting
    /// ground it must do no harm, and in the match it must hurt.
    /// </summary>
    [Theory, InlineData("event hold", EventMaps.CHAOS_HOLD), InlineData("duel", EventMaps.DRY_DOCK)]
    public void Area_skills_hit_other_players_only_in_a_match(string command, ushort ground)
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        Assert.False(IsHit(game.Realm.World.SimulatedPlayersInTown.First()));
        game.Command(command);
        // A duel begins with a request that has to be accepted first, while the event takes the
        // character along without one.
        if (command == "duel") game.Locate<UIPlayerRequest>().Click("_acceptButton");
        game.AwaitMap(ground);
        game.Step(6);
        // The character's own person is on this map too. Simulated players are told apart by
        // having no Player.
        Assert.True(IsHit(game.Realm.World.On(game.Player.Person!.Map).OfType<Person>().First(static person => person.Player is null)));

        bool IsHit(Person other)
        {
            var person = game.Player.Person!;
            // The other person is taken out of the world before map, place and life change, and is
            // spawned again afterwards. With full life, any damage shows in the comparison at the
            // end.
            game.Realm.World.Remove(other);
            other.Map = person.Map;
            other.Place = person.Place + Vector2.UnitX;
            other.Life = other.MaxLife;
            game.Realm.World.Spawn(other);
            // The stun outlasts the cast, so the other person stays one unit away, within reach of
            // the skill.
            game.Realm.World.Buff(other, Buffs.STUNNED, 9, person);
            game.Step(0.5);
            Cast(game, SkillDef.TWISTING_SLASH, null);
            game.Step(0.9);
            return other.Life < other.MaxLife;
        }
    }

    /// <summary>
    /// After 2.9 of the three seconds the character is still held. The warp starts with 0.1 seconds
    /// left, so the debuff ends while the map changes, and the client must not keep the character
    /// held on the new map.
    /// </summary>
    [Theory, InlineData("stun"), InlineData("root")]
    public void A_stun_or_root_that_ends_during_a_map_change_releases_the_character(string hold)
    {
        using var game = TestGame.InTown();
        // Both debuffs last three seconds.
        game.Command(hold).Step(2.9);
        Assert.False(ViewportManager.Me!.IsMoveAllowed());
        game.Command("warp 2").Step(3);
        Assert.True(ViewportManager.Me.IsMoveAllowed());
    }

    [Fact]
    public void A_monster_attacks_a_nearby_player_gives_up_and_returns_fully_healed()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        var hound = SpawnMonster(game, HOUND, level: 6);
        var home = hound.Place;
        var person = game.Player.Person!;
        // Compares the client's value with the realm's maximum, so the wound must have arrived at
        // the client as well.
        game.WaitUntil(() => UserManager.GetPower(UnitPower.Life) < person.MaxLife, 15);
        // In reach, but not overlapping.
        Assert.InRange(hound.DistanceTo(person), 0.8 * (hound.Radius + person.Radius), hound.Radius + person.Radius + 0.6);

        // The hound needs a wound, or its full life at the end would not prove that it healed.
        game.Realm.World.Hurt(hound, 9);
        game.Command("speed 2");
        Assert.True(Me.FindPath(WorldManager.GetHeight(84, 126), WalkSource.Click));
        game.WaitUntil(() => Vector2.Distance(hound.Place, home) > 8, 30);
        // The end of IsControlled is taken as the sign that the hound is back. The place and life
        // are checked right after it.
        game.WaitUntil(() => !hound.IsControlled, 30);
        Assert.Equal(hound.MaxLife, hound.Life);
        Assert.InRange(Vector2.Distance(hound.Place, home), 0, 1);
    }

    [Fact]
    public void A_click_on_the_ground_during_an_attack_ends_the_fight_and_moves_the_character()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        SpawnMonster(game).MaxLife = 9000;
        game.Attack();
        // Waits until a blow is being played, so the click falls into the middle of the attack.
        game.WaitUntil(() => Me.IsNonLoopAnimation());
        var goal = WorldManager.GetHeight(Me.Position - new Vector3(2, 0, 0));
        game.Click(goal);
        // Attacks sent before this moment do not count. One that is sent on the way to the goal
        // would show that the fight went on.
        game.Sent.Clear();
        game.WaitUntil(() => Me.IsSameCoordinate(goal), 3);
        Assert.Equal(0, game.CountSent(PacketCode.ATTACK));
    }

    /// <summary>
    /// Follows one character through a potion, a fight against a strong monster, death and the
    /// return to town. The potions are counted over the whole test, and the chat is read at the
    /// end.
    /// </summary>
    [Fact]
    public void Potions_heal_only_the_living_and_the_dead_return_to_town_and_see_who_killed_them()
    {
        using var game = TestGame.InTown();
        var potion = Spot.InBag((byte)InventoryManager.Instance.SearchItem(ItemId.SMALL_HEALING_POTION));
        var potions = game.Player.Bags.Count(ItemId.SMALL_HEALING_POTION);
        // A character in full health uses no potion.
        UserManager.HPPotionUse();
        game.Step(1).Command("hurt 60");
        var life = UserManager.GetPower(UnitPower.Life);
        UserManager.HPPotionUse();
        game.Step(0.2);
        Assert.True(UserManager.GetPower(UnitPower.Life) > life + 30);

        // A friend who heals the character does not count as its last attacker.
        var friend = game.Realm.World.SimulatedPlayersInTown.First();
        game.Realm.Get<AttackResolver>().Show(friend, AttackType.SKILL, SkillDef.HEAL, game.Player.Person, friend.Place);
        game.Step();
        Assert.Null(AttackManager.LastAttacker);

        SpawnMonster(game, GOLEM, level: 45);
        game.WaitUntil(() => !Me.IsLive, 30);
        // The server reports the death twice, and the dead character requests a potion.
        game.Receive(PacketCode.DIE, static packet => packet.AddUInt32(Me.ID));
        // Sent by hand instead of through UserManager, so the realm itself has to turn down the
        // request of a dead character.
        OutPacket.Create(PacketCode.ITEM_USE).AddSpot(potion).Send();
        game.WaitUntil(() => WorldManager.World == 0 && !WorldManager.IsLoading && Me.IsLive, 20);
        game.Step(1);
        Assert.Empty(TestGame.OpenPopUps);
        // Three potions were requested: in full health, wounded and dead. One may be missing, the
        // one used by the wounded character.
        Assert.Equal(potions - 1, game.Player.Bags.Count(ItemId.SMALL_HEALING_POTION));
        Assert.Equal(100f, UserManager.GetPowerPercent(UnitPower.Life));
        Assert.False(Me.IsStun);

        var chat = game.Locate<UIChat>();
        chat.Tab((int)ChatType.System);
        var lines = chat.Texts;
        // The death was reported twice, but the chat may name the killer just once.
        Assert.Single(lines, $"{LanguageManager.GetText(LanguageFile.Monster, GOLEM)} has slain you.");
        Assert.Contains("You are back in Saltgate. Death has taken nothing from you.", lines);
    }

    [Fact]
    public void Teleport_goes_towards_the_pointer_and_the_skill_bar_is_saved()
    {
        using var game = TestGame.InTown();
        game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        var from = Me.Position;
        SkillManager.SelectSkill(SkillDef.TELEPORT);
        game.Click(WorldManager.GetHeight(from + new Vector3(3, 0, 0)), MouseButton.Right);
        game.Step(1);
        Assert.False(CharacterManager.IsTeleporting);
        // The pointer is 3 units ahead. The jump must reach at least that far and may go on to
        // about 6.
        Assert.InRange(Me.Position.X - from.X, 3, 6.1);

        // The server never ends the next teleport, so the character reappears by itself.
        game.Receive(PacketCode.ATTACK, packet => packet.AddUInt32(Me.ID).AddUInt8((byte)AttackType.SKILL).AddUInt16(SkillDef.TELEPORT).AddUInt32(Me.ID)
            .AddArray(new byte[18]));
        Assert.True(CharacterManager.IsTeleporting);
        game.Step(4);
        Assert.False(CharacterManager.IsTeleporting);

        const int SLOT = 7;
        game.Command($"skill {SkillDef.FIRE_BLOW}");
        SkillManager.BindSkill(SLOT, SkillDef.FIRE_BLOW);
        // One frame lets the new binding leave the client before the restart, so the slot read
        // afterwards comes from what was saved.
        game.Step();
        game.Restart();
        Assert.Equal(SkillDef.FIRE_BLOW, SkillManager.GetSkillBind(SLOT));
        Assert.Equal(SkillRequirement.OK, SkillManager.IsRequiredStat(SkillDef.FIRE_BLOW, basic: true));
    }

    [Fact]
    public void The_realm_refuses_attacks_out_of_range_and_unknown_skills()
    {
        using var game = TestGame.InTown();
        game.Command("peace");
        var near = SpawnMonster(game, distance: 2);
        var far = SpawnMonster(game, distance: 12);
        // The weapon and a spell out of range, and a skill that the character has not learned.
        foreach (var (monster, skill) in new[] { (far, 0), (far, SkillDef.FIRE_BALL), (near, SkillDef.METEOR_STRIKE) })
        {
            // Written by hand, because the client would walk up to the target or refuse the skill
            // itself. Skill 0 is the weapon, for which the flag in front of the skill is false.
            OutPacket.Create(PacketCode.ATTACK).AddUInt32(UserManager.Index).AddUInt32(monster.Index).AddBool(skill != 0).AddUInt16((ushort)skill).Send();
            game.Step(1);
            Assert.Equal(monster.MaxLife, monster.Life);
        }
    }

    [Fact]
    public void A_boss_takes_long_to_kill_pays_a_bounty_and_respawns()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("hero");
        // This boss already lives on the map and is not spawned by the test. Its Index stays the
        // same when it respawns, which the end of the test relies on.
        var boss = game.Realm.World.On(game.Realm.World.Map(1)).OfType<Creature>().Single(one => one.Id == TOLLEN);
        game.Warp(TestGame.HUNTING_GROUND, boss.Place.X - 4, boss.Place.Y);
        var coins = game.Player.Purse.Coins;
        ViewportManager.Target = boss.Index;
        MouseAttack.Instance.SetWeaponTarget(ViewportManager.FindUnit(boss.Index));
        // The stun shows that the boss fights back before its life is judged.
        game.WaitUntil(() => Me.IsStun, 20);
        game.Step(20);
        Assert.InRange(boss.LifePercent, 80, 99);

        // One point of life remains, so the next blow of the character makes the kill and earns
        // the bounty.
        game.Realm.World.Hurt(boss, boss.Life - 1);
        game.WaitUntil(() => boss.IsDead, 20);
        Assert.True(game.Player.Purse.Coins > coins);
        game.WaitUntil(() => LootManager.ItemList.Any(loot => loot.Item.IsExcellent), 1);
        Assert.Empty(game.MissingAssets);

        // The boss stays away for three minutes.
        game.Step(30);
        Assert.Null(ViewportManager.FindUnit(boss.Index));
        Assert.True(game.Locate("UIMapBoss").IsShown);
        game.Warp(TestGame.TOWN, 128, 130);
        Assert.False(game.Locate("UIMapBoss").IsShown);

        game.Warp(TestGame.HUNTING_GROUND, boss.Place.X - 4, boss.Place.Y);
        Assert.True(game.Locate("UIMapBoss").IsShown);
        // Of the 180 seconds, 30 have already passed, so about 150 remain and 170 leave some room.
        // The boss must then be visible within 3 more seconds.
        game.WaitUntil(() => !game.Locate("UIMapBoss").IsShown, 170);
        game.WaitUntil(() => ViewportManager.FindUnit(boss.Index) is { IsLive: true }, 3);
    }

    /// <summary>
    /// The second slam is tried without a step after the first, so a delay shared by the two bosses
    /// would refuse it.
    /// </summary>
    [Fact]
    public void Bosses_on_different_maps_slam_independently()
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

    /// <summary>
    /// The request to fetch new arrows is left unanswered, once until the connection breaks and
    /// once until the request times out. In both cases the next attack has to try again and
    /// succeed.
    /// </summary>
    [Theory, InlineData(true), InlineData(false)]
    public void A_bow_is_reloaded_from_the_bag_even_if_the_last_request_got_no_answer(bool isLinkBroken)
    {
        using var game = TestGame.InTown(CharacterClass.Elf);
        game.Command("peace");
        var monster = SpawnDummy(game);
        var arrows = Spot.Worn(EquipmentType.WEAPON_02);
        // Moves the arrows from the hand into a free slot of the bag. The change is made in the
        // realm, so both storages are sent to the client afterwards.
        game.Player.Bags.Swap(arrows, game.Player.Bags.FreeSlots(StorageType.Inventory).First());
        game.Player.Bags.Send(StorageType.Wardrobe);
        game.Player.Bags.Send(StorageType.Inventory);
        // The realm ignores the move from here on, so the client's reload stays without an answer.
        game.IgnoredCodes.Add(PacketCode.STORAGE_ITEM_MOVE);
        game.Step(0.2);
        game.Attack();
        game.WaitUntil(() => AttackManager.IsArrowBoltReload, 2);

        if (isLinkBroken) game.CutConnection();
        else game.Step(Request.TIMEOUT + 1);
        // Must come before the next attack, or the new reload request would be ignored too.
        game.IgnoredCodes.Clear();
        game.AwaitReconnect();
        game.Step(1);
        game.Attack();
        game.WaitUntil(() => monster.Life < monster.MaxLife, 20);
    }

    [Theory]
    [InlineData(MouseButton.Left)]
    [InlineData(MouseButton.Right)]
    public void A_click_on_a_monster_makes_the_character_leave_a_safe_zone(MouseButton button)
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        var foe = SpawnMonster(game, distance: 4);
        // Makes the ground under the character safe in the client, so that the click has to lead
        // it out before it can attack.
        WorldManager.UpdateAttribute(Me.Position.X, Me.Position.Z, TileType.Safe, apply: true);
        Assert.True(Me.IsSafe());
        game.Click(ViewportManager.FindUnit(foe.Index)!.Node, button);
        game.WaitUntil(() => foe.Life < foe.MaxLife, 5);
        Assert.Empty(game.Locate<UIEventMessage>().Texts);
    }

    [Fact]
    public void The_character_stays_in_a_safe_zone_if_its_skill_cannot_be_used()
    {
        using var game = TestGame.InTown(CharacterClass.Slayer);
        game.Command("hero").Command("peace");
        var foe = SpawnMonster(game, distance: 4);
        WorldManager.UpdateAttribute(Me.Position.X, Me.Position.Z, TileType.Safe, apply: true);
        // The monster has no open wound, which this skill needs. The client must find that out
        // before the character starts to walk.
        SkillManager.SelectSkill(SkillDef.BLOODYING_HIT);
        var place = Me.Position;
        game.Click(ViewportManager.FindUnit(foe.Index)!.Node, MouseButton.Right);
        game.Step(2);
        Assert.Equal(place, Me.Position);
        Assert.Equal(["First your foe must suffer from this: Open Wound."], game.Locate<UIEventMessage>().Texts);
        game.Click(WorldManager.GetHeight(Me.Position - new Vector3(2, 0, 0)), MouseButton.Right);
        // No time has passed since the check above, and the whole list is compared. The new
        // message must therefore have replaced the old one.
        Assert.Equal(["No skill works on safe ground."], game.Locate<UIEventMessage>().Texts);
    }

    [Fact]
    public void A_skill_aimed_at_the_ground_hits_a_nearby_monster_but_shows_a_message_in_a_safe_zone()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Click(WorldManager.GetHeight(Me.Position - new Vector3(2, 0, 0)), MouseButton.Right);
        Assert.Equal(["No skill works on safe ground."], game.Locate<UIEventMessage>().Texts);
        var foe = SpawnMonster(game, distance: 2);
        // The click points away from the monster: it is 2 units to one side and the monster 2
        // units to the other. The skill must still find it.
        game.Click(WorldManager.GetHeight(Me.Position - new Vector3(2, 0, 0)), MouseButton.Right);
        game.WaitUntil(() => foe.Life < foe.MaxLife, 3);
    }

    [Fact]
    public void A_skill_that_needs_an_open_wound_says_so()
    {
        using var game = TestGame.InTown(CharacterClass.Slayer);
        game.Command("hero").Command("peace");
        var foe = SpawnDummy(game, life: 1_000_000, distance: 2);
        SkillManager.SelectSkill(SkillDef.BLOODYING_HIT);
        var figure = ViewportManager.FindUnit(foe.Index)!.Node;
        game.Click(figure, MouseButton.Right);
        Assert.Contains("First your foe must suffer from this: Open Wound.", game.Locate<UIEventMessage>().Texts);
        // The refused skill must not have hurt the monster either.
        Assert.Equal(foe.MaxLife, foe.Life);
        game.Realm.World.Buff(foe, Buffs.OPEN_WOUND, 9);
        // The client decides whether the wound is there, so it needs a moment to learn of the buff
        // before the second click.
        game.Step(0.2);
        game.Click(figure, MouseButton.Right);
        game.WaitUntil(() => foe.Life < foe.MaxLife, 3);
    }

    [Fact]
    public void A_right_click_uses_the_skill_once_and_holding_the_button_repeats_it()
    {
        using var game = TestGame.InTown(CharacterClass.GunCrusher);
        game.Command("peace");
        var foe = SpawnDummy(game);
        // The first use takes place before anything is counted, so that walking up and the first
        // cooldown do not affect the numbers.
        game.Click(ViewportManager.FindUnit(foe.Index)!.Node, MouseButton.Right);
        game.Step(2);
        Assert.Equal(1, CountAttacks(pressed: 0.15));
        Assert.InRange(CountAttacks(pressed: 3), 3, 10);

        // Holds the button down for the given time and counts the attacks sent from the press
        // until two seconds after the release. An attack that comes late is therefore counted as
        // well.
        int CountAttacks(double pressed)
        {
            var before = game.CountSent(PacketCode.ATTACK);
            Game.Input.Set(MouseButton.Right, true);
            game.Step(pressed);
            Game.Input.Set(MouseButton.Right, false);
            game.Step(2);
            return game.CountSent(PacketCode.ATTACK) - before;
        }
    }

    /// <summary>
    /// The rows are: a skill on the monster that is already being attacked from 6 units away, a
    /// skill on a second monster during a fight with the first, and a skill without any fight
    /// before it.
    /// </summary>
    [Theory]
    [InlineData(6, false, true)]
    [InlineData(1, true, true)]
    [InlineData(6, false, false)]
    public void After_a_skill_the_character_keeps_attacking_the_skills_target(float distance, bool isSkillForAnother, bool isFightUnderWay)
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("peace");
        var foe = SpawnMonster(game, distance: distance);
        var skillTarget = isSkillForAnother ? SpawnMonster(game, distance: 2) : foe;
        // Without a second monster, both names mean the same creature, and setting the values
        // twice does no harm.
        foreach (var monster in new[] { foe, skillTarget })
        {
            monster.MaxLife = 10_000;
            monster.IsControlled = true;
        }
        if (isFightUnderWay) game.Click(ViewportManager.FindUnit(foe.Index)!.Node);
        game.Step(0.3);
        game.Click(ViewportManager.FindUnit(skillTarget.Index)!.Node, MouseButton.Right);
        game.Step(4);
        // Read 4 seconds after the click, when the skill itself has struck. A further loss comes
        // from the attacks that follow it.
        var life = skillTarget.Life;
        game.Step(3);
        Assert.True(skillTarget.Life < life);
    }

    /// <summary>
    /// The character is on its way to one monster when the player picks a skill for another on the
    /// opposite side. The skill is not ready for 0.4 seconds, so the click has to be remembered
    /// although a plan already exists.
    /// </summary>
    [Fact]
    public void A_skill_that_is_ready_a_moment_later_is_used_even_on_the_way_to_another_target()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("hero").Command("peace");
        var near = SpawnDummy(game, life: 10_000_000, distance: -2);
        var far = SpawnDummy(game, life: 10_000_000, distance: 7);
        game.Click(ViewportManager.FindUnit(far.Index)!.Node, MouseButton.Right);
        game.Step(0.1);
        Assert.NotNull(AutoAttackProc.Instance.Plan);

        var skill = SkillManager.GetSkillBind(1);
        SkillManager.SelectSkill(skill);
        SkillManager.SetSkillCooldown(skill, 0.4f);
        game.Click(ViewportManager.FindUnit(near.Index)!.Node, MouseButton.Right);
        game.WaitUntil(() => near.Life < near.MaxLife, 4);
    }

    [Fact]
    public void A_character_that_the_server_moves_on_its_way_to_a_monster_still_attacks_it()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("peace");
        var foe = SpawnDummy(game, distance: 7);
        game.Click(ViewportManager.FindUnit(foe.Index)!.Node);
        var person = game.Player.Person!;
        // Waits until the realm knows about the attack. The teleport then moves the character one
        // unit back, away from the monster, in the middle of its approach.
        game.WaitUntil(() => person.Target is not null, 1);
        game.Realm.World.Teleport(person, person.Place - Vector2.UnitX);
        game.WaitUntil(() => foe.Life < foe.MaxLife, 8);
    }

    [Fact]
    public void The_three_motions_of_Sword_Inertia_do_not_move_the_character()
    {
        using var game = TestGame.InTown(CharacterClass.Slayer);
        game.Command("peace");
        var foe = SpawnDummy(game);
        Cast(game, SkillDef.SWORD_INERTIA, foe);
        // A motion can carry the body away while the character's position stays the same. The
        // chest bone shows where the body really is.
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
    public void A_monster_that_overlaps_the_character_steps_back()
    {
        using var game = TestGame.InTown();
        var crab = SpawnMonster(game, CRAB, distance: 0.1f);
        crab.MaxLife = 10_000;
        var person = game.Player.Person!;
        // At a distance of 0.1 the two bodies overlap almost completely. With radii of 0.5 each,
        // the monster would have to move more than 0.8 away.
        game.Realm.Get<MonsterAnswers>().Provoke(crab, person);
        game.WaitUntil(() => crab.DistanceTo(person) > 0.8f * (crab.Radius + person.Radius), 5);
    }

    [Fact]
    public void A_beginner_survives_three_monsters_long_enough_to_use_a_potion()
    {
        using var game = TestGame.InTown();
        // Each spawn lasts half a second, so the first monster starts a second earlier than the
        // third. In the result, 10 percent means that the character survived, and 80 percent that
        // the monsters really fought.
        foreach (var distance in (float[])[1.5f, -1.5f, 2])
            game.Realm.Get<MonsterAnswers>().Provoke(SpawnMonster(game, distance: distance), game.Player.Person!);
        game.Step(9);
        Assert.InRange(UserManager.GetPowerPercent(UnitPower.Life), 10, 80);
    }

    /// <summary>
    /// Checks the formula and the text for players against each other: the factor grows to 1.25
    /// times its value, and the text promises 25 %. The character's own attack must stay the same.
    /// </summary>
    [Fact]
    public void The_weakened_debuff_raises_the_damage_taken_as_described()
    {
        using var game = TestGame.InTown();
        game.Command("peace");
        var foe = SpawnMonster(game);
        var person = game.Player.Person!;
        var attack = CombatFormulas.Attack(person);
        var damageTaken = CombatFormulas.DefenseFactor(foe, person);
        game.Realm.World.Buff(person, Buffs.WEAKENED, 9.0);
        Assert.Equal(attack, CombatFormulas.Attack(person));
        Assert.Equal(1.25f * damageTaken, CombatFormulas.DefenseFactor(foe, person), 0.001f);
        Assert.Equal("You take 25 % more damage.", LanguageManager.GetText(LanguageFile.BuffDescription, Buffs.WEAKENED, ""));
    }

    [Fact]
    public void The_fortitude_buff_raises_health_until_it_ends()
    {
        using var game = TestGame.InTown();
        var world = game.Realm.World;
        var person = game.Player.Person!;
        static (int, int) Life() => (UserManager.GetPower(UnitPower.Life), UserManager.GetPowerMax(UnitPower.Life));
        var life = person.MaxLife;
        world.Buff(person, Buffs.FORTITUDE, 2);
        game.Step(0.5);
        // Multiplying before dividing keeps the fraction: 110 * 5 / 4 gives 137, while 110 / 4 * 5
        // would give 135. Current life rises together with the maximum.
        Assert.Equal((life * 5 / 4, life * 5 / 4), Life());
        game.Step(3);
        Assert.Equal((life, life), Life());
    }

    [Theory]
    [InlineData(Buffs.ASLEEP)]
    [InlineData(Buffs.ROOTED)]
    public void Sleeping_and_rooted_units_do_not_move(ushort debuff)
    {
        using var game = TestGame.InTown();
        game.Command("peace").Warp(TestGame.HUNTING_GROUND, 68, 130);
        var world = game.Realm.World;
        var beings = world.Near<Being>(game.Player.Person!, 20);
        // The 60 seconds outlast the 20 seconds of waiting and the warp, so the debuff is still
        // there at the last check.
        foreach (var being in beings) world.Buff(being, debuff, 60);
        var places = beings.ConvertAll(static being => being.Place);
        // Free monsters would wander.
        game.Step(20);
        Assert.Equal(places, beings.ConvertAll(static being => being.Place));

        // A player who arrives later sees the debuff.
        game.Warp(TestGame.HUNTING_GROUND, 68, 130);
        // A sleeping unit counts as stunned and a rooted one as immobilized. A unit that the
        // client does not show matches neither pattern and fails.
        Assert.All(beings, static being => Assert.True(ViewportManager.FindUnit(being.Index) is { IsStun: true } or { IsImmobilized: true }));
    }

    [Fact]
    public void Death_removes_debuffs_and_keeps_buffs()
    {
        using var game = TestGame.InTown();
        var world = game.Realm.World;
        var own = game.Player.Person!;
        // Both last 600 seconds, so neither runs out by itself during the test, and a missing one
        // was removed by the death.
        world.Buff(own, Buffs.HASTE, 600);
        world.Buff(own, Buffs.POISONED, 600);
        world.Kill(own);
        game.WaitUntil(() => game.Player.Person is { IsDead: false });
        Assert.True(game.Player.Person!.HasBuff(Buffs.HASTE));
        Assert.False(game.Player.Person.HasBuff(Buffs.POISONED));
    }

    [Fact]
    public void A_double_hit_splits_its_damage_and_a_killing_hit_still_shows_elemental_damage()
    {
        using var game = TestGame.InTown();
        var foe = SpawnMonster(game);
        var own = game.Player.Person!;
        var blows = game.Realm.Get<AttackResolver>();
        var numbers = new List<DamageNumber>();
        using var listening = AttackManager.OnDamageNumber.Listen(numbers.Add);
        foe.MaxLife = 1000;
        blows.DealDamage(own, foe, 100, DamageData.PROP_DOUBLE);
        game.Step();
        Assert.Equal(900, foe.Life);
        // The life falls by the full 100, but a single number of 50 arrives with one repetition,
        // so that the two blows add up.
        Assert.Equal(50, Assert.Single(numbers).Damage);
        Assert.Equal(1, numbers[0].RepeatCount);

        numbers.Clear();
        // With one point left, the weapon's part is enough to kill. The elemental part must still
        // be reported, which makes two numbers above zero.
        foe.Life = 1;
        blows.Attack(own, foe, element: ElementAttributeType.FIRE, isHeavy: true);
        game.Step();
        Assert.True(foe.IsDead);
        Assert.Equal(2, numbers.Count(static number => number.Damage > 0));
    }

    [Fact]
    public void Excellent_hits_are_as_frequent_as_shown_despite_critical_hits()
    {
        const uint EXCELLENT_CHANCE = 19;
        const int MAIN_SECTION = 0, EXCELLENT_HITS = 11;

        using var game = TestGame.InTown();
        var foe = SpawnMonster(game);
        var own = game.Player.Person!;
        var blows = game.Realm.Get<AttackResolver>();
        var excellent = 0;
        game.Command("hero");
        game.Player.Bags.Replace(Spot.Worn(EquipmentType.RING_01), new(ItemId.RIME_RING) { StatAttributes = [new(EXCELLENT_CHANCE, 30, 0, 0)] });
        game.Step(0.3);
        // So much life that a thousand blows cannot kill the monster.
        foe.MaxLife = int.MaxValue / 2;
        using var listening = AttackManager.OnDamageNumber.Listen(number => excellent += number.Color == Theme.Excellent ? 1 : 0);
        for (var i = 0; i < 1000; i++) blows.Attack(own, foe, isHeavy: true);
        game.Step();
        // Three percent is the base chance.
        Assert.Equal(30 + 3, CharacterManager.GetStatData(MAIN_SECTION, EXCELLENT_HITS)!.Value1);
        Assert.True(CombatFormulas.CriticalChance(own) > 40);
        // At 33 percent, about 330 of 1000 blows are excellent, with a standard deviation of about
        // 15, so chance rarely leaves this range. If critical hits of 40 percent came first, about
        // 200 would remain.
        Assert.InRange(excellent, 280, 380);
    }

    [Fact]
    public void A_monster_whose_target_is_gone_attacks_the_next_player_who_hurt_it()
    {
        using var game = TestGame.InTown();
        var monster = SpawnMonster(game, distance: 8);
        var monsters = game.Realm.Get<MonsterAnswers>();
        monster.MaxLife = 1000;
        game.Realm.World.Hurt(monster, 400, game.Player.Person!);
        // This simulated player is in town and not on the monster's map, so the monster has to
        // turn to the one who hurt it.
        monsters.Provoke(monster, game.Realm.World.SimulatedPlayersInTown.First());
        game.Step(0.5);
        Assert.Equal(game.Player.Person, monsters.FoeOf(monster));
        // 1000 less the blow of 400. A monster that gives up heals itself, so an unchanged 600
        // shows that it did not.
        Assert.Equal(600, monster.Life);

        // Outside its area, the monster still attacks the player, who is inside.
        monster.Place += new Vector2(0, 20);
        game.Step(1);
        Assert.Equal(game.Player.Person, monsters.FoeOf(monster));
        Assert.Equal(600, monster.Life);
    }

    /// <summary>
    /// A second player poisons the monster and is also the target of a heal that is still under way
    /// when the session closes. Neither may go on working with a person who is gone.
    /// </summary>
    [Fact]
    public void Poison_and_pending_skills_end_when_a_player_leaves()
    {
        using var game = TestGame.InTown();
        var foe = SpawnMonster(game);
        var world = game.Realm.World;
        var own = game.Player.Person!;
        var other = new OtherPlayer(game, "Pell").Session;
        game.WaitUntil(() => other.Person is not null);
        world.Buff(foe, Buffs.POISONED, 60, other.Person);
        game.Realm.Get<AttackResolver>().DealDamage(other.Person!, foe, 1, DamageData.TYPE_NORMAL);
        game.Realm.Get<AttackAnswers>().Attack(own, SkillInfo.Of(SkillDef.HEAL), 0, other.Person, default, motion: 1);
        other.Close();
        game.Step(1);
        // Read one second after the player left. The value must not change in the following 4
        // seconds.
        var life = foe.Life;
        // The poison no longer hurts, and other buffs still expire.
        world.Buff(own, Buffs.HASTE, 2);
        game.Step(4);
        Assert.Equal(life, foe.Life);
        Assert.False(own.HasBuff(Buffs.HASTE));
    }

    [Fact]
    public void The_attack_speed_does_not_depend_on_the_frame_rate()
    {
        // Over 20 seconds, the two counts may differ by one attack, since a slow frame can delay
        // the last one.
        Assert.Equal(CountAttacks(25), CountAttacks(144), 1.0);

        static double CountAttacks(int rate)
        {
            using var game = TestGame.InTown(CharacterClass.DarkKnight);
            game.Command("peace");
            var foe = SpawnDummy(game, life: int.MaxValue, distance: 1);
            // Runs 20 seconds at either rate: 500 steps of 0.04 seconds at 25 frames, for example.
            // An attack is requested in each frame, and the client's own timing decides which ones
            // are sent.
            for (var i = 0; i < 20 * rate; i++)
            {
                AttackManager.ProcessAttack(foe.Index, isSkill: false, AttackManager.NoPoint);
                game.Step(1.0 / rate);
            }
            return game.CountSent(PacketCode.ATTACK);
        }
    }

    [Fact]
    public void The_character_catches_up_with_a_fleeing_monster()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("peace");
        var foe = SpawnMonster(game);
        foe.IsControlled = true;
        foe.Speed = 4;
        // The viewers are told about the new speed in a packet, so the client moves the figure as
        // fast as the realm does.
        game.Realm.World.SendToViewers(foe, PacketCode.VIEWPORT_MOVEMENT_SPEED, packet => packet.AddFloat(foe.Speed));
        game.Realm.World.Go(foe, foe.Place + new Vector2(40, 0));
        game.Click(ViewportManager.FindUnit(foe.Index)!.Node);
        game.WaitUntil(() => game.CountSent(PacketCode.ATTACK) > 0, 4);
        // At the first attack, the character must really have caught up on the client's screen.
        // The loss of life below shows that the realm accepts the blow too.
        Assert.InRange(WorldData.DistanceFloor(Me.Position, ViewportManager.FindUnit(foe.Index)!.Position), 0, 1);
        game.WaitUntil(() => foe.Life < foe.MaxLife, 2);
    }

    [Fact]
    public void Walking_up_to_a_monster_does_not_slow_the_attacks_down()
    {
        Assert.Equal(CountAttacks(distance: 1), CountAttacks(distance: 6));

        static int CountAttacks(float distance)
        {
            using var game = TestGame.InTown(CharacterClass.DarkKnight);
            game.Command("peace");
            var foe = SpawnDummy(game, distance: distance);
            game.Click(ViewportManager.FindUnit(foe.Index)!.Node);
            // Counting starts with the first attack, so the time for walking up is left out. Both
            // distances then have the same 4 seconds.
            game.WaitUntil(() => game.CountSent(PacketCode.ATTACK) > 0, 5);
            game.Step(4);
            return game.CountSent(PacketCode.ATTACK);
        }
    }

    [Fact]
    public void A_monster_does_not_play_its_idle_sound_when_hit()
    {
        using var game = TestGame.InTown();
        var golem = SpawnMonster(game, GOLEM);
        golem.IsControlled = true;
        var heard = new List<string>();
        var cries = DatabaseManager.GetMonsterSound(MonsterManager.GetModel(GOLEM))!.Idle;
        using var listening = AudioManager.OnPlayClip.Listen(sound => heard.Add(sound.Asset));
        game.Receive(PacketCode.DAMAGE, packet => packet.AddUInt32(golem.Index).AddInt32(5).AddInt32(0).AddUInt32(DamageData.PROP_INTERRUPT));
        game.Step(3);
        // Some sound must have been heard, because complete silence would also contain no idle
        // sound.
        Assert.True(heard.Count > 0 && !heard.Exists(cries.Contains));
    }

    [Fact]
    public void A_huge_monster_is_attacked_from_its_edge_unless_the_server_ignores_that()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("hero").Command("peace");
        var giant = SpawnMonster(game, TOLLEN, level: 900, distance: 6);
        giant.IsControlled = true;
        var seen = ViewportManager.FindUnit(giant.Index)!;
        game.Click(seen.Node);
        game.WaitUntil(() => giant.Life < giant.MaxLife * 0.9, 20);
        // The distance is measured to the middle of the monster. Two to three units mean that the
        // character stopped at its edge.
        Assert.InRange(WorldData.DistanceFloor(Me.Position, seen.Position), 2, 3);

        // From here on the attacks have no effect. The client has to notice this and walk closer
        // to the middle.
        game.IgnoredCodes.Add(PacketCode.ATTACK);
        game.WaitUntil(() => WorldData.DistanceFloor(Me.Position, seen.Position) <= 1, 5);
    }

    [Fact]
    public void The_server_limits_how_many_damage_numbers_are_shown()
    {
        using var game = TestGame.InTown();
        game.Receive(PacketCode.DAMAGE_SETTING, packet => packet.AddInt32(3));
        for (var i = 1; i <= 5; i++) game.Receive(PacketCode.DAMAGE, packet => packet.AddUInt32(UserManager.Index).AddInt32(123_456_780 + i));
        var numbers = Game.Scene!.All<DamageComponent>().ToList();
        // The limit is three, so the numbers ending in 1 and 2 gave way to the last three. They
        // are sorted because the order in which the components are found does not matter.
        Assert.Equal(["123456783", "123456784", "123456785"], numbers.Select(number => number.Node.GetBelow<Label>()!.Text).Order());
        // The list was copied above, so these are the same three components, which must be hidden
        // after a second.
        game.Step(1);
        Assert.DoesNotContain(numbers, number => number.Visible);
    }
}

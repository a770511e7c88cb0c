/*
 * Runs the client's auto hunt against a practice realm and judges it by its effects: attack
 * packets sent, places reached, coins earned and the text on its button. The usual path is
 * OnTheRoad for a quiet start with a range of 4 cells, then Spawn helpers for whatever should
 * stand nearby, then Hunt, which lets time pass and returns the attacks of that period. Auto hunt
 * stays on between calls of Hunt, so a test can change the situation in the middle of a hunt.
 * Settings, target and callbacks are static, and tests that replace a callback restore it in a
 * finally block.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Hud;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>How auto hunt chooses its actions, and what must not block it.</summary>
public sealed class HuntDriverTests
{
    const ushort BUFF_SKILL = SkillDef.GREATER_DEFENSE;

    /// <summary>The skill ID of an attack with the weapon.</summary>
    const ushort NO_SKILL = 0;

    /// <summary>An index in <see cref="AutoAttackSettings.ReturnToOriginalPositionTime"/>.</summary>
    const byte AFTER_3_SECONDS = 1;

    static WorldPlayer Me => ViewportManager.Me!;

    /// <summary>Starts on the road behind the gate, far from all monsters.</summary>
    static TestGame OnTheRoad(byte classId)
    {
        var game = TestGame.InTown(classId);
        game.Command("peace").Warp(TestGame.HUNTING_GROUND, 64, 121);
        SetRange(4);
        return game;
    }

    /// <summary>
    /// The setting holds an index in the table of ranges, not the number of cells. The number must
    /// occur in the table, since IndexOf would otherwise return -1, which is no valid index.
    /// </summary>
    static void SetRange(byte cells) => AutoAttack.AttackRange = (byte)Array.IndexOf(AutoAttackSettings.AttackRange, cells);

    /// <summary>
    /// The distance runs along X, and a negative one puts the dummy on the other side of the
    /// character.
    /// </summary>
    static Creature SpawnDummy(TestGame game, float distance = 2)
    {
        var person = game.Player.Person!;
        var dummy = game.Realm.World.Spawn(0, person.Map, person.Place + new Vector2(distance, 0), 50);
        dummy.IsControlled = true;
        // Lets the client learn of the monster, so that tests can look it up with FindUnit.
        game.Step(0.5);
        return dummy;
    }

    /// <summary>
    /// This person stands in the realm without a client of its own, so it does nothing by itself.
    /// </summary>
    static Person SpawnFriend(TestGame game)
    {
        var person = game.Player.Person!;
        var world = game.Realm.World;
        return world.Spawn(new Person(world.NextIndex(), person.Map, person.Place + new Vector2(2, 0), 0, "Maren", person.ClassData, []));
    }

    static Creature SpawnMerchant(TestGame game, float distance)
    {
        var person = game.Player.Person!;
        var world = game.Realm.World;
        var spot = new Mark("", person.Place + new Vector2(distance, 0), Direction: 0, Radius: 0);
        return world.Spawn(new Creature(world.NextIndex(), person.Map, spot, 0, WorldObjectType.NPC));
    }

    /// <summary>
    /// Starts auto hunt only if it is off and never stops it, so repeated calls continue the same
    /// hunt. The list of sent packets is cleared first, so the result holds only attacks from these
    /// seconds.
    /// </summary>
    static (uint Target, ushort Skill)[] Hunt(TestGame game, double seconds)
    {
        game.Sent.Clear();
        if (!AutoAttack.IsAutoAttack) AutoAttack.StartStopAutoAttack(true);
        game.Step(seconds);
        return Attacks(game);
    }

    /// <summary>
    /// Reads the fields in the order of the packet: attacker, target, a flag, then the skill.
    /// Skipped fields must be skipped by their exact size, or the later ones come out wrong.
    /// </summary>
    static (uint Target, ushort Skill)[] Attacks(TestGame game) =>
        [.. game.AllSent(PacketCode.ATTACK).Select(static packet =>
        {
            // The attacker is always the player's character.
            packet.Skip(sizeof(uint));
            var target = packet.GetUInt32();
            packet.Skip(sizeof(bool));
            return (target, packet.GetUInt16());
        })];

    [Theory, MemberData(nameof(FightTests.Classes), MemberType = typeof(FightTests))]
    public void Auto_hunt_earns_coins_for_beginners_of_every_class(byte classId)
    {
        using var game = TestGame.InTown(classId);
        game.Warp(TestGame.HUNTING_GROUND, 70, 129);
        var coins = game.Player.Purse.Coins;
        game.Click("UIAutoAttackButton");
        // Coins only increase after a kill and a successful pickup, so this one wait covers the
        // whole chain of finding, fighting and looting.
        game.WaitUntil(() => game.Player.Purse.Coins > coins, 90);
        Assert.True(AutoAttack.IsAutoAttack);
    }

    /// <summary>Played by an archer, who kills quickly, so that much loot drops.</summary>
    [Fact]
    public void Auto_hunt_picks_up_loot_about_as_fast_as_it_drops()
    {
        using var game = TestGame.InTown(CharacterClass.Elf);
        game.Command("level 10").Warp(TestGame.HUNTING_GROUND, 70, 129);
        game.Click("UIAutoAttackButton");
        game.Step(120);
        // The count shows that there was plenty to pick up; without it, the small remainder
        // checked next would prove little.
        Assert.True(AutoAttack.IsAutoAttack && game.CountSent(PacketCode.ITEM_LOOT) > 20);
        Assert.InRange(LootManager.GetLootAmount(), 0, 8);
    }

    [Fact]
    public void A_healer_buffs_herself_first_but_heals_her_party_first()
    {
        using var game = OnTheRoad(CharacterClass.Elf);
        game.Command("level 10");
        var person = game.Player.Person!;
        var friend = SpawnFriend(game);
        game.Step(1);
        // The callbacks are static and would stay replaced for later tests, so the old ones are
        // kept for the finally block.
        var usual = (WorldCallbacks.GetPartyMembers, WorldCallbacks.FindLowestHPMember);
        try
        {
            WorldCallbacks.GetPartyMembers = () => [Me.ID, friend.Index];
            AutoAttack.Buff[0] = BUFF_SKILL;
            // The exact list shows the order, herself before the friend, and also that neither
            // buff is repeated within the 12 seconds.
            Assert.Equal([(ViewportManager.NO_TARGET, BUFF_SKILL), (friend.Index, BUFF_SKILL)], Hunt(game, 12));

            // Names the friend as the member most in need, whatever the real life of both.
            WorldCallbacks.FindLowestHPMember = (_, _) => ViewportManager.FindUnit(friend.Index);
            // Keeps potions from making up for the damage of the next command, so that healing
            // remains necessary.
            AutoAttack.UsePotionPercent = 0;
            game.Command("hurt 75");
            // Only the first attack matters: she is hurt too, yet the friend comes first.
            Assert.Equal((friend.Index, SkillDef.HEAL), Hunt(game, 2)[0]);

            // Without the replaced callback no friend is named any more, so the heal must now go
            // to herself.
            WorldCallbacks.FindLowestHPMember = usual.FindLowestHPMember;
            Assert.Contains((ViewportManager.NO_TARGET, SkillDef.HEAL), Hunt(game, 5));
        }
        finally
        {
            WorldCallbacks.GetPartyMembers = usual.GetPartyMembers;
            WorldCallbacks.FindLowestHPMember = usual.FindLowestHPMember;
        }
    }

    [Fact]
    public void While_healing_is_on_cooldown_auto_hunt_keeps_its_target()
    {
        using var game = OnTheRoad(CharacterClass.Elf);
        game.Command("level 10");
        // This nearer dummy is the tempting alternative: a hunt that dropped its target while
        // waiting for the heal could turn to it.
        SpawnDummy(game, distance: 1);
        var foe = SpawnDummy(game, distance: 3);
        var friend = SpawnFriend(game);
        game.Step(0.5);
        var usual = WorldCallbacks.FindLowestHPMember;
        try
        {
            WorldCallbacks.FindLowestHPMember = (_, _) => ViewportManager.FindUnit(friend.Index);
            // The cooldown outlasts the 3 seconds of the hunt, so the wish to heal remains
            // unfulfilled throughout.
            SkillManager.SetSkillCooldown(SkillDef.HEAL, 60);
            ViewportManager.Target = foe.Index;
            var attacks = Hunt(game, 3);
            // Needed because Assert.All also passes on an empty list.
            Assert.NotEmpty(attacks);
            Assert.All(attacks, attack => Assert.Equal(foe.Index, attack.Target));
        }
        finally
        {
            WorldCallbacks.FindLowestHPMember = usual;
        }
    }

    [Fact]
    public void A_selected_merchant_does_not_block_auto_hunt()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        // The merchant stands at 1 and the dummy at 2 on the other side, so the merchant is both
        // selected and nearer.
        var merchant = SpawnMerchant(game, distance: -1);
        var dummy = SpawnDummy(game);
        ViewportManager.Target = merchant.Index;
        ViewportManager.IsManualTarget = true;
        Assert.Contains((dummy.Index, NO_SKILL), Hunt(game, 3));
    }

    /// <summary>
    /// With 0 only the monster's own cell is marked. With 1 the eight cells around it are marked
    /// and its own is left free, which makes the island.
    /// </summary>
    [Theory]
    [InlineData(TileType.Safe, 0)]
    [InlineData(TileType.NotWalk2, 1)]
    public void Auto_hunt_skips_monsters_that_it_cannot_attack(byte attribute, int around)
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        // Both dummies must be in range, at 3 and at 4. The nearer one is the one that cannot be
        // attacked, so a hunt that insisted on it would never hit the other.
        SetRange(5);
        var unreachable = SpawnDummy(game, 3);
        var other = SpawnDummy(game, -4);
        var place = ViewportManager.FindUnit(unreachable.Index)!.Position;
        // The first monster stands in a safe zone, or on an island.
        for (var x = -around; x <= around; x++)
            for (var z = -around; z <= around; z++)
                if (around == 0 || x != 0 || z != 0) WorldManager.UpdateAttribute(place.X + x, place.Z + z, attribute, apply: true);
        Assert.Contains((other.Index, NO_SKILL), Hunt(game, 5));
    }

    [Fact]
    public void Auto_hunt_walks_around_obstacles_and_says_when_no_monster_is_near()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        // Nothing has been spawned yet, so the button must report that no monster is near.
        Hunt(game, 5);
        Assert.Equal("Nothing near", game.Text("UIAutoAttackButton"));
        var x = Me.Position.X;
        var z = Me.Position.Z;
        // A wall of three cells right in front of the character; the dummy spawns behind it, 2
        // away, so the straight way is closed.
        for (var i = -1; i <= 1; i++) WorldManager.UpdateAttribute(x + 1, z + i, TileType.NotWalk, apply: true);
        var dummy = SpawnDummy(game);
        Assert.Contains((dummy.Index, NO_SKILL), Hunt(game, 5));
        Assert.Equal("Hunting", game.Text("UIAutoAttackButton"));
    }

    [Fact]
    public void A_character_sent_elsewhere_during_auto_hunt_arrives_and_then_returns()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        AutoAttack.ReturnToOriginalPositionTime = AFTER_3_SECONDS;
        var spot = Me.Position;
        var place = Me.Position + new Vector3(30, 0, 0);
        Hunt(game, 4);
        // Acts like a click of the player on the ground, 30 away and thus far beyond the hunting
        // range.
        Channels.TerrainClick.Invoke(place);
        game.Step(1);
        Assert.Equal("Hunting", game.Text("UIAutoAttackButton"));
        // The arrival is awaited first, because it shows that auto hunt did not pull the character
        // back on the way. Only then does the return to the old spot mean anything.
        game.WaitUntil(() => WorldData.Distance2(Me.Position, place) < 1, 15);
        game.WaitUntil(() => WorldData.Distance2(Me.Position, spot) < 1, 20);
    }

    [Theory, InlineData("ground"), InlineData("merchant"), InlineData("seat")]
    public void Loot_does_not_turn_back_a_character_that_the_player_sends_elsewhere(string target)
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        var coins = game.Player.Purse.Coins;
        var person = game.Player.Person!;
        var merchant = SpawnMerchant(game, distance: 5);
        Hunt(game, 2);
        // The client's view of the merchant serves as the goal in all three cases; the seat is
        // placed one unit short of it.
        var seen = ViewportManager.FindUnit(merchant.Index)!;
        if (target == "merchant") game.Click(seen.Node);
        else if (target == "ground") Channels.TerrainClick.Invoke(seen.Position);
        else AutoAttackProc.BeingFollowRest(Game.Root.Add(new Node("Seat") { Position = seen.Position - Vector3.UnitX }).Add(new AI_Rest()));
        // The character must already be on its way when the loot drops behind it.
        game.Step(0.5);
        // This creature is never added to the world. It only tells DropItem where to drop, 2
        // behind the character.
        var victim = new Creature(0, person.Map, new("", person.Place - new Vector2(2, 0), 0, 0), 0, WorldObjectType.Creature);
        game.Realm.Get<LootAnswers>().DropItem(Thing.Coins(7), victim, reach: 0);
        // The short limit leaves little time for a detour, so the character has to go to its goal
        // first and fetch the coins afterwards.
        game.WaitUntil(() => WorldData.Distance2(Me.Position, seen.Position) < 2, 4);
        game.WaitUntil(() => game.Player.Purse.Coins == coins + 7, 8);
    }

    [Fact]
    public void A_line_of_monsters_does_not_lure_auto_hunt_away_from_its_spot()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        game.Command("hero");
        SetRange(6);
        AutoAttack.ReturnToOriginalPositionTime = AFTER_3_SECONDS;
        // Auto hunt would also fetch loot, which may lie farther out.
        AutoAttack.LootFlag = 0;
        // Dummies stand at 4, 8 and so on up to 40, each with one point of life, so that every
        // kill offers the next one a little farther out.
        for (var i = 1; i <= 10; i++) SpawnDummy(game, 4 * i).Life = 1;
        var spot = Me.Position;
        var farthest = 0f;
        // Hunts in steps of one second to sample the distance along the way, since the end
        // position alone would not show how far the character strayed. The lower limit below
        // proves that it left its spot at all.
        for (var i = 0; i < 15; i++)
        {
            Hunt(game, 1);
            farthest = Math.Max(farthest, WorldData.Distance2(Me.Position, spot));
        }
        // The line is 40 cells long.
        Assert.InRange(farthest, 3, 13);
    }

    [Fact]
    public void A_click_on_a_monster_out_of_range_sends_auto_hunt_there()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        var dummy = SpawnDummy(game, 9);
        // At 9 the dummy lies outside the range of 4, so without a click it must be left alone.
        Assert.Empty(Hunt(game, 3));
        game.Click(ViewportManager.FindUnit(dummy.Index)!.Node);
        Assert.Contains((dummy.Index, NO_SKILL), Hunt(game, 6));
    }

    [Fact]
    public void A_refused_repair_is_not_requested_again_at_once()
    {
        const byte CANNOT_PAY = 11;

        using var game = OnTheRoad(CharacterClass.DarkKnight);
        game.Command("fray 30");
        // The test answers the repair requests itself, with the refusals below.
        game.IgnoredCodes.Add(PacketCode.ITEM_REPAIR);
        Hunt(game, 1.5);
        var asked = game.CountSent(PacketCode.ITEM_REPAIR);
        // Sends one refusal for each request made so far, so that none is left open.
        for (var i = 0; i < asked; i++) game.Receive(PacketCode.ITEM_REPAIR, static packet => packet.AddUInt8(CANNOT_PAY));
        game.Step(5);
        Assert.Equal(asked, game.CountSent(PacketCode.ITEM_REPAIR));
        // The player must see the refusal once, not once per attempt.
        Assert.Single(TestGame.OpenPopUps);
    }

    [Fact]
    public void Missing_ammunition_is_reported_only_now_and_then()
    {
        using var game = OnTheRoad(CharacterClass.Elf);
        // Clears both the worn ammunition and the spare in the inventory, as auto hunt could
        // otherwise reload.
        foreach (var (spot, thing) in game.Player.Bags.In(StorageType.Wardrobe).Concat(game.Player.Bags.In(StorageType.Inventory)))
            if (thing.Info.Kind is ItemKind2.ARROW or ItemKind2.QUIVER) game.Player.Bags.Take(spot);
        // Without skills, because only the server knows whether a skill lacks arrows.
        Array.Clear(AutoAttack.Skill);
        SpawnDummy(game);
        var messages = 0;
        // Counts only messages about ammunition; other events may be reported meanwhile.
        using var listening = Channels.EventMessage.Listen((text, _) => messages += text.Contains("no ammunition") ? 1 : 0);
        Assert.Empty(Hunt(game, 9));
        // At least one message must come, so that the player learns why nothing happens, but 9
        // seconds of failing may bring no more than two.
        Assert.InRange(messages, 1, 2);
    }

    [Fact]
    public void After_auto_hunt_the_right_button_uses_the_skill_that_was_selected_before()
    {
        using var game = OnTheRoad(CharacterClass.DarkWizard);
        var dummy = SpawnDummy(game);
        // The key 2 selects the second slot of the skill bar, which has index 1.
        game.PressKey(Key.D2);
        Hunt(game, 2);
        AutoAttack.StartStopAutoAttack(false);
        // Lets an attack that is still under way finish, so that it cannot be mistaken for the one
        // caused by the click.
        game.Step(2);
        game.Sent.Clear();
        game.Click(ViewportManager.FindUnit(dummy.Index)!.Node, MouseButton.Right);
        game.Step(0.5);
        var attack = game.LastSent(PacketCode.ATTACK);
        // Skips attacker and target.
        attack.Skip(2 * sizeof(uint));
        Assert.True(attack.GetBool());
        Assert.Equal(SkillManager.GetSkillBind(1), attack.GetUInt16());
    }

    /// <summary>
    /// The pause decides whether auto hunt gets a chance to act between the selection of the skill
    /// and the click; the selection must hold in both cases.
    /// </summary>
    [Theory, InlineData(0), InlineData(1)]
    public void During_auto_hunt_the_right_button_uses_the_skill_that_the_player_selects(double pause)
    {
        using var game = OnTheRoad(CharacterClass.DarkWizard);
        var dummy = SpawnDummy(game);
        Hunt(game, 3);
        game.PressKey(Key.D2);
        game.Step(pause);
        game.Sent.Clear();
        game.Click(ViewportManager.FindUnit(dummy.Index)!.Node, MouseButton.Right);
        game.Step(2);
        // Contains is enough here, because auto hunt continues and may add attacks of its own.
        Assert.Contains((dummy.Index, SkillManager.GetSkillBind(1)), Attacks(game));
    }

    [Fact]
    public void Holding_the_right_button_overrides_auto_hunt_while_its_skill_is_ready()
    {
        using var game = OnTheRoad(CharacterClass.DarkWizard);
        var dummy = SpawnDummy(game);
        Hunt(game, 3);
        game.PressKey(Key.D2);
        var usual = SkillManager.GetSkillBind(0);
        var skill = SkillManager.GetSkillBind(1);
        game.Click(ViewportManager.FindUnit(dummy.Index)!.Node, MouseButton.Right);
        // The click above is over at once. This keeps the button down for the rest of the test.
        Game.Input.Set(MouseButton.Right, true);
        // Gives the change of skill a second to take hold, because Hunt then demands that every
        // attack uses it.
        game.Step(1);
        Assert.All(Hunt(game, 3), attack => Assert.Equal((dummy.Index, skill), attack));

        // The button is still held, but its skill is now unavailable for longer than the test
        // runs, so auto hunt must fall back on the skill in the first slot.
        SkillManager.SetSkillCooldown(skill, 60);
        game.Step(1);
        Assert.Contains((dummy.Index, usual), Hunt(game, 3));
    }

    [Theory]
    [InlineData(CharacterClass.DarkKnight, true)]
    [InlineData(CharacterClass.DarkWizard, false)]
    public void While_the_main_skill_is_on_cooldown_auto_hunt_attacks_with_a_sword_but_not_with_a_staff(byte classId, bool attacks)
    {
        using var game = OnTheRoad(classId);
        var dummy = SpawnDummy(game);
        // Sets the main skill explicitly, so that the cooldown on the next line surely hits the
        // one that auto hunt would use.
        AutoAttack.Skill[0] = SkillManager.GetSkillBind(0);
        SkillManager.SetSkillCooldown(AutoAttack.Skill[0], 60);
        // A plain attack must appear for the knight and must be absent for the wizard.
        Assert.Equal(attacks, Hunt(game, 3).Contains((dummy.Index, NO_SKILL)));
    }

    [Fact]
    public void Unreachable_loot_does_not_block_other_loot()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        var x = (int)Me.Position.X;
        var z = (int)Me.Position.Z;
        // These coins are announced to the client only and do not exist in the realm, so they can
        // never add to the purse.
        game.Receive(PacketCode.VIEWPORT_ITEM, packet => packet
            .AddUInt32(1).AddFloat(x + 5.5f).AddFloat(z + .5f).AddBool(false).AddThing(Thing.Coins(5)).AddUInt8(0));
        // Blocks the 5 by 5 cells around these coins.
        for (var i = 0; i < 25; i++) WorldManager.UpdateAttribute(x + 3 + i % 5, z - 2 + i / 5, TileType.NotWalk, apply: true);
        game.Realm.Get<LootAnswers>().DropItem(Thing.Coins(7), game.Player.Person!, reach: 1);
        var coins = game.Player.Purse.Coins;
        Hunt(game, 8);
        // Exactly the 7 coins that can be reached must arrive.
        Assert.Equal(coins + 7, game.Player.Purse.Coins);
    }

    [Fact]
    public void A_missing_pet_is_replaced_by_one_of_the_same_kind()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        var pet = ItemList.All.First(static item => item.Slot == EquipmentType.PET).Id;
        // Wears one pet and puts a second of the same kind in the bags as the replacement.
        game.Command("hero").Command($"wear {pet}").Command($"item {pet}");
        AutoAttack.AutoPetChange = true;
        // Auto hunt runs for a moment while the pet is still worn, before it disappears.
        Hunt(game, 1);
        game.Player.Bags.Take(Spot.Worn(EquipmentType.PET));
        Hunt(game, 6);
        // Asks the client's wardrobe, so the new pet must have arrived there and not only in the
        // realm.
        Assert.Equal(pet, WardrobeManager.Instance.GetItemID(EquipmentType.PET));
    }

    [Fact]
    public void Auto_hunt_and_its_settings_survive_a_reconnect()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        // Saves the settings, including the range set by OnTheRoad, before the connection is cut.
        AutoAttack.SaveData();
        game.Click("UIAutoAttackButton");
        game.CutConnection();
        game.AwaitReconnect();
        game.Step(1);
        Assert.True(AutoAttack.IsAutoAttack);
        Assert.True(game.Find<Button>("UIAutoAttackButton").IsActive);
        // GetAttackRange returns cells, not the index that is stored, so this is the 4 from
        // OnTheRoad.
        Assert.Equal(4, (int)AutoAttack.GetAttackRange());
        Assert.True(game.Open<UIAutoAttack>().Tab(1).Find<Button>("_managerStartButton").Interactable);
    }
}

using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Hud;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Whom the hunt helps, and what must not hold it up.</summary>
public sealed class HuntDriverTests
{
    const ushort BOON = SkillDef.GREATER_DEFENSE;

    /// <summary>Stands for the skill of a blow with the weapon.</summary>
    const ushort NO_SKILL = 0;

    static WorldPlayer Me => ViewportManager.Me!;

    /// <summary>Behind the gate, where no monster comes by itself.</summary>
    static TestGame OnTheRoad(byte classId)
    {
        var game = TestGame.InTown(classId);
        game.Command("peace").Warp(TestGame.HUNTING_GROUND, 64, 121);
        AutoAttack.AttackRange = 3;
        return game;
    }

    static Creature Dummy(TestGame game, float distance = 2)
    {
        var person = game.Player.Person!;
        var dummy = game.Realm.World.Spawn(0, person.Map, person.Place + new Vector2(distance, 0), 50);
        dummy.IsBusy = true;
        game.Step(0.5);
        return dummy;
    }

    static Creature Merchant(TestGame game, float distance)
    {
        var person = game.Player.Person!;
        var world = game.Realm.World;
        var spot = new Mark("", person.Place + new Vector2(distance, 0), Direction: 0, Reach: 0);
        return world.Spawn(new Creature(world.NextIndex(), person.Map, spot, 0, WorldObjectType.NPC));
    }

    static (uint Target, ushort Skill)[] Hunt(TestGame game, double seconds)
    {
        game.Sent.Clear();
        if (!AutoAttack.IsAutoAttack) AutoAttack.StartStopAutoAttack(true);
        game.Step(seconds);
        return Attacks(game);
    }

    static (uint Target, ushort Skill)[] Attacks(TestGame game) =>
        [.. game.AllSent(PacketCode.ATTACK).Select(static packet =>
        {
            // The attacker is always the own character.
            packet.Skip(sizeof(uint));
            var target = packet.GetUInt32();
            packet.Skip(sizeof(bool));
            return (target, packet.GetUInt16());
        })];

    [Theory, MemberData(nameof(FightTests.Classes), MemberType = typeof(FightTests))]
    public void A_beginner_of_any_class_needs_only_press_the_button(byte classId)
    {
        using var game = TestGame.InTown(classId);
        game.Warp(TestGame.HUNTING_GROUND, 70, 129);
        var coins = game.Player.Purse.Coins;
        game.Click("UIAutoAttackButton");
        game.Until(() => game.Player.Purse.Coins > coins, 90);
        Assert.True(AutoAttack.IsAutoAttack);
    }

    /// <summary>An archer kills fastest, and so has the most to pick up.</summary>
    [Fact]
    public void What_falls_in_a_hunt_is_picked_up_about_as_fast()
    {
        using var game = TestGame.InTown(CharacterClass.Elf);
        game.Command("level 10").Warp(TestGame.HUNTING_GROUND, 70, 129);
        game.Click("UIAutoAttackButton");
        game.Step(120);
        Assert.True(AutoAttack.IsAutoAttack && game.CountSent(PacketCode.ITEM_LOOT) > 20);
        Assert.InRange(LootManager.GetLootAmount(), 0, 8);
    }

    [Fact]
    public void A_healer_blesses_herself_and_then_her_party_and_heals_it_first()
    {
        using var game = OnTheRoad(CharacterClass.Elf);
        game.Command("level 10");
        var person = game.Player.Person!;
        var world = game.Realm.World;
        var friend = world.Spawn(new Person(world.NextIndex(), person.Map, person.Place + new Vector2(2, 0), 0, "Maren", person.ClassData, []));
        game.Step(1);
        var usual = (WorldQuestions.GetPartyMembers, WorldQuestions.FindLowestHPMember);
        try
        {
            WorldQuestions.GetPartyMembers = () => [Me.ID, friend.Index];
            AutoAttack.Buff[0] = BOON;
            Assert.Equal([(ViewportManager.NO_TARGET, BOON), (friend.Index, BOON)], Hunt(game, 12));

            WorldQuestions.FindLowestHPMember = (_, _) => ViewportManager.FindUnit(friend.Index);
            AutoAttack.UsePotionPercent = 0;
            person.Life = person.MaxLife / 4;
            world.Heal(person, 1);
            Assert.Equal((friend.Index, SkillDef.HEAL), Hunt(game, 2)[0]);

            WorldQuestions.FindLowestHPMember = usual.FindLowestHPMember;
            Assert.Contains((ViewportManager.NO_TARGET, SkillDef.HEAL), Hunt(game, 5));
        }
        finally
        {
            WorldQuestions.GetPartyMembers = usual.GetPartyMembers;
            WorldQuestions.FindLowestHPMember = usual.FindLowestHPMember;
        }
    }

    [Fact]
    public void While_healing_rests_the_hunt_keeps_its_foe()
    {
        using var game = OnTheRoad(CharacterClass.Elf);
        game.Command("level 10");
        Dummy(game, distance: 1);
        var foe = Dummy(game, distance: 3);
        var friend = Merchant(game, distance: -1);
        game.Step(0.5);
        var usual = WorldQuestions.FindLowestHPMember;
        try
        {
            WorldQuestions.FindLowestHPMember = (_, _) => ViewportManager.FindUnit(friend.Index);
            SkillManager.SetSkillCooldown(SkillDef.HEAL, 60);
            ViewportManager.Target = foe.Index;
            var attacks = Hunt(game, 3);
            Assert.NotEmpty(attacks);
            Assert.All(attacks, attack => Assert.Equal(foe.Index, attack.Target));
        }
        finally
        {
            WorldQuestions.FindLowestHPMember = usual;
        }
    }

    [Fact]
    public void A_merchant_who_is_chosen_does_not_hold_the_hunt_up()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        var merchant = Merchant(game, distance: -1);
        var dummy = Dummy(game);
        ViewportManager.Target = merchant.Index;
        ViewportManager.IsManualTarget = true;
        Assert.Contains((dummy.Index, NO_SKILL), Hunt(game, 3));
    }

    [Theory]
    [InlineData(TileType.Safe, 0)]
    [InlineData(TileType.NotWalk2, 1)]
    public void Whom_it_cannot_fight_the_hunt_leaves_for_others(byte attribute, int around)
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        AutoAttack.AttackRange = 4;
        var safe = Dummy(game, 3);
        var other = Dummy(game, -4);
        var place = ViewportManager.FindUnit(safe.Index)!.Position;
        // The first foe stands on safe ground, or on an island.
        for (var x = -around; x <= around; x++)
            for (var z = -around; z <= around; z++)
                if (around == 0 || x != 0 || z != 0) WorldManager.UpdateAttribute(place.X + x, place.Z + z, attribute, apply: true);
        Assert.Contains((other.Index, NO_SKILL), Hunt(game, 5));
    }

    [Fact]
    public void The_hunt_goes_around_what_hides_a_foe_and_says_when_nobody_is_there()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        Hunt(game, 5);
        Assert.Equal("Nothing near", game.Text("UIAutoAttackButton"));
        var x = Me.Position.X;
        var z = Me.Position.Z;
        for (var i = -1; i <= 1; i++) WorldManager.UpdateAttribute(x + 1, z + i, TileType.NotWalk, apply: true);
        var dummy = Dummy(game);
        Assert.Contains((dummy.Index, NO_SKILL), Hunt(game, 5));
        Assert.Equal("Hunting", game.Text("UIAutoAttackButton"));
    }

    [Fact]
    public void Whom_the_player_sends_elsewhere_during_a_hunt_gets_there_and_then_goes_back()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        AutoAttack.ReturnToOriginalPositionTime = 1;
        var spot = Me.Position;
        var place = Me.Position + new Vector3(30, 0, 0);
        Hunt(game, 4);
        Channels.TerrainClick.Invoke(place);
        game.Step(1);
        Assert.Equal("Hunting", game.Text("UIAutoAttackButton"));
        game.Until(() => WorldData.Distance2(Me.Position, place) < 1, 15);
        game.Until(() => WorldData.Distance2(Me.Position, spot) < 1, 20);
    }

    [Theory, InlineData(false), InlineData(true)]
    public void Whom_the_player_sends_away_during_a_hunt_is_not_called_back_by_what_lies_there(bool isToSomebody)
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        var coins = game.Player.Purse.Coins;
        var person = game.Player.Person!;
        var merchant = Merchant(game, distance: 5);
        Hunt(game, 2);
        var seen = ViewportManager.FindUnit(merchant.Index)!;
        if (isToSomebody) game.Click(seen.Node);
        else Channels.TerrainClick.Invoke(seen.Position);
        game.Step(0.5);
        var fallen = new Creature(0, person.Map, new("", person.Place - new Vector2(2, 0), 0, 0), 0, WorldObjectType.Creature);
        game.Realm.Get<LootAnswers>().Lay(Thing.Coins(7), fallen, reach: 0);
        game.Until(() => WorldData.Distance2(Me.Position, seen.Position) < 2, 4);
        game.Until(() => game.Player.Purse.Coins == coins + 7, 8);
    }

    [Fact]
    public void A_row_of_beasts_does_not_lead_the_hunt_away_from_its_spot()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        game.Command("hero");
        AutoAttack.AttackRange = 5;
        AutoAttack.ReturnToOriginalPositionTime = 1;
        // Loot may lie farther out than the beasts, and the hunt would fetch it.
        AutoAttack.LootFlag = 0;
        for (var i = 1; i <= 10; i++) Dummy(game, 4 * i).Life = 1;
        var spot = Me.Position;
        var farthest = 0f;
        for (var i = 0; i < 15; i++)
        {
            Hunt(game, 1);
            farthest = Math.Max(farthest, WorldData.Distance2(Me.Position, spot));
        }
        Assert.InRange(farthest, 3, 13);
    }

    [Fact]
    public void A_click_on_a_foe_beyond_its_reach_leads_the_hunt_there()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        var dummy = Dummy(game, 9);
        Assert.Empty(Hunt(game, 3));
        game.Click(ViewportManager.FindUnit(dummy.Index)!.Node);
        Assert.Contains((dummy.Index, NO_SKILL), Hunt(game, 6));
    }

    [Fact]
    public void A_refused_repair_is_not_asked_for_again_at_once()
    {
        const byte CANNOT_PAY = 11;

        using var game = OnTheRoad(CharacterClass.DarkKnight);
        game.Command("fray 30");
        game.Unanswered.Add(PacketCode.ITEM_REPAIR);
        Hunt(game, 1.5);
        var asked = game.CountSent(PacketCode.ITEM_REPAIR);
        for (var i = 0; i < asked; i++) game.Receive(PacketCode.ITEM_REPAIR, static packet => packet.AddUInt8(CANNOT_PAY));
        game.Step(5);
        Assert.Equal(asked, game.CountSent(PacketCode.ITEM_REPAIR));
        Assert.Single(TestGame.Boxes);
    }

    [Fact]
    public void An_empty_quiver_is_told_now_and_then()
    {
        using var game = OnTheRoad(CharacterClass.Elf);
        foreach (var (spot, thing) in game.Player.Bags.In(StorageType.Wardrobe).Concat(game.Player.Bags.In(StorageType.Inventory)))
            if (thing.Info.Kind is ItemKind2.ARROW or ItemKind2.QUIVER) game.Player.Bags.Take(spot);
        // The hunt shoots with the bow alone, for only the server knows whether a skill lacks arrows.
        Array.Clear(AutoAttack.Skill);
        Dummy(game);
        var told = 0;
        using var listening = Channels.EventMessage.Listen((text, _) => told += text.Contains("no ammunition") ? 1 : 0);
        Assert.Empty(Hunt(game, 9));
        Assert.InRange(told, 1, 2);
    }

    [Fact]
    public void After_a_hunt_with_the_weapon_the_right_button_casts_what_the_player_chose()
    {
        using var game = OnTheRoad(CharacterClass.DarkWizard);
        var dummy = Dummy(game);
        game.Strike(Key.D2);
        Hunt(game, 2);
        AutoAttack.StartStopAutoAttack(false);
        game.Step(2);
        game.Sent.Clear();
        game.Click(ViewportManager.FindUnit(dummy.Index)!.Node, MouseButton.Right);
        game.Step(0.5);
        var attack = game.LastSent(PacketCode.ATTACK);
        // Who strikes whom.
        attack.Skip(2 * sizeof(uint));
        Assert.True(attack.GetBool());
        Assert.Equal(SkillManager.GetSkillBind(1), attack.GetUInt16());
    }

    [Theory, InlineData(0), InlineData(1)]
    public void In_the_middle_of_a_hunt_the_right_button_casts_what_the_player_chooses(double pause)
    {
        using var game = OnTheRoad(CharacterClass.DarkWizard);
        var dummy = Dummy(game);
        Hunt(game, 3);
        game.Strike(Key.D2);
        game.Step(pause);
        game.Sent.Clear();
        game.Click(ViewportManager.FindUnit(dummy.Index)!.Node, MouseButton.Right);
        game.Step(2);
        Assert.Contains((dummy.Index, SkillManager.GetSkillBind(1)), Attacks(game));
    }

    [Fact]
    public void A_right_button_that_is_held_goes_before_the_hunt_as_long_as_its_skill_is_ready()
    {
        using var game = OnTheRoad(CharacterClass.DarkWizard);
        var dummy = Dummy(game);
        Hunt(game, 3);
        game.Strike(Key.D2);
        var usual = SkillManager.GetSkillBind(0);
        var skill = SkillManager.GetSkillBind(1);
        game.Click(ViewportManager.FindUnit(dummy.Index)!.Node, MouseButton.Right);
        Game.Input.Set(MouseButton.Right, true);
        game.Step(1);
        Assert.All(Hunt(game, 3), blow => Assert.Equal((dummy.Index, skill), blow));

        SkillManager.SetSkillCooldown(skill, 60);
        game.Step(1);
        Assert.Contains((dummy.Index, usual), Hunt(game, 3));
    }

    [Theory]
    [InlineData(CharacterClass.DarkKnight, true)]
    [InlineData(CharacterClass.DarkWizard, false)]
    public void While_its_main_skill_rests_the_hunt_strikes_with_a_sword_but_clubs_nobody_with_a_staff(byte classId, bool strikes)
    {
        using var game = OnTheRoad(classId);
        var dummy = Dummy(game);
        AutoAttack.Skill[0] = SkillManager.GetSkillBind(0);
        SkillManager.SetSkillCooldown(AutoAttack.Skill[0], 60);
        Assert.Equal(strikes, Hunt(game, 3).Contains((dummy.Index, NO_SKILL)));
    }

    [Fact]
    public void A_thing_to_which_there_is_no_way_does_not_hide_the_others()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        var x = (int)Me.Position.X;
        var z = (int)Me.Position.Z;
        game.Receive(PacketCode.VIEWPORT_ITEM, packet => packet
            .AddUInt32(1).AddFloat(x + 5.5f).AddFloat(z + .5f).AddBool(false).AddThing(Thing.Coins(5)).AddUInt8(0));
        // Closes a square of five by five cells around these coins.
        for (var i = 0; i < 25; i++) WorldManager.UpdateAttribute(x + 3 + i % 5, z - 2 + i / 5, TileType.NotWalk, apply: true);
        game.Realm.Get<LootAnswers>().Lay(Thing.Coins(7), game.Player.Person!, reach: 1);
        var coins = game.Player.Purse.Coins;
        Hunt(game, 8);
        Assert.Equal(coins + 7, game.Player.Purse.Coins);
    }

    [Fact]
    public void A_pet_that_is_gone_is_replaced_by_its_like()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        var pet = ItemList.All.First(static item => item.Slot == EquipmentType.PET).Id;
        game.Command("hero").Command($"wear {pet}").Command($"item {pet}");
        AutoAttack.AutoPetChange = true;
        Hunt(game, 1);
        game.Player.Bags.Take(new Spot(StorageType.Wardrobe, EquipmentType.PET));
        Hunt(game, 6);
        Assert.Equal(pet, WardrobeManager.Instance.GetItemID(EquipmentType.PET));
    }

    [Fact]
    public void After_a_broken_link_the_hunt_goes_on_and_its_settings_hold()
    {
        using var game = OnTheRoad(CharacterClass.DarkKnight);
        AutoAttack.SaveData();
        game.Click("UIAutoAttackButton");
        game.CutLink();
        game.ComeBack();
        game.Step(1);
        Assert.True(AutoAttack.IsAutoAttack);
        Assert.True(game.Find<Button>("UIAutoAttackButton").IsActive);
        Assert.Equal(4, (int)AutoAttack.GetAttackRange());
        Assert.True(game.Open<UIAutoAttack>().Tab(1).Find<Button>("_managerStartButton").Interactable);
    }
}

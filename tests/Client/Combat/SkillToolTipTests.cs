/*
 * Checks the texts and numbers that the client shows for skills against changes made in a running
 * test game. Commands, worn items and buffs change the character in the realm, the game then steps
 * for a moment, and the client's skill list or master tree is read again. Tooltips are compared as
 * plain text, in which a bar ends a line and a word such as low or option in front gives its
 * style. Some tests change the client's managers directly or hand them a packet instead.
 */
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;
using Talveria.Realm;
using static Talveria.Client.Combat.SkillChainedId;

namespace Talveria.Tests.Client;

/// <summary>The tooltips of skills, and the rules of the master tree.</summary>
public sealed class SkillToolTipTests : IDisposable
{
    /// <summary>
    /// xUnit creates this class anew for each test, so no items, levels or buffs carry over from
    /// one test to the next.
    /// </summary>
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    static string Describe(int skill) => ToolTipTests.ToPlainText(SkillTreeManager.Describe(SkillTreeManager.GetData(skill)));

    [Fact]
    public void Tooltips_list_missing_requirements_except_in_previews()
    {
        // The cost lies 20 above the maximum, so 20 are missing even with full mana.
        var mana = UserManager.GetPowerMax(UnitPower.Mana) + 20;
        var skill = new Skill { Id = 16 }.AddChainedValue(MANA, mana).AddChainedValue(ELEMENTAL_IMPRINT, 4)
            .AddChainedValue(COOLDOWN, 1500).AddChainedValue(REQUIRED_LEVEL, 1)
            .AddChainedValue(REQUIRED_STRENGTH, 100).AddChainedValue(REQUIRED_ENERGY, 30).AddChainedValue(REQUIRED_CHANGEUP, 1);

        // Unmet requirements are marked low, with the gap where there is one: 82 missing of 100
        // means a strength of 18. The energy of 30 and the level of 1 are met and therefore not
        // listed.
        Assert.StartsWith(
            $"low Mana: {mana} (20 missing)|option Cooldown: 1.5 s||low Strength: 100 (82 missing)||"
            + "low Needs the class change of level 150||level Effect",
            ToolTipTests.ToPlainText(SkillToolTipManager.Describe(new(skill, ClassData: CharacterManager.ClassData))));
        Assert.StartsWith($"option Mana: {mana}|option Cooldown: 1.5 s||option Needs level 9|option Strength: 100||level Effect",
            ToolTipTests.ToPlainText(SkillToolTipManager.Describe(new(skill.AddChainedValue(REQUIRED_LEVEL, 9), IsPreview: true))));

        // A stat that is high enough adds nothing, not even a blank line.
        var open = new Skill { Id = 16 }.AddChainedValue(COOLDOWN, 1500).AddChainedValue(REQUIRED_ENERGY, 1);
        Assert.StartsWith("option Cooldown: 1.5 s||level Effect", ToolTipTests.ToPlainText(SkillToolTipManager.Describe(new(open))));
        Assert.Equal("", SkillToolTipManager.Build(new(null, Name: true)));
    }

    /// <summary>
    /// A missing text comes back as the empty default, which fails the check. Skills that belong to
    /// no class are left out.
    /// </summary>
    [Fact]
    public void Every_class_skill_has_a_description() =>
        Assert.All(SkillStage.Skills.Where(static id => SkillInfo.Of(id).Classes.Any()),
            static id => Assert.NotEqual("", LanguageManager.GetText(LanguageFile.SkillToolTip, id, "")));

    [Fact]
    public void Without_a_pentagram_only_elemental_skills_show_an_imprint() =>
        Assert.All(SkillManager.GetSkills().Values, static skill => Assert.Equal(SkillInfo.Of(skill.Id).Element > 0,
            ToolTipTests.ToPlainText(SkillToolTipManager.Describe(new(skill))).Contains("Elemental imprint")));

    [Fact]
    public void The_pentagram_and_the_master_tree_raise_the_imprint_of_skills()
    {
        var bare = Imprint(SkillDef.ICE);
        Assert.Equal(0, Imprint(SkillDef.ENERGY_BALL));
        // Skills without an element use that of the pentagram.
        _game.Player.Bags.Replace(Spot.Worn(EquipmentType.PENTAGRAM), new(6344) { Element = ElementAttributeType.FIRE, ElementalDamage = (30, 30) });
        // The client's skill list shows the new item only after the game has run for a moment.
        _game.Step(0.3);
        var plain = Imprint(SkillDef.ENERGY_BALL);
        Assert.Equal(bare + 30, Imprint(SkillDef.ICE));
        Assert.True(plain > 30);
        // Twenty levels of this skill add 40 to fire.
        _game.Command("master 330 20").Step(0.3);
        // The skill raises fire alone, so Ice keeps its value, while Energy Ball, which has taken
        // on the pentagram's element, gains the 40.
        Assert.Equal(bare + 30, Imprint(SkillDef.ICE));
        Assert.Equal(plain + 40, Imprint(SkillDef.ENERGY_BALL));

        static int Imprint(ushort skill) => SkillManager.GetSkills()[skill].GetChainedValue(ELEMENTAL_IMPRINT);
    }

    /// <summary>
    /// The radius may exceed the shown range but not fall below it, or a target at the promised
    /// distance would stay out of reach.
    /// </summary>
    [Fact]
    public void Skills_around_the_caster_reach_as_far_as_their_tooltips_say() =>
        Assert.All(SkillInfo.All.Where(static skill => skill.Shape == SkillShape.Around), static skill => Assert.True(skill.Radius >= skill.Range));

    /// <summary>
    /// Takes the first hostile skill with a power above 100 and reads it afresh on each call, so
    /// that waits can poll it. Comparisons hold only while the same skill comes first.
    /// </summary>
    static int Damage() =>
        SkillManager.GetSkills().Values.First(static skill => SkillInfo.Of(skill.Id) is { IsHostile: true, Power: > 100 }).GetChainedValue(DAMAGE);

    [Fact]
    public void The_shown_damage_of_skills_includes_gems()
    {
        var staff = _game.Player.Bags[Spot.Worn(EquipmentType.WEAPON_01)]! with { GemSockets = [new(1)] };
        _game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_01), staff);
        _game.Step(0.3);
        // Measured with the socket already in place but empty, so the difference of 20 comes from
        // the jewel alone.
        var bare = Damage();
        _game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_01), Gems.WithGem(staff, 0, new(ItemId.STORM_JEWEL)));
        _game.Step(0.3);
        Assert.Equal(bare + 20, Damage());
    }

    [Fact]
    public void The_shown_damage_of_skills_includes_every_bonus()
    {
        _game.Command("season 15000");
        _game.Player.Bags.Give(new Thing(Purse.TALVERIANS, 5000));
        // A skill of the master tree, a subscription, and the last category of season rewards.
        Action[] gains =
        [
            () => _game.Command("master 307 20"), () => _game.Command("subscribe 3"),
            static () => OutPacket.Create(PacketCode.SEASON_PASS_UPGRADE).AddUInt8(2).Send(),
        ];
        Assert.All(gains, gain =>
        {
            // Each gain is compared with the damage right before it, so an earlier gain cannot
            // hide a later one without effect.
            var before = Damage();
            gain();
            _game.Step(0.3);
            Assert.True(Damage() > before);
        });

        var plain = Damage();
        _game.Realm.World.Buff(_game.Player.Person!, Buffs.STRENGTH, 1);
        // The rise has to be awaited first. Otherwise the second wait would be met at once, before
        // the buff arrives, and would not show that the damage returns to its old value when the
        // buff ends.
        _game.WaitUntil(() => Damage() > plain);
        _game.WaitUntil(() => Damage() == plain);
    }

    [Fact]
    public void Every_buff_and_debuff_skill_has_an_effect_text() =>
        Assert.All(SkillInfo.All.Where(static skill => skill.Buff != 0 && skill.Power == 0),
            static skill => Assert.All(skill.Classes, id => Assert.NotNull(DatabaseManager.GetSkillFormula(skill.Id, id))));

    [Fact]
    public void Each_row_of_the_master_tree_requires_the_row_before()
    {
        // 300 and 301 are in the first row, 306 and 302, which requires 301, in the second. On the next page, these are 305 and 309.
        // The window shows rows as columns.
        Assert.False(IsOpen(300));
        // Changes only the client's class data, without any command to the realm. That is enough
        // to open the first row of both pages.
        CharacterManager.ClassData = CharacterManager.ClassData with { ChangeUp = CharacterClass.ChangeUp.MASTER };
        Assert.True(IsOpen(300));
        Assert.True(IsOpen(305));
        Assert.False(IsOpen(306));
        Assert.EndsWith("||low You must bring a skill in column 1 of this page to level 10 first.", Describe(306));

        // Skill 526 requires a skill outside the previous row, so the text names the skill and the row.
        Assert.EndsWith("||low You must bring Colder Ice to level 10 first.||low You must bring a skill in column 3 of this page to level 10 first.",
            Describe(526));

        _game.Command("master 300 9");
        Assert.False(IsOpen(306));
        // Lifts skill 300 from 9 to 10, exactly the level that opens the next row. Skill 302 stays
        // closed because it needs 301, and 309 because its page has no levels yet.
        SkillTreeManager.UpdateLevel(0, 1, 10);
        Assert.True(IsOpen(306));
        Assert.False(IsOpen(302));
        Assert.False(IsOpen(309));
        Assert.Equal("level Thick Skin (0/20)||Afterwards||Life +12||Least points at a time: 1||low You must bring Steady Guard to level 10 first.",
            Describe(302));
        Assert.Equal(10, SkillTreeManager.GetValue(300));
        Assert.Equal(0, SkillTreeManager.GetValue(302));
        Assert.True(SkillTreeManager.IsSkillComplete(1));
        Assert.False(SkillTreeManager.HasSkill(1, 0));

        static bool IsOpen(int skill) => SkillTreeManager.GetData(skill) is { } slot && SkillTreeManager.IsSlotEnabled(slot.Section, slot.Position);
    }

    [Fact]
    public void The_master_tree_is_saved_and_a_wrong_count_in_a_packet_adds_no_slots()
    {
        _game.Command("level 320").Command("master 301 20");
        _game.Restart();
        Assert.Equal(0, SkillTreeManager.Points);
        Assert.Equal(20, SkillTreeManager.AddedPoints());
        Assert.Equal(3, SkillTreeManager.MaxSections);
        // At the highest level the text has a part for now but none for afterwards. At level 0, as
        // for skill 302 in the test above, it is the other way round.
        Assert.Equal("level Steady Guard (20/20)||Now||Defence +40", Describe(301));

        // The count claims far more slots than the one that follows, so reading has to end with
        // the bytes. Numbers have their low byte first: 2C01 is 300 and F401 is 500. The last byte
        // is the level.
        _game.Receive(PacketCode.SKILL_TREE_LIST, packet =>
            packet.AddInt32(int.MaxValue).AddHex("25 01 02 14 03 00000000 2C01 F401 04 0200 00 05"));
        Assert.Equal(1, SkillTreeManager.GetDataCount());
        Assert.Equal(new(37, 1, 2, 20, 3, 0, 0, 300, 500, 4, 2, false) { Level = 5 }, SkillTreeManager.GetData(1, 37));
    }
}

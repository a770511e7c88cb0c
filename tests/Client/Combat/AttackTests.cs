/*
 * Tests what the client sends and shows in a fight. Server packets, often written as hex, set up
 * beings, skills and mana; the tests then call `SkillManager` or `AttackManager`, step the game
 * and compare the sent bytes or the state of the beings. An attack is accepted, refused, or
 * refused for now while the character walks towards its target, so a false result can still be
 * followed by a packet. Numbers in the hex have their low byte first, and the spaces only help the
 * reader.
 */
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using Talveria.Realm;
using static Talveria.Client.Combat.SkillChainedId;

namespace Talveria.Tests.Client;

/// <summary>The packets of skills and attacks, byte by byte, and the client's checks before it sends them.</summary>
public sealed class AttackTests : InWorld
{
    const uint NOBODY = ViewportManager.NO_TARGET;

    /// <summary>
    /// xUnit runs this before each test. The values decide the requirements tested below: level 10
    /// is too low for a skill of level 11, and 20 mana is too little for a cost of 25.
    /// </summary>
    public AttackTests()
    {
        // The character has level 10, and 20 of 100 mana.
        GameInWorld.Receive(PacketCode.VIEWPORT_LEVEL, packet => packet.AddUInt32(UserManager.Index).AddInt32(10));
        GameInWorld.Receive(PacketCode.CHARACTER_POWERS, "01 14000000 64000000");
    }

    /// <summary>
    /// The hex has capital letters and no spaces, so the expected strings and patterns must be
    /// written in the same way.
    /// </summary>
    string LastHex(ushort code) => Convert.ToHexString(GameInWorld.LastBody(code));

    /// <summary>
    /// Adds a learned skill on the client alone, without a server packet, and selects it. It must
    /// be added first, since the selection gets only its id.
    /// </summary>
    static void Select(ushort id, params (uint Id, int Value)[] values)
    {
        var skill = new Skill { Id = id }.AddChainedValue(LEARNED, 0);
        foreach (var (property, value) in values) skill.AddChainedValue(property, value);
        SkillManager.AddSkill(skill);
        SkillManager.SelectSkill(id);
    }

    /// <summary>
    /// The player arrives in a viewport packet, just as from the server, so that `ViewportManager`
    /// knows it. Only the index and the place differ between calls.
    /// </summary>
    WorldPlayer Other(uint index, float x, float z)
    {
        GameInWorld.Receive(PacketCode.VIEWPORT_PLAYER, packet => packet.AddUInt32(index).AddFloat(x).AddFloat(z).AddFloat(0).AddUInt8(100).AddInt16(1).AddUInt8(0)
            .AddClass(new(CharacterClass.RuneWizard, 0, 0, 1, 0)).AddUInt8(3).AddString("Pell").AddFloat(3));
        return ViewportManager.FindPlayer(index)!;
    }

    [Fact]
    public void Skills_binds_and_cooldowns_come_from_the_server()
    {
        // 30 is learned, costs 25 mana and has a cooldown of 1.5 s. 20 is not learned. 10 is learned and requires level 11.
        GameInWorld.Receive(PacketCode.SKILLS, "1E00 01 00 11020000 19000000 DC050000   1400 00   0A00 01 00 01040000 0B000000");
        // The packet has the order 30, 20, 10. Learned skills come first, by id, and those not
        // learned follow.
        Assert.Equal([10, 30, 20], SkillManager.GetSortedList().Select(skill => (int)skill.Id));
        // With `basic`, the level still counts but the mana does not: skill 30 passes although 20
        // mana do not cover its 25. An unknown id gives an error instead of an exception.
        Assert.Equal(SkillRequirement.LEVEL, SkillManager.IsRequiredStat(10, basic: true));
        Assert.Equal(SkillRequirement.MANA, SkillManager.IsRequiredStat(30, basic: false));
        Assert.Equal(SkillRequirement.OK, SkillManager.IsRequiredStat(30, basic: true));
        Assert.Equal(SkillRequirement.ERROR, SkillManager.IsRequiredStat(99, basic: true));
        Assert.False(SkillManager.IsAllowedToUseSkill(20));

        GameInWorld.Receive(PacketCode.SKILL_BIND, "0A00 FFFF FFFF FFFF FFFF FFFF FFFF 1E00 FFFF FFFF");
        // Skill 30 was in slot 7. Binding it to slot 3 must also empty slot 7, because a skill has
        // only one slot. The repeated call changes nothing, so only one packet may go out.
        SkillManager.BindSkill(3, 30);
        SkillManager.BindSkill(3, 30);
        GameInWorld.Step();
        Assert.Equal(1, GameInWorld.CountSent(PacketCode.SKILL_BIND));
        Assert.Equal("0A00FFFFFFFF1E00FFFFFFFFFFFFFFFFFFFFFFFF", LastHex(PacketCode.SKILL_BIND));

        SkillManager.SetSkillCooldown(30);
        GameInWorld.Receive(PacketCode.SKILL_CD, "0A00 00002040");
        // After 2 s the 1.5 s of skill 30 are over, while the longer time that the server set for
        // skill 10 still runs.
        GameInWorld.Step(2);
        Assert.False(SkillManager.IsSkillCooldown(30));
        Assert.True(SkillManager.IsSkillCooldown(10));

        // The server removes 30 and teaches 20.
        GameInWorld.Receive(PacketCode.SKILL_UPDATE, "1E00 01");
        GameInWorld.Receive(PacketCode.SKILL_UPDATE, "1400 00 01 00 01000000");
        Assert.True(SkillManager.GetSkill(30) is null && SkillManager.IsAllowedToUseSkill(20));
    }

    [Fact]
    public void The_attack_packet_has_attacker_target_place_and_speed()
    {
        Creature(20, 1, 3);
        GameInWorld.Receive(PacketCode.ATTACK_SPEED, "2A000000");
        Assert.True(AttackManager.ProcessAttack(20, false, AttackManager.NoPoint));
        // The second call comes too soon after the first and is refused. For the same reason, the
        // attack on the next target is tried until it is accepted.
        Assert.False(AttackManager.ProcessAttack(20, false, AttackManager.NoPoint));
        // In the packet, 14000000 is target 20, the two coordinates 1.5 and 3.5 are the middle of
        // its cell, and 2A000000 is the speed received above.
        GameInWorld.Step();
        // The time, the animation time, the frame time and the tick differ in each run.
        Assert.Matches($"^{OwnIndexHex}14000000 00 0000 0000C03F 00006040 00000000 .{{8}} 00 2A000000 .{{8}} 00 .{{8}} .{{16}}$".Replace(" ", ""),
            LastHex(PacketCode.ATTACK));

        // Directions are from 0 to 360 degrees.
        Creature(21, 0, 2);
        GameInWorld.WaitUntil(() => AttackManager.ProcessAttack(21, false, AttackManager.NoPoint));
        GameInWorld.Step();
        // The direction follows 19 bytes: two ids of 4, a flag of 1, a skill of 2 and two
        // coordinates of 4.
        var attack = GameInWorld.LastSent(PacketCode.ATTACK);
        // Attacker and target, skill, and place
        attack.Skip(2 * sizeof(uint) + sizeof(bool) + sizeof(ushort) + 2 * sizeof(float));
        // The target stands towards negative x. A signed angle would be -90 here, and the packet
        // must have 270 instead.
        Assert.Equal(270, attack.GetFloat(), 2);
    }

    [Fact]
    public void The_character_follows_a_far_target_and_dashes_to_the_cell_before_it()
    {
        Creature(20, 1, 9);
        // The target is beyond the range of 4, so the first call returns false and the character
        // starts to follow. The cooldown of 9 s outlasts the 3 s step, so exactly one attack is
        // sent.
        Select(44, (RANGE, 4), (MOVE_TO_TARGET, 0), (COOLDOWN, 9000));
        Assert.False(AttackManager.ProcessAttack(20, true, AttackManager.NoPoint));
        Assert.Equal(4f, AttackManager.AttackDistance);
        Assert.True(AttackManager.IsAttackSkill);
        GameInWorld.Step(3);
        Assert.Equal(1, GameInWorld.CountSent(PacketCode.ATTACK));
        Assert.StartsWith($"{OwnIndexHex}14000000012C00", LastHex(PacketCode.ATTACK));
        // The target is straight ahead, so x stays 1.5. The other coordinate is left open, and the
        // distance below checks where the dash ends.
        Assert.Matches($"^{OwnIndexHex}0000C03F.{{8}}00000000.{{32}}$", LastHex(PacketCode.POSITION));
        Assert.Equal(1, WorldData.DistanceFloor(Me.Position, TestMap.Middle(1, 9)));
        Assert.True(SkillManager.IsSkillCooldown(44));
    }

    [Fact]
    public void Walls_friends_and_missing_skills_stop_an_attack()
    {
        Creature(20, 3, 2);
        Other(21, 1.5f, 3.5f);
        // No skill is selected yet, so an attack on a point has nothing to use.
        Assert.False(AttackManager.ProcessAttack(NOBODY, true, TestMap.Middle(1, 4)));
        Assert.False(AttackManager.ProcessAttack(21, false, AttackManager.NoPoint));
        Select(SkillDef.FIRE_BALL, (RANGE, 6));
        Assert.All(new[] { 20u, 21u, NOBODY }, id => Assert.False(AttackManager.ProcessAttack(id, true, AttackManager.NoPoint)));

        // This skill works only on a poisoned enemy.
        Select(SkillDef.POISON_STORM);
        // Fighting players is allowed from here on, so the refusal below comes from the missing
        // poison and not from the target being a friend.
        AttackManager.IsPVP = true;
        Assert.False(AttackManager.ProcessAttack(21, true, AttackManager.NoPoint));

        // A healing skill is used on the character itself, not on an enemy.
        Select(SkillDef.HEAL, (TARGET_TYPE, SkillTargetType.ALLY));
        Assert.True(AttackManager.ProcessAttack(21, true, AttackManager.NoPoint));
        GameInWorld.Step(3);
        // The target in the packet is NOBODY and not 21, although 21 was passed in.
        Assert.StartsWith($"{OwnIndexHex}FFFFFFFF011A00", LastHex(PacketCode.ATTACK));
        // The same plain attack was refused above. It passes now because `IsPVP` is still on.
        Assert.True(AttackManager.ProcessAttack(21, false, AttackManager.NoPoint));
    }

    [Fact]
    public void The_character_walks_around_a_wall_to_attack()
    {
        var foe = Creature(20, 4, 2);
        // The result is false because the wall is in the way, but the call also starts the walk
        // that ends in the attack.
        Assert.False(AttackManager.ProcessAttack(20, false, AttackManager.NoPoint));
        GameInWorld.WaitUntil(() => GameInWorld.CountSent(PacketCode.ATTACK) > 0);
        Assert.InRange(WorldData.DistanceFloor(Me.Position, foe.Position), 0, 1);

        // A ranged skill does not go through the wall, either.
        Me.UpdatePosition(1.5f, 2.5f, 0, Placement.AtOnce);
        Select(SkillDef.FIRE_BALL, (RANGE, 6));
        // The step lets the previous attack run out. Clearing the list then makes the count below
        // see only the attack with the skill.
        GameInWorld.Step(3);
        GameInWorld.Sent.Clear();
        Assert.False(AttackManager.ProcessAttack(20, true, AttackManager.NoPoint));

        GameInWorld.WaitUntil(() => GameInWorld.CountSent(PacketCode.ATTACK) > 0);
        // Checked right after the packet went out, so it shows that the character had a free line
        // when it attacked.
        Assert.False(WorldManager.IsWall(Me, foe));

        // For a buff on itself, the character does not walk to the target.
        Me.UpdatePosition(1.5f, 2.5f, 0, Placement.AtOnce);
        Select(SkillDef.GREATER_FORTITUDE);
        GameInWorld.Step(3);
        Assert.False(AttackManager.ProcessAttack(20, true, AttackManager.NoPoint));
        Assert.Null(AutoAttackProc.Instance.FollowingTarget);
    }

    [Fact]
    public void A_bow_without_arrows_requests_them_only_once()
    {
        const ushort BOW = 2048, ARROWS = 2063;

        var messages = new List<string>();
        using var listening = Channels.EventMessage.Listen((text, _) => messages.Add(text));
        Creature(20, 1, 6);
        WardrobeManager.Instance.AddItem(EquipmentType.WEAPON_01, ItemOf(BOW));
        InventoryManager.Instance.AddItem(4, ItemOf(ARROWS));
        // Both tries fail and give a message each, but the second must not ask for the arrows
        // again while the first request is unanswered.
        for (var i = 0; i < 2; i++) Assert.False(AttackManager.ProcessAttack(20, false, AttackManager.NoPoint));
        GameInWorld.Step();
        Assert.Equal(2, messages.Count);
        Assert.Equal(1, GameInWorld.CountSent(PacketCode.STORAGE_ITEM_MOVE));

        // Stands in for the server's answer: with arrows in the other hand, the same attack is
        // accepted.
        WardrobeManager.Instance.AddItem(EquipmentType.WEAPON_02, ItemOf(ARROWS));
        Assert.True(AttackManager.ProcessAttack(20, false, AttackManager.NoPoint));

        // Writes the item to a packet and reads it back, so that it is built by the same code as
        // an item from the server.
        static Item ItemOf(ushort id) => new InPacket(0, [.. OutPacket.Create(0).AddThing(new(id)).GetBuffer()]).GetItem()!;
    }

    [Fact]
    public void Attacks_of_others_show_but_secondary_explosions_are_no_attacks()
    {
        var monster = Creature(20, 1, 3);
        var other = Other(21, 4.5f, 6.5f);
        GameInWorld.Receive(PacketCode.ATTACK, $"14000000 00 0000 {OwnIndexHex} 0000C03F 00002040 00000000 00000000 00 00");
        Assert.Equal(UserManager.Index, monster.LastTarget);
        // The character stands one cell in front of the monster, which has to turn towards it.
        Assert.Equal(180f, MathF.Round(monster.LootAtDirection));

        // Skill 07E1 is the explosion that follows another attack, 00E8 is an attack, and 0006 a teleport.
        GameInWorld.Receive(PacketCode.ATTACK, "15000000 01 E107 14000000 0000C03F 00006040 00000000 00000000 00 01");
        // This has to come before the real attack, which sets the target to 20 and would hide a
        // wrong one.
        Assert.Equal(NOBODY, other.LastTarget);
        GameInWorld.Receive(PacketCode.ATTACK, "15000000 01 E800 14000000 0000C03F 00006040 00000000 01000000 00 01");
        Assert.Equal(20u, other.LastTarget);

        GameInWorld.Receive(PacketCode.ATTACK, $"{OwnIndexHex} 01 0600 FFFFFFFF 0000C03F 00002040 00000000 00000000 02 01");
        Assert.True(CharacterManager.IsTeleporting);
        GameInWorld.Receive(PacketCode.HP, "14000000 2C");
        Assert.Equal(44, monster.HP);
    }

    /// <summary>
    /// `data` picks a variant of the same skill, as the fast form of STRIKE_OF_DESTRUCTION shows.
    /// Skill 0 is a plain attack. The attacker is a RuneWizard in every row.
    /// </summary>
    [Theory]
    [InlineData(SkillDef.TELEPORT, 0, CharacterAction.SkillTeleport)]
    [InlineData(SkillDef.CYCLONE, 0, CharacterAction.SkillCyclone)]
    [InlineData(SkillDef.TRIPLE_SHOT, 0, CharacterAction.AttackCrossbow)]
    [InlineData(SkillDef.PLASMA_STORM, 0, CharacterAction.SkillPlasmaStorm)]
    [InlineData(SkillDef.STRIKE_OF_DESTRUCTION, 1, CharacterAction.SkillStrikeOfDestructionFast)]
    [InlineData(SkillDef.DEATHSIDE, 0, CharacterAction.SkillBook)]
    [InlineData(SkillDef.FIRE_BALL, 0, CharacterAction.RuneWizardMagic)]
    [InlineData(0, 0, CharacterAction.Attack01)]
    public void Each_skill_has_its_animation(ushort skill, int data, CharacterAction action) =>
        Assert.Equal((int)action, AttackManager.GetAttackAnimation(Other(21, 4, 6), skill, data));

    [Fact]
    public void Damage_shows_as_numbers_or_words()
    {
        var numbers = new List<DamageNumber>();
        var hurts = new List<int>();
        using var showing = AttackManager.OnDamageNumber.Listen(numbers.Add);
        using var hurting = AttackManager.OnDamageReceive.Listen(hurts.Add);
        Creature(20, 1, 3);
        // One packet can give two numbers, here 1234 for life and 56 for the shield, and so two
        // entries in `hurts`.
        GameInWorld.Receive(PacketCode.DAMAGE, $"{OwnIndexHex} D2040000 38000000 02000000");
        GameInWorld.Receive(PacketCode.DAMAGE, "14000000 00000000 00000000 08000000");
        GameInWorld.Receive(PacketCode.DAMAGE, "14000000 15CD5B07 00000000 C3000000");
        GameInWorld.Receive(PacketCode.ELEMENTAL_DAMAGE, "14000000 01 09000000 01");
        // No being has this index, so no number may appear.
        GameInWorld.Receive(PacketCode.DAMAGE, "63000000 01000000 00000000 00000000");
        // From here on damage to enemies is hidden, so the next packet shows nothing, while the 7
        // on the character itself still appears.
        GameplaySettings.OnEnemyDamageDisplay.Invoke(false);
        GameInWorld.Receive(PacketCode.DAMAGE, "14000000 01000000 00000000 00000000");
        GameInWorld.Receive(PacketCode.DAMAGE, $"{OwnIndexHex} 07000000 00000000 40000000");

        // The damage, the size of the number, the word in its place, and how often it is repeated.
        Assert.Equal(
        [
            (1234, 1.2f, DamageWord.None, 0), (56, 1.2f, DamageWord.None, 0), (0, 1, DamageWord.Block, 0),
            (123456789, 1.1f, DamageWord.None, 2), (9, 1, DamageWord.Avoid, 0), (7, 1, DamageWord.None, 1),
        ], numbers.Select(number => (number.Damage, number.Size, number.Word, number.RepeatCount)));
        // Only the damage to the character itself counts here: life and shield from the first
        // packet, and life from the last.
        Assert.Equal([AutoPotionData.HP, AutoPotionData.SD, AutoPotionData.HP], hurts);
    }
}

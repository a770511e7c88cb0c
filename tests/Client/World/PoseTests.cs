/*
 * Checks which animation, speed and body offset the client chooses for one player from what
 * packets tell about it. Appear spawns that player on a small test map and has to run before
 * anything that uses Other, while Hold puts items into its slots. The choice of pose is read
 * through GetWalkAnimation and GetIdleAnimtion, and the animation that plays now through
 * CurrentAction. Items are described by kind alone, so only the mount test registers models and
 * waits for one to load.
 */
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.World.CharacterAction;

namespace Talveria.Tests.Client;

public sealed class PoseTests : InWorld
{
    /// <summary>The index of the tested player.</summary>
    const uint OTHER = 7;

    /// <summary>
    /// Looked up on each use, so it follows the player that the latest Appear has spawned. Before
    /// the first Appear there is none to find.
    /// </summary>
    static WorldPlayer Other => ViewportManager.FindPlayer(OTHER)!;

    /// <summary>Spawns the player inside or outside the safe zone.</summary>
    void Appear(byte classId, byte gender, bool isSafe)
    {
        // Each row has three safe cells and then three open ones. An x of 0.5 falls into the first
        // cell and is safe, while 4.5 falls into the fifth and is not.
        TestMap.Load("sss...", "sss...");
        GameInWorld.Receive(PacketCode.VIEWPORT_PLAYER, packet => packet.AddUInt32(OTHER).AddFloat(isSafe ? 0.5f : 4.5f).AddFloat(0.5f).AddFloat(0).AddUInt8(100)
            .AddInt16(1).AddUInt8(0).AddUInt8(classId).AddUInt8(0).AddUInt8(gender).AddUInt8(1).AddUInt8(0));
    }

    /// <summary>
    /// The flags announce what follows. KIND_2 brings one byte with the kind, whereas TWO_HAND is a
    /// mere mark without a field. The kind is cut to a byte, so it must not exceed 255.
    /// </summary>
    void Hold(byte slot, int kind, bool isTwoHand = false, ushort id = 1) => GameInWorld.Receive(PacketCode.EQUIPMENT_ITEM_UPDATE, packet =>
    {
        packet.AddUInt32(OTHER).AddBool(false).AddUInt8(slot).AddUInt16(id);
        new ChainedFlags(isTwoHand ? [EquipmentChainedFlag.KIND_2, EquipmentChainedFlag.TWO_HAND] : [EquipmentChainedFlag.KIND_2]).Write(packet);
        packet.AddUInt8((byte)kind);
    });

    /// <summary>
    /// In the safe zone a knight with a two-handed sword walks and stands as if unarmed (WalkMale,
    /// StayMale), and outside he changes to Run04 and Stay02. Two one-handed swords give Run03 and
    /// Stay01 instead. The orb of a mage is an exception, for it keeps its own pose even in the
    /// safe zone.
    /// </summary>
    [Theory]
    [InlineData(CharacterClass.Elf, 1, true, ItemKind2.NONE, false, ItemKind2.NONE, WalkFemale, StayFemale01)]
    [InlineData(CharacterClass.Elf, 1, false, ItemKind2.NONE, false, ItemKind2.NONE, Run01, StayFemale01)]
    [InlineData(CharacterClass.Elf, 1, false, ItemKind2.BOW, true, ItemKind2.QUIVER, Run06, Stay05)]
    [InlineData(CharacterClass.DarkKnight, 0, true, ItemKind2.SWORD, true, ItemKind2.NONE, WalkMale, StayMale)]
    [InlineData(CharacterClass.DarkKnight, 0, false, ItemKind2.SWORD, true, ItemKind2.NONE, Run04, Stay02)]
    [InlineData(CharacterClass.DarkKnight, 0, false, ItemKind2.SWORD, false, ItemKind2.SWORD, Run03, Stay01)]
    [InlineData(CharacterClass.Slayer, 0, false, ItemKind2.SHORT_SWORD, false, ItemKind2.SHORT_SWORD, WalkSlayer, Stay09)]
    [InlineData(CharacterClass.WhiteMage, 0, false, ItemKind2.STAFF, false, ItemKind2.MAGIC_BOOK, RunMagicBook01, StayMagicBook02)]
    [InlineData(CharacterClass.Mage, 1, true, ItemKind2.ORB, false, ItemKind2.NONE, WalkOrb01, StayOrb01)]
    public void The_pose_depends_on_class_safe_zone_and_weapons(byte classId, byte gender, bool isSafe, int right,
        bool isTwoHand, int left, CharacterAction walk, CharacterAction idle)
    {
        Appear(classId, gender, isSafe);
        // An empty hand gets no packet at all, so NONE tests a slot that was never filled.
        if (right != ItemKind2.NONE) Hold(EquipmentType.WEAPON_01, right, isTwoHand);
        if (left != ItemKind2.NONE) Hold(EquipmentType.WEAPON_02, left);
        // The methods return plain numbers. The cast lets a failed test print the name of the
        // action.
        Assert.Equal(walk, (CharacterAction)Other.GetWalkAnimation());
        Assert.Equal(idle, (CharacterAction)Other.GetIdleAnimtion());
    }

    [Fact]
    public void Wings_mounts_and_resting_change_the_pose()
    {
        TestBundle.Add("player", ("player.json", """{ "components": [ { "type": "BoneReference" } ] }"""));
        // The kind of the mount comes from this component of the model, so the client cannot tell
        // it before the model has loaded.
        TestBundle.Add(AssetBundleID.GetItemModelBundle(1, "6658"), ("6658.json", """{ "components": [ { "type": "MountItem", "kind": "Horse" } ] }"""));
        Appear(CharacterClass.DarkKnight, 0, isSafe: true);
        Hold(EquipmentType.WINGS, 0);
        Assert.Equal((WingState04, StaySwim01), Pose);

        // No packet follows the switch, so the pose must be worked out anew from the setting each
        // time it is asked for.
        GameDefines.FlyOnSafeZone = false;
        Assert.Equal((WalkMale, StayMale), Pose);

        Appear(CharacterClass.DarkKnight, 0, isSafe: false);
        // Sword and shield are in the hands to show that the pose of the mount takes precedence
        // over theirs.
        Hold(EquipmentType.WEAPON_01, ItemKind2.SWORD);
        Hold(EquipmentType.WEAPON_02, ItemKind2.SHIELD);
        GameInWorld.Receive(PacketCode.MOUNT_VIEWPORT, packet => packet.AddUInt32(OTHER).AddBool(true).AddUInt8(12).AddUInt16(6658).AddUInt8(0));
        // The player counts as mounted only once the model is there, so the pose cannot be checked
        // right after the packet.
        GameInWorld.WaitUntil(Other.IsMount);
        Assert.Equal((MountRun04, MountStay04), Pose);
        Assert.Equal(MountType.Horse, Other.GetMountType());

        // The name is lower while the safe zone hides the mount.
        var ridingHeight = Other.GetNameHeight();
        // The riding height has to be taken before this switch, because afterwards the mount is
        // hidden in the safe zone and the name drops.
        GameDefines.MountOnSafeZone = false;
        Appear(CharacterClass.DarkKnight, 0, isSafe: true);
        Assert.False(Other.IsMount());
        Assert.True(Other.GetNameHeight() < ridingHeight);

        // Takes the mount away before the resting pose is asked for. When the flag is false, no
        // further fields follow.
        GameInWorld.Receive(PacketCode.MOUNT_VIEWPORT, packet => packet.AddUInt32(OTHER).AddBool(false));
        GameInWorld.Receive(PacketCode.ACTION, packet => packet.AddUInt32(OTHER).AddUInt16(PlayerState.Float).AddFloat(0).AddUInt32(0));
        Assert.Equal((int)Rest05, Other.CurrentAction);
    }

    /// <summary>
    /// Pairs the walking with the idle animation, in this order, so that one comparison covers
    /// both.
    /// </summary>
    static (CharacterAction, CharacterAction) Pose => ((CharacterAction)Other.GetWalkAnimation(), (CharacterAction)Other.GetIdleAnimtion());

    /// <summary>
    /// From 200 to 300 attack speed Attack03 gains 0.348, from 1.05 to 1.398, and it is the same
    /// for both kinds of fighter. Walk01 and Run09 are the rows where the rage fighter is slower:
    /// 0.32 against 0.33, and 0.28 against 0.36.
    /// </summary>
    [Theory]
    [InlineData(Attack03, 200, 1.05f, 1.05f)]
    [InlineData(Attack03, 300, 1.398f, 1.398f)]
    [InlineData(SkillDeathside03Mount, 100, 0.431f, 0.431f)]
    [InlineData(Walk01, 300, 0.33f, 0.32f)]
    [InlineData(Run09, 0, 0.36f, 0.28f)]
    [InlineData(Mining, 100, 0.25f, 0.25f)]
    public void Attack_animations_speed_up_with_the_attack_speed_and_rage_fighters_walk_slower(
        CharacterAction action, int attackSpeed, float speed, float ofRageFighter)
    {
        // Compared to four decimals, because the speeds are calculated floats and need not match
        // exactly.
        Assert.Equal(speed, UnitAnimation.GetSpeed((int)action, isRageFighter: false, attackSpeed), 4);
        Assert.Equal(ofRageFighter, UnitAnimation.GetSpeed((int)action, isRageFighter: true, attackSpeed), 4);
    }

    [Fact]
    public void A_stunned_unit_changes_its_animation_only_after_the_stun()
    {
        Appear(CharacterClass.DarkKnight, 0, isSafe: false);
        Other.PlayInterrupt();
        Assert.Equal((int)Interrupt, Other.CurrentAction);
        GameInWorld.Receive(PacketCode.VIEWPORT_STUN, packet => packet.AddUInt32(OTHER).AddBool(true));
        // The stun must swallow this call. It is not kept for later either, since the unit goes to
        // its idle animation after the stun and not to Cheer01.
        Other.PlayAnimation(Cheer01, loop: false);
        Assert.Equal((int)Interrupt, Other.CurrentAction);

        GameInWorld.Receive(PacketCode.VIEWPORT_STUN, packet => packet.AddUInt32(OTHER).AddBool(false));
        // The return to the idle animation happens as time passes, not with the packet that ends
        // the stun.
        GameInWorld.Step(0.1);
        Assert.Equal((int)StayMale, Other.CurrentAction);
        Assert.True(Other.IsMoveAllowed());

        GameInWorld.Receive(PacketCode.ANIMATION_VIEWPORT, packet => packet.AddUInt32(OTHER).AddString("").AddString("Wave"));
        // An animation that is given by name is kept as the hash of that name, in the same field
        // that otherwise holds the number of a CharacterAction.
        Assert.Equal(AnimationState.HashOf("Wave"), Other.CurrentAction);
        GameInWorld.Receive(PacketCode.DIE, packet => packet.AddUInt32(OTHER).AddUInt32(0));
        Assert.False(Other.IsLive);
        Assert.Equal((int)Die01, Other.CurrentAction);
    }

    [Fact]
    public void Walking_resets_the_body_offset_of_a_skill_animation()
    {
        const byte TO_POINT = 1;

        Appear(CharacterClass.Slayer, 0, isSafe: false);
        var body = Other.Node.Find("Body")!;
        Other.PlayAnimation(SwordInertia01, loop: false);
        GameInWorld.Step(0.01);
        // Proves that the skill has moved the body at all. Without this the last check would pass
        // even if walking reset nothing.
        Assert.NotEqual(default, body.LocalPosition);
        GameInWorld.Receive(PacketCode.WALK, packet => packet.AddUInt32(OTHER).AddUInt8(TO_POINT).AddFloat(3.5f).AddFloat(0.5f));
        Assert.Equal(default, body.LocalPosition);
    }

    [Fact]
    public void Buffs_are_added_and_removed()
    {
        // ALONE is sent with NO_GROUP, which makes the group 0 a trap: a search that took it for a
        // real group would find ALONE and report a match.
        const ushort GROUPED = 5, GROUP = 9, ALONE = 73, NO_GROUP = 0, MISSING = 4;
        const byte VERSION = 1;

        Appear(CharacterClass.DarkKnight, 0, isSafe: false);
        // The count says 200, but only two buffs follow.
        GameInWorld.Receive(PacketCode.VIEWPORT_BUFF_LIST, packet => packet.AddUInt32(OTHER).AddUInt8(200)
            .AddUInt16(GROUPED).AddUInt8(VERSION).AddUInt16(GROUP).AddUInt16(ALONE).AddUInt8(VERSION).AddUInt16(NO_GROUP));
        // Reading has to stop at the end of the packet instead of trusting the count, and both
        // buffs before that point must be kept.
        Assert.True(Other.HasBuff(ALONE));
        Assert.True(Other.HasBuffOrGroup(MISSING, GROUP));
        Assert.False(Other.HasBuffOrGroup(MISSING, NO_GROUP));
        // Here true means that the buff is gone. GROUPED is taken away and ALONE stays, to be
        // cleared by the next packet.
        GameInWorld.Receive(PacketCode.VIEWPORT_BUFF_UPDATE, packet => packet.AddUInt32(OTHER).AddUInt16(GROUPED).AddBool(true));
        Assert.False(Other.HasBuff(GROUPED));
        // A list replaces all buffs that were known before, so an empty one removes the rest.
        GameInWorld.Receive(PacketCode.VIEWPORT_BUFF_LIST, packet => packet.AddUInt32(OTHER).AddUInt8(0));
        Assert.False(Other.HasBuff(ALONE));
    }
}

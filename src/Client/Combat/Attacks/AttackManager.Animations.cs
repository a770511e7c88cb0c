/*
 * Turns an attack into the number of one animation. GetAttackAnimation is the entry: skill 0 goes
 * to ActionsOfWeapon, which decides by the items in both hands, and other skills go to
 * ActionsOfSkill. Both return a pair, on foot and mounted, of which the entry takes one half.
 * Variant and Roll serve both with numbered and random choices. No state is kept here, but the
 * random generator is shared and Shout plays a sound, so a call is more than a lookup.
 */
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillDef;
using static Talveria.Client.Items.ItemKind2;
using static Talveria.Client.World.CharacterAction;
using Motions = (Talveria.Client.World.CharacterAction OnFoot, Talveria.Client.World.CharacterAction Mounted);

namespace Talveria.Client.Combat;

// Chooses the animation of an attack, on foot and mounted. All clients follow these rules, so only random variants differ between them.
partial class AttackManager
{
    /// <summary>
    /// Also the fallback for a missing unit, an empty right hand, weapon kinds without an arm of
    /// their own, and skills that have no animation on foot.
    /// </summary>
    const CharacterAction FIST_BLOW = Attack01;

    /// <param name="data">1 selects the second animation of STRIKE_OF_DESTRUCTION.</param>
    public static int GetAttackAnimation(WorldUnit? unit, ushort skill, int data)
    {
        if (unit is null) return (int)FIST_BLOW;
        // The whole pair is worked out before the mount is considered. Random rolls and the sound
        // of Shout therefore happen once per call, whichever half is used, so call this only when
        // the attack is really shown.
        var (onFoot, mounted) = skill == 0 ? ActionsOfWeapon(unit) : ActionsOfSkill(unit, skill, data);
        return (int)(unit.IsMount() ? mounted : onFoot);
    }

    static Motions ActionsOfWeapon(WorldUnit unit)
    {
        var right = unit.GetEquipmentKind2(EquipmentType.WEAPON_01);
        var left = unit.GetEquipmentKind2(EquipmentType.WEAPON_02);
        var isTwoHanded = unit.IsTwoHandWeapon(EquipmentType.WEAPON_01);
        // Ammunition, books and shields in the left hand do not count as weapons. A sword with a
        // shield thus strikes with Attack03, while a sword with a second sword gets a random blow
        // from BlowOfTwoWeapons.
        var hasSecondWeapon = left is not (NONE or ARROW or BOLT or BOOK or SHIELD or QUIVER);
        // For a unit that is not a player the left side is null, so the comparison is simply
        // false.
        var isSlayer = unit.ToPlayer?.ClassData.Id == CharacterClass.Slayer;
        // The right hand decides, and the first matching arm wins, so the arms with a guard must
        // stay above those for the same kinds without one. The ranges depend on the numeric order
        // of the item kinds: a kind numbered between SWORD and SCEPTER joins them without being
        // named. Slayers differ on foot only with two-handed weapons, and mounted only with
        // one-handed ones. For a two-handed spear that is not long, Attack12 + Roll(3) gives
        // Attack12 or one of the next two numbers.
        return right switch
        {
            NONE => (FIST_BLOW, AttackMount01),
            (>= SWORD and <= SCEPTER) or STAFF or STICK or BLADE when isTwoHanded =>
                (isSlayer ? AttackSlayer : TwoHandedBlow(right), AttackMount01),
            (>= SWORD and <= SCEPTER) or STAFF or STICK or BLADE =>
                (hasSecondWeapon ? BlowOfTwoWeapons() : Attack03, isSlayer ? AttackMountSlayer : AttackMount01),
            SPEAR when isTwoHanded => (unit.IsLongSpear ? Attack10 : Attack12 + Roll(3), AttackMount03),
            SPEAR => (Attack11, AttackMount03),
            BOW => (AttackBow, AttackMountBow),
            CROSSBOW => (AttackCrossbow, AttackMountCrossbow),
            // A single gun always uses the second animation.
            MAGIC_GUN => Variant((unit.IsFlying ? AttackGunCrusherFly01 : AttackGunCrusher01, AttackGunCrusherMount01), left == MAGIC_GUN ? Roll(2) : 1),
            _ => (FIST_BLOW, FIST_BLOW),
        };
    }

    /// <summary>
    /// Called only for two-handed weapons of units that are not Slayers. Swords, axes and maces get
    /// one of three consecutive animations from Attack07 on. Kinds not listed, such as STAFF, use
    /// FIST_BLOW.
    /// </summary>
    static CharacterAction TwoHandedBlow(int weapon) => weapon switch
    {
        SWORD or AXE or MACE => Attack07 + Roll(3),
        MG_SWORD => AttackMagicSword,
        _ => FIST_BLOW,
    };

    /// <summary>
    /// Of the four equally likely rolls, 2 and 3 share the last arm, so Attack03 comes up half the
    /// time and the other two a quarter each.
    /// </summary>
    static CharacterAction BlowOfTwoWeapons() => Roll(4) switch
    {
        0 => Attack05,
        1 => Attack04,
        _ => Attack03,
    };

    /// <summary>
    /// Skills without an arm of their own fall through to the class of the player. Elves and mages
    /// then depend on whether the right hand holds an orb, rune wizards have one fixed pair, and
    /// other classes, like units that are not players, get PlainSpell. A new skill therefore shows
    /// some animation even before it is listed here.
    /// </summary>
    static Motions ActionsOfSkill(WorldUnit unit, ushort skill, int data)
    {
        var right = unit.GetEquipmentKind2(EquipmentType.WEAPON_01);
        var left = unit.GetEquipmentKind2(EquipmentType.WEAPON_02);
        // Some arms compute the variant from the skill's number: FALLING_SLASH gives index 0 and
        // the skill numbered one higher gives 1, so skills and animations must be numbered in the
        // same order. PLASMA_STORM reads both hands: only a right weapon gives 1, only a shield 2,
        // both hands filled 3. For TRIPLE_SHOT and its group, anything but a bow in the right hand
        // selects the second variant, while STARFALL needs a crossbow for it. The MAGIC_BOOK arms
        // must precede the plain arm for the same three skills.
        return skill switch
        {
            TELEPORT => (SkillTeleport, SkillTeleportMount),
            HELLFIRE => (SkillHellFire, SkillHellfireMount),
            AQUA_BEAM or ELECTRIC_SPARK => (SkillAquaBeam, SkillAquaBeamMount),
            INFERNO => (SkillInferno, SkillInfernoMount),
            DEFENSE => (SkillDefense, SkillDefenseMount),
            >= FALLING_SLASH and <= SLASH => Variant((SkillFallingSlash, SkillFallingSlashMount), skill - FALLING_SLASH),
            TRIPLE_SHOT or ICE_ARROW or PENETRATION or MULTI_SHOT or POISON_ARROW or FOCUS_SHOT =>
                Variant((unit.IsUsingWing() ? AttackBow_Wing : AttackBow, AttackMountBow), right == BOW ? 0 : 1),
            HEAL or GREATER_DEFENSE or GREATER_DAMAGE or (>= SUMMON_GOBLIN and <= SUMMON_SOLDIER) or SUMMON_SATYROS or GREATER_ELEMENTAL_DAMAGE
                or GREATER_ELEMENTAL_DEFENSE => (SkillMagic03, SkillElfBuffMount),
            NOVA => (SkillNovaExplode, SkillNovaMount),
            TWISTING_SLASH or FIRE_SLASH or ICE_BLOOD or FIRE_BLOOD or CHAOS_BLADE => (SkillTwistingSlash, SkillTwistingSlashMount),
            RAGEFUL_BLOW => (SkillRagefulBlow, SkillRagefulBlowMount),
            DEATH_STAB or FIRE_BLOW or SWORD_BLOW => (SkillDeathStab, SkillDeathStabMount),
            STARFALL or RAINING_ARROW =>
                Variant((unit.IsUsingWing() ? SkillStarfallBowWings : SkillStarfallBow, SkillStarfallBowMount), right == CROSSBOW ? 1 : 0),
            // These two are mounted skills, without an animation of their own on foot.
            IMPALE or FIRE_BREATH => (FIST_BLOW, AttackImpale),
            GREATER_FORTITUDE or ARCHANGELS_WILL or SWORD_WRATH or STRONG_BELIEF or SOLID_PROTECTION or SPIRAL_CHARGE or CRASH_CHARGE
                or ELEMENTAL_CHARGE or FIXED_FIRE or ILLUSION_AVATAR => (SkillGreaterFortitude, SkillGreaterFortitudeMount),
            POWER_SLASH or CHARGE_SLASH or BLADE_STORM => (AttackMagicSword, AttackMount03),
            FORCE or FIRE_BURST or FORCE_WAVE or FIRE_SCREAM or CHAOTIC_DISEIER or WIND_SOUL => (SkillForce, SkillForceMount),
            EARTHQUAKE => (SkillMount210, SkillMount210),
            SUMMON => (SkillSummon, SkillSummonMount),
            CRITICAL_DAMAGE => (SkillMagic01, SkillMagicMount01),
            PLASMA_STORM => Variant((SkillPlasmaStorm, SkillPlasmaStorm), (right, left) switch
            {
                (NONE, SHIELD) => 2,
                (NONE, _) => 0,
                (_, NONE) => 1,
                _ => 3,
            }),
            // Go is a gesture, not a walk.
            INFINITY_ARROW or EVASION => (Go, MountGo),
            DRAIN_LIFE => (SkillDrainLife, SkillDrainLifeMount),
            CHAIN_LIGHTNING => (SkillChainLightning, SkillChainLightningMount),
            DAMAGE_REFLECTION or BERSERKER or SLEEP or WEAKNESS or INNOVATION or DARKNESS or NIGHT or PARALYZE =>
                (SkillCurseDebuff, SkillCurseDebuffMount),
            EXPLOSION or REQUIEM or POLLUTION or FIRE_BEAST or AQUA_BEAST => (SkillBook, SkillBookMount),
            LIGHTNING_SHOCK => (SkillLightningShock, SkillLightningShockMount),
            STRIKE_OF_DESTRUCTION => Variant((SkillStrikeOfDestruction, SkillStrikeOfDestructionMount), data == 1 ? 1 : 0),
            EXPANSION_OF_WIZARDY or BURST_RW or HASTE_RW => (SkillExpansionWizardy, SkillExpansionOfWizardryMount),
            RECOVERY or CURE or PARTY_HEALING or BLESS or BEGINNER_RECOVERY or BEGINNER_BLESS or AGILITY_BOOSTER =>
                (SkillRecovery, SkillRecoveryMount),
            FLAME_STRIKE => (SkillFlameStrike, SkillFlameStrikeMount),
            GIGANTIC_STORM or HAVOK_SPEAR => (SkillGiganticStorm, SkillGiganticStormMount),
            SHINING_BIRD when left == MAGIC_BOOK => (ShiningBirdMagicBook, SkillShiningBirdMount),
            FIERCE_DRAGON when left == MAGIC_BOOK => (FierceDragonMagicBook, SkillFierceDragonMount),
            SPEAR_STORM when left == MAGIC_BOOK => (SkillSpearStorm, SkillSpearStormMount),
            SHINING_BIRD or FIERCE_DRAGON or SPEAR_STORM => PlainSpell(),
            ORB_BURST => (SkillOrbBurst, SkillOrbBurstMount),
            UNLEASHED_ORB => (SkillUnleashedOrb, SkillUnleashedOrbMount),
            ULTIMATE_FORCE => (SkillUltimateForce, SkillUltimateForceMount),
            LARGE_RING_BLOWER or UPPER_BEAST or CHAIN_DRIVE => Variant((SkillKillingBlow, SkillKillingBlowMount), skill - LARGE_RING_BLOWER),
            DARK_SIDE => (SkillDarkSide, SkillDarkSideMount),
            DRAGON_ROAR => (SkillDragonRoar, SkillDragonRoarMount),
            DRAGON_SLAYER => (SkillDragonSlayer, SkillDragonSlayerMount),
            RED_ARMOR_IGNORE or FITNESS or DEFENSE_SUCCESS_RATE or BLOOD_HOWLING => Shout(),
            PHOENIX_SHOT or DARK_PHOENIX_SHOT => (SkillPhoenixShot, SkillPhoenixShotMount),
            SPIN_STEP => (SkillSpinStep, SkillSpinStepMount),
            CIRCLE_SHIELD => (SkillCircleShield, SkillCircleShieldMount),
            OBSIDIAN or ILLUSION_BLADE => (SkillObsidian, SkillObsidianMount),
            MAGIC_PIN => (SkillMagicPin, SkillMagicPinMount),
            CLASH => (SkillClash, SkillClashMount),
            HARSH_STRIKE => (SkillHarshStrike, SkillHarshStrikeMount),
            SHINING_PEAK => (SkillShiningPeak, SkillShiningPeakMount),
            WRATH => (SkillWrath, SkillWrathMount),
            BRECHE => (SkillBreche, SkillBrecheMount),
            SPIRIT_HOOK => (SkillSpiritHook, SkillSpiritHookMount),
            MAGIC_ARROW => (SkillMagicArrow01, SkillMagicArrow01Mount),
            PLASMA_BALL => (RuneWizardMagic, SkillRuneWizardMagicMount),
            LIGHTNING_STORM => (SkillLightningStorm, SkillLightningStormMount),
            DEATHSIDE => unit.Reaper is null ? (SkillBook, SkillBookMount) : Variant((SkillDeathside01, SkillDeathside01Mount), Roll(3)),
            SWORD_INERTIA => (SwordInertia01, SkillSwordInertiaMount),
            BAT_FLOCK or PIERCE_ATTACK or WIND_GLAIVE => (SkillBatFlock, SkillBatFlockMount),
            DETECTION => (SlayerBuff02, SkillSlayerBuff02Mount),
            DEMOLISH => (SlayerBuff01, SkillSlayerBuff01Mount),
            BLOOD_STORM => (SkillBloodStorm, SkillBloodStormMount),
            EARTH_PRISON or ILLUSION => (SkillEarthPrison, SkillEarthPrisonMount),
            RUSH => (SkillRush, SkillRushMount),
            SHADOW_STEP => (SkillShadowStep, SkillShadowStepMount),
            BURST => (SkillBurst, SkillBurstMount),
            DARK_PLASMA => (SkillGunCrusher01, SkillGunCrusherMount01),
            ICE_BREAKER => (SkillGunCrusher02, SkillGunCrusherMount02),
            ICE_BLAST => (SkillGunCrusher06, SkillGunCrusherMount06),
            DEATH_FIRE => (SkillGunCrusher07, SkillGunCrusherMount07),
            BURSTING_FLARE => (SkillGunCrusher09, SkillGunCrusherMount09),
            DEATH_ICE => (SkillGunCrusher08, SkillGunCrusherMount08),
            _ => unit.ToPlayer?.ClassData.Id switch
            {
                CharacterClass.Elf or CharacterClass.Mage => right == ORB ? (MagicAttackOrb01, MagicAttackOrbMount) : (SkillMagic03, SkillElfBuffMount),
                CharacterClass.RuneWizard => (RuneWizardMagic, SkillRuneWizardMagicMount),
                _ => PlainSpell(),
            },
        };
    }

    /// <summary>
    /// One roll in five selects the second variant, for both halves of the pair.
    /// </summary>
    static Motions PlainSpell() => Variant((SkillMagic01, SkillMagicMount01), Roll(5) == 0 ? 1 : 0);

    /// <summary>Picks one of two shouts at random, and plays its sound.</summary>
    static Motions Shout()
    {
        // True for one roll in three. The result is kept because the sound and the animation must
        // belong to the same shout.
        var isSecond = Roll(3) == 0;
        AudioManager.PlayClip(isSecond ? "Rage_Buff_2" : "Rage_Buff_1");
        return Variant((BuffRF01, SkillRFBuff01Mount), isSecond ? 1 : 0);
    }

    /// <summary>Variants of an animation have consecutive numbers.</summary>
    static Motions Variant(Motions first, int index) => (first.OnFoot + index, first.Mounted + index);

    /// <summary>
    /// The upper bound is exclusive: Roll(3) gives 0, 1 or 2, which can be added to the first of
    /// three animations.
    /// </summary>
    static int Roll(int choices) => Game.Random.Next(choices);
}

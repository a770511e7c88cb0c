/*
 * Names the numeric skill IDs and answers questions about them: whether a skill is a follow-up
 * effect, whether it helps its target, and whether it can work on a given unit. The checks match
 * an ID against constant patterns, so they keep no state and need no order of calls. WorksOn takes
 * the debuff from RequiredDebuff and then looks for it on the target. An ID that no pattern names
 * is neither static nor friendly and needs no debuff, so a new skill gets these answers until it
 * is added to the checks. Packets carry the same numbers, so they must agree with the server's.
 */
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>The IDs of skills.</summary>
public static class SkillDef
{
    /// <summary>
    /// Two numbers cannot be given to a skill: 0 means no base skill in ITreeSlot.BaseSkillId, and
    /// 65535 is SkillManager.NO_SKILL, which marks an empty slot or no selection.
    /// </summary>
    public const ushort POISON = 1;
    public const ushort METEORITE = 2;
    public const ushort LIGHTNING = 3;
    public const ushort FIRE_BALL = 4;
    public const ushort FLAME = 5;
    public const ushort TELEPORT = 6;
    public const ushort ICE = 7;
    public const ushort TWISTER = 8;
    public const ushort EVIL_SPIRIT = 9;
    public const ushort HELLFIRE = 10;
    public const ushort POWER_WAVE = 11;
    public const ushort AQUA_BEAM = 12;
    public const ushort BLAST = 13;
    public const ushort INFERNO = 14;
    public const ushort MASS_TELEPORT = 15;
    /// <summary>
    /// IsFriendly is true for this skill but false for DEFENSE (18), because it goes by its own
    /// list of IDs.
    /// </summary>
    public const ushort MANA_SHIELD = 16;
    public const ushort ENERGY_BALL = 17;
    public const ushort DEFENSE = 18;
    public const ushort FALLING_SLASH = 19;
    public const ushort LUNGE = 20;
    public const ushort UPPERCUT = 21;
    public const ushort CYCLONE = 22;
    public const ushort SLASH = 23;
    public const ushort TRIPLE_SHOT = 24;
    /// <summary>
    /// The numbers have gaps, such as 25 just before this one, so a loop over a range of IDs would
    /// also meet numbers that have no constant here.
    /// </summary>
    public const ushort HEAL = 26;
    public const ushort GREATER_DEFENSE = 27;
    public const ushort GREATER_DAMAGE = 28;
    public const ushort SUMMON_GOBLIN = 30;
    public const ushort SUMMON_STONE_GOLEM = 31;
    public const ushort SUMMON_ASSASSIN = 32;
    public const ushort SUMMON_ELITE_YETI = 33;
    public const ushort SUMMON_DARK_KNIGHT = 34;
    public const ushort SUMMON_BALI = 35;
    public const ushort SUMMON_SOLDIER = 36;
    public const ushort DECAY = 38;
    public const ushort ICE_STORM = 39;
    public const ushort NOVA = 40;
    public const ushort TWISTING_SLASH = 41;
    public const ushort RAGEFUL_BLOW = 42;
    public const ushort DEATH_STAB = 43;
    public const ushort CRESCENT_MOON_SLASH = 44;
    public const ushort MANA_GLAIVE = 45;
    public const ushort STARFALL = 46;
    public const ushort IMPALE = 47;
    public const ushort GREATER_FORTITUDE = 48;
    public const ushort FIRE_BREATH = 49;
    public const ushort FLAME_OF_EVIL = 50;
    public const ushort ICE_ARROW = 51;
    public const ushort PENETRATION = 52;
    public const ushort FIRE_SLASH = 55;
    public const ushort POWER_SLASH = 56;
    public const ushort SPIRAL_SLASH = 57;
    /// <summary>
    /// IsStaticSkill lists this ID beside four explosions, so it counts as a follow-up effect and
    /// not as an attack of its own.
    /// </summary>
    public const ushort COMBO = 59;
    public const ushort FORCE = 60;
    public const ushort FIRE_BURST = 61;
    public const ushort EARTHQUAKE = 62;
    public const ushort SUMMON = 63;
    public const ushort CRITICAL_DAMAGE = 64;
    public const ushort ELECTRIC_SPARK = 65;
    public const ushort FORCE_WAVE = 66;
    public const ushort STERN = 67;
    public const ushort CANCEL_STERN = 68;
    public const ushort SWELL_MANA = 69;
    public const ushort INVISIBILITY = 70;
    public const ushort CANCEL_INVISIBILITY = 71;
    public const ushort CANCEL_MAGIC = 72;
    public const ushort MANA_RAYS = 73;
    public const ushort FIRE_BLAST = 74;
    public const ushort PLASMA_STORM = 76;
    public const ushort INFINITY_ARROW = 77;
    public const ushort FIRE_SCREAM = 78;
    /// <summary>
    /// IsStaticSkill goes by listed IDs, not by names: it is false for this one, BRECHE_EXPLOSION
    /// and MAGIC_PIN_EXPLOSION, and true for the explosions from 2017 to 2020.
    /// </summary>
    public const ushort FIRE_SCREAM_EXPLOSION = 79;
    public const ushort SUMMON_MONSTER = 200;
    public const ushort MAGIC_IMMUNITY = 201;
    public const ushort PHYSICAL_IMMUNITY = 202;
    public const ushort SPELL_OF_PROTECTION = 210;
    public const ushort SPELL_OF_RESTRICTION = 211;
    public const ushort SPELL_OF_PURSUIT = 212;
    public const ushort FREEZE_TIME = 213;
    public const ushort DRAIN_LIFE = 214;
    public const ushort CHAIN_LIGHTNING = 215;
    public const ushort DAMAGE_REFLECTION = 217;
    public const ushort BERSERKER = 218;
    public const ushort SLEEP = 219;
    public const ushort WEAKNESS = 221;
    public const ushort INNOVATION = 222;
    public const ushort EXPLOSION = 223;
    public const ushort REQUIEM = 224;
    public const ushort POLLUTION = 225;
    public const ushort LIGHTNING_SHOCK = 230;
    public const ushort STRIKE_OF_DESTRUCTION = 232;
    public const ushort EXPANSION_OF_WIZARDY = 233;
    public const ushort RECOVERY = 234;
    public const ushort MULTI_SHOT = 235;
    public const ushort FLAME_STRIKE = 236;
    public const ushort GIGANTIC_STORM = 237;
    public const ushort CHAOTIC_DISEIER = 238;
    public const ushort DOPPELGANGER_SUICIDE = 239;
    public const ushort MAGIC_SHOT = 240;
    public const ushort SHINING_BIRD = 241;
    public const ushort FIERCE_DRAGON = 242;
    public const ushort SPEAR_STORM = 243;
    public const ushort REFLECTION_BARRIER = 244;
    public const ushort ORB_BURST = 245;
    public const ushort UNLEASHED_ORB = 246;
    public const ushort ULTIMATE_FORCE = 247;
    /// <summary>
    /// From here on the IDs exceed 255 and no longer fit into a byte, so packets and variables that
    /// carry a skill ID need the full 16 bits.
    /// </summary>
    public const ushort LARGE_RING_BLOWER = 260;
    public const ushort UPPER_BEAST = 261;
    public const ushort CHAIN_DRIVE = 262;
    public const ushort DARK_SIDE = 263;
    public const ushort DRAGON_ROAR = 264;
    public const ushort DRAGON_SLAYER = 265;
    public const ushort RED_ARMOR_IGNORE = 266;
    public const ushort FITNESS = 267;
    public const ushort DEFENSE_SUCCESS_RATE = 268;
    public const ushort CHARGE = 269;
    public const ushort PHOENIX_SHOT = 270;
    public const ushort SPIN_STEP = 271;
    public const ushort CIRCLE_SHIELD = 272;
    public const ushort OBSIDIAN = 273;
    public const ushort MAGIC_PIN = 274;
    public const ushort CLASH = 275;
    public const ushort HARSH_STRIKE = 276;
    /// <summary>
    /// The numbers 277 to 279 occur twice in this class: here as skill IDs, and below as the marks
    /// that WorksOn passes to HasBuff. Buffs and skills are numbered separately, so a mark must not
    /// be looked up as a skill, nor the other way round.
    /// </summary>
    public const ushort SHINING_PEAK = 277;
    public const ushort WRATH = 278;
    public const ushort BRECHE = 279;
    public const ushort BRECHE_EXPLOSION = 280;
    public const ushort MAGIC_PIN_EXPLOSION = 281;
    public const ushort SPIRIT_HOOK = 282;
    public const ushort MAGIC_ARROW = 283;
    public const ushort PLASMA_BALL = 284;
    public const ushort LIGHTNING_STORM = 285;
    public const ushort BURST_RW = 286;
    public const ushort HASTE_RW = 287;
    public const ushort DEATHSIDE = 288;
    public const ushort DARKNESS = 289;
    public const ushort ELITE_MONSTER = 291;
    public const ushort SWORD_INERTIA = 292;
    public const ushort BAT_FLOCK = 293;
    public const ushort PIERCE_ATTACK = 294;
    public const ushort DETECTION = 295;
    public const ushort DEMOLISH = 297;
    public const ushort BLOOD_STORM = 344;
    /// <summary>
    /// IsFriendly names 425, 426 and 430 one by one. A range from 425 to 430 would also take in
    /// 427, which is POISON_ARROW.
    /// </summary>
    public const ushort CURE = 425;
    public const ushort PARTY_HEALING = 426;
    public const ushort POISON_ARROW = 427;
    public const ushort BLESS = 430;
    public const ushort SUMMON_SATYROS = 432;
    public const ushort NIGHT = 461;
    public const ushort EARTH_PRISON = 495;
    public const ushort BLOOD_HOWLING = 565;
    public const ushort RUSH = 631;
    public const ushort ILLUSION = 642;
    public const ushort SHADOW_STEP = 651;
    public const ushort EVASION = 652;
    public const ushort PARALYZE = 661;
    public const ushort BURST = 700;
    public const ushort IMMUNE_I = 720;
    public const ushort IMMUNE_II = 721;
    public const ushort BERSERKER_I = 722;
    public const ushort FIRE_BLOW = 723;
    public const ushort METEOR_STRIKE = 724;
    public const ushort METEOR_STORM = 725;
    public const ushort SOUL_SEEKER = 726;
    public const ushort FOCUS_SHOT = 727;
    public const ushort FIRE_BEAST = 729;
    public const ushort AQUA_BEAST = 730;
    public const ushort ICE_BLOOD = 731;
    public const ushort FIRE_BLOOD = 732;
    public const ushort DARK_BLAST = 733;
    public const ushort METEOR_STRIKE_2 = 734;
    public const ushort WIND_SOUL = 737;
    public const ushort DARK_PHOENIX_SHOT = 739;
    public const ushort ARCHANGELS_WILL = 740;
    /// <summary>
    /// This skill and the next two are the cases of RequiredDebuff: 1125 needs mark 277, 1126 needs
    /// 278 and 1127 needs 279.
    /// </summary>
    public const ushort POISON_STORM = 1125;
    public const ushort FROZEN_SLAYER = 1126;
    public const ushort BLOODYING_HIT = 1127;
    public const ushort SWORD_WRATH = 1500;
    public const ushort SWORD_BLOW = 1501;
    public const ushort STRONG_BELIEF = 1502;
    public const ushort SOLID_PROTECTION = 1503;
    public const ushort DARK_PLASMA = 2001;
    public const ushort ICE_BREAKER = 2002;
    public const ushort ICE_BLAST = 2003;
    public const ushort DEATH_FIRE = 2004;
    public const ushort BURSTING_FLARE = 2005;
    public const ushort DEATH_ICE = 2006;
    /// <summary>
    /// First ID of the range that IsFriendly tests with &gt;= and &lt;=. The range ends at
    /// BEGINNER_BLESS, so all five IDs from 2007 to 2011 are friendly. Moving either end changes
    /// the answer for the IDs between them, and an ID moved out of the range needs its own entry.
    /// </summary>
    public const ushort BEGINNER_HEAL = 2007;
    public const ushort BEGINNER_RECOVERY = 2008;
    public const ushort BEGINNER_GREATER_DEFENSE = 2009;
    public const ushort BEGINNER_GREATER_DAMAGE = 2010;
    public const ushort BEGINNER_BLESS = 2011;
    public const ushort CHAOS_BLADE = 2012;
    public const ushort HAVOK_SPEAR = 2013;
    public const ushort SPIRAL_CHARGE = 2014;
    public const ushort CRASH_CHARGE = 2015;
    public const ushort ELEMENTAL_CHARGE = 2016;
    /// <summary>
    /// The IDs 2017 to 2020 are static, but the skills they are named after, such as CHAOS_BLADE
    /// (2012), are not. Code that asks IsStaticSkill must therefore pass the ID of the explosion,
    /// not that of the skill.
    /// </summary>
    public const ushort CHAOS_BLADE_EXPLOSION = 2017;
    public const ushort FIRE_BLOOD_EXPLOSION = 2018;
    public const ushort ICE_BLOOD_EXPLOSION = 2019;
    public const ushort HAVOK_SPEAR_EXPLOSION = 2020;
    public const ushort FIXED_FIRE = 2021;
    public const ushort RAINING_ARROW = 2023;
    public const ushort AGILITY_BOOSTER = 2024;
    public const ushort HOLY_BOLT = 2025;
    /// <summary>
    /// This ID and the next lie beyond the range of friendly beginner skills, so IsFriendly names
    /// them separately.
    /// </summary>
    public const ushort GREATER_ELEMENTAL_DAMAGE = 2026;
    public const ushort GREATER_ELEMENTAL_DEFENSE = 2027;
    public const ushort CHARGE_SLASH = 2028;
    public const ushort WIND_GLAIVE = 2029;
    public const ushort BLADE_STORM = 2030;
    public const ushort ILLUSION_AVATAR = 2031;
    public const ushort ILLUSION_BLADE = 2032;

    // The debuffs that some skills cause, and others need on their target.
    const ushort POISON_MARK = 277, FROST_MARK = 278, BLOOD_MARK = 279;

    /// <summary>Follow-up effects, without an attack animation. They don't stop the attacker.</summary>
    public static bool IsStaticSkill(ushort id) => id is COMBO
        or CHAOS_BLADE_EXPLOSION or FIRE_BLOOD_EXPLOSION or ICE_BLOOD_EXPLOSION or HAVOK_SPEAR_EXPLOSION;

    /// <summary>Skills that help their target.</summary>
    public static bool IsFriendly(ushort id) => id is MANA_SHIELD or HEAL or GREATER_DEFENSE or GREATER_DAMAGE or DAMAGE_REFLECTION or RECOVERY
        or REFLECTION_BARRIER or CURE or PARTY_HEALING or BLESS or (>= BEGINNER_HEAL and <= BEGINNER_BLESS)
        or GREATER_ELEMENTAL_DAMAGE or GREATER_ELEMENTAL_DEFENSE;

    /// <summary>The debuff that a skill needs on its target; null for most skills.</summary>
    public static ushort? RequiredDebuff(ushort id) => id switch
    {
        POISON_STORM => POISON_MARK,
        FROZEN_SLAYER => FROST_MARK,
        BLOODYING_HIT => BLOOD_MARK,
        _ => null,
    };

    /// <summary>
    /// Whether a skill can work on this target as far as debuffs go; range, mana and cooldown are
    /// not checked. Without a required debuff the first test is already true, even if the target is
    /// null: POISON (1) with no target gives true. Otherwise mark holds the debuff and the target
    /// must have it. A null target makes the call yield null, and comparing with true turns that
    /// into false, so POISON_STORM (1125) with no target gives false.
    /// </summary>
    public static bool WorksOn(ushort id, WorldUnit? target) => RequiredDebuff(id) is not { } mark || target?.HasBuff(mark) == true;
}

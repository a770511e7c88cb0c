/*
 * Turns an action number into the hash of an animation state and into a playback speed.
 * GetAnimationHash picks the state from one of three hash arrays, by skeleton and by action range,
 * while GetSpeed looks up the same kind of number in an array parsed once from the SPEEDS text. A
 * player who looks like a creature first needs ToCreature, because the two action numberings
 * differ. Numbers outside the arrays fall back to a default state or the common speed instead of
 * failing.
 */
using System.Globalization;
using static Talveria.Client.World.CharacterAction;

namespace Talveria.Client.World;

/// <summary>The actions of creatures without the player skeleton. Special attack n is SpecialAttack + n.</summary>
public static class CreatureAction
{
    /// <summary>
    /// The values up to Die are indexes into s_creatures, so a change here needs the same change in
    /// the order of names there.
    /// </summary>
    public const int Idle01 = 0;
    public const int Idle02 = 1;
    public const int Idle03 = 2;
    public const int Walk = 3;
    /// <summary>
    /// The next index, 5, has no constant, but s_creatures holds Attack02 there, so action 5 plays
    /// it and Interrupt must stay at 6.
    /// </summary>
    public const int Attack01 = 4;
    public const int Interrupt = 6;
    public const int Die = 7;
    /// <summary>
    /// An offset rather than an action of its own: 100 is SpecialAttack0 and 110 is
    /// SpecialAttack10, the last one in s_specialAttacks.
    /// </summary>
    public const int SpecialAttack = 100;
}

/// <summary>Finds the animation state and the speed for an action.</summary>
public static class UnitAnimation
{
    /// <summary>How an animation's speed grows with the unit's attack speed.</summary>
    enum Growth : byte { None, Slow, Medium, Fast, Limited }

    /// <param name="Fighter">Replaces Start for rage fighters.</param>
    readonly record struct Speed(float Start, Growth Growth, float Fighter);

    /// <summary>From the attack speed LIMIT_AT on, a limited speed is Start + LIMIT. The game's rules define both numbers.</summary>
    const float LIMIT_AT = 288, LIMIT = 1.148f;

    // Start, growth, actions, and a start for rage fighters if it differs. All other actions play at the common speed.
    const string SPEEDS = """
        0.25 Limited  65-77,82,84-89,92,344-349
        0.3 Limited   90,91
        0.6 Limited   63,64,83
        0.2 Fast      100,108,132,209,212,221
        0.24 Fast     97,98,201,255
        0.25 Fast     113,120,125,194,203,220,352,353,362,363,397,404-410
        0.27 Fast     95,253
        0.3 Fast      78-81,93,94,96,102-105,107,112,204-206,208,251,252,254,256
        0.4 Fast      106,257
        0.55 Fast     141,228
        0.25 Medium   354-359,364-368
        0.26 Medium   361,370
        0.1 Slow      190,191,273,274
        0.13 Slow     144,239
        0.15 Slow     360,369
        0.16 Slow     145,147,235,238
        0.2 Slow      148,240
        0.231 Slow    129-131,267-269
        0.25 Slow     126,128,218,219
        0.29 Slow     116-119,167,192,193,244,393-396,411-414
        0.3 Slow      121,149,165,166,168,175,176,178,195,229-231,242,243,245,264
        0.35 Slow     143,222
        0.4 Slow      122,127,172-174,177,183-186,197,258-261,271,272
        0.43 Slow     182,270
        0.5 Slow      114,124,196,199
        0.6 Slow      123,164,198,241
        0.69 Slow     142,227
        0.8 Slow      187-189
        0.2 None      135,225
        0.28 None     101,109,211,250
        0.3 None      115,133,134,200,210,223,224,322
        0.33 None     171,226
        0.34 None     111,207
        0.35 None     150-153,180,181,232,233,237,248,262,263
        0.38 None     99,202
        0.4 None      323
        0.45 None     42-45,163,266,400,401
        0.5 None      146,236
        0.7 None      162,265
        0.71 None     59-62,402,403
        0.74 None     179,234
        0.33 None     28-33,35,36,38,341,383-385  0.32
        0.4 None      34                          0.32
        0.43 None     37                          0.32
        0.34 None     46-52,55-57,342,343,379,380 0.28
        0.76 None     53                          0.28
        0.36 None     54                          0.28
        """;

    /// <summary>
    /// The index is the action itself, so the state for action 28 is Unk28.
    /// </summary>
    static readonly int[] s_people = [.. Enumerable.Range(0, (int)CharacterAction.Max).Select(static action => AnimationState.HashOf($"Unk{action}"))];
    static readonly int[] s_creatures =
        [.. new[] { "Idle01", "Idle02", "Idle03", "Walk", "Attack01", "Attack02", "Interrupt", "Die" }.Select(AnimationState.HashOf)];
    static readonly int[] s_specialAttacks = [.. Enumerable.Range(0, 11).Select(static number => AnimationState.HashOf($"SpecialAttack{number}"))];
    static readonly Speed[] s_speeds = ReadSpeeds();

    /// <summary>Whether an action is the hash of a state that the server named. Such a hash is larger than any action.</summary>
    public static bool IsNamedState(int action) => action > 1_000_000_000;

    /// <summary>
    /// Expects a CharacterAction if isSkeleton is true and a CreatureAction otherwise; the same
    /// number means different things in each.
    /// </summary>
    public static int GetAnimationHash(int action, bool isSkeleton)
    {
        // Must come before the range checks, which would replace a hash with the default state.
        if (IsNamedState(action)) return action;
        // The cast to uint turns a negative action into a huge number, so one comparison covers
        // both ends of the range.
        if (isSkeleton) return s_people[(uint)action < (uint)s_people.Length ? action : 0];
        if ((uint)action < (uint)s_creatures.Length) return s_creatures[action];
        // Actions 8 to 99 give a negative number here and those from 111 on give 11 or more; both
        // end at Idle01.
        var special = action - CreatureAction.SpecialAttack;
        return (uint)special < (uint)s_specialAttacks.Length ? s_specialAttacks[special] : s_creatures[CreatureAction.Idle01];
    }

    /// <summary>Returns the creature action for a <see cref="CharacterAction"/>, for players who look like creatures.</summary>
    public static int ToCreature(int action) => (CharacterAction)action switch
    {
        (>= WalkMale and <= MountRun04) or (>= WalkGunCrusherWeapon and <= RunGunCrusherWeapon) or FlyMagicBook01 or FlyOrb01
            or (>= WalkMagicBook01 and <= RunOrb01) or (>= MountWalkMagicBook and <= MountRunOrb) => CreatureAction.Walk,
        (>= Attack01 and <= SkillSlayerBuff03Mount) or (>= AttackGunCrusher01 and <= SkillGunCrusherMount10)
            or (>= ShiningBird and <= MagicAttackOrb01) or (>= SkillOrbBurst and <= SkillFierceDragonMount) => CreatureAction.Attack01,
        (>= Interrupt and <= InterruptMount04) or InterruptMountMagicBook or InterruptMountOrb => CreatureAction.Interrupt,
        Die01 or Die02 or DieMagicBook01 or DieOrb01 => CreatureAction.Die,
        _ => CreatureAction.Idle01,
    };

    /// <summary>Whether a magic book floats at the hand during a <see cref="CharacterAction"/>.</summary>
    public static bool IsMagicBookAnimation(int action) =>
        (CharacterAction)action is StayFlyMagicBook01 or FlyMagicBook01 or DieMagicBook01 or RestSitMagicBook or RestLeanMagicBook
            or ShiningBirdMagicBook or FierceDragonMagicBook or InterruptMountMagicBook or MountWalkMagicBook or MountRunMagicBook
            or (>= SkillSpearStorm and <= SkillFierceDragonMount);

    /// <summary>The speed of a <see cref="CharacterAction"/>.</summary>
    public static float GetSpeed(int action, bool isRageFighter, int attackSpeed)
    {
        // Also catches negative actions and the hashes of named states, which have no row in the
        // table.
        if ((uint)action >= (uint)s_speeds.Length) return GameDefines.COMMON_ANIMATION_SPEED;
        var speed = s_speeds[action];
        // Only actions without growth distinguish rage fighters. Limited growth at attack speed
        // 287 adds 0.004 * 287 = 1.148, which equals LIMIT, so the speed does not jump where the
        // limit begins.
        return speed.Growth switch
        {
            Growth.Slow => speed.Start + 0.002f * attackSpeed,
            Growth.Medium => speed.Start + 0.003f * attackSpeed,
            Growth.Fast => speed.Start + 0.004f * attackSpeed,
            Growth.Limited => speed.Start + (attackSpeed < LIMIT_AT ? 0.004f * attackSpeed : LIMIT),
            _ => isRageFighter ? speed.Fighter : speed.Start,
        };
    }

    static Speed[] ReadSpeeds()
    {
        var speeds = new Speed[(int)CharacterAction.Max];
        // Filled first, so that actions missing from the table keep the common speed rather than
        // zero.
        Array.Fill(speeds, new(GameDefines.COMMON_ANIMATION_SPEED, Growth.None, GameDefines.COMMON_ANIMATION_SPEED));
        foreach (var line in SPEEDS.Split('\n'))
        {
            // Columns are aligned with several spaces, so empty entries are dropped; the action
            // list itself must contain no space. A blank row would leave no fields and make the
            // next line throw.
            var fields = line.Split(' ', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
            // The invariant culture keeps the point a decimal separator on systems that use a
            // comma.
            var start = float.Parse(fields[0], CultureInfo.InvariantCulture);
            var speed = new Speed(start, Enum.Parse<Growth>(fields[1]), fields.Length > 3 ? float.Parse(fields[3], CultureInfo.InvariantCulture) : start);
            foreach (var range in fields[2].Split(','))
            {
                var ends = range.Split('-');
                // A single action such as 92 splits into one part, which serves as both ends and
                // fills 92..93. The range 65-77 fills 65..78, as the end of a C# range is
                // exclusive. If an action appears in two rows, the later one wins, and one at or
                // above CharacterAction.Max throws.
                speeds.AsSpan(int.Parse(ends[0], CultureInfo.InvariantCulture)..(int.Parse(ends[^1], CultureInfo.InvariantCulture) + 1)).Fill(speed);
            }
        }
        return speeds;
    }
}

using Talveria.Client.Combat;
using static Talveria.Client.Combat.SkillChainedId;

namespace Talveria.Realm;

/// <summary>The targets of a skill, and how it works on them.</summary>
public enum SkillShape
{
    // One enemy: directly, with a projectile, after a dash, or while healing the caster
    Blow, Bolt, Dash, Drain,

    // Several enemies. A curse does no damage, and without a radius affects only one.
    Chain, Line, Fan, Ground, Around, Curse,

    // A friend or the caster: Heal, Cure and Boon. Only the caster: Self and Blink.
    Heal, Cure, Boon, Self, Blink,
}

/// <summary>A row of Skills.txt, which explains the columns.</summary>
public sealed record SkillInfo(ushort Id, byte[] Classes, int Level, SkillShape Shape, int Range, float Radius, int Power, int Mana, float Cooldown,
    ushort Buff = 0, float BuffSeconds = 0, byte Element = 0)
{
    public const int POWER_PER_RANK = 10;

    public static IReadOnlyList<SkillInfo> All { get; } = Catalogue.Read<SkillInfo>("Skills");

    static readonly Dictionary<ushort, SkillInfo> s_byId = All.ToDictionary(static skill => skill.Id);

    /// <summary>The skill with this id. One that is not in Skills.txt is a simple bolt, so that every skill can be tried.</summary>
    public static SkillInfo Of(ushort id) => s_byId.GetValueOrDefault(id) ?? new(id, [], 1, SkillShape.Bolt, 6, 0, 150, 10, 1);

    /// <summary>The skills of a class, by level.</summary>
    public static IEnumerable<SkillInfo> OfClass(byte classId) => All.Where(skill => skill.Classes.Contains(classId)).OrderBy(static skill => skill.Level);

    public bool IsHostile => Shape < SkillShape.Heal;

    /// <summary>A rank adds to the power, so a skill without power has no ranks.</summary>
    public bool HasRanks => Power > 0;

    /// <summary>Only attacks with a long cooldown cost stamina.</summary>
    public int Stamina => Cooldown >= 3 && IsHostile ? 10 : 0;

    /// <summary>One of <see cref="SkillTargetType"/>.</summary>
    public byte TargetType => Shape switch
    {
        <= SkillShape.Chain => SkillTargetType.SINGLE,
        SkillShape.Curse when Radius == 0 => SkillTargetType.SINGLE,
        SkillShape.Heal or SkillShape.Cure or SkillShape.Boon => SkillTargetType.ALLY,
        SkillShape.Around or SkillShape.Self or SkillShape.Blink => SkillTargetType.NONE,
        _ => SkillTargetType.LOCATION,
    };

    /// <summary>The element of the skill when this person uses it.</summary>
    public byte ElementOf(Person person) => Element > 0 ? Element : CombatFormulas.Element(person);

    public int PowerAt(int rank) => Power * (100 + POWER_PER_RANK * rank) / 100;

    /// <summary>Writes the skill's record, without the id.</summary>
    /// <param name="rank">Null for a skill that is listed but not learned.</param>
    /// <param name="person">The person whose damage with the skill is shown.</param>
    /// <param name="flags">Further flags, such as UPGRADE_AVAILABLE.</param>
    public void Write(OutPacket packet, byte? rank, Person? person, params ReadOnlySpan<uint> flags)
    {
        const byte OWN_PLACE = 1, BUFF = 1;

        var record = new FlaggedRecord(flags);
        var power = PowerAt(rank ?? 0);
        var damage = person is null || !IsHostile ? 0 : DamageOf(person, power);
        int? imprint = damage > 0 && ElementOf(person!) is > 0 and var element ? CombatFormulas.Elemental(person!, damage, element) : null;
        // An attack without an element uses the caster's.
        byte? shownElement = damage > 0 ? Skill.CHARACTER_ELEMENT : null;
        if (Element > 0) shownElement = Element;
        record.SetIf(LEARNED, rank is not null);
        record.SetIf(MOVE_TO_TARGET, Shape == SkillShape.Dash);
        record.Byte(LEVEL, rank)
            .Number(DAMAGE, Some(damage)).Number(MANA, Some(Mana)).Number(STAMINA, Some(Stamina))
            .Number(RANGE, Some(Range)).Byte(ELEMENTAL_ATTRIBUTE, shownElement)
            .Number(ELEMENTAL_IMPRINT, imprint).Number(COOLDOWN, Some((int)(Cooldown * 1000))).Number(REQUIRED_LEVEL, Level)
            .Byte(TARGET_AREA, Shape is SkillShape.Around or SkillShape.Self ? OWN_PLACE : null)
            .Byte(TARGET_TYPE, TargetType).Byte(TYPE, IsHostile ? null : BUFF);
        if (record.SetIf(BUFF_ID, Buff != 0 && !IsHostile)) record.Body.AddUInt16(Buff);
        record.Write(packet);

        static int DamageOf(Person person, int power) =>
            CombatFormulas.Attack(person) * power / 100 + CombatFormulas.SkillDamageBonus(power, (int)Bonuses.Of(person, StatBonus.SkillDamage));

        static int? Some(int value) => value > 0 ? value : null;
    }
}

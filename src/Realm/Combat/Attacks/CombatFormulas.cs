using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>The formulas of fights: damage, defence, chances and experience.</summary>
public static class CombatFormulas
{
    /// <summary>The damage factors of critical and excellent hits.</summary>
    public const float CRITICAL = 1.8f, EXCELLENT = 1.4f;

    /// <summary>The share by which damage varies at random, up and down.</summary>
    public const float DAMAGE_VARIATION = 0.15f;

    /// <summary>The highest critical chance from agility, in percent.</summary>
    public const int MAX_CRITICAL_CHANCE = 25;

    /// <summary>The part of agility's critical chance above <see cref="MAX_CRITICAL_CHANCE"/> that becomes excellent chance.</summary>
    public const float EXCELLENT_SHARE = 0.5f;

    /// <summary>The character level from which on a raven deals its full damage.</summary>
    const int RAVEN_MASTERY = 100;

    /// <summary>The attack speed without a weapon that defines one.</summary>
    const int USUAL_SPEED = 30;

    /// <summary>What the buff of haste adds to the attack speed.</summary>
    const int HASTE = 25;

    /// <summary>The most damage that <see cref="StatBonus.Ward"/> absorbs, in percent.</summary>
    const int MAX_WARD = 60;

    static readonly byte[] s_hands = [EquipmentType.WEAPON_01, EquipmentType.WEAPON_02];

    /// <summary>The average damage of a normal attack: a little from the level, more from the stats, most from gear.</summary>
    public static int Attack(Being being)
    {
        var plain = being is Person person ? AttackOf(person) : (7 + being.Level * 3) * (being is Creature { IsElite: true } ? 1.5f : 1);
        var boons = Count(being, Buffs.STRENGTH, Buffs.BLESSING, Buffs.FURY, Buffs.CLEAR_MIND, Buffs.REAPER);
        return (int)(plain * (1 + 0.2f * boons - 0.3f * Count(being, Buffs.CURSED)));
    }

    static float AttackOf(Person person)
    {
        var own = (2 + person.Level / 2f + StatPower(person) / 5) * (100 + StaffBonus(person)) / 100;
        var armed = own + DamageBonus(person) + Tovras.BonusOf(person.Player, Tovras.DAMAGE);
        return armed * (100 + Bonuses.Of(person, StatBonus.DamageShare)) / 100;
    }

    /// <summary>The skill damage of gear. It counts only for skills with more power than a normal attack.</summary>
    public static int SkillDamageBonus(int power, int skillDamage) => power > 100 ? skillDamage : 0;

    /// <summary>The damage of a raven: as in its tooltip, less below level <see cref="RAVEN_MASTERY"/>, and more with a sceptre.</summary>
    /// <param name="luck">From 0 for the least damage to 1 for the most.</param>
    public static float RavenDamage(Person master, float luck)
    {
        var strength = 180 + 15 * RavenLevel(master);
        var leadership = TotalStat(master, CharacterStats.Leadership);
        var own = float.Lerp(strength + leadership / 8, strength + 20 + leadership / 4, luck) * Math.Min(master.Level, RAVEN_MASTERY) / RAVEN_MASTERY;
        var isArmed = master.Equipment.Any(static piece => ItemList.Find(piece.Item)?.Kind == ItemKind2.SCEPTER);
        var ofSceptre = isArmed ? Bonuses.Of(master, StatBonus.RavenSceptre) : 0;
        return (own + Bonuses.Of(master, StatBonus.RavenDamage) + ofSceptre) * (100 + Bonuses.Of(master, StatBonus.RavenShare)) / 100;
    }

    /// <summary>One of the raven's chances in percent, as in its tooltip.</summary>
    public static float RavenChance(Person master, StatBonus chance)
    {
        var level = RavenLevel(master);
        var leadership = TotalStat(master, CharacterStats.Leadership);
        return Bonuses.Of(master, chance) + chance switch
        {
            StatBonus.RavenSpeed => 20 + 4 * level / 5 + leadership / 50,
            StatBonus.RavenCritical => 4 + level / 10 + leadership / 100,
            StatBonus.RavenExcellent => 3 + level / 20 + leadership / 200,
            StatBonus.RavenDouble => 2 + level / 30 + leadership / 300,
            StatBonus.RavenIgnore => 1 + level / 40 + leadership / 400,
            _ => 0,
        };
    }

    /// <summary>Whether somebody has a raven that attacks. One without durability does not.</summary>
    public static bool HasRaven(Person master) =>
        master.Equipment.Any(static piece => piece.Item == Item.Raven) && RavenOf(master)?.Durability is not (0, _);

    static Thing? RavenOf(Person master) => master.Player?.Character?.Bags[Spot.Worn(EquipmentType.WEAPON_02)];
    static int RavenLevel(Person master) => RavenOf(master)?.Pet?.Level ?? 0;

    /// <summary>A person's defence, from level, vitality and gear. Monsters have none, but more health instead.</summary>
    public static int Defense(Being being)
    {
        if (being is not Person person) return 0;
        var worn = Tovras.BonusOf(person.Player, Tovras.DEFENSE) + (int)Bonuses.Of(person, StatBonus.Defense);
        return person.Level + TotalStat(person, CharacterStats.Vitality) / 4 + worn;
    }

    /// <summary>The share of damage that the victim's defence lets through.</summary>
    public static float DefenseFactor(Being attacker, Being victim)
    {
        var scale = 60f + 4 * attacker.Level;
        var guards = Count(victim, Buffs.STURDY, Buffs.MANA_SHIELD) + 3 * Count(victim, Buffs.IRON) - Count(victim, Buffs.WEAKENED);
        var againstPeople = attacker is Person ? Bonuses.Of(victim, StatBonus.PlayerDefense) : 0;
        var ward = Math.Clamp(Bonuses.Of(victim, StatBonus.Ward), 0, MAX_WARD);
        return scale / (scale + Defense(victim) + againstPeople) * MathF.Pow(0.8f, guards) * (1 - ward / 100);
    }

    /// <summary>The chance to miss, in percent.</summary>
    public static float MissChance(Being attacker, Being victim) => Math.Max(0,
        Math.Clamp(4 + (victim.Level - attacker.Level) / 2, 2, 30) + Bonuses.Of(victim, StatBonus.Block) / 8 - Bonuses.Of(attacker, StatBonus.Hit) / 20
        + 25 * Count(victim, Buffs.LIGHT_FEET) + 40 * Count(attacker, Buffs.BLINDED)
        + Bonuses.Of(victim, StatBonus.BlockChance) - Bonuses.Of(attacker, StatBonus.HitChance)
        + (attacker is Person && victim is Person ? Bonuses.Of(victim, StatBonus.PlayerBlock) - Bonuses.Of(attacker, StatBonus.PlayerHit) : 0));

    /// <summary>The chance of a critical hit, in percent.</summary>
    public static float CriticalChance(Being being)
    {
        if (being is not Person person) return 0;
        return Math.Min(MAX_CRITICAL_CHANCE, CriticalByAgility(person)) + 15 * Count(being, Buffs.SHARP_EYE) + Bonuses.Of(person, StatBonus.CriticalChance);
    }

    public static float ExcellentChance(Person person) => 3 + ExcellentByAgility(person) + Bonuses.Of(person, StatBonus.ExcellentChance);
    public static int ExcellentByAgility(Person person) => (int)(EXCELLENT_SHARE * Math.Clamp(CriticalByAgility(person) - MAX_CRITICAL_CHANCE, 0, 60));

    /// <summary>The critical chance from agility without its limit, in percent.</summary>
    static int CriticalByAgility(Person person) => 10 + TotalStat(person, CharacterStats.Agility) / 40;

    /// <summary>The damage that an attacker of this being takes back, in percent.</summary>
    public static float Reflected(Being being) => Bonuses.Of(being, StatBonus.Thorns) + (being.HasBuff(Buffs.MIRROR) ? 25 : 0);

    /// <summary>The elemental damage that comes with a hit.</summary>
    public static int Elemental(Being being, int points, byte element = ElementAttributeType.NONE) => 1 + points / 5 + ElementalStrength(being, element);
    public static int ElementalStrength(Being being, byte element) =>
        (int)(Bonuses.Of(being, StatBonus.ElementalDamage) + Bonuses.Of(being, Bonuses.ForElement(element)));

    /// <summary>The elemental damage to a victim, less the elemental defence of its gear.</summary>
    public static int ElementalDamageTo(Being attacker, Being victim, int points, byte element) =>
        Math.Max(1, Elemental(attacker, points, element) - (int)Bonuses.Of(victim, StatBonus.ElementalDefense));

    /// <summary>The element of a person's pentagram. Skills without an element use it.</summary>
    public static byte Element(Person person) =>
        person.Player?.Character?.Bags[Spot.Worn(EquipmentType.PENTAGRAM)] is { Durability: not (0, _) } worn ? worn.Element : ElementAttributeType.NONE;

    /// <summary>The attack speed of the faster weapon, with all bonuses.</summary>
    public static int AttackSpeed(Person? person)
    {
        var bags = person?.Player?.Character?.Bags;
        var ofHaste = person?.HasBuff(Buffs.HASTE) == true ? HASTE : 0;
        return (s_hands.Max(SpeedOf) ?? USUAL_SPEED) + ofHaste + (int)Bonuses.Of(person, StatBonus.Speed);

        int? SpeedOf(byte hand) => bags?[Spot.Worn(hand)]?.WithCalculatedValues() is { Durability: not (0, _) } weapon ? weapon.AttackSpeed : null;
    }

    /// <summary>The percent of a monster's experience that a player gains.</summary>
    public static int ExperiencePercent(Session? player) => 100 + Tovras.BonusOf(player, Tovras.EXPERIENCE) + (int)Bonuses.Of(player?.Person, StatBonus.Experience);

    /// <summary>The experience for a monster. Five of the weakest are enough for the first level-up.</summary>
    public static long Experience(Creature creature) => (12 + 6L * creature.Level + 3L * creature.Level * creature.Level) * (creature.IsElite ? 3 : 1);

    /// <summary>How many of these buffs a being has.</summary>
    static int Count(Being being, params ReadOnlySpan<ushort> buffs)
    {
        var count = 0;
        foreach (var buff in buffs) count += being.HasBuff(buff) ? 1 : 0;
        return count;
    }

    /// <summary>A stat with all bonuses. Simulated players have no stats, and count as average for their level.</summary>
    public static int TotalStat(Person person, byte stat) => person.Player?.Character is { } own ? own.Stats[stat] + Bonuses.OfStat(own, stat) : 15 + person.Level;

    /// <summary>
    /// Whether a person's attacks are magical: always for gun crushers, otherwise if energy is higher than strength and agility. Bonuses do not
    /// count, and the class decides a tie.
    /// </summary>
    public static bool IsMagical(Person person) => person.ClassData.Id == CharacterClass.GunCrusher || IsCaster(person);

    static bool IsCaster(Person person)
    {
        var energy = Own(CharacterStats.Energy);
        var physical = Math.Max(Own(CharacterStats.Strength), Own(CharacterStats.Agility));
        if (energy != physical) return energy > physical;
        var first = StartupAnswers.NewStats(person.ClassData.Id);
        return first[CharacterStats.Energy] >= Math.Max(first[CharacterStats.Strength], first[CharacterStats.Agility]);

        int Own(byte stat) => person.Player?.Character?.Stats[stat] ?? 0;
    }

    /// <summary>Whether a person benefits from a bonus. Random item options never give a useless one.</summary>
    public static bool IsUseful(Person person, StatBonus bonus) => bonus switch
    {
        StatBonus.Magic or StatBonus.MagicShare => IsMagical(person),
        StatBonus.Intellect => IsCaster(person),
        _ => true,
    };

    /// <summary>The damage from gear and skill trees. Magic damage counts only for magical attacks, arrow damage only for elves.</summary>
    static float DamageBonus(Person person) => Bonuses.Of(person, StatBonus.Damage) + (IsMagical(person) ? Bonuses.Of(person, StatBonus.Magic) : 0)
        + (person.ClassData.Id == CharacterClass.Elf ? Bonuses.Of(person, StatBonus.Arrows) : 0);

    /// <summary>The percentage that staffs and books add to the damage from level and stats.</summary>
    static float StaffBonus(Person person) => IsMagical(person) ? Bonuses.Of(person, StatBonus.MagicShare) : 0;

    /// <summary>The highest of strength, agility and energy, plus a quarter of the other two, so that no point is wasted.</summary>
    static float StatPower(Person person)
    {
        var strength = TotalStat(person, CharacterStats.Strength);
        var agility = TotalStat(person, CharacterStats.Agility);
        var energy = TotalStat(person, CharacterStats.Energy);
        var best = Math.Max(energy, Math.Max(strength, agility));
        return best + (strength + agility + energy - best) / 4f;
    }
}

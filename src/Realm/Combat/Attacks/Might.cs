using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>The numbers of a fight. Whoever shows them, or wants gear to count, asks here.</summary>
public static class Might
{
    /// <summary>By how much such a hit multiplies a plain blow.</summary>
    public const float CRITICAL = 1.8f, EXCELLENT = 1.4f;

    /// <summary>How far the blows of one and the same being differ, up and down.</summary>
    public const float SCATTER = 0.15f;

    /// <summary>The most percent of critical hits that agility brings.</summary>
    public const int MOST_CRITICAL = 25;

    /// <summary>The share of agility's further percents that becomes excellent hits.</summary>
    public const float EXCELLENT_SHARE = 0.5f;

    /// <summary>The level from which on a lord's raven strikes with all its strength.</summary>
    const int RAVEN_MASTERY = 100;

    /// <summary>The attack speed without a weapon that has one of its own.</summary>
    const int USUAL_SPEED = 30;

    /// <summary>What the buff of haste adds to the attack speed.</summary>
    const int HASTE = 25;

    /// <summary>Wards hold off so many percent of a blow at the most.</summary>
    const int MOST_WARD = 60;

    static readonly byte[] s_hands = [EquipmentType.WEAPON_01, EquipmentType.WEAPON_02];

    /// <summary>The strength of a plain blow: a little from the level, more from the attributes that fight, most from the gear.</summary>
    public static int Attack(Being being)
    {
        var plain = being is Person person ? AttackOf(person) : (7 + being.Level * 3) * (being is Creature { IsElite: true } ? 1.5f : 1);
        var boons = Count(being, Buffs.STRENGTH, Buffs.BLESSING, Buffs.FURY, Buffs.CLEAR_MIND, Buffs.REAPER);
        return (int)(plain * (1 + 0.2f * boons - 0.3f * Count(being, Buffs.CURSED)));
    }

    static float AttackOf(Person person)
    {
        var own = (2 + person.Level / 2f + Force(person) / 5) * (100 + Sharpened(person)) / 100;
        var armed = own + Grown(person) + Tovras.Gift(person.Player, Tovras.DAMAGE);
        return armed * (100 + Growth.Of(person, Gift.DamageShare)) / 100;
    }

    /// <summary>What gear adds to the damage of skills. It counts only for a blow with more power than a plain one.</summary>
    public static int OfSkill(int power, int skillDamage) => power > 100 ? skillDamage : 0;

    /// <summary>
    /// The strength of a raven's peck: what its card says, which a young master cannot yet make full use of, and what a sceptre adds.
    /// </summary>
    /// <param name="luck">From 0 for the weakest peck to 1.</param>
    public static float Peck(Person master, float luck)
    {
        var strength = 180 + 15 * RavenLevel(master);
        var leadership = Stat(master, CharacterStats.Leadership);
        var own = float.Lerp(strength + leadership / 8, strength + 20 + leadership / 4, luck) * Math.Min(master.Level, RAVEN_MASTERY) / RAVEN_MASTERY;
        var isArmed = master.Equipment.Any(static piece => ItemList.Find(piece.Item)?.Kind == ItemKind2.SCEPTER);
        var ofSceptre = isArmed ? Growth.Of(master, Gift.RavenSceptre) : 0;
        return (own + Growth.Of(master, Gift.RavenDamage) + ofSceptre) * (100 + Growth.Of(master, Gift.RavenShare)) / 100;
    }

    /// <summary>One of the raven's chances in percent, as its card says.</summary>
    public static float Raven(Person master, Gift gift)
    {
        var level = RavenLevel(master);
        var leadership = Stat(master, CharacterStats.Leadership);
        return Growth.Of(master, gift) + gift switch
        {
            Gift.RavenSpeed => 20 + 4 * level / 5 + leadership / 50,
            Gift.RavenCritical => 4 + level / 10 + leadership / 100,
            Gift.RavenExcellent => 3 + level / 20 + leadership / 200,
            Gift.RavenDouble => 2 + level / 30 + leadership / 300,
            Gift.RavenIgnore => 1 + level / 40 + leadership / 400,
            _ => 0,
        };
    }

    /// <summary>Whether a raven strikes for somebody. One that is worn out does not.</summary>
    public static bool HasRaven(Person master) =>
        master.Equipment.Any(static piece => piece.Item == Item.Raven) && RavenOf(master)?.Durability is not (0, _);

    static Thing? RavenOf(Person master) => master.Player?.Character?.Bags[Spot.Worn(EquipmentType.WEAPON_02)];
    static int RavenLevel(Person master) => RavenOf(master)?.Pet?.Level ?? 0;

    /// <summary>A person's defence comes from the level, vitality and what is worn. Monsters have none, but more life instead.</summary>
    public static int Defense(Being being)
    {
        if (being is not Person person) return 0;
        var worn = Tovras.Gift(person.Player, Tovras.DEFENSE) + (int)Growth.Of(person, Gift.Defense);
        return person.Level + Stat(person, CharacterStats.Vitality) / 4 + worn;
    }

    /// <summary>What is left of a blow when it has met its victim's defence.</summary>
    public static float Through(Being attacker, Being victim)
    {
        var scale = 60f + 4 * attacker.Level;
        var guards = Count(victim, Buffs.STURDY, Buffs.MANA_SHIELD) + 3 * Count(victim, Buffs.IRON) - Count(victim, Buffs.WEAKENED);
        var againstPeople = attacker is Person ? Growth.Of(victim, Gift.PlayerDefense) : 0;
        var ward = Math.Clamp(Growth.Of(victim, Gift.Ward), 0, MOST_WARD);
        return scale / (scale + Defense(victim) + againstPeople) * MathF.Pow(0.8f, guards) * (1 - ward / 100);
    }

    /// <summary>How often a blow misses, in percent.</summary>
    public static float MissChance(Being attacker, Being victim) => Math.Max(0,
        Math.Clamp(4 + (victim.Level - attacker.Level) / 2, 2, 30) + Growth.Of(victim, Gift.Block) / 8 - Growth.Of(attacker, Gift.Hit) / 20
        + 25 * Count(victim, Buffs.LIGHT_FEET) + 40 * Count(attacker, Buffs.BLINDED)
        + Growth.Of(victim, Gift.BlockChance) - Growth.Of(attacker, Gift.HitChance)
        + (attacker is Person && victim is Person ? Growth.Of(victim, Gift.PlayerBlock) - Growth.Of(attacker, Gift.PlayerHit) : 0));

    /// <summary>How often a blow is a critical hit, in percent.</summary>
    public static float CriticalChance(Being being)
    {
        if (being is not Person person) return 0;
        return Math.Min(MOST_CRITICAL, Keenness(person)) + 15 * Count(being, Buffs.SHARP_EYE) + Growth.Of(person, Gift.CriticalChance);
    }

    public static float ExcellentChance(Person person) => 3 + ExcellentByAgility(person) + Growth.Of(person, Gift.ExcellentChance);
    public static int ExcellentByAgility(Person person) => (int)(EXCELLENT_SHARE * Math.Clamp(Keenness(person) - MOST_CRITICAL, 0, 60));

    /// <summary>The percent of critical hits that agility would bring if there were no limit.</summary>
    static int Keenness(Person person) => 10 + Stat(person, CharacterStats.Agility) / 40;

    /// <summary>What an attacker suffers from a blow at this being, in percent of the blow.</summary>
    public static float Reflected(Being being) => Growth.Of(being, Gift.Thorns) + (being.HasBuff(Buffs.MIRROR) ? 25 : 0);

    /// <summary>What the element of a skill adds to its blow.</summary>
    public static int Elemental(Being being, int points, byte element = ElementAttributeType.NONE) => 1 + points / 5 + ElementalStrength(being, element);
    public static int ElementalStrength(Being being, byte element) =>
        (int)(Growth.Of(being, Gift.ElementalDamage) + Growth.Of(being, Growth.OfElement(element)));

    /// <summary>What the element of a blow takes from this victim, whose gear holds some of it off.</summary>
    public static int ElementalAgainst(Being attacker, Being victim, int points, byte element) =>
        Math.Max(1, Elemental(attacker, points, element) - (int)Growth.Of(victim, Gift.ElementalDefense));

    /// <summary>The element of the pentagram that somebody wears. Skills without an element of their own take it on.</summary>
    public static byte Element(Person person) =>
        person.Player?.Character?.Bags[Spot.Worn(EquipmentType.PENTAGRAM)] is { Durability: not (0, _) } worn ? worn.Element : ElementAttributeType.NONE;

    /// <summary>The speed of the faster weapon in hand, with all that adds to it.</summary>
    public static int AttackSpeed(Person? person)
    {
        var bags = person?.Player?.Character?.Bags;
        var ofHaste = person?.HasBuff(Buffs.HASTE) == true ? HASTE : 0;
        return (s_hands.Max(SpeedOf) ?? USUAL_SPEED) + ofHaste + (int)Growth.Of(person, Gift.Speed);

        int? SpeedOf(byte hand) => bags?[Spot.Worn(hand)]?.Complete() is { Durability: not (0, _) } weapon ? weapon.AttackSpeed : null;
    }

    /// <summary>The percent of a monster's experience that a player gains.</summary>
    public static int Learning(Session? player) => 100 + Tovras.Gift(player, Tovras.EXPERIENCE) + (int)Growth.Of(player?.Person, Gift.Experience);

    /// <summary>The experience that a monster is worth. Five of the weakest bring the first level.</summary>
    public static long Experience(Creature creature) => (12 + 6L * creature.Level + 3L * creature.Level * creature.Level) * (creature.IsElite ? 3 : 1);

    /// <summary>How many of some buffs lie on a being.</summary>
    static int Count(Being being, params ReadOnlySpan<ushort> buffs)
    {
        var count = 0;
        foreach (var buff in buffs) count += being.HasBuff(buff) ? 1 : 0;
        return count;
    }

    /// <summary>A stat with all that adds to it. The realm's own people have no stats, and are taken to be average for their level.</summary>
    public static int Stat(Person person, byte stat) => person.Player?.Character is { } own ? own.Stats[stat] + Growth.Stat(own, stat) : 15 + person.Level;

    /// <summary>
    /// Whether somebody fights by the mind, or with a gun, which is loaded with magic. Where mind and body are equal, the class decides;
    /// what gear adds to the one or the other changes nobody's way to fight.
    /// </summary>
    public static bool IsMagical(Person person) => person.ClassData.Id == CharacterClass.GunCrusher || IsOfMind(person);

    static bool IsOfMind(Person person)
    {
        var mind = Own(CharacterStats.Energy);
        var body = Math.Max(Own(CharacterStats.Strength), Own(CharacterStats.Agility));
        if (mind != body) return mind > body;
        var first = StartupAnswers.NewStats(person.ClassData.Id);
        return first[CharacterStats.Energy] >= Math.Max(first[CharacterStats.Strength], first[CharacterStats.Agility]);

        int Own(byte stat) => person.Player?.Character?.Stats[stat] ?? 0;
    }

    /// <summary>Whether somebody has any use for a gift. An option that is drawn by chance never brings a useless one.</summary>
    public static bool Serves(Person person, Gift gift) => gift switch
    {
        Gift.Magic or Gift.MagicShare => IsMagical(person),
        Gift.Intellect => IsOfMind(person),
        _ => true,
    };

    /// <summary>What gear and skill trees add to a blow. Their magic counts only in magical blows, their arrows only for elves.</summary>
    static float Grown(Person person) => Growth.Of(person, Gift.Damage) + (IsMagical(person) ? Growth.Of(person, Gift.Magic) : 0)
        + (person.ClassData.Id == CharacterClass.Elf ? Growth.Of(person, Gift.Arrows) : 0);

    /// <summary>What staffs and books add to the hero's own strength, in percent.</summary>
    static float Sharpened(Person person) => IsMagical(person) ? Growth.Of(person, Gift.MagicShare) : 0;

    /// <summary>The best of the attributes that fight, and a quarter of the two others, so that no point is wasted.</summary>
    static float Force(Person person)
    {
        var strength = Stat(person, CharacterStats.Strength);
        var agility = Stat(person, CharacterStats.Agility);
        var energy = Stat(person, CharacterStats.Energy);
        var best = Math.Max(energy, Math.Max(strength, agility));
        return best + (strength + agility + energy - best) / 4f;
    }
}

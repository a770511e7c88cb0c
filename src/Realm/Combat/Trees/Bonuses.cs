using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A bonus from skill trees, gear or <see cref="CommerceBonuses"/>. Values below 1000 are ids of skills of the master tree.</summary>
public enum StatBonus : ushort
{
    None, Care = 300, Defense, Life, Mana, Stamina, Hit, Block, Damage, Magic, Speed, Critical, Excellent, Double, Ignore, LifeBack, ManaBack, Thorns,
    PlayerDamage, PlayerDefense, Coins, Fire = 330, Ice, Lightning, Earth, Arrows, Healing = 336, Lasting,
    RavenDamage = 526, RavenSceptre = 529, RavenCritical, RavenExcellent = 534, RavenSpeed = 536, RavenDouble = 538, RavenIgnore,

    /// <summary>No skill gives this one; see <see cref="CommerceBonuses"/>.</summary>
    Experience = 1000,

    // Only worn gear gives these; all but the first and the last two are in percent.
    SkillDamage, DamageShare, MagicShare, CriticalChance, ExcellentChance, HitChance, BlockChance, Ward, LifeShare, ManaShare, LifeOfKill, ManaOfKill,

    // Points, but Gallop is the speed of a mount in percent.
    ElementalDamage, ElementalDefense, Gallop,

    // In percent, in the order of the resistance ids.
    ResistIce, ResistPoison, ResistLightning, ResistFire,

    // In the order of the stats.
    Strength, Agility, Vitality, Intellect, Leadership,

    // In percent, and only in fights between people.
    PlayerHit, PlayerBlock,

    // What a sceptre adds to the raven, in percent.
    RavenShare,
}

/// <summary>Adds up all bonuses of a character, and has the rules that are common to both skill trees.</summary>
public static class Bonuses
{
    public const byte DONE = 0, NO_POINTS = 1, AT_HIGHEST_LEVEL = 2, TOO_EARLY = 3, WRONG_CLASS = 4;
    public const byte MAX_LEVEL = 20, COMPLETE = 10;
    public const ushort RESET_SCROLL = 6811;

    /// <summary>Each level above this one gives a point for each tree.</summary>
    const int BASE_LEVEL = 300;

    static readonly Dictionary<ushort, (StatBonus Bonus, ushort Formula)> s_bonuses = MasterTreeAnswers.BonusesBySkill.Concat(MajesticTreeAnswers.BonusesBySkill).ToDictionary();

    /// <summary>The total of one bonus, in points or percent, as in the descriptions. Simulated players only have bonuses from gear.</summary>
    public static float Of(Being? being, StatBonus bonus)
    {
        if (bonus == StatBonus.None || being is not Person person) return 0;
        var worn = GearBonuses.Of(person, bonus);
        if (person.Player?.Character is not { } character) return worn;
        var grown = Sum(character.GetSaved<MasterTree>().Levels, bonus) + Sum(character.GetSaved<MajesticLevels>().Levels, bonus);
        return worn + (grown + CommerceBonuses.Of(person, bonus));
    }

    public static StatBonus ForElement(byte element) => element switch
    {
        ElementAttributeType.FIRE => StatBonus.Fire,
        ElementAttributeType.WATER => StatBonus.Ice,
        ElementAttributeType.EARTH => StatBonus.Earth,
        ElementAttributeType.WIND => StatBonus.Lightning,
        _ => StatBonus.None,
    };

    /// <summary>What gear and the points of the majestic tree add to a stat.</summary>
    public static int OfStat(Character character, int stat) => character.GetSaved<MajesticLevels>().Stats.ElementAtOrDefault(stat)
        + (int)GearBonuses.Of(character, StatBonus.Strength + (ushort)stat);

    static float Sum(Dictionary<ushort, byte> levels, StatBonus bonus)
    {
        var sum = 0f;
        foreach (var (skill, level) in levels)
            if (s_bonuses.TryGetValue(skill, out var gives) && gives.Bonus == bonus) sum += level * PerLevel(gives.Formula);
        return sum;
    }

    /// <summary>The bonus per level. All formulas that the trees use are linear.</summary>
    static float PerLevel(ushort formula) => formula switch { 1 => 1, 2 => 2, 3 => 5, 4 => 0.5f, 9 => 12, _ => 0 };

    internal static int Points(Character character, Dictionary<ushort, byte> levels) =>
        Math.Max(0, character.Level - BASE_LEVEL - levels.Values.Sum(static level => level));

    /// <summary>Sends the free points and, until the tree's tier is reached, the class quests that lead there.</summary>
    internal static void SendPoints(Session player, ushort code, Dictionary<ushort, byte> levels, byte tier) => player.Send(code, packet =>
    {
        var reached = player.Character.ClassData.ChangeUp;
        var steps = reached >= tier ? 0 : tier - CharacterClass.ChangeUp.COMMON;
        packet.AddInt32(Points(player.Character, levels)).AddBool(steps > 0).AddUInt8((byte)steps);
        // For all classes, the quest that leads to a tier has the tier's number plus one.
        foreach (var step in Enumerable.Range(CharacterClass.ChangeUp.IMPROVED, steps)) packet.AddUInt8((byte)(step + 1)).AddBool(reached >= step);
    });

    /// <summary>Resets a tree for a scroll, and replies. Returns false if that was refused.</summary>
    internal static bool TryReset(Session player, ushort code, Dictionary<ushort, byte> levels)
    {
        var result = Reset(player, levels);
        player.Send(code, result);
        return result == DONE;
    }

    static byte Reset(Session player, Dictionary<ushort, byte> levels)
    {
        const byte NO_SCROLL = 1, NOTHING_SPENT = 2;

        if (levels.Values.All(static level => level == 0)) return NOTHING_SPENT;
        if (!player.Bags.Take(new Thing(RESET_SCROLL))) return NO_SCROLL;
        levels.Clear();
        return DONE;
    }
}

/// <summary>Sends the points of both trees again when a level or tier has changed.</summary>
sealed class GrowthAnswers : Answers
{
    readonly Dictionary<Session, (int Level, byte Tier)> _told = [];

    public GrowthAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(SendChanges);
        OnEntered(player => _told[player] = LevelAndTierOf(player), HookOrder.Skills);
        OnLeft(player => _told.Remove(player));
        // This runs before QuestAnswers, which sends the class quest buttons for the new tier.
        OnHeroCommand(MakeMajestic, HookOrder.Last);
    }

    static (int, byte) LevelAndTierOf(Session player) => (player.Character.Level, player.Character.ClassData.ChangeUp);

    void MakeMajestic(Session player)
    {
        const bool IS_CELEBRATED = false;

        if (player.Bags.Count(Bonuses.RESET_SCROLL) == 0) player.Bags.Give(new Thing(Bonuses.RESET_SCROLL));
        if (player.Person is not { ClassData.ChangeUp: < CharacterClass.ChangeUp.MAJESTIC } person) return;
        player.Character.ClassData = person.ClassData with { ChangeUp = CharacterClass.ChangeUp.MAJESTIC };
        person.ClassData = player.Character.ClassData;
        World.SendToViewers(person, PacketCode.VIEWPORT_CLASS, packet => packet.AddClass(person.ClassData).AddBool(IS_CELEBRATED));
    }

    void SendChanges()
    {
        foreach (var (player, told) in _told)
        {
            if (player.Person is null || told == LevelAndTierOf(player)) continue;
            // Values of existing keys can be set during the enumeration.
            _told[player] = LevelAndTierOf(player);
            MasterTreeAnswers.SendPoints(player);
            MajesticTreeAnswers.SendPoints(player);
        }
    }
}

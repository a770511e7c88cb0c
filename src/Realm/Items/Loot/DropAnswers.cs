using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Drops the loot of killed monsters.</summary>
sealed class DropAnswers : Answers
{
    /// <summary>The creature in the list of drops that stands for all monsters except bosses.</summary>
    const int ANY = -1;

    /// <summary>The monster levels from which gear of the second and third tier drops.</summary>
    const int SECOND_TIER = 8, THIRD_TIER = 100;

    const int EXCELLENT_OPTIONS = 6;

    /// <summary>The highest item level that gear gains from the level of its monster.</summary>
    const int MAX_LEVEL_FROM_MONSTER = 4;

    enum Kind { Coins, Item, Pearl, Gear, Rare }

    /// <param name="From">The lowest monster level; To is the highest.</param>
    /// <param name="Times">The number of draws for each monster.</param>
    /// <param name="Least">The lowest amount, or extra item level of gear; Most is the highest.</param>
    sealed record Drop(int Creature, int From, int To, double Percent, int Times, Kind Kind, ushort Item, int Least, int Most);

    static readonly List<Drop> s_drops = Catalogue.Read<Drop>("Drops");

    public DropAnswers(PracticeRealm realm) : base(realm)
    {
        OnMonsterKilled((player, monster) =>
        {
            if (monster.Master is not null) return;
            foreach (var drop in s_drops.Where(drop => IsFor(drop, monster)))
                for (var i = 0; i < drop.Times; i++)
                    if (Realm.Chance(drop.Percent)) DropLoot(drop, player, monster, monster.Radius + 1.2f);
        });
        Command("loot", T("[count]: lets things fall around you"), (player, words) =>
        {
            if (player.Person is not { } person) return;
            var count = words.Number(0, 1, 200, defaultValue: 5);
            var kinds = s_drops.DistinctBy(static drop => drop.Kind).ToList();
            for (var i = 0; i < count; i++) DropLoot(kinds[i % kinds.Count], player, person, 3 + MathF.Sqrt(count) / 2);
        });
    }

    static bool IsFor(Drop drop, Creature monster)
    {
        if (monster.Level < drop.From || monster.Level > drop.To) return false;
        return drop.Creature == monster.Id || drop.Creature == ANY && !BossAnswers.IsBoss(monster);
    }

    void DropLoot(Drop drop, Session player, Being from, float reach)
    {
        var amount = Realm.Random.Next(drop.Least, drop.Most + 1);
        var thing = drop.Kind switch
        {
            Kind.Coins => Thing.Coins(Coins(amount, player, from) + Realm.Random.Next(10)),
            Kind.Gear => RandomGear(player, from.Level, amount, forOwnClass: 70),
            Kind.Rare => RandomGear(player, from.Level, amount, forOwnClass: 100) with { Excellent = (byte)(1 << Realm.Random.Next(EXCELLENT_OPTIONS)) },
            _ => new Thing(drop.Item, amount),
        };
        Realm.Get<LootAnswers>().DropItem(thing, from, reach, player, isRare: drop.Kind is Kind.Rare or Kind.Pearl);
    }

    static long Coins(double amount, Session player, Being from)
    {
        var percent = 100 + (int)Bonuses.Of(player.Person, StatBonus.Coins);
        return (long)(amount * (from.Level + 1) * percent / 100);
    }

    /// <summary>The average number of coins that a monster drops for a player.</summary>
    public static long CoinsOf(Creature monster, Session player)
    {
        var drops = s_drops.Where(drop => drop.Kind == Kind.Coins && IsFor(drop, monster));
        var average = drops.Sum(static drop => drop.Percent / 100 * drop.Times * (drop.Least + drop.Most) / 2);
        return Coins(average, player, monster);
    }

    /// <summary>Draws a piece of gear, as monsters of a level drop it.</summary>
    /// <param name="forOwnClass">The percentage of pieces for the player's own class. All others are for a random class.</param>
    public Thing RandomGear(Session player, int level, int bonus, int forOwnClass)
    {
        var (tier, tierStart) = level switch
        {
            >= THIRD_TIER => (3, THIRD_TIER),
            >= SECOND_TIER => (2, SECOND_TIER),
            _ => (1, 0),
        };
        var classId = Realm.Chance(forOwnClass) ? player.Character.ClassData.Id : (byte)Realm.Random.Next(Character.CLASSES);
        // The second hand may hold arrows.
        var piece = Realm.Pick(ItemList.Outfit(classId, tier).FindAll(static piece => piece.Slot != EquipmentType.WEAPON_02));
        var plus = (byte)(Math.Min(MAX_LEVEL_FROM_MONSTER, (level - tierStart) / 8) + bonus);
        var luck = Realm.Chance(15) ? (byte)1 : (byte)0;
        return Ratings.WithQuality(new(piece.Item) { Level = plus, Luck = luck }, tier == 2 ? Ratings.BestQualityFor(level) : 1);
    }
}

using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>What monsters leave behind.</summary>
sealed class DropAnswers : Answers
{
    /// <summary>In the list of drops: any monster but the bosses.</summary>
    const int ANY = -1;

    /// <summary>Monsters leave gear of the second and of the third tier from these levels on.</summary>
    const int SECOND_TIER = 8, THIRD_TIER = 100;

    const int EXCELLENT_OPTIONS = 6;

    /// <summary>Gear gains a level for every few levels of its monster, up to this one.</summary>
    const int MOST_DUE_LEVEL = 4;

    enum Kind { Coins, Item, Pearl, Gear, Rare }

    /// <param name="From">The lowest level of the monsters that leave it; To is the highest.</param>
    /// <param name="Times">How often chance is asked for each monster.</param>
    /// <param name="Least">The least amount, and for gear the least extra level; Most is the highest.</param>
    sealed record Drop(int Creature, int From, int To, double Percent, int Times, Kind Kind, ushort Item, int Least, int Most);

    static readonly List<Drop> s_drops = Catalogue.Read<Drop>("Drops");

    public DropAnswers(PracticeRealm realm) : base(realm)
    {
        Killed((player, monster) =>
        {
            if (monster.Master is not null) return;
            foreach (var drop in s_drops.Where(drop => IsOf(drop, monster)))
                for (var i = 0; i < drop.Times; i++)
                    if (Realm.Chance(drop.Percent)) Leave(drop, player, monster, monster.Body + 1.2f);
        });
        Command("loot", T("[count]: lets things fall around you"), (player, words) =>
        {
            if (player.Person is not { } person) return;
            var count = words.Number(0, 1, 200, standard: 5);
            var kinds = s_drops.DistinctBy(static drop => drop.Kind).ToList();
            for (var i = 0; i < count; i++) Leave(kinds[i % kinds.Count], player, person, 3 + MathF.Sqrt(count) / 2);
        });
    }

    static bool IsOf(Drop drop, Creature monster)
    {
        if (monster.Level < drop.From || monster.Level > drop.To) return false;
        return drop.Creature == monster.Id || drop.Creature == ANY && !BossAnswers.IsBoss(monster);
    }

    void Leave(Drop drop, Session player, Being from, float reach)
    {
        var amount = Realm.Random.Next(drop.Least, drop.Most + 1);
        var thing = drop.Kind switch
        {
            Kind.Coins => Thing.Coins(Coins(amount, player, from) + Realm.Random.Next(10)),
            Kind.Gear => Gear(player, from.Level, amount, forOwnClass: 70),
            Kind.Rare => Gear(player, from.Level, amount, forOwnClass: 100) with { Excellent = (byte)(1 << Realm.Random.Next(EXCELLENT_OPTIONS)) },
            _ => new Thing(drop.Item, amount),
        };
        Realm.Get<LootAnswers>().Lay(thing, from, reach, player, isRare: drop.Kind is Kind.Rare or Kind.Pearl);
    }

    static long Coins(double amount, Session player, Being from)
    {
        var percent = 100 + (int)Growth.Of(player.Person, Gift.Coins);
        return (long)(amount * (from.Level + 1) * percent / 100);
    }

    /// <summary>The coins that a monster leaves to a player on the average.</summary>
    public static long CoinsOf(Creature monster, Session player)
    {
        var drops = s_drops.Where(drop => drop.Kind == Kind.Coins && IsOf(drop, monster));
        var average = drops.Sum(static drop => drop.Percent / 100 * drop.Times * (drop.Least + drop.Most) / 2);
        return Coins(average, player, monster);
    }

    /// <summary>A piece as monsters of a level leave it.</summary>
    /// <param name="forOwnClass">How often in a hundred it is something that the player can wear.</param>
    public Thing Gear(Session player, int level, int bonus, int forOwnClass)
    {
        var (tier, since) = level switch
        {
            >= THIRD_TIER => (3, THIRD_TIER),
            >= SECOND_TIER => (2, SECOND_TIER),
            _ => (1, 0),
        };
        var classId = Realm.Chance(forOwnClass) ? player.Character.ClassData.Id : (byte)Realm.Random.Next(Character.CLASSES);
        var piece = Realm.Pick(ItemList.Outfit(classId, tier).FindAll(static piece => piece.Slot != EquipmentType.WEAPON_02));
        var plus = (byte)(Math.Min(MOST_DUE_LEVEL, (level - since) / 8) + bonus);
        var luck = Realm.Chance(15) ? (byte)1 : (byte)0;
        return Ratings.Refined(new(piece.Item) { Level = plus, Luck = luck }, tier == 2 ? Ratings.QualityDue(level) : 1);
    }
}

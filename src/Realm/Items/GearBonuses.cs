using System.Runtime.CompilerServices;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>The bonuses of a person's worn gear, cached until a piece changes. Gear without durability gives none.</summary>
public sealed class GearBonuses
{
    /// <summary>The critical chance that each piece with luck adds, in percent.</summary>
    const int LUCK = 5;

    /// <summary>From this item level on, gloves add to the attack speed, and boots to the chance to block.</summary>
    const int GLOVES_AND_BOOTS_LEVEL = 5;
    const int GLOVES_AND_BOOTS_BONUS = 2;

    static readonly ConditionalWeakTable<Person, GearBonuses> s_cache = [];

    /// <summary>The gear for which the bonuses were added up. The gear of simulated players has no <see cref="Thing"/>.</summary>
    readonly List<(byte Slot, Thing? Thing)> _pieces = [];
    readonly Dictionary<StatBonus, float> _values = [];

    /// <summary>The total of one bonus from a person's gear.</summary>
    public static float Of(Person person, StatBonus bonus)
    {
        var attire = s_cache.GetOrCreateValue(person);
        if (!attire.IsCurrent(person)) attire.Recalculate(person);
        return attire._values.GetValueOrDefault(bonus);
    }

    /// <summary>
    /// The total of one bonus from a character's gear. If the character is not in the world, only item options count, which is enough for
    /// its stats.
    /// </summary>
    public static float Of(Character character, StatBonus bonus)
    {
        if (character.Player?.Person is { } person) return Of(person, bonus);
        var worn = character.Bags.In(StorageType.Wardrobe).Select(static one => one.Thing.WithCalculatedValues());
        var usable = worn.Where(static thing => thing.Durability is not (0, _));
        return OptionTables.BonusesOf([.. usable]).Where(one => one.Bonus == bonus).Sum(static one => one.Value);
    }

    static Thing? Worn(Person person, byte slot) => person.Player?.Character?.Bags[Spot.Worn(slot)];

    /// <summary>Whether the cached bonuses still match a person's gear.</summary>
    bool IsCurrent(Person person)
    {
        if (_pieces.Count != person.Equipment.Count) return false;
        for (var i = 0; i < _pieces.Count; i++)
            if (_pieces[i].Slot != person.Equipment[i].Slot || !ReferenceEquals(_pieces[i].Thing, Worn(person, _pieces[i].Slot))) return false;
        return true;
    }

    void Recalculate(Person person)
    {
        _pieces.Clear();
        _values.Clear();
        var bestDamage = 0f;
        var totalDamage = 0f;
        var worn = new List<Thing>();
        foreach (var piece in person.Equipment)
        {
            var thing = Worn(person, piece.Slot);
            _pieces.Add((piece.Slot, thing));
            var complete = (thing ?? new Thing(piece.Item) { Level = piece.Level }).WithCalculatedValues();
            if (complete.Durability is (0, _)) continue;
            worn.Add(complete);
            if (complete.Damage is var (least, most))
            {
                var damage = (least + most) / 2f;
                bestDamage = Math.Max(bestDamage, damage);
                totalDamage += damage;
            }
            Add(StatBonus.Defense, complete.Defense);
            Add(StatBonus.Block, complete.DefenseSuccessRate);
            Add(StatBonus.MagicShare, complete.WizardryPower ?? complete.CursePower);
            Add(StatBonus.RavenShare, complete.PetPower);
            Add(StatBonus.DamageShare, complete.DamageIncrease);
            Add(StatBonus.Ward, complete.DamageAbsorb);
            if (complete.Luck == 1) Add(StatBonus.CriticalChance, LUCK);
            Add(StatBonus.ElementalDamage, complete.ElementalDamage is var (weakest, strongest) ? (weakest + strongest) / 2f : null);
            Add(StatBonus.ElementalDefense, complete.ElementalDefense);
            // The client's own tooltip texts for gloves and boots name these two bonuses.
            if (piece is { Slot: EquipmentType.GLOVES, Level: >= GLOVES_AND_BOOTS_LEVEL }) Add(StatBonus.Speed, GLOVES_AND_BOOTS_BONUS);
            if (piece is { Slot: EquipmentType.BOOTS, Level: >= GLOVES_AND_BOOTS_LEVEL }) Add(StatBonus.BlockChance, GLOVES_AND_BOOTS_BONUS);
            foreach (var (id, value) in complete.Resistance) Add(StatBonus.ResistIce + id, value);
        }
        // Of two weapons, the better one counts fully and the other one half, in whichever hand.
        Add(StatBonus.Damage, bestDamage + (totalDamage - bestDamage) / 2);
        foreach (var (bonus, value) in OptionTables.BonusesOf(worn)) Add(bonus, value);
    }

    void Add(StatBonus bonus, float? value)
    {
        if (value is { } more) _values[bonus] = _values.GetValueOrDefault(bonus) + more;
    }
}

using System.Runtime.CompilerServices;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>The gifts of all that somebody wears, counted anew when a piece has changed. A worn-out piece gives none.</summary>
public sealed class Attire
{
    /// <summary>The percent by which each lucky piece makes critical hits more likely.</summary>
    const int LUCK = 5;

    /// <summary>What gloves add to the speed, and boots to the chance to block, from <see cref="NIMBLE_LEVEL"/> on.</summary>
    const int NIMBLE = 2;
    const int NIMBLE_LEVEL = 5;

    static readonly ConditionalWeakTable<Person, Attire> s_known = [];

    /// <summary>What was worn when the gifts were counted. Plain pieces, as the realm's own people wear, have no thing.</summary>
    readonly List<(byte Slot, Thing? Thing)> _pieces = [];
    readonly Dictionary<Gift, float> _gifts = [];

    /// <summary>How much of a gift somebody has from what is worn.</summary>
    public static float Of(Person person, Gift gift)
    {
        var attire = s_known.GetOrCreateValue(person);
        if (!attire.IsCurrent(person)) attire.AddUp(person);
        return attire._gifts.GetValueOrDefault(gift);
    }

    /// <summary>
    /// How much of a gift a character has from what it wears. While it is away, only the options of its things count, which is enough for
    /// its stats.
    /// </summary>
    public static float Of(Character character, Gift gift)
    {
        if (character.Player?.Person is { } person) return Of(person, gift);
        var worn = character.Bags.In(StorageType.Wardrobe).Select(static one => one.Thing.Complete());
        var whole = worn.Where(static thing => thing.Durability is not (0, _));
        return OptionTables.Gifts([.. whole]).Where(one => one.Gift == gift).Sum(static one => one.Value);
    }

    static Thing? Worn(Person person, byte slot) => person.Player?.Character?.Bags[Spot.Worn(slot)];

    /// <summary>Whether a person still wears what the gifts were counted for.</summary>
    bool IsCurrent(Person person)
    {
        if (_pieces.Count != person.Equipment.Count) return false;
        for (var i = 0; i < _pieces.Count; i++)
            if (_pieces[i].Slot != person.Equipment[i].Slot || !ReferenceEquals(_pieces[i].Thing, Worn(person, _pieces[i].Slot))) return false;
        return true;
    }

    void AddUp(Person person)
    {
        _pieces.Clear();
        _gifts.Clear();
        var best = 0f;
        var all = 0f;
        var worn = new List<Thing>();
        foreach (var piece in person.Equipment)
        {
            var thing = Worn(person, piece.Slot);
            _pieces.Add((piece.Slot, thing));
            var whole = (thing ?? new Thing(piece.Item) { Level = piece.Level }).Complete();
            if (whole.Durability is (0, _)) continue;
            worn.Add(whole);
            if (whole.Damage is var (least, most))
            {
                var damage = (least + most) / 2f;
                best = Math.Max(best, damage);
                all += damage;
            }
            Add(Gift.Defense, whole.Defense);
            Add(Gift.Block, whole.DefenseSuccessRate);
            Add(Gift.MagicShare, whole.WizardryPower ?? whole.CursePower);
            Add(Gift.RavenShare, whole.PetPower);
            Add(Gift.DamageShare, whole.DamageIncrease);
            Add(Gift.Ward, whole.DamageAbsorb);
            if (whole.Luck == 1) Add(Gift.CriticalChance, LUCK);
            Add(Gift.ElementalDamage, whole.ElementalDamage is var (weakest, strongest) ? (weakest + strongest) / 2f : null);
            Add(Gift.ElementalDefense, whole.ElementalDefense);
            // The game itself writes these two lines into the tooltips of gloves and boots.
            if (piece is { Slot: EquipmentType.GLOVES, Level: >= NIMBLE_LEVEL }) Add(Gift.Speed, NIMBLE);
            if (piece is { Slot: EquipmentType.BOOTS, Level: >= NIMBLE_LEVEL }) Add(Gift.BlockChance, NIMBLE);
            foreach (var (id, value) in whole.Resistance) Add(Gift.ResistIce + id, value);
        }
        // Of two weapons the better one leads, whichever hand holds it; the other strikes with every other blow.
        Add(Gift.Damage, best + (all - best) / 2);
        foreach (var (gift, value) in OptionTables.Gifts(worn)) Add(gift, value);
    }

    void Add(Gift gift, float? value)
    {
        if (value is { } more) _gifts[gift] = _gifts.GetValueOrDefault(gift) + more;
    }
}

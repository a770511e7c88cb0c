using System.Reflection;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Realm;

/// <summary>Marks a <c>static Thing Rule(Thing thing)</c> that adds values which are calculated instead of saved.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class ItemRuleAttribute : Attribute;

partial record Thing
{
    static readonly Func<Thing, Thing>[] s_rules =
        [.. AssemblyScanner.Members<ItemRuleAttribute>().Select(static rule => ((MethodInfo)rule).CreateDelegate<Func<Thing, Thing>>())];

    /// <summary>The item as players see it, with all calculated values.</summary>
    public Thing WithCalculatedValues()
    {
        var described = s_rules.Aggregate(WithListData(), static (thing, rule) => rule(thing));
        // Prices and colours depend on the other values.
        return Worth.Complete(described);
    }

    /// <summary>The item with the data of <see cref="ItemList"/>. Nested items get only this, because a price, for example, needs no price.</summary>
    Thing WithListData()
    {
        if (ItemList.Find(Id) is not { } info) return this;
        var classes = Enumerable.Range(0, Character.CLASSES).Select(static id => (byte)id).Where(info.Fits);
        var thing = this with
        {
            Kind2 = Kind2 ?? info.Kind,
            Slot = Slot ?? (info.Slot >= 0 ? (byte)info.Slot : null),
            Version = Version ?? 1,
            RequiredClass = RequiredClass.Count > 0 ? RequiredClass : [.. classes.Select(static id => (id, CharacterClass.ChangeUp.NONE))],
        };
        if (info.Classes.Length == 0 && RequiredClass.Count == 0) thing = thing.WithFlags(ALL_CLASS_ALLOWED);
        if (info.Hands == 2) thing = thing.WithFlags(TWO_HAND);
        // Wings have such options, too, but are not called excellent.
        if (Excellent != 0 && info.Slot != EquipmentType.WINGS) thing = thing.WithFlags(VALID_EXCELLENT);
        return IsConsumable ? thing.WithFlags(USABLE) : thing;
    }
}

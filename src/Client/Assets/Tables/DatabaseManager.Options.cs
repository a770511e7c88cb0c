/*
 * Answers lookups of item option rows, which Load fills from the tables. Tables with a key of
 * their own are sorted lists, where a missing key gives null. The guardian and harmony tables are
 * plain lists that are scanned, so the first matching line in the file wins. Methods that return a
 * List build a new one on each call, but the rows in it are shared with the tables.
 */
namespace Talveria.Client.Assets;

// Values of item options
partial class DatabaseManager
{
    /// <summary>
    /// The key is not part of the row: ItemExcellent.Type comes from a later column than the Type
    /// here, so a row cannot be found by comparing its own Type with the key.
    /// </summary>
    static readonly SortedList<(int Type, int Id), ItemExcellent> s_itemExcellent = [];
    static readonly SortedList<(int Type, int Group), ItemGuardianEliteOptionValue> s_itemGuardianEliteOptionValue = [];
    static readonly List<ItemGuardianOptionValue> s_itemGuardianOptionValue = [];
    static readonly List<ItemHarmony> s_itemHarmony = [];
    static readonly List<ItemHarmonyEnhanced> s_itemHarmonyEnhanced = [];
    static readonly SortedList<int, ItemMasteryBonus> s_itemMasteryBonus = [];
    /// <summary>
    /// The key is the item code. The row itself does not hold it, so a caller has to remember which
    /// item it asked for.
    /// </summary>
    static readonly SortedList<ushort, ItemPVP> s_itemPVP = [];
    static readonly SortedList<int, ItemWingsElementalOptions> s_itemWingsElementalOptions = [];
    static readonly SortedList<int, ItemWingsGradedOption> s_itemWingsGradedOption = [];

    public static ItemExcellent? GetItemExcellent(int type, int id) => s_itemExcellent.GetValueOrDefault((type, id));

    /// <summary>
    /// Load does not check this table for repeated keys. If two lines share a type and id, both are
    /// stored and this returns the earlier one.
    /// </summary>
    public static ItemHarmony? GetItemHarmony(int type, int id) => s_itemHarmony.Find(row => row.Type == type && row.Id == id);

    /// <summary>The harmony options for an item. Those that lower a requirement are only included if the item has it.</summary>
    public static List<ItemHarmony> GetItemHarmony(int type, int level, int strength, int agility) =>
        s_itemHarmony.FindAll(row => row.Type == type && row.MinLevel <= level && (row.Type, row.Id) switch
        {
            // Lower strength requirement
            (1, 3) or (2, 2) => strength > 0,
            // Lower agility requirement
            (1, 4) or (2, 3) => agility > 0,
            _ => true,
        });

    public static ItemHarmonyEnhanced? GetItemHarmonyEnhanced(int type, int id) =>
        s_itemHarmonyEnhanced.Find(row => row.Type == type && row.Id == id);
    /// <summary>
    /// Returns the rows in file order; an empty list, not null, if the type has none.
    /// </summary>
    public static List<ItemHarmonyEnhanced> GetItemHarmonyEnhanced(int type) => s_itemHarmonyEnhanced.FindAll(row => row.Type == type);

    public static ItemGuardianOptionValue? GetItemGuardianOptionValue(int type, int id) =>
        s_itemGuardianOptionValue.Find(row => row.Type == type && row.Id == id);
    public static List<ItemGuardianOptionValue> GetItemGuardianOptionValue(int type) => s_itemGuardianOptionValue.FindAll(row => row.Type == type);

    public static ItemGuardianEliteOptionValue? GetItemGuardianEliteOptionValue(int type, int group) =>
        s_itemGuardianEliteOptionValue.GetValueOrDefault((type, group));
    /// <summary>
    /// The values are ordered by type and then group, so the result is in ascending group order,
    /// whatever the order in the file.
    /// </summary>
    public static List<ItemGuardianEliteOptionValue> GetItemGuardianEliteOptionValue(int type) =>
        [.. s_itemGuardianEliteOptionValue.Values.Where(row => row.Type == type)];

    public static ItemMasteryBonus? GetItemMasteryBonus(int id) => s_itemMasteryBonus.GetValueOrDefault(id);
    /// <summary>
    /// The rows come in ascending id order, because the table is sorted by id.
    /// </summary>
    public static List<ItemMasteryBonus> GetItemMasteryBonusList(int type) => [.. s_itemMasteryBonus.Values.Where(row => row.Type == type)];

    public static ItemPVP? GetItemPVP(ushort id) => s_itemPVP.GetValueOrDefault(id);

    public static ItemWingsElementalOptions? GetItemWingsElementalOption(int id) => s_itemWingsElementalOptions.GetValueOrDefault(id);
    public static List<ItemWingsElementalOptions> GetItemWingsElementalOptions(int type) =>
        [.. s_itemWingsElementalOptions.Values.Where(row => row.Type == type)];

    public static ItemWingsGradedOption? GetItemWingsGradedOption(int id) => s_itemWingsGradedOption.GetValueOrDefault(id);
    /// <summary>
    /// This is the table itself, not a copy. A later Load or a restart clears and refills it under
    /// whoever still holds it, and it cannot be enumerated across such a change.
    /// </summary>
    public static IReadOnlyDictionary<int, ItemWingsGradedOption> GetItemWingsGradedOptions() => s_itemWingsGradedOption;
}

using Talveria.Client.Combat;
using Talveria.Client.Items;

namespace Talveria.Client.World;

/// <summary>Selects the potion that the player's character drinks. Auto hunt prefers those in the potion bar.</summary>
partial class UserManager
{
    /// <summary>The best potions, which auto hunt drinks only if the player allows it.</summary>
    const ushort ELITE_HEALING = 7238, ELITE_MANA = 7239, ELITE_SHIELD = 7301;

    // The other potions, in the order in which they are tried.
    static readonly ushort[] s_healing = [7168, 7169, 7170, 7171];
    static readonly ushort[] s_mana = [7172, 7173, 7174];
    static readonly ushort[] s_shield = [7206, 7207, 7208, 7203, 7204, 7205];

    /// <summary>Uses the first item with this id. Returns true if there is one, even if its slot is busy.</summary>
    public static bool SearchItemAndUse(ushort id)
    {
        if (id == Item.Empty) return false;
        var slot = InventoryManager.Instance.SearchItem(id);
        if (slot == -1) return false;
        ItemUse(slot);
        return true;
    }

    // Automatic use

    /// <summary>Uses an item without the player's input, unless the character is dead or the server has just refused the item.</summary>
    public static bool UseAutomatically(ushort id) => GetPower(UnitPower.Life) > 0 && !s_refused.Contains(id) && SearchItemAndUse(id);

    static bool SearchItemAndUse(ushort[] ids) => Array.Exists(ids, UseAutomatically);

    public static bool IsItemBindAndUse(ushort id) => CharacterManager.IsItemBind(id) && UseAutomatically(id);

    // Auto hunt, and skills that lack mana, take any potion in the inventory.
    public static void HPPotionUse() => Drink(s_healing, ELITE_HEALING, AutoAttack.UseEliteHP);
    public static void ManaPotionUse() => Drink(s_mana, ELITE_MANA, AutoAttack.UseEliteMP);

    // Auto potion takes only those in the potion bar.
    public static void AutoPotionHP()
    {
        if (!DrinkBound(s_healing)) IsItemBindAndUse(ELITE_HEALING);
    }

    public static void AutoPotionSD()
    {
        if (!DrinkBound(s_shield)) IsItemBindAndUse(ELITE_SHIELD);
    }

    /// <summary>Whether auto potion would find a healing potion.</summary>
    public static bool HasBoundHealing => Array.Exists(s_healing, IsBoundAndLeft) || IsBoundAndLeft(ELITE_HEALING);

    static bool IsBoundAndLeft(ushort id) => CharacterManager.IsItemBind(id) && InventoryManager.Instance.SearchItem(id) != -1;

    static void Drink(ushort[] potions, ushort elite, bool isEliteAllowed)
    {
        var isHunting = AutoAttack.IsAutoAttack;
        if (isHunting && DrinkBound(potions)) return;
        if (isHunting && isEliteAllowed && IsItemBindAndUse(elite)) return;
        if (SearchItemAndUse(potions)) return;
        if (!isHunting || isEliteAllowed) UseAutomatically(elite);
    }

    static bool DrinkBound(ushort[] potions) => Array.Exists(potions, IsItemBindAndUse);
}

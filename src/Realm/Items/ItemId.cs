/*
 * Holds item ids as compile-time constants, which other classes import with "using static" and can
 * therefore use in switch cases, as GoodsAnswers.Describe does. Nothing here compares the numbers
 * with the table that ItemList reads, so an id that changes there must be changed here too.
 */
using Talveria.Client.ItemWindows;

namespace Talveria.Realm;

/// <summary>The ids of items that several subjects use, from <c>Recipes/Items.txt</c>.</summary>
static class ItemId
{
    public const ushort APPLE = 7168, SMALL_HEALING_POTION = 7169, HEALING_POTION = 7170, LARGE_HEALING_POTION = 7171;
    public const ushort SMALL_MANA_POTION = 7172, MANA_POTION = 7173, LARGE_MANA_POTION = 7174;
    public const ushort ANTIDOTE = 7176, ALE = 7177, RETURN_SCROLL = 7178, CRATE = 7179, GALE_ELIXIR = 7185, SHIELD_POTION = 7301;
    public const ushort BRIGHT_PEARL = 7181, BOLD_PEARL = 7182, LIVING_PEARL = 7184, MAKERS_PEARL = 7190, GUARDIAN_PEARL = 7199, CONCORD_PEARL = 7210;
    public const ushort EMBER_JEWEL = 6160, STORM_JEWEL = 6161, HEART_JEWEL = 6162, STAR_JEWEL = 6163;
    public const ushort LANTERN_MOTH = 6656, POCKET_CRAB = 6657, STRIDER = 6658, MANTA = 6659;
    public const ushort RIME_RING = 6664, STINGRAY_RING = 6665, EMBER_RING = 6666, STORM_PENDANT = 6668;
    public const ushort BOG_ORE = 8704, IRON_BAR = 8705, GLIDER_SCALE = 8711, EMBER = 8717, WISP_LIGHT = 8722, FIRST_SPHERE = 6244;
    /// <summary>
    /// These refer to the client's constants instead of repeating the numbers, so that the realm
    /// and the client cannot disagree about them.
    /// </summary>
    public const ushort LUCK_TALISMAN = RecipePanel.LUCK_TALISMAN, ASSEMBLY_TALISMAN = UIItemUpgrade.ASSEMBLY_TALISMAN;
    public const ushort TRANSFER_LETTER = 7186, NAME_TICKET = 7222, CLASS_TICKET = 7223, REBIRTH_TALISMAN = 7226;
}

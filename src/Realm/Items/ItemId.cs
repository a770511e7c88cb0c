namespace Talveria.Realm;

/// <summary>The items that several subjects give or ask for.</summary>
static class ItemId
{
    public const ushort APPLE = 7168, HEALING_POTION = 7170, MANA_POTION = 7173, RETURN_SCROLL = 7178, CRATE = 7179, GALE_ELIXIR = 7185;
    public const ushort BRIGHT_PEARL = 7181, BOLD_PEARL = 7182, LIVING_PEARL = 7184, MAKERS_PEARL = 7190, GUARDIAN_PEARL = 7199, CONCORD_PEARL = 7210;
    public const ushort EMBER_JEWEL = 6160, STORM_JEWEL = 6161, HEART_JEWEL = 6162, STAR_JEWEL = 6163;
    public const ushort EMBER_RING = 6666, STORM_PENDANT = 6668, IRON_BAR = 8705;
}

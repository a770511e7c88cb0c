/*
 * Names the integer codes of item sub-kinds, so that code can compare against a name instead of a
 * bare number. It holds only compile-time constants, without state or methods. The numbers have
 * gaps, for example from 15 to 19 and from 44 to 56, so they do not form a dense range to loop
 * over.
 */
namespace Talveria.Client.Items;

/// <summary>The sub-kinds of items that the code refers to.</summary>
public static class ItemKind2
{
    /// <summary>
    /// Equals the default of an int, so a field left unset reads as this.
    /// </summary>
    public const int NONE = 0;
    public const int SWORD = 1;
    public const int MG_SWORD = 2;
    public const int FIST = 3;
    public const int AXE = 4;
    public const int MACE = 5;
    public const int SCEPTER = 6;
    public const int SPEAR = 7;
    public const int BOW = 8;
    public const int CROSSBOW = 9;
    public const int ARROW = 10;
    public const int BOLT = 11;
    public const int STAFF = 12;
    public const int STICK = 13;
    public const int BOOK = 14;
    public const int SHIELD = 15;
    public const int GLOVES = 19;
    public const int BOOTS = 20;
    public const int CROOK = 30;
    public const int PENTAGRAM = 43;
    public const int ERRTEL = 44;
    public const int JEWEL = 56;
    public const int JEWEL_BUNDLE = 58;
    public const int JEWEL_SPECIAL = 59;
    public const int TOVRA = 63;
    public const int TOVRA_MOUNT = 64;
    public const int BLADE = 65;
    public const int QUIVER = 75;
    public const int LONG_WEAPON = 77;
    public const int RUNIC_MACE = 78;
    public const int GUARDIAN_MOUNT = 79;
    public const int SHORT_SWORD = 81;
    public const int MAGIC_GUN = 84;
    public const int MAGIC_BOOK = 89;
    public const int ORB = 90;
}

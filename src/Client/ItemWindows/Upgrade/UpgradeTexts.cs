/*
 * Maps the result codes of refused upgrades to messages. Each table belongs to its own family of
 * answers, because the same code differs between them: 5 means missing materials in Common but a
 * missing socket in Seed. UpgradeKind names the table for its answers in Errors.
 */
namespace Talveria.Client.ItemWindows;

/// <summary>Messages for refused upgrades.</summary>
static class UpgradeTexts
{
    /// <summary>
    /// These must stand above the tables: static fields are initialised from top to bottom, so a
    /// table placed earlier would take in null.
    /// </summary>
    public static readonly Caption
        NoMaterials = T(589, "You lack some of the materials."),
        NoCoins = T(590, Phrase.NoCoins),
        CannotPay = T(599, "You do not have all that this costs."),
        Locked = T(1307, "This item cannot be changed right now.");

    /// <summary>
    /// The default for an UpgradeKind that names no other table.
    /// </summary>
    public static readonly ResultTexts Common = new()
    {
        { 2, Phrase.WrongItem },
        { 3, Phrase.UnfitItem },
        { 4, T(588, "This item cannot be improved any further.") },
        { 5, NoMaterials },
        { 6, NoCoins },
        { 7, T(591, "You do not have the talisman that you chose.") },
        { 8, Locked },
    };

    /// <summary>
    /// Keeps the numbering of Common but has no text for 4, 6 and 7.
    /// </summary>
    public static readonly ResultTexts Basic = new() { { 2, Phrase.WrongItem }, { 3, Phrase.UnfitItem }, { 5, NoMaterials }, { 8, Locked } };

    public static readonly ResultTexts Quality = new() { { 2, T(3146, "The quality of this item cannot be changed now.") } };

    public static readonly ResultTexts Errtel = new() { { 2, T(479, Phrase.BagFull) }, { 3, CannotPay } };

    /// <summary>
    /// Numbered apart from Common: the wrong item is 3 here and 2 there, and Locked is 14 instead
    /// of 8.
    /// </summary>
    public static readonly ResultTexts Seed = new()
    {
        { 2, T(596, "Choose whether a sphere goes in or comes out.") },
        { 3, Phrase.WrongItem },
        { 4, Phrase.UnfitItem },
        { 5, T(597, "This item has no such socket.") },
        { 6, NoMaterials },
        { 7, T(598, "This socket is not ready for that.") },
        { 8, CannotPay },
        { 9, T(600, "This sphere is no longer in your bag.") },
        { 10, T(601, "This sphere does not fit this item.") },
        { 11, T(602, "This item already holds such a sphere.") },
        { 12, T(1144, "Your bag has no room for the sphere.") },
        { 14, Locked },
    };
}

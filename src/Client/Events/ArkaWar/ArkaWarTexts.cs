/*
 * Maps the result codes of the three registration answers to messages for the player. The handlers
 * in ArkaWar look a code up here and then pass it on to the window as a signal.
 */
namespace Talveria.Client.Events;

/// <summary>The messages for refused guilds, members and pennants.</summary>
static class ArkaWarTexts
{
    /// <summary>
    /// These must stay above the tables: static fields are initialised in the order written, so a
    /// table placed first would take captions that are not set yet.
    /// </summary>
    static readonly Caption
        s_notMaster = T(1714, "Only the master of a guild can register it."),
        s_noMember = T(1718, "Only members of a guild can register."),
        s_notRegistered = T(1720, "Your guild has not registered for the war."),
        s_noGuild = T(1723, "Only members of a guild can hand in pennants."),
        s_tooFew = T(1724, "You do not have so many pennants.");

    /// <summary>
    /// Code 0 has no entry, as the window takes it for success.
    /// </summary>
    public static readonly ResultTexts Guild = new(title: ArkaWar.Title)
    {
        { 1, T(1713, "Guilds cannot register right now.") },
        { 2, s_notMaster },
        { 3, s_notMaster },
        { 4, T(1715, "Your guild has registered already.") },
        { 5, T(1716, "The war has no room for another guild.") },
    };

    /// <summary>
    /// Codes 2 and 3 share one message, and 0 again means success.
    /// </summary>
    public static readonly ResultTexts Member = new(title: ArkaWar.Title)
    {
        { 1, T(1717, "Members cannot register right now.") },
        { 2, s_noMember },
        { 3, s_noMember },
        { 4, T(1719, "You have registered already.") },
        { 5, s_notRegistered },
        { 6, T(1721, "Your guild has no room for another fighter.") },
    };

    /// <summary>For pennants, 1 means success like 0; see <see cref="ArkaWar.AreSignsAccepted"/>.</summary>
    public static readonly ResultTexts Signs = new(title: ArkaWar.Title)
    {
        { 2, T(1722, "Pennants cannot be handed in right now.") },
        { 3, s_noGuild },
        { 4, s_noGuild },
        { 5, s_notRegistered },
        { 6, s_tooFew },
        { 7, s_tooFew },
    };
}

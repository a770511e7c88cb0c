/*
 * Holds the wording for answers to guild requests. GuildManager passes an incoming packet to the
 * table for its request, which picks the message by result code. Each table has its own numbering:
 * code 2 means "too far" in Join, but "not now" in War. Captions that several tables or windows
 * need are fields of their own.
 */
namespace Talveria.Client.Social;

/// <summary>
/// Texts shared by the guild, duel and siege windows, and an error message for each result code of a guild request. Codes without a message
/// show nothing.
/// </summary>
public static class GuildTexts
{
    /// <summary>
    /// Static fields are initialised from top to bottom, so these captions and the private ones
    /// below must stay above the tables. A table placed before them would take in unset captions.
    /// </summary>
    public static readonly Caption
        Guild = T(236, "Guild"),
        NotMaster = T(1146, "Only the master of a guild can do this."),
        NoGuild = T(718, "You are not in a guild yet. The guild clerk in town lists them all, and helps you to create your own."),
        NoAlliance = T(1597, "This alliance does not exist."),
        AllianceLocked = T(1606, "Alliances cannot change right now."),
        TooFar = T(485, Phrase.TooFar),
        AlreadyAsked = T(746, "This player has to answer another request first."),
        TakesNoRequests = T(1148, "This player takes no such requests right now.");

    /// <summary>
    /// Shared between tables under different codes: s_noMaster is 7 in Hostile, but 5 in War and
    /// Alliance.
    /// </summary>
    static readonly Caption
        s_atWar = T(743, "Your guild cannot do this during a war."),
        s_theyAreBusy = T(744, "This player is busy."),
        s_youAreBusy = T(745, "Finish what you are doing first."),
        s_noMaster = T(1147, "This player is not the master of another guild.");

    /// <summary>
    /// Answers the request that UIGuild sends when the master confirms "Disband".
    /// </summary>
    public static readonly ResultTexts Remove = new()
    {
        { 1, NoGuild },
        { 2, T(731, "Only its master can disband a guild.") },
        { 3, T(732, "A guild cannot be disbanded during a war.") },
        { 4, T(733, "Leave your alliance before you disband the guild.") },
        { 5, T(734, "A guild cannot be disbanded while it has a part in the siege.") },
        { 6, T(735, "A guild cannot be disbanded while it is registered for a battle.") },
    };

    /// <summary>
    /// Codes 3, 4, 5 and 13 have no entry, so the numbers must stay explicit and cannot be closed
    /// up.
    /// </summary>
    public static readonly ResultTexts Join = new()
    {
        { 1, Phrase.NotNow },
        { 2, TooFar },
        { 6, T(741, "This player is in a guild already.") },
        { 7, T(742, "Only the master and the assistants can invite players.") },
        { 8, s_atWar },
        { 9, s_theyAreBusy },
        { 10, s_youAreBusy },
        { 11, AlreadyAsked },
        { 12, T(747, "The guild is full.") },
        { 14, T(748, "This player cannot join a guild yet.") },
    };

    /// <summary>
    /// GuildManager raises OnRelationsChange after showing this, whatever the code, so an open
    /// guild window requests its lists again.
    /// </summary>
    public static readonly ResultTexts Hostile = new()
    {
        { 1, Phrase.NotNow },
        { 2, TooFar },
        { 6, NotMaster },
        { 7, s_noMaster },
        { 9, s_theyAreBusy },
        { 10, s_youAreBusy },
        { 11, AlreadyAsked },
        { 12, TakesNoRequests },
        { 13, T(1150, "Your guilds are hostile already.") },
        { 14, T(1607, "Allied guilds cannot be hostile to each other.") },
        { 15, T(2572, "One of the two guilds has too many enemies.") },
    };

    /// <summary>
    /// From "not now" to "too far", the codes are one higher than in Join and Hostile, because 1 is
    /// taken by a message of its own. Code 10 reads its number from the packet: a 45 there gives
    /// "Wait 45 seconds before you declare another war."
    /// </summary>
    public static readonly ResultTexts War = new()
    {
        { 1, T(1151, "No such war can be declared right now.") },
        { 2, Phrase.NotNow },
        { 3, TooFar },
        { 4, NotMaster },
        { 5, s_noMaster },
        { 6, s_theyAreBusy },
        { 7, s_youAreBusy },
        { 8, AlreadyAsked },
        { 9, TakesNoRequests },
        { 10, static packet => T(2444, "Wait {0} seconds before you declare another war.", packet.GetInt32()) },
        { 11, T(2445, "One of the two guilds is at war already.") },
    };

    /// <summary>
    /// Codes 10 and 11 read the required members or the room for guilds from the packet, so the
    /// texts follow the server's limits. GuildManager shows this table in gameplay scenes only.
    /// </summary>
    public static readonly ResultTexts Alliance = new()
    {
        { 1, Phrase.NotNow },
        { 2, TooFar },
        { 3, s_atWar },
        { 4, T(1594, "Only the master of a guild can offer an alliance.") },
        { 5, s_noMaster },
        { 6, T(1595, "This guild is in an alliance already.") },
        { 7, T(1596, "Hostile guilds cannot be allies.") },
        { 8, NoAlliance },
        { 9, T(1598, "Only the guild that leads an alliance can take others in.") },
        { 10, static packet => T(1599, "A guild needs {0} members for an alliance.", packet.GetInt32()) },
        { 11, static packet => T(1600, "An alliance has room for {0} guilds.", packet.GetInt32()) },
        { 12, T(1601, "This master is busy.") },
        { 13, T(1602, "Finish what you are doing before you offer an alliance.") },
        { 14, T(1603, "This master has to answer another request first.") },
        { 15, AllianceLocked },
    };
}

/*
 * Maps the server's result codes to the texts that the friend, request and block pages show when
 * an action is refused.
 */
namespace Talveria.Client.Social;

/// <summary>Why the server refuses to add a friend, to accept a friend request, or to block a player.</summary>
static class SocialResults
{
    public static readonly Caption Title = T(906, "Friends");

    /// <summary>
    /// Static fields are initialised from top to bottom, so Title and these captions must stay
    /// above the tables that use them.
    /// </summary>
    static readonly Caption
        s_nobody = T(907, "There is nobody by this name."),
        s_yourself = T(908, "You cannot choose yourself."),
        s_refused = T(909, "That is not possible with this player."),
        s_isFriend = T(910, "This player is your friend already."),
        s_isBlocked = T(938, "This player is blocked already."),
        s_tooFast = T(912, "Please wait a moment and try again."),
        s_notNow = T(932, Phrase.NotNow);

    public static readonly ResultTexts FriendAdd = Adding(s_isFriend, T(911, "Your list of friends is full."));
    public static readonly ResultTexts BlockedAdd = Adding(s_isBlocked, T(937, "You cannot block any more players."));
    /// <summary>
    /// Numbered apart from the other two tables: 2 means a full list here, but the player's own
    /// name there.
    /// </summary>
    public static readonly ResultTexts Response = new(title: Title) { { 1, s_nobody }, { 2, T(936, "There is no room for another friend.") } };

    /// <summary>
    /// Both tables share their codes; just the texts for 4 and 5 differ.
    /// </summary>
    static ResultTexts Adding(Caption already, Caption full) => new(title: Title)
    {
        { 1, s_nobody }, { 2, s_yourself }, { 3, s_refused }, { 4, already }, { 5, full }, { 6, s_tooFast }, { 7, s_notNow },
    };
}

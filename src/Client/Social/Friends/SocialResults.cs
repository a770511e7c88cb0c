namespace Talveria.Client.Social;

/// <summary>Why the server refuses a friend, an answer to a request, or a block.</summary>
static class SocialResults
{
    public static readonly Caption Title = T(906, "Friends");

    static readonly Caption
        s_nobody = T(907, "There is nobody by this name."),
        s_yourself = T(908, "You cannot choose yourself."),
        s_refused = T(909, "That is not possible with this player."),
        s_isFriend = T(910, "This player is your friend already."),
        s_isBlocked = T(938, "This player is blocked already."),
        s_tooFast = T(912, "Please wait a moment and try again."),
        s_notNow = T(932, Phrase.NotNow);

    /// <summary>By result, from 1.</summary>
    public static readonly Caption[]
        FriendAdd = [s_nobody, s_yourself, s_refused, s_isFriend, T(911, "Your list of friends is full."), s_tooFast, s_notNow],
        Response = [s_nobody, T(936, "There is no room for another friend.")],
        BlockedAdd = [s_nobody, s_yourself, s_refused, s_isBlocked, T(937, "You cannot block any more players."), s_tooFast, s_notNow];

    /// <summary>Reads a result, and tells the player unless it is a success.</summary>
    public static bool Succeeds(this InPacket packet, Caption[] refusals)
    {
        var result = packet.GetUInt8();
        if (result > 0 && result <= refusals.Length) PopUp.Show(Title, refusals[result - 1]);
        return result == 0;
    }
}

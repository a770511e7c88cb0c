/*
 * Turns request packets from the server into timed questions, or into a message when the other
 * side has refused the player's own request. OnCreate ties each packet code to a handler, which
 * reads the result byte and then, for a question, the names and the seconds. The public Display
 * picks the title, picture, glow and answer method for the type and hands them to TimedQuestion,
 * which shows the window and calls that method if the player answers.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>The kinds of request from another player. GuildWar is unused, because <see cref="UIGuildWarRequest"/> shows these requests.</summary>
public enum PlayerRequestType : byte { Guild, GuildHostile, GuildWar, Duel, GuildAlliance, BattleSoccer }

/// <summary>Shows the requests of other players: guild invitations, hostilities, alliances, duels and ball matches.</summary>
public sealed class UIPlayerRequest(UIWindow window) : TimedQuestion(window)
{
    [InGameplayScene(Dock.Requests, HudOrder.PlayerRequest)]
    static UIWindow Window() => MakeWindow(static window => new UIPlayerRequest(window));

    protected override void OnCreate()
    {
        // The base method makes closing the window count as a refusal and closes the question when
        // the connection is lost. Without this call, neither would happen.
        base.OnCreate();
        On(PacketCode.GUILD_JOIN_ANSWER, packet => HandleGuild(packet, PlayerRequestType.Guild,
            T(729, "<b>{0}</b> invites you to the guild <b>{1}</b>."), T(749, "Your invitation was refused.")));
        On(PacketCode.GUILD_HOSTILE_ANSWER, packet => HandleGuild(packet, PlayerRequestType.GuildHostile,
            T(730, "<b>{0}</b> of <b>{1}</b> wants your guilds to be enemies."), T(1149, "The other guild wants no feud.")));
        On(PacketCode.GUILD_ALLIANCE_JOIN_ANSWER, packet => HandleGuild(packet, PlayerRequestType.GuildAlliance,
            T(1605, "<b>{0}</b> of <b>{1}</b> offers your guild an alliance."), T(1604, "The other guild wants no alliance.")));
        // By design, there is no message for a refused duel.
        On(PacketCode.DUEL_ANSWER, packet =>
        {
            if (packet.GetUInt8() == ASKS) Challenge(packet, PlayerRequestType.Duel, T(360, "<b>{0}</b> challenges you to a duel."));
        });
        On(PacketCode.BATTLE_SOCCER_ANSWER, HandleBattleSoccer);
    }

    void HandleGuild(InPacket packet, PlayerRequestType type, Caption request, Caption refusal)
    {
        var result = packet.GetUInt8();
        // Arguments are evaluated from left to right, which must match the packet: two names, then
        // the seconds. Reading them in another order would misread the rest. A result byte other
        // than ASKS or DECLINED is ignored.
        if (result == ASKS) Display(type, request.With(packet.GetString().ToSafeName(), packet.GetString().ToSafeName()), packet.GetInt32());
        else if (result == DECLINED) PopUp.Show(GuildTexts.Guild, refusal);
    }

    void HandleBattleSoccer(InPacket packet)
    {
        var result = packet.GetUInt8();
        if (result == ASKS) Challenge(packet, PlayerRequestType.BattleSoccer, T(1935, "<b>{0}</b> challenges you to a ball match."));
        else if (result == DECLINED) PopUp.Show(T(1936, "Ball match"), T(1945, "The other side does not want to play."));
    }

    /// <summary>
    /// The caller must have read the result byte already, so that the packet continues with the
    /// four bytes of the index, the name and the seconds.
    /// </summary>
    void Challenge(InPacket packet, PlayerRequestType type, Caption request)
    {
        // The challenger's unit index is not needed.
        packet.Skip(sizeof(uint));
        Display(type, request.With(packet.GetString().ToSafeName()), packet.GetInt32());
    }

    /// <summary>
    /// The last arm of the switch takes BattleSoccer and any value without its own arm, so a new
    /// type needs an arm here, or its answer goes out through SendBattleSoccerAnswer.
    /// </summary>
    public void Display(PlayerRequestType type, Caption text, int seconds)
    {
        (Caption Title, ItemArt Picture, Color Glow, Action<byte> Answer) kind = type switch
        {
            PlayerRequestType.Guild => (GuildTexts.Guild, ItemArt.Banner, Theme.Amber, GuildManager.SendJoinAnswer),
            PlayerRequestType.GuildHostile => (T("Hostility"), ItemArt.Skull, Theme.Threat, GuildManager.SendHostileAnswer),
            PlayerRequestType.GuildWar => (T("Guild war"), ItemArt.Horn, Theme.Threat, GuildManager.SendWarAnswer),
            PlayerRequestType.Duel => (T("Duel"), ItemArt.Sword, Theme.Threat, Sender.SendDuelAnswer),
            PlayerRequestType.GuildAlliance => (T("Alliance"), ItemArt.LinkedRings, Theme.Good, GuildManager.SendAllianceAnswer),
            _ => (T(1936, "Ball match"), ItemArt.Ball, Theme.Option, Sender.SendBattleSoccerAnswer),
        };
        // The inherited overload overwrites the action of a question that is still open, without
        // calling it. For ItemArt.Sword it also shows the mirrored picture.
        Display(kind.Title, kind.Picture, kind.Glow, text, seconds, kind.Answer);
    }

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("duel").Locate<UIPlayerRequest>();
    [Gallery] static Locator Invitation(GameDriver driver) => driver.Command("guild").Locate<UIPlayerRequest>();
}

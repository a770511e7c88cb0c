using Talveria.Client.Items;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The actions for another player, such as whispering, trading or a duel.</summary>
static class PlayerMenu
{
    /// <param name="isShort">Whether to leave out some actions, as the menu that floats over a player does.</param>
    public static MenuAction[] Of(WorldPlayer player, bool isShort)
    {
        var index = player.ID;
        var managesGuild = GuildManager.IsGuildButtonEnabled();
        var mayDeclare = managesGuild && GuildManager.IsGuildMaster(player);
        // The floating menu leaves it to the server to refuse a disabled trade.
        var mayTrade = isShort || !FeatureManager.IsFeatureDisabled(FeatureId.Trade);
        return
        [
            Line("Whisper", Icon.Chat, T("Whisper"), () => Channels.WhisperRequest.Invoke(player.Name)),
            Line("Party", Icon.People, T("Invite to party"), () => PartyManager.SendRequest(index), PartyManager.IsAllowedToInvite()),
            Line("Trade", Icon.Swap, T("Trade"), () => TradeManager.SendRequest(index), mayTrade),
            Line("Friend", Icon.AddPerson, T("Add friend"), () => OutPacket.Create(PacketCode.SOCIAL_FRIEND_ADD).AddString(player.Name).Send(), !isShort),
            Line("Guild", Icon.Bookmark, T("Invite to guild"), () => GuildManager.SendJoinRequest(index), managesGuild && player.GuildID == 0),
            Line("Hostility", Icon.Skull, T("Declare hostility"), () => GuildManager.SendHostileRequest(index), mayDeclare),
            Line("Duel", Icon.Daggers, T("Duel"), () => Sender.SendDuelRequest(index)),
            Line("GuildWar", Icon.Flag, T("Guild war"), () => Channels.GuildWarSelectorDisplay.Invoke(index), mayDeclare),
            Line("BattleSoccer", Icon.Target, T("Ball match"), () => Sender.SendBattleSoccerRequest(index), !isShort && PartyManager.IsLeader()),
            Line("HuntingLog", Icon.Bars, T("Hunting log"), () => OutPacket.Create(PacketCode.HUNTING_LOG).AddUInt32(index).Send(), !isShort),
        ];

        // Does nothing if the player is no longer in view.
        MenuAction Line(string name, Icon icon, Caption text, Action act, bool isOffered = true) =>
            new(name, icon, text, () => { if (ViewportManager.FindPlayer(index) is not null) act(); }, isOffered);
    }
}

/// <summary>The player menu, floating over a nearby player. It closes when the player's character moves. Only the gallery uses it.</summary>
public sealed class UITargetOption : Panel
{
    /// <summary>The maximum distance to the other player, in cells.</summary>
    const float REACH = 3;

    [InGameplayScene(Dock.Windows)] static UITargetOption Part() => new() { Visible = false };

    Label _nameText = null!;
    Stack _menu = null!;

    protected override Element Layout() => new Column
    {
        Gap = 3,
        Children = [_nameText = new Label { Look = Look.Strong.OnScene, Lines = 1, IsPlainText = true, Align = Align.Centre }, _menu = new Stack()],
    };

    protected override void OnCreate()
    {
        Listen(UserManager.OnChangeCoordinateEvent, Hide);
        Listen(UserManager.OnWorldTeleportEvent, Hide);
    }

    public void DisplayOptions(WorldPlayer? player)
    {
        if (player is null || ViewportManager.Me is not { } me || Camera.Main is not { } camera) return;
        if (Map.WorldData.DistanceFloor(me.Position, player.Position) > REACH)
        {
            Channels.ShowError(Phrase.WalkCloser);
            return;
        }
        _nameText.Text = player.Name;
        if (_menu.Children is [var former]) former.Destroy();
        _menu.Add(new ActionMenu(PlayerMenu.Of(player, isShort: true), Hide));

        // The menu opens towards the middle of the screen.
        var seen = camera.WorldToPixels(player.Position);
        var at = Screen.ToUnits(new(seen.X, seen.Y));
        Place = Place.At(at.X, at.Y) with { Pivot = new(at.X > Screen.Size.X / 2 ? 1 : 0, at.Y > Screen.Size.Y / 2 ? 1 : 0) };
        Visible = true;
    }

    void Hide() => Visible = false;

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        Game.Root.GetBelow<UITargetOption>()!.DisplayOptions(ViewportManager.Me);
        return driver.Locate<UITargetOption>();
    }
}

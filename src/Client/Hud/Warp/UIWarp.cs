/*
 * Builds the warp window from the tabs, destination list and travel button of WarpList, adds a
 * button for changing channel, and decides when the list is requested from the server.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The warp window, which can be used anywhere.</summary>
public sealed class UIWarp(UIWindow window) : WarpList(window, PacketCode.WARP)
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow MakeWindow() => new(MenuEntry.Warp.Text, static window => new UIWarp(window))
    {
        Size = WindowSize.Narrow, Help = new(HelpTopic.TRAVEL), DisconnectEvent = NetworkManager.OnDisconnect, With = [new MenuTile(MenuEntry.Warp)],
    };

    /// <summary>
    /// Rows are named after their place id, so this clicks the destination with id 9.
    /// </summary>
    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("level 40").Open<UIWarp>().Click("_teleportContent/9");

    Button _changeChannelButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children = [MakeTabs(), MakePlaces(_changeChannelButton = new Button(Icon.Server, T("Channel")) { Clicked = OnClickChannel })],
    };

    protected override void OnCreate()
    {
        base.OnCreate();
        // A list that has arrived is kept, so reopening the window sends no new request.
        WhenOpened(Window, () => { if (IsEmpty) AskList(); });
        // The server sends the destinations' names in the player's language.
        Listen(LanguageManager.OnChangeLanguage, () => { if (!IsEmpty) AskList(); });
    }

    void OnClickChannel()
    {
        Window.Hide();
        Channels.RequestChannelWindow.Invoke();
    }
}

/*
 * Builds a column of buttons that each hide the menu's window and then invoke a channel, so the
 * settings and the logout are left to that channel's listeners.
 */
using Talveria.Client.Startup;

namespace Talveria.Client.Ui;

/// <summary>What Escape leads to when nothing is left to close: the settings, another channel, and the ways out of the world.</summary>
public sealed class UIMenu(UIWindow window) : Panel
{
    [Gallery] static UIWindow Sample() => new(T("Menu"), static window => new UIMenu(window));

    protected override Element Layout() => new Column
    {
        Width = 264,
        Gap = 12,
        Children =
        [
            Entry(Icon.Gear, T("Settings"), static () => Channels.SettingsDisplay.Invoke(true)),
            Entry(Icon.Server, T("Choose a channel"), Channels.RequestChannelWindow.Invoke),
            Entry(Icon.Person, T(1535, "Account"), static () => Channels.AccountManagerDisplay.Invoke(true)),
            Entry(Icon.People, T("Character list"), static () => Channels.RequestLogout.Invoke(LogoutKind.CharacterSelect)),
            Entry(Icon.Exit, T("Change account"), static () => Channels.RequestLogout.Invoke(LogoutKind.Login)),
            Entry(Icon.Power, T("Quit"), static () => Channels.RequestLogout.Invoke(LogoutKind.Quit)),
        ],
    };

    /// <summary>
    /// Show is enough here, without a toggle: the signal comes only while no window can take
    /// Escape, and once open the menu is itself the window that Escape closes.
    /// </summary>
    protected override void OnCreate() => Listen(UIManager.OnPressEscape, window.Show);

    Button Entry(Icon icon, Caption text, Action chosen) => new(icon, text)
    {
        Large = true,
        Clicked = () =>
        {
            // Hide marks the window closed at once, even while it fades out, so a window opened by
            // the action neither becomes owned by the menu nor makes room for it.
            window.Hide();
            chosen();
        },
    };
}

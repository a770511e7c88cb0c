using Talveria.Client.Startup;

namespace Talveria.Client.Ui;

/// <summary>What Escape leads to when nothing is left to close: the settings, another channel, and the ways out of the world.</summary>
public sealed class UIMenu(UIWindow window) : Panel
{
    [Gallery] static UIWindow Sample() => new(20212, static window => new UIMenu(window));

    protected override Element Layout() => new Column
    {
        Width = 264,
        Gap = 12,
        Children =
        [
            Entry(Icon.Gear, 20019, static () => Channels.SettingsDisplay.Invoke(true)),
            Entry(Icon.Server, 20026, Channels.RequestChannelWindow.Invoke),
            Entry(Icon.Person, 1535, static () => Channels.AccountManagerDisplay.Invoke(true)),
            Entry(Icon.People, 20122, static () => Channels.RequestLogout.Invoke(LogoutKind.CharacterSelect)),
            Entry(Icon.Exit, 20121, static () => Channels.RequestLogout.Invoke(LogoutKind.Login)),
            Entry(Icon.Power, 20020, static () => Channels.RequestLogout.Invoke(LogoutKind.Quit)),
        ],
    };

    protected override void OnCreate() => Listen(UIManager.OnPressEscape, window.Show);

    Button Entry(Icon icon, int text, Action chosen) => new(icon, text)
    {
        Large = true,
        Clicked = () =>
        {
            window.Hide();
            chosen();
        },
    };
}

using Talveria.Client.Startup;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The start-up scene is ready, so the link to the connect server may open.</summary>
    public static Signal UpdateInit { get; } = new();

    /// <summary>Shows the wait window with a text, or hides it.</summary>
    public static Signal<Caption?> DisplayWaitWindow { get; } = new();

    /// <summary>The player has given up waiting.</summary>
    public static Signal ClickCancelWait { get; } = new();

    public static Signal<ChannelList> ChannelListLoaded { get; } = new();

    /// <summary>Opens the channel window, with true its subscription offer too.</summary>
    public static Signal<bool> DisplayChannelWindow { get; } = new();

    /// <summary>The channel window has closed.</summary>
    public static Signal CloseChannelWindow { get; } = new();

    /// <summary>Shows the button that opens the account manager, or hides it.</summary>
    public static Signal<bool> AccountManagerButtonDisplay { get; } = new();

    /// <summary>Opens the account manager, or closes it.</summary>
    public static Signal<bool> AccountManagerDisplay { get; } = new();

    /// <summary>Shows the account manager's tabs for password and e-mail address, or hides them.</summary>
    public static Signal<bool> AccountManagerDisplayTabs { get; } = new();

    /// <summary>Asks for a captcha: what to do when it was solved, and when it was given up.</summary>
    public static Signal<Action, Action> RegisterCaptcha { get; } = new();

    /// <summary>The player wants to leave the world.</summary>
    public static Signal<LogoutKind> RequestLogout { get; } = new();

    /// <summary>A logout is under way, or has been given up.</summary>
    public static Signal<bool> LogoutState { get; } = new();
}

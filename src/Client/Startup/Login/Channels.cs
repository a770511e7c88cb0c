using Talveria.Client.Startup;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The start-up scene is ready, so the connection to the connect server can open.</summary>
    public static Signal UpdateInit { get; } = new();

    /// <summary>Shows the wait window with a text; null hides it.</summary>
    public static Signal<Caption?> DisplayWaitWindow { get; } = new();

    /// <summary>The player has cancelled the wait.</summary>
    public static Signal ClickCancelWait { get; } = new();

    public static Signal<ChannelList> ChannelListLoaded { get; } = new();

    /// <summary>Opens the channel window; true also shows its subscription page.</summary>
    public static Signal<bool> DisplayChannelWindow { get; } = new();

    /// <summary>The channel window has closed.</summary>
    public static Signal CloseChannelWindow { get; } = new();

    /// <summary>Shows or hides the button that opens the account manager.</summary>
    public static Signal<bool> AccountManagerButtonDisplay { get; } = new();

    /// <summary>Opens or closes the account manager.</summary>
    public static Signal<bool> AccountManagerDisplay { get; } = new();

    /// <summary>Shows or hides the account manager's tabs for password and e-mail address.</summary>
    public static Signal<bool> AccountManagerDisplayTabs { get; } = new();

    /// <summary>Opens a captcha. The actions are called when it is solved, or cancelled.</summary>
    public static Signal<Action, Action> RegisterCaptcha { get; } = new();

    /// <summary>Asks the server to let the player leave the world.</summary>
    public static Signal<LogoutKind> RequestLogout { get; } = new();

    /// <summary>A logout has started (true) or was cancelled.</summary>
    public static Signal<bool> LogoutState { get; } = new();
}

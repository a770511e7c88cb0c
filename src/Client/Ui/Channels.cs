namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Dims the screen to save power, or ends it.</summary>
    public static Signal<bool> BatterySaverDisplay { get; } = new();

    /// <summary>How many notifications are unread.</summary>
    public static Signal<int> NotificationCount { get; } = new();

    /// <summary>The player wants help: its id, and the part of it.</summary>
    public static Signal<int, int> OpenHelp { get; } = new();

    /// <summary>Shows the settings, or hides them.</summary>
    public static Signal<bool> SettingsDisplay { get; } = new();

    /// <summary>Shows a mail by its id.</summary>
    public static Signal<uint> OpenMail { get; } = new();
}

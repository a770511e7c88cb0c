namespace Talveria.Client.Foundation;

/// <summary>
/// Signals between classes that do not reference each other. They store no value, so a new listener only gets later calls.
/// Each feature declares its signals in its own Channels.cs. A signal that several layers use belongs to the lowest of them.
/// </summary>
public static partial class Channels
{
    static readonly Signal<int>[] s_settings = [.. Enum.GetValues<SettingId>().Select(static _ => new Signal<int>())];

    /// <summary>Raised with the new value of a setting; a bool is sent as 0 or 1.</summary>
    public static Signal<int> Setting(SettingId id) => s_settings[(int)id];

    /// <summary>Raised with true when a cinematic starts, with false when it ends.</summary>
    public static Signal<bool> CinematicState { get; } = new();

    // Raised with the page of the storage that the player selects.
    public static Signal<int> InventoryExpansionBagSelect { get; } = new();
    public static Signal<int> WarehouseExpansionBagSelect { get; } = new();
    public static Signal<int> TovraExpansionBagSelect { get; } = new();

    /// <summary>Raised with the ticket's slot when the player uses a class change ticket.</summary>
    public static Signal<int> ChangeClassWindowOpen { get; } = new();

    // Raised when the player uses the item that opens the window.
    public static Signal CharacterTransferDisplay { get; } = new();
    public static Signal CharacterChangeNameDisplay { get; } = new();

    /// <summary>Raised when the player's guild, rank or alliance may have changed.</summary>
    public static Signal PlayerGuildChange { get; } = new();
}

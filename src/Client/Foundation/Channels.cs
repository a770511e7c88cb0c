namespace Talveria.Client.Foundation;

/// <summary>
/// The signals by which parts meet that know nothing of each other. They keep no value: who comes late hears only what follows.
/// A subject adds its own in a Channels.cs beside its code; one that several layers use stands in the lowest of them.
/// </summary>
public static partial class Channels
{
    static readonly Signal<int>[] s_settings = [.. Enum.GetValues<SettingId>().Select(static _ => new Signal<int>())];

    /// <summary>Tells the new value of a setting; truth values come as 0 and 1.</summary>
    public static Signal<int> Setting(SettingId id) => s_settings[(int)id];

    /// <summary>A cinematic begins, or has ended.</summary>
    public static Signal<bool> CinematicState { get; } = new();

    // Each tells which page of the storage the player wants to see.
    public static Signal<int> InventoryExpansionBagSelect { get; } = new();
    public static Signal<int> WarehouseExpansionBagSelect { get; } = new();
    public static Signal<int> TovraExpansionBagSelect { get; } = new();

    /// <summary>The player uses a ticket for another class; it lies in this slot.</summary>
    public static Signal<int> ChangeClassWindowOpen { get; } = new();

    public static Signal CharacterTransferDisplay { get; } = new();
    public static Signal CharacterChangeNameDisplay { get; } = new();
    public static Signal PlayerGuildChange { get; } = new();
}

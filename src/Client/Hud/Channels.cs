using Talveria.Client.Ui;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The player's attacks may now go to other players, or no longer.</summary>
    public static Signal<bool> SetPvP { get; } = new();

    /// <summary>The player wants to whisper to somebody of this name.</summary>
    public static Signal<string> WhisperRequest { get; } = new();

    /// <summary>The player wants a war with the guild of this unit, and is to choose its kind.</summary>
    public static Signal<uint> GuildWarSelectorDisplay { get; } = new();

    /// <summary>The lines under the clock at the top, for managers, which know no window.</summary>
    public static Signal<Caption> UpperTimerText { get; } = new();

    /// <summary>An item slot of the action bar was filled, or emptied.</summary>
    public static Signal<UIItemSlot> ActionBarItemAssign { get; } = new();
    public static Signal<UIItemSlot> ActionBarItemUnassign { get; } = new();
}

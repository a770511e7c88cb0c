using Talveria.Client.Ui;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Raised when the player allows or forbids attacks on other players.</summary>
    public static Signal<bool> SetPvP { get; } = new();

    /// <summary>Raised with the name of a player to whisper to.</summary>
    public static Signal<string> WhisperRequest { get; } = new();

    /// <summary>Opens the window that declares a guild war on the guild of the unit with this index.</summary>
    public static Signal<uint> GuildWarSelectorDisplay { get; } = new();

    /// <summary>Sets the lines below the upper timer. Managers use this channel, because they must not reference windows.</summary>
    public static Signal<Caption> UpperTimerText { get; } = new();

    /// <summary>Raised when an item slot of the action bar is filled or cleared. Nothing in the game listens yet.</summary>
    public static Signal<UIItemSlot> ActionBarItemAssign { get; } = new();
    public static Signal<UIItemSlot> ActionBarItemUnassign { get; } = new();
}

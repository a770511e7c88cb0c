using Talveria.Client.ItemWindows;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Opens the window in which the player chooses a list of item types.</summary>
    public static Signal<ItemFilterData> ItemFilterDisplay { get; } = new();

    /// <summary>Opens the list of the player's items that meet a requirement of the server.</summary>
    public static Signal<ItemRequirementRequest> ItemRequirementDisplay { get; } = new();
}

using Talveria.Client.ItemWindows;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Lets the player put together a list of kinds of items.</summary>
    public static Signal<ItemFilterData> ItemFilterDisplay { get; } = new();

    /// <summary>Lets the player pick one of the own items that the server finds fit for something.</summary>
    public static Signal<ItemRequirementRequest> ItemRequirementDisplay { get; } = new();
}

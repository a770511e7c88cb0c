using Talveria.Client.Items;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Offers an item to the merchant.</summary>
    public static Signal<StorageItem> ItemSell { get; } = new();

    /// <summary>Opens the upgrade window with an item.</summary>
    public static Signal<StorageItem> ItemUpgrade { get; } = new();

    /// <summary>Opens the socket window of a pentagram.</summary>
    public static Signal<StorageItem> ItemPentagram { get; } = new();
}

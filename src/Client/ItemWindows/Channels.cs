using Talveria.Client.Items;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>Offers an item to the merchant.</summary>
    public static Signal<StorageItem> ItemSell { get; } = new();

    /// <summary>Opens the bench on which an item is improved.</summary>
    public static Signal<StorageItem> ItemUpgrade { get; } = new();

    /// <summary>Opens the sockets of a pentagram.</summary>
    public static Signal<StorageItem> ItemPentagram { get; } = new();
}

using Talveria.Client.Items;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>An item is handed on: to the merchant, to the bench that upgrades, to the pentagram's sockets.</summary>
    public static Signal<StorageItem> ItemSell { get; } = new();
    public static Signal<StorageItem> ItemUpgrade { get; } = new();
    public static Signal<StorageItem> ItemPentagram { get; } = new();
}

using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Foundation;

partial class Channels
{
    static Dictionary<StorageType, Signal<UIItemSlot?>> ItemInfos { get; } = [];

    /// <summary>Shows a slot's item on the item card of its storage; null closes the card. Storages that share a window share the card.</summary>
    public static Signal<UIItemSlot?> ItemInfo(StorageType group)
    {
        var card = group switch
        {
            StorageType.Warehouse or StorageType.Tovra => group,
            StorageType.Trade01 or StorageType.Trade02 => StorageType.Trade01,
            StorageType.Vendor or StorageType.Buyback => StorageType.Vendor,
            StorageType.VendorExtension or StorageType.VendorExtensionRefund => StorageType.VendorExtension,
            StorageType.AuctionHouseBuy or StorageType.AuctionHouseSell => StorageType.AuctionHouseBuy,
            _ => StorageType.Inventory,
        };
        return ItemInfos.TryGetValue(card, out var signal) ? signal : ItemInfos[card] = new();
    }

    /// <summary>Turns the battery saver on or off.</summary>
    public static Signal<bool> BatterySaverDisplay { get; } = new();

    /// <summary>The number of unread notifications.</summary>
    public static Signal<int> NotificationCount { get; } = new();

    /// <summary>Opens the help at a topic and a page.</summary>
    public static Signal<int, int> OpenHelp { get; } = new();

    /// <summary>Shows the settings, or hides them.</summary>
    public static Signal<bool> SettingsDisplay { get; } = new();

    /// <summary>Shows a mail by its id.</summary>
    public static Signal<uint> OpenMail { get; } = new();
}

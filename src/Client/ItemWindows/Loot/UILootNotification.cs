/*
 * Turns each item notification from the server into a short-lived row with the item's name and
 * icon, and into a chat line. HandleAdd reads the packet, filters it and feeds both outputs. The
 * rows are built by the factory given to _fixedContent, newest first.
 */
using Talveria.Client.Items;
using Talveria.Client.Social;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>Briefly shows each item that the character receives, and adds a line to the chat.</summary>
public sealed class UILootNotification : Panel
{
    static readonly Color s_chatColor = new(51, 153, 255);

    [InGameplayScene(Dock.LootNotices)] static UILootNotification Part() => new() { BlocksPointer = false };

    readonly UIFixedContent<Item> _fixedContent = new(static item => new Row
    {
        Gap = 9, Align = Align.End,
        Children =
        [
            // A wider name would overlap the buff icons.
            new Label(Item.GetNameFull(item, loot: true)) { Look = Look.Text.OnScene, Lines = 2, MaxWidth = 165, TextAlign = Align.End },
            new UIItemSlot(item, 36) { Count = "", IsOnScene = true },
        ],
    })
    {
        Gap = 6, IsNewestFirst = true,
    };

    protected override Element Layout() => _fixedContent;

    protected override void OnCreate() => On(PacketCode.ITEM_NOTIFICATION, HandleAdd);

    void HandleAdd(InPacket packet)
    {
        var item = packet.GetItem();
        var isAlwaysShown = packet.GetBool();
        // Zen is dropped from both the rows and the chat when the player has turned its display
        // off, unless the packet's flag demands it. Other items always pass.
        if (!isAlwaysShown && item.Id == Item.Zen && !LootManager.IsDisplayZen) return;
        _fixedContent.AddItem(item);
        ChatManager.Instance.AddMessage(ChatType.SystemSimple, "", T(1632, "You received {0}.", Item.GetNameFull(item, loot: true)), s_chatColor);
    }
}

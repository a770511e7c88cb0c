using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>A reward in a list. It can't be dragged, and a click opens its info window.</summary>
public class UIItemSlotSimple : UIItemSlot
{
    public UIItemSlotSimple(float size = 48) : base(size) => OnLeftClick = ShowInfo;

    public void Assign(Item item, StorageType storageType)
    {
        SlotGroup = storageType;
        Assign(item);
    }
}

/// <summary>A reward that is locked, ready to claim or claimed.</summary>
public sealed class UIItemSlotSimpleWhitCheck : UIItemSlotSimple
{
    public const byte LOCKED = 0, READY = 1, CLAIMED = 2;

    public void Assign(Item item, byte state)
    {
        Assign(item);
        SetStatus(state);
    }

    /// <summary>Shows a state. Unknown states are ignored.</summary>
    public void SetStatus(byte state)
    {
        if (state > CLAIMED) return;
        IsDim = state == LOCKED;
        IsSelected = state == READY;
        OverlayIcon = state == CLAIMED ? Icon.Check : Icon.None;
    }

    [Gallery]
    static Row Sample() => new()
    {
        Gap = Theme.Gap,
        Children = [.. new[] { LOCKED, READY, CLAIMED }.Select(static state =>
        {
            const ushort PEARL = 7181;

            var slot = new UIItemSlotSimpleWhitCheck();
            slot.Assign(new Item(PEARL, count: 3), state);
            return slot;
        })],
    };
}

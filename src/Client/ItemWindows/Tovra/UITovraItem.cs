using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>A list row for a tovra, with a lock over its icon while it is unavailable. Only the gallery uses it.</summary>
public sealed class UITovraItem(Item? tovra = null) : ItemRow(tovra)
{
    public bool IsLocked => Slot.OverlayIcon == Icon.Lock;

    public void SetLocked(bool value)
    {
        Slot.OverlayIcon = value ? Icon.Lock : Icon.None;
        Slot.IsDim = value;
    }

    [Gallery]
    static Column Sample()
    {
        const ushort BURRLING = 6706, PUP = 6740;

        var locked = new UITovraItem(new Item(PUP));
        locked.SetLocked(true);
        return new() { Width = 324, Children = [new UITovraItem(new Item(BURRLING)), locked] };
    }
}

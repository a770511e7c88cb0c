using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// A slot of a crafting window for one of the player's items. The item stays in its storage. The slot shows its changes, and is
/// cleared when the item is moved or removed.
/// </summary>
public class ChoiceSlot : Stack
{
    readonly Button _unassignButton;
    readonly SlotWatch _watch = new();

    public ChoiceSlot(float size = 84)
    {
        Material = Add(new MaterialSlot(size) { Clicked = () => Clicked?.Invoke(), Slot = { OnRightClick = _ => Unassign() } });
        _unassignButton = Add(new Button(Icon.Close)
        {
            Size = (24, 24), IconSize = 12, Place = Place.On(Corner.TopRight, 6), Visible = false, Clicked = Unassign,
        });
    }

    protected MaterialSlot Material { get; }

    /// <summary>The chosen item and its slot in the storage.</summary>
    public StorageItem? Held { get; private set; }

    public Action? Clicked { get; set; }
    public Action? Emptied { get; set; }

    /// <summary>Called after the item has changed in its storage. <see cref="Held"/> and the icon are already updated.</summary>
    public Action? Changed { get; set; }

    /// <summary>Gives an item from a packet the identity of the one in its slot, so that a replacement is noticed.</summary>
    public static StorageItem LinkToStorage(StorageItem sent)
    {
        if (StorageManager.GetItem(sent) is { } stored && stored.Id == sent.Item?.Id) sent.Item.FirstRecord ??= stored.FirstRecord;
        return sent;
    }

    /// <param name="text">Shown below the item.</param>
    public void Assign(StorageItem item, Caption text)
    {
        Held = LinkToStorage(item);
        _unassignButton.Visible = true;
        Material.Show(item.Item, text);
        _watch.Follow(item, now =>
        {
            if (!Verify()) return;
            Held = item with { Item = now };
            Material.Show(now, text);
            Changed?.Invoke();
        }, Unassign);
    }

    public void Unassign()
    {
        if (Held is null) return;
        UnassignSilently();
        Emptied?.Invoke();
    }

    /// <summary>Whether the item can be used in a request. If it is gone, or another request uses it, the slot is cleared.</summary>
    public bool Verify()
    {
        if (Held?.IsAvailable() == false) Unassign();
        return Held is not null;
    }

    protected void UnassignSilently()
    {
        _watch.Stop();
        Held = null;
        _unassignButton.Visible = false;
        Material.Show(null, T("Choose"));
    }

    protected override void OnCreate() => Own(_watch);
}

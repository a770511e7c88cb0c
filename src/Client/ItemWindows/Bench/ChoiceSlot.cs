using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// A place on a bench for one of the player's items. The item stays in its storage. The place shows its changes, and is emptied
/// when the item moves or goes.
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

    /// <summary>Where the item lies, and the item.</summary>
    public StorageItem? Held { get; private set; }

    public Action? Clicked { get; set; }
    public Action? Emptied { get; set; }

    /// <summary>The item has changed in its storage. <see cref="Held"/> and the picture are up to date by then.</summary>
    public Action? Changed { get; set; }

    /// <summary>
    /// Ties an item that the server named to the very one in the storage, so that another of its kind is not taken for it later.
    /// </summary>
    public static StorageItem Pin(StorageItem named)
    {
        if (StorageManager.GetItem(named) is { } stored && stored.Id == named.Item?.Id) named.Item.Origin ??= stored.Origin;
        return named;
    }

    /// <param name="text">Stands below the item.</param>
    public void Assign(StorageItem item, Caption text)
    {
        Held = Pin(item);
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
        Forget();
        Emptied?.Invoke();
    }

    /// <summary>Whether a request may name the item. If it is gone or on its way elsewhere, the place is emptied.</summary>
    public bool Verify()
    {
        if (Held?.IsAtHand() == false) Unassign();
        return Held is not null;
    }

    protected void Forget()
    {
        _watch.Stop();
        Held = null;
        _unassignButton.Visible = false;
        Material.Show(null, T("Choose"));
    }

    protected override void OnCreate() => Own(_watch);
}

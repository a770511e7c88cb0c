namespace Talveria.Client.Items;

/// <summary>Listens to one slot at a time. Components dispose it through <c>Own</c>.</summary>
public sealed class SlotWatch : IDisposable
{
    IDisposable[] _listeners = [];

    /// <summary>Listens to this slot instead of the previous one. Slots outside the client's storages raise no signals.</summary>
    public void Follow(StorageItem followed, Action<Item> changed, Action emptied, Action<bool>? busy = null)
    {
        Stop();
        if (StorageManager.Get(followed.StorageId) is not { } storage) return;
        _listeners =
        [
            storage.OnItemUpdate.Listen((slot, item) => { if (slot == followed.SlotId) changed(item); }),
            storage.OnItemRemove.Listen(slot => { if (slot == followed.SlotId) emptied(); }),
            storage.OnItemBusy.Listen((slot, value) => { if (slot == followed.SlotId) busy?.Invoke(value); }),
        ];
    }

    public void Stop()
    {
        foreach (var listener in _listeners) listener.Dispose();
        _listeners = [];
    }

    void IDisposable.Dispose() => Stop();
}

namespace Talveria.Client.Items;

/// <summary>Tells what happens to one slot at a time. <c>Own(_watch)</c> ends it with its owner.</summary>
public sealed class SlotWatch : IDisposable
{
    IDisposable[] _listeners = [];

    /// <summary>Tells of this slot from now on, instead of the last one. There is no news of a slot that lies in no storage.</summary>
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

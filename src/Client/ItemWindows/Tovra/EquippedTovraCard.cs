using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// The card of one equipment slot for tovras, with the bonuses of the equipped tovra. The slot is locked until the owner has a tovra of its
/// type. The slot for plain tovras is never locked.
/// </summary>
public sealed class EquippedTovraCard : Card
{
    readonly StorageManager _storage;
    readonly UITovraSlot _slot;
    readonly Label _name = new() { Look = Look.Value, Lines = 1 }, _information = new();

    /// <summary>The type of tovra that fits the slot; 0 is plain.</summary>
    readonly int _type;

    /// <param name="onRightClick">Null for another player's tovras, which cannot be clicked or dragged.</param>
    public EquippedTovraCard(StorageManager storage, int slot, Action<UIItemSlot>? onRightClick = null)
    {
        _storage = storage;
        // The slots are in the reverse order of the types.
        _type = TovraManager.TYPES - 1 - slot;
        Grow = 1;
        Height = 84;
        _slot = onRightClick is null ? new() { Id = slot } : new()
        {
            Id = slot, SlotGroup = StorageType.Tovra, IsDragAndDropEnabled = true, OnLeftClick = UIItemSlot.ShowInfo, OnRightClick = onRightClick,
        };
        Add(new Row { Gap = Theme.WideGap, Children = [_slot, new Column { Grow = 1, Children = [_name, _information] }] });
    }

    protected override bool Clips => true;

    public void Show()
    {
        _slot.ShowStored(_storage);
        _slot.UpdateData();
        var item = _slot.GetItem();
        var isLocked = item is null && _type != 0 && !_storage.HasTovraType(_type);
        _slot.SetLocked(isLocked);
        // A disabled slot still accepts drops, but a busy one does not.
        if (isLocked) _slot.SetBusy(true);
        _slot.Sign = isLocked ? Icon.None : Icon.Paw;
        _information.Color = item is null ? Theme.Ash : Theme.Bone;
        var isForeign = _storage != TovraManager.Instance;
        if (item is null)
        {
            _name.Caption = _type == 0 ? T("Plain tovra") : TovraManager.NameOf(_type);
            _name.Color = isLocked ? Theme.Ash : Theme.Bone;
            var empty = T(1860, "Empty");
            _information.Caption = isLocked && !isForeign ? T("{0}. It opens once you own a tovra of this kind.", empty) : empty;
        }
        else
        {
            _name.ShowName(item);
            // Leaves out the flags and repair price of the player's own tovra: they are on its card, which a click opens.
            _information.Text = ItemToolTipManager.Build(new(item) { AddFlags = isForeign, AddRepair = isForeign }).TrimEnd();
        }
    }
}

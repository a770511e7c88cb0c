using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>A check box to use a talisman in a craft. While the player has none, it is disabled, and a click explains why.</summary>
public sealed class TalismanToggle(ushort itemId, Caption name, Action changed) : Composite, IPointerOver
{
    CheckBox _talismanToggle = null!;
    Picture _icon = null!;
    Pickable _talismanButton = null!;

    public bool Value => _talismanToggle.Value;

    public void TurnOff() => _talismanToggle.SetSilently(false);

    /// <param name="isUsable">Whether the server says that the talisman can be used. If null, the player only needs to have one.</param>
    public void Refresh(bool? isUsable = null)
    {
        var amount = InventoryManager.Instance.GetItemAmount(itemId);
        var canUse = isUsable ?? amount > 0;
        _talismanToggle.Caption = amount > 0 ? T("{0} ({1})", name, amount) : name;
        if (!canUse) TurnOff();
        _talismanToggle.Interactable = canUse;
        _icon.IsGrey = !canUse;
        _talismanButton.Visible = !canUse && amount == 0;
    }

    protected override void OnEnable() => _icon.SetItemIcon(itemId);

    void IPointerOver.OnPointerEnter(PointerEvent e) => UIToolTipManager.Display(this, () => UIItemSlot.Describe(new(itemId), StorageType.None));

    void IPointerOver.OnPointerExit(PointerEvent e) => UIToolTipManager.Hide(this);

    protected override Element Layout() => new Stack
    {
        Padding = (Theme.Gap, 0),
        Children =
        [
            _talismanToggle = new CheckBox(name) { LeadingElement = _icon = new Picture(), Changed = _ => changed() },
            _talismanButton = new Pickable { Clicked = static () => PopUp.Show("", T(1944, "You do not have this talisman.")) },
        ],
    };
}

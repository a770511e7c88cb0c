using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>Whether a talisman goes into a craft. One that the player lacks is off, and says so when it is clicked.</summary>
public sealed class TalismanToggle(ushort itemId, Caption name, Action changed) : Composite
{
    public static readonly Caption NotOwned = T(1944, "You do not have this talisman.");

    CheckBox _toggle = null!;
    Picture _icon = null!;
    Pickable _notOwnedButton = null!;

    public bool Value => _toggle.Value;

    public void TurnOff() => _toggle.SetSilently(false);

    /// <param name="isUsable">Where the server says so; else the bag decides.</param>
    public void Refresh(bool? isUsable = null)
    {
        var isHeld = isUsable ?? InventoryManager.Instance.GetItemAmount(itemId) > 0;
        if (!isHeld) TurnOff();
        (_toggle.Interactable, _icon.IsGrey, _notOwnedButton.Visible) = (isHeld, !isHeld, !isHeld && isUsable is null);
    }

    protected override void OnEnable() => _icon.SetItemIcon(itemId);

    protected override Element Layout() => new Stack
    {
        Padding = (Theme.Gap, 0),
        Children =
        [
            new Row { Gap = Theme.Gap, Children = [_toggle = new CheckBox(name) { Changed = _ => changed() }, _icon = new Picture { Size = (30, 30) }] },
            _notOwnedButton = new Pickable { Clicked = static () => PopUp.Show("", NotOwned) },
        ],
    };
}

using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// The card of the worn mount. A mount is ridden for as long as it is worn, so the buttons do nothing. Only the gallery shows the card.
/// </summary>
public sealed class UIMount(UIWindow window) : Panel
{
    [Stands(Dock.Windows)] static UIWindow Window() => new(T("Mount"), static window => new UIMount(window)) { Kind = WindowKind.Dialog };

    [Gallery] static Sight Sample(Visitor visitor) => visitor.Command("wear 6658").Open<UIMount>();

    ItemBanner _banner = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.Wide,
        Children =
        [
            _banner = new ItemBanner(),
            new Foot(new Button(T("Dismount")) { Name = "ButtonUnmount" }, new Button(Icon.Horse, T("Ride")) { Name = "ButtonMount" }) { IsEven = true },
        ],
    };

    protected override void OnCreate() => Listen(WardrobeManager.OnItemChangeEvent, ShowMount);
    protected override void OnEnable() => ShowMount();

    void ShowMount()
    {
        var mount = WardrobeManager.Instance.GetItem(EquipmentType.MOUNT);
        _banner.Visible = mount is not null;
        if (mount is not null) _banner.Show(mount);
    }

    /// <param name="state">0 closes the card. No other state changes anything.</param>
    public void SetState(byte state)
    {
        if (state == 0) window.Hide();
    }
}

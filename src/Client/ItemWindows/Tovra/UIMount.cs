using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// The window of the equipped mount. Its buttons do nothing, because equipping a mount is enough to ride it. Only the gallery opens it.
/// </summary>
public sealed class UIMount(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)] static UIWindow Window() => new(T("Mount"), static window => new UIMount(window)) { Kind = WindowKind.Dialog };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("wear 6658").Open<UIMount>();

    ItemBanner _banner = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _banner = new ItemBanner(),
            new Footer(new Button(T("Dismount")) { Name = "ButtonUnmount" }, new Button(Icon.Horse, T("Ride")) { Name = "ButtonMount" }) { HasEqualWidths = true },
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

    /// <param name="state">0 closes the window; other states are ignored.</param>
    public void SetState(byte state)
    {
        if (state == 0) window.Hide();
    }
}

/*
 * Declares the window of the tovra card and its elements: the model's stage, the scrolling tooltip
 * and a grid of buttons. Layout keeps the elements in fields that Build fills, shows or hides, so
 * Build can only run after Layout. Equip and unequip share one handler, and the other buttons each
 * start their own server request.
 */
using Talveria.Client.Character;
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UITovraInfo
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Tovra"), static window => new UITovraInfo(window)) { WindowId = WindowId.TovraInfo, Kind = WindowKind.ItemCard };

    [Gallery(World = true)]
    static void Sample(GameDriver driver)
    {
        driver.Command("hero");
        UICharacter.Open(CharacterTab.Tovras);
        driver.Step(1);
        // The keys are copied with ToList because the clicks move tovras, which can change the
        // collection while it is being walked.
        foreach (var slot in TovraManager.Instance.GetItems().Keys.Skip(1).ToList()) driver.RightClick(driver.Slot(StorageType.Tovra, slot));
        driver.Click(driver.Slot(StorageType.Tovra, 0));
        driver.Locate<UITovraInfo>().Click("_evolve");
        driver.Accept();
        driver.Step(0.5);
    }

    /// <summary>
    /// This field and those below are null until Layout assigns them.
    /// </summary>
    TovraPreview _stage = null!;
    ScrollView _lines = null!;
    ToolTipLines _toolTipText = null!;
    Grid _buttons = null!;
    /// <summary>
    /// Build shows either _equip or _unequip, depending on the slot. It disables _repair at full
    /// durability, but hides _upgrade and _evolve when the item lacks their flag.
    /// </summary>
    Button _equip = null!, _unequip = null!, _repair = null!, _upgrade = null!, _evolve = null!, _destroy = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Grow = 1,
        Children =
        [
            _stage = new TovraPreview { Height = 240 },
            _lines = new ScrollView { Grow = 1, Children = [_toolTipText = new ToolTipLines()] },
            _buttons = new Grid
            {
                Columns = 2,
                Gap = Theme.Gap,
                Children =
                [
                    _equip = new Button(Icon.Paw, T("Equip")) { Kind = ButtonKind.Primary, Clicked = HandleClickMove },
                    _unequip = new Button(Icon.Bag, T("Unequip")) { Clicked = HandleClickMove },
                    _upgrade = new Button(Icon.Anvil, T("Upgrade")) { Clicked = HandleClickUpgrade },
                    _evolve = new Button(Icon.Sparkles, T("Evolve")) { Clicked = HandleClickEvolve },
                    _repair = new Button(Icon.Heart, T("Heal")) { Clicked = HandleClickRepair },
                    _destroy = new Button(Icon.Trash, T("Destroy")) { Kind = ButtonKind.Danger, Clicked = HandleClickDestroy },
                ],
            },
        ],
    };
}

/*
 * Lays out the purchase window and the picker in which the player chooses an item for a prize. The
 * purchase layout creates the controls and binds their click handlers, while the handlers for
 * prizes and answers later decide what is visible and enabled. The item button opens the picker,
 * which hands the chosen item back through a callback that sends it to the server. The gallery
 * entries drive these steps from a sample exchange.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

partial class UISpecialEventPurchase
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Prize"), static window => new UISpecialEventPurchase(window)) { Kind = WindowKind.ItemCard };

    [Gallery] static Locator Options(GameDriver driver) => Press(driver, prize: 101, "_optionsButton");
    [Gallery] static Locator Mount(GameDriver driver) => Press(driver, prize: 103, "_optionsButton");
    [Gallery] static Locator Items(GameDriver driver) => Press(driver, prize: 102, "_itemButton");

    /// <summary>
    /// Selects a prize in the sample exchange, then presses a button in its purchase window. The
    /// driver steps before each click, as the click needs what the previous stage has opened.
    /// </summary>
    static Locator Press(GameDriver driver, uint prize, string button)
    {
        var exchange = UISpecialEvent.Sample(driver);
        driver.Step(1);
        exchange.Click($"_prizes/{prize}");
        driver.Step(1).Locate<UISpecialEventPurchase>().Click(button);
        return driver.Locate();
    }

    Showpiece _showpiece = null!;
    Label _nameText = null!;
    ToolTipLines _informationToolTip = null!;
    Remark _nextStep = null!;
    PriceTag _price = null!;
    Button _itemButton = null!, _optionsButton = null!, _purchaseButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Stage(_showpiece = new Showpiece(), _nameText = new Label { Look = Look.Name, Lines = 2, TextAlign = Align.Centre }) { MinHeight = 150 },
            new ScrollView { Grow = 1, Children = [_informationToolTip = new ToolTipLines()] },
            _nextStep = new Remark(Icon.Info) { Color = Theme.Amber },
            new Row
            {
                Gap = Theme.Gap,
                Children =
                [
                    _itemButton = new Button(Icon.Sword, T("Choose an item")) { Grow = 1, Clicked = HandleClickItemBuild },
                    _optionsButton = new Button(Icon.Sliders, T("Options")) { Grow = 1, Clicked = HandleClickOptionBuild },
                ],
            },
            _price = new PriceTag(),
            _purchaseButton = new Button(T("Buy")) { Kind = ButtonKind.Primary, Clicked = HandleClickPurchase },
        ],
    };
}

/// <summary>The window for choosing the item of a prize. It shows one item at a time.</summary>
public sealed class UISpecialEventItemSelect(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Choose an item"), static window => new UISpecialEventItemSelect(window)) { Kind = WindowKind.Picker };

    Showpiece _itemSelectIcon = null!;
    ToolTipLines _informationToolTip = null!;
    UISwitchSelect _itemSelectSwitch = null!;
    Button _acceptButton = null!;

    /// <summary>
    /// Each call replaces both handlers, so they work on the list and callback of the latest call.
    /// </summary>
    public void Show(IEnumerable<Item> offered, Action<Item> chosen)
    {
        // Items without a name are dropped before the captions are built, so a switch index counts
        // only the named ones: of A, an unnamed item and B, index 1 is B.
        var items = offered.Where(static item => Item.GetNameSimple(item) != "").ToList();
        _itemSelectSwitch.Options = [.. items.Select(static item => (Caption)Item.GetNameSimple(item))];
        // Changed may still hold the handler of an earlier call here, with that call's list, so
        // the index is set silently and the first item is described directly.
        _itemSelectSwitch.SetSilently(0);
        _itemSelectSwitch.Changed = index => Describe(items[index]);
        Describe(items.FirstOrDefault());
        _acceptButton.Clicked = () =>
        {
            // An empty list only closes the window, since there is no item to hand over.
            window.Hide();
            if (items.Count > 0) chosen(items[_itemSelectSwitch.SelectedIndex]);
        };
    }

    /// <summary>
    /// Null, from an empty list, clears the picture and tooltip of the previous item.
    /// </summary>
    void Describe(Item? item)
    {
        _itemSelectIcon.Show(item is null ? [] : [item]);
        _informationToolTip.Show(item is null ? new() : ItemToolTipManager.Describe(new(item, StorageType.SpecialEvent)));
    }

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Stage(_itemSelectIcon = new Showpiece()) { MinHeight = 150 },
            _itemSelectSwitch = new UISwitchSelect(),
            new ScrollView { Grow = 1, Children = [_informationToolTip = new ToolTipLines()] },
            new Footer(_acceptButton = new Button(T("Choose")) { Kind = ButtonKind.Primary }),
        ],
    };
}

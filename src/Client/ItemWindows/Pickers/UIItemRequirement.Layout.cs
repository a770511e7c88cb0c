/*
 * Builds the window in which the player ticks one of their items to meet a requirement: the
 * requirement text on top, then the candidates or a note that there are none, then the button that
 * sends the choice. ShowList fills these controls and hides the ones without content. The picker's
 * _tickedItem is the single source of the tick, which rows change through Tick and read back in
 * Show.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UIItemRequirement
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Choose an item"), static window => new UIItemRequirement(window)) { Kind = WindowKind.Picker };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        const ushort SWORD = 1, PEARL = 7181;

        var own = from storage in new[] { StorageType.Inventory, StorageType.Wardrobe }
                  from held in StorageManager.HeldIn(storage).Take(5)
                  select held;
        // Fills the window without a request, so only the display can be tried: HandleClickSelect
        // returns early while _request is null. Two requirements are passed because "One of these"
        // appears only above more than one line.
        UIWindow.Open<UIItemRequirement>()!.ShowList([DescribeOne(PEARL, level: 0, amount: 3, options: 0), DescribeOne(SWORD, level: 4, amount: 1, options: 2)], [.. own]);
        driver.Step(1);
        return driver.Locate<UIItemRequirement>().Click("UIItemRequirementElement");

        static string DescribeOne(ushort item, byte level, int amount, byte options) => Describe(groupType: 0, item, level, amount, options);
    }

    Card _requirements = null!;
    Label _oneOfThese = null!, _requirementsText = null!;
    VirtualList<StorageItem> _itemsScrollRect = null!;
    EmptyState _itemsEmptyText = null!;
    Button _buttonSelect = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Grow = 1,
        Children =
        [
            _requirements = new Card(new ScrollView
            {
                MaxHeight = 126, Children = [_oneOfThese = new Label(T("One of these")) { Look = Look.Quiet }, _requirementsText = new Label()],
            }),
            _itemsEmptyText = new EmptyState(Icon.Bag, T("You have no item that fits")),
            _itemsScrollRect = new(_ => new UIItemRequirementElement(this)) { EstimatedRowHeight = 54, Gap = 3, Grow = 1, Key = static held => held.Identity },
            new Footer(_buttonSelect = new Button(T("Choose")) { Kind = ButtonKind.Primary, Clicked = HandleClickSelect }) { HasEqualWidths = true },
        ],
    };

    sealed class UIItemRequirementElement : ItemRow, IRow<StorageItem>
    {
        readonly UIItemRequirement _picker;
        StorageItem? _candidate;

        /// <summary>
        /// Ticking a row passes its candidate to the picker, and unticking passes null, which
        /// disables the button. The lambda reads _candidate at the time of the click, so it follows
        /// whatever item the row shows by then.
        /// </summary>
        public UIItemRequirementElement(UIItemRequirement picker)
        {
            _picker = picker;
            HasCheckBox = true;
            Changed = isOn => picker.Tick(isOn ? _candidate : null);
        }

        public void Show(StorageItem candidate)
        {
            _candidate = candidate;
            Show(candidate.Item!);
            Line = candidate.StorageId == StorageType.Wardrobe ? T(2756, "Equipped") : default;
            // The tick is derived from the picker each time, so ticking one row clears the
            // previous one once Tick refreshes the list. Raising Changed from here would call Tick
            // again in the middle of that refresh.
            SetSilently(candidate == _picker._tickedItem);
        }
    }
}

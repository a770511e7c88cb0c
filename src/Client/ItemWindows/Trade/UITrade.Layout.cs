/*
 * Builds the trade window: both offers, the hint or warning and the buttons on one side, the
 * player's own inventory on the other. Each offer is a Side, which is reused from trade to trade
 * and reset by Begin. Layout stores the elements in fields, and the packet handlers of the class
 * update them through IsWarningVisible, IsAccepted and Coins. The other player's slots are plain
 * item slots filled from packets, while the player's own offer is a view of the Trade01 storage.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

partial class UITrade
{
    /// <summary>
    /// Both offers use the same grid measures. Six slots of 48 take 288 of the column's width of
    /// 348, which leaves 60 for gaps and edges.
    /// </summary>
    const int COLUMNS = 6, SLOT = 48;

    /// <summary>
    /// The accept button switches between s_accept and s_holdOn. The latter appears once the player
    /// has accepted, and also after the other offer has changed.
    /// </summary>
    static readonly Caption s_title = T(202, "Trade"), s_accept = T(284, "Accept"), s_holdOn = T(285, "Hold on");

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(s_title, static window => new UITrade(window))
    {
        Name = "Trade", WindowId = WindowId.Trade, Size = WindowSize.Wide, ShowsInventory = true,
        DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("coins 60000").Command("trade").Accept();
        var trade = driver.Locate<UITrade>();
        for (var slot = 0; slot < 2; slot++) driver.RightClick(driver.Slot(StorageType.Inventory, slot));
        trade.Click("_offerCoins");
        // The amount stays below the 60000 of the first command.
        driver.Type("UITradeMoney/_zenInputField", "50000");
        driver.Click("UITradeMoney/_confirm");
        driver.Step(1);
        return trade;
    }

    Side _theirs = null!, _mine = null!;
    /// <summary>
    /// The index is the slot number that the server sends. ShowTargetItem looks it up here and
    /// ignores numbers outside the array.
    /// </summary>
    UIItemSlot[] _targetSlots = null!;
    Remark _hint = null!, _warning = null!;
    Button _acceptButton = null!;
    /// <summary>
    /// Created after the grid of the player's own offer. That grid's right-click handler must
    /// therefore stay a lambda, which reads the field only when clicked.
    /// </summary>
    InventoryTabs _own = null!;

    protected override Element Layout() => new Row
    {
        Grow = 1,
        Spread = Spread.Between,
        AlignChildren = Align.Stretch,
        Children =
        [
            new Column
            {
                Width = 348,
                Gap = 9,
                Children =
                [
                    _theirs = new Side(new Grid
                    {
                        Columns = COLUMNS,
                        Gap = Theme.Gap,
                        Cell = (SLOT, SLOT),
                        Children = _targetSlots = [.. Enumerable.Range(0, TradeManager.Instance.MaxItems).Select(static id =>
                            new UIItemSlot(SLOT) { Id = id, SlotGroup = StorageType.Trade02, OnLeftClick = UIItemSlot.ShowInfo })],
                    }),
                    _mine = new Side(
                        new StorageGrid(StorageType.Trade01, COLUMNS, SLOT) { OnRightClick = slot => _own.TakeBack(slot) },
                        new Button(T("Offer coins")) { Name = "_offerCoins", Icon = Icon.Coins, Clicked = () => UIWindow.Open<UITradeMoney>(this) }),
                    _hint = new Remark(Icon.Mouse, T("Drag or right-click what you offer.")),
                    _warning = new Remark(Icon.Warn, T("The other offer has changed. Look again.")) { Color = Theme.Bad, Visible = false },
                    new Spacer(),
                    new Row
                    {
                        Gap = Theme.WideGap,
                        Children =
                        [
                            new Button(Phrase.Cancel) { Width = 168, Clicked = window.Hide },
                            _acceptButton = new Button(s_accept) { Width = 168, Kind = ButtonKind.Primary, Clicked = HandleClickAccept },
                        ],
                    },
                ],
            },
            _own = new InventoryTabs(window),
        ],
    };

    /// <summary>Shows the warning about the other offer in place of the hint.</summary>
    bool IsWarningVisible
    {
        // Exactly one of the two remarks is visible after each call, so they share one place.
        set
        {
            _warning.Visible = value;
            _hint.Visible = !value;
        }
    }

    /// <summary>The name, offer and acceptance of one player.</summary>
    sealed class Side : Card
    {
        readonly Portrait _portrait = new(size: 30);
        /// <summary>
        /// The name comes from another player, so it is shown as plain text without interpreting
        /// markup.
        /// </summary>
        readonly Label _name = new() { Look = Look.Name, Lines = 1, IsPlainText = true, Grow = 1 };
        readonly Label _open = new(T("Not yet accepted")) { Look = Look.Quiet, Lines = 1 };
        readonly Chip _mark = new(T("Accepted"), Theme.Good, Icon.Check) { Visible = false };

        /// <summary>
        /// The actions stand behind the spacer, at the far end from the coins. The other player's
        /// side passes none.
        /// </summary>
        public Side(Grid slots, params Element[] actions) => Add(new Column
        {
            Gap = 9,
            Children =
            [
                new Row { Gap = 9, Children = [_portrait, _name, _open, _mark] },
                slots,
                new Row { Height = 36, Children = [Coins, new Spacer(), .. actions] },
            ],
        });

        public UICurrency Coins { get; } = new();
        /// <summary>
        /// Read back from the label, for the question about items that the player has not looked
        /// at.
        /// </summary>
        public string PlayerName => _name.Text;

        public bool IsAccepted
        {
            // The chip and the quiet label exclude each other, and the edge returns to its default
            // when an acceptance is cleared.
            set
            {
                _mark.Visible = value;
                _open.Visible = !value;
                Edge = value ? Theme.Good : default;
            }
        }

        /// <summary>
        /// Clears what the last trade left on this side: the acceptance goes and the coins start at
        /// 0 in the given currency.
        /// </summary>
        public void Begin(string name, Item currency)
        {
            _name.Text = name;
            IsAccepted = false;
            // The player's own class is known directly. The other player's is looked up among the
            // units in view.
            _portrait.Show(name == UserManager.Name ? CharacterManager.ClassData : FindClass(name));
            Coins.SetPrice(currency, 0);
        }

        /// <summary>
        /// Gives null if no player of exactly that name is in view, so the portrait must cope
        /// without a class.
        /// </summary>
        static CharacterClassData? FindClass(string name) =>
            ViewportManager.UnitList.OfType<WorldPlayer>().FirstOrDefault(player => player.Name == name)?.ClassData;
    }
}

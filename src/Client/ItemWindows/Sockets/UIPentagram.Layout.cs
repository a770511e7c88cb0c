/*
 * Builds the pentagram window: the ring of sockets on the left, and on the right a column where
 * the details of the selected item and the list of fitting errtels take turns. Layout calls Ring
 * while it builds the stage, and together they set the fields that the handlers of the panel use.
 * A click on a socket goes to HandleClickErrtel, and a click on a row of the list to
 * HandleSelectErrtelList.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UIPentagram
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Pentagram"), static window => new UIPentagram(window))
    {
        Size = WindowSize.Wide, Help = new(HelpTopic.CRAFTS, CraftPanel.SOCKETS_HELP), DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("hero");
        // First throws if the inventory holds no pentagram, so this relies on the command before
        // it.
        Channels.ItemPentagram.Invoke(StorageManager.HeldIn(StorageType.Inventory).First(static held => held.Item!.Kind2 == ItemKind2.PENTAGRAM));
        driver.Step(0.5);
        return driver.Locate<UIPentagram>();
    }

    [Gallery] static Locator Errtels(GameDriver driver) => Sample(driver).Click("_errtelSlot2");

    Stage _stage = null!;
    UIItemSlot _pentagramSlot = null!;
    /// <summary>
    /// The index of a slot is also its Id and the number of its socket. UpdateItem and Select rely
    /// on this.
    /// </summary>
    UIPentagramErrtel[] _errtelSlot = null!;
    ScrollView _information = null!;
    Label _name = null!;
    ToolTipLines _informationText = null!;
    /// <summary>
    /// Takes turns with _information. Layout hides neither, so Select has to run before the window
    /// is shown.
    /// </summary>
    Column _errtelListPanel = null!;
    Rows<StorageItem> _errtelList = null!;
    Button _removeButton = null!;

    protected override Element Layout() => new Row
    {
        Grow = 1,
        Gap = Theme.Margin,
        AlignChildren = Align.Stretch,
        Children =
        [
            _stage = new Stage(Ring(), new Label(T("Click a socket to unlock or fill it.")) { Look = Look.Quiet, Lines = 1 }) { Width = 348 },
            new Column
            {
                Grow = 1,
                Gap = Theme.WideGap,
                Children =
                [
                    _information = new ScrollView
                    {
                        Grow = 1, Children = [_name = new Label { Look = Look.Name, Lines = 2 }, _informationText = new ToolTipLines()],
                    },
                    _errtelListPanel = new Column
                    {
                        Grow = 1,
                        Gap = Theme.Gap,
                        Children =
                        [
                            new SectionHead(T("Errtels that fit")),
                            new ScrollView
                            {
                                Grow = 1, Children = [_errtelList = new(_ => new UIPentagramErrtelList(HandleSelectErrtelList)) { Gap = 3 }],
                            },
                        ],
                    },
                    new Footer(_removeButton = new Button(T("Take out")) { Clicked = HandleClickRemoveErrtel }),
                ],
            },
        ],
    };

    SocketRing Ring()
    {
        // Each call of the lambda has its own socket, so every click handler keeps the number of
        // its slot.
        _errtelSlot =
        [
            .. Enumerable.Range(0, PentagramSocketType.MAX).Select(socket => new UIPentagramErrtel
            {
                Id = socket, TakesEmptyClicks = true, OnLeftClick = _ => HandleClickErrtel((byte)socket),
            }),
        ];
        var ring = new SocketRing(_pentagramSlot = new UIItemSlot(72) { OnLeftClick = _ => Select(null) }, _errtelSlot);
        // Runs after the ring is made, because it reads the places of the slots. A socket at (100,
        // 20) gets its pips at (100, 61).
        foreach (var slot in _errtelSlot)
        {
            var place = slot.Place.Position;
            ring.Add(slot.Ranks).Place = Place.On(Corner.Centre, place.X, place.Y + 41);
        }
        return ring;
    }
}

/// <summary>A socket of a pentagram: locked, empty with a faded icon of the errtel that fits, or filled.</summary>
public sealed class UIPentagramErrtel : UIItemSlot
{
    readonly Picture _emptyIcon;

    public UIPentagramErrtel() => _emptyIcon = Add(new Picture { Size = (42, 42), IsGrey = true, Color = Color.White.Fade(.35f) });

    /// <summary>The number of ranks of the errtel, shown below the socket.</summary>
    public Pips Ranks { get; } = new(0, ItemDefine.MAX_ERRTEL_RANK) { Color = Theme.Good };

    /// <param name="errtel">The content of the socket. Null while the socket is locked.</param>
    /// <param name="fitting">The errtel that fits the socket, if the server has sent it.</param>
    public void Show(PentagramErrtel? errtel, Item? fitting)
    {
        // Comes first, since IsAssigned is read below. A locked and an empty socket both assign
        // null, which hides the pips.
        Assign(errtel?.Item);
        Ranks.Visible = IsAssigned;
        // Only keys below MAX_ERRTEL_RANK count: the keys 0 and 1 give two pips. A locked socket
        // gives 0.
        Ranks.Value = errtel?.Data.Keys.Count(static rank => rank < ItemDefine.MAX_ERRTEL_RANK) ?? 0;
        // The pattern fails for a null errtel, so a locked socket shows its lock without the faded
        // icon.
        _emptyIcon.Visible = errtel is { Item: null } && fitting is not null;
        if (_emptyIcon.Visible) _emptyIcon.SetItemIcon(fitting);
        // While the fitting errtel is unknown, a gem takes the place of the faded icon.
        var emptyIcon = fitting is null ? Icon.Gem : Icon.None;
        Sign = errtel is null ? Icon.Lock : emptyIcon;
    }
}

/// <summary>An errtel in the inventory, with the options of its ranks.</summary>
public sealed class UIPentagramErrtelList(Action<StorageItem> chosen) : OwnItemRow(chosen)
{
    /// <summary>
    /// A rank without an option gives no line. The index counts from 0, but the rank in the text
    /// comes from the data table, where index 0 is looked up as rank 1.
    /// </summary>
    protected override IEnumerable<string> Describe(Item item) =>
        from index in Enumerable.Range(0, item.ErrtelOptions.Count)
        let rank = ErrtelRank.Of(item, index)
        where rank.Option is not null
        select $"{ErrtelRank.Name(rank.Option!.Rank, rank.Level)} - {ErrtelRank.Describe(rank.Option, rank.Level)}";
}

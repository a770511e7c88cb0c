/*
 * Keeps a dialog in step with the server's view of whether a rebirth is possible. The same packet
 * answers both the use of the talisman and the refreshes that this panel requests when the
 * player's funds change, so a counter of awaited answers tells the two apart. HandleInformation
 * fills the text, rewards and button from each answer, and opens the window only for one that was
 * not a refresh. Accept asks for confirmation, sends the request and hides the window.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

/// <summary>Shows the conditions and rewards of a rebirth. Opens when the server answers the use of a rebirth talisman.</summary>
public sealed class UIRebirth(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Rebirth"), static window => new UIRebirth(window))
    {
        Kind = WindowKind.Dialog, DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("level 150").Command("coins 500000").UseTicket<UIRebirth>(Item.RebornTalisman());

    ToolTipLines _informationText = null!;
    Column _rewards = null!;
    Rows<Item> _items = null!;
    Button _acceptButton = null!;
    Remark _notYet = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Stage(new Picture(ItemArt.Charm.Sprite) { Size = (72, 72) }) { Height = 114, Glow = Theme.Amber },
            _informationText = new ToolTipLines(),
            _rewards = new Column
            {
                Gap = Theme.Gap,
                Children =
                [
                    new SectionHead(T("Rewards")),
                    new ScrollView
                    {
                        MaxHeight = 126, Children = [_items = new(static item => new UIItemSlot(item, 57)) { Columns = 5, Gap = Theme.Gap }],
                    },
                ],
            },
            _notYet = new Remark(Icon.Warn, T("You do not meet all the conditions yet.")) { Color = Theme.Bad },
            Footer.ForDialog(window, _acceptButton = new Button(T("Be reborn")) { Kind = ButtonKind.Primary, Clicked = Accept }),
        ],
    };

    /// <summary>Counts the answers that only refresh an open window. All others open it.</summary>
    readonly AwaitedAnswers _updates = new();

    protected override void OnCreate()
    {
        On(PacketCode.RESET_INFORMATION, HandleInformation);
        WhenFundsChange(window, () =>
        {
            // Counted before the request is sent, so that its answer is recognised as a refresh
            // and not taken for a newly used talisman.
            _updates.Add();
            SendRequest(PacketCode.RESET_INFORMATION);
        });
    }

    void HandleInformation(InPacket packet)
    {
        // Taken before any return, so that an ignored answer also leaves the count. Otherwise the
        // next use of a talisman would pass for a refresh and the window would not open.
        var isUpdate = _updates.Take();
        // A refresh may be answered after the player has closed the window, and must not bring it
        // back.
        if (isUpdate && !window.IsOpen) return;
        var canAccept = packet.GetBool();
        // Each call of Number reads the next integer of the packet, so these five lines must keep
        // their order.
        var points = Number();
        var neededLevel = Number();
        var maxRebirths = Number();
        var price = Number();
        var firstLevel = Number();
        // The placeholders follow the argument list, not the order in the text: {0} is the current
        // number of rebirths, {4} the level to begin at and {5} the maximum.
        string information = T(1451,
            "You begin again at level {4}, as a newcomer.\n\nRebirths: {0} of {5}\nLevel needed: {1}\nCoins needed: {2}\nPoints for each rebirth: {3}",
            CharacterManager.Resets, neededLevel, price, points, firstLevel, maxRebirths);
        var lines = new ToolTipText();
        foreach (var line in information.Split('\n')) lines.Line(line);
        _informationText.Show(lines);
        // Takes the rest of the packet as items, so it must come after all other reads. With no
        // items left, the whole reward section is hidden below.
        _items.Fill(packet.ReadToEnd(ItemPackets.GetItem));
        _acceptButton.Interactable = canAccept;
        _notYet.Visible = !canAccept;
        _rewards.Visible = _items.Count > 0;
        if (!isUpdate) window.Show();

        string Number() => CurrencyConverter.ConvertToString(packet.GetInt32());
    }

    /// <summary>
    /// The issue check reads the state of the accept button, which follows the server's latest
    /// answer, and gives the text of the remark as the reason while the button is disabled.
    /// </summary>
    void Accept() => Confirm(T(1450, "Your character starts again at the first level, and keeps its skills and items. Gear that you take off then asks for its level again. Do you want that?"), () =>
    {
        // The window may have closed while the question was showing; nothing is sent then.
        if (!window.IsOpen) return;
        OutPacket.SendSimple(PacketCode.RESET_REQUEST);
        window.Hide();
    }, acceptText: T("Be reborn"), findIssue: () => _acceptButton.Interactable ? default : _notYet.Text.Caption);
}

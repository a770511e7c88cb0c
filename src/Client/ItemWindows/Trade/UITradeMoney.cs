/*
 * Sends the coins that the player offers in a trade to the server. Each opening refreshes the
 * purse and clears the field. The button and Submitted share one handler, which sends the amount
 * and hides the window.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>Asks how many coins the player offers. An empty field means none.</summary>
sealed class UITradeMoney(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)] static UIWindow Window() => new(T("Offer coins"), static window => new UITradeMoney(window)) { Kind = WindowKind.Dialog };
    [Gallery] static Locator Sample(GameDriver driver) => driver.Open<UITradeMoney>();

    UICurrency _held = null!;
    TextField _zenInputField = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Card(new StatRow(T("In your purse"), _held = new UICurrency())),
            _zenInputField = new TextField(T("How many"))
            {
                Placeholder = "0", Accepts = char.IsAsciiDigit, IsAmount = true, Limit = 18, Submitted = HandleClickAcceptMoney,
            },
            Footer.ForDialog(window, new Button(T("Offer")) { Name = "_confirm", Kind = ButtonKind.Primary, Clicked = HandleClickAcceptMoney }),
        ],
    };

    protected override void OnCreate()
    {
        WhenOpened(window, () =>
        {
            ShowPurse();
            _zenInputField.Text = "";
            _zenInputField.TakeFocus();
        });
        // Redraws the purse alone, so an amount being typed survives a change of funds.
        WhenFundsChange(window, ShowPurse);
    }

    void ShowPurse() => _held.SetPrice(Item.Coins, InventoryManager.Instance.Coins);

    void HandleClickAcceptMoney()
    {
        // Both ways to confirm end here, so a call after the window is hidden must not send
        // another offer.
        if (!window.IsOpen) return;
        // TryParse fails on an empty field, which sends 0. Eighteen digits fit into a long, whose
        // maximum has nineteen.
        OutPacket.Create(PacketCode.TRADE_MONEY_SET).AddInt64(long.TryParse(_zenInputField.Text, out var amount) ? amount : 0).Send();
        window.Hide();
    }
}

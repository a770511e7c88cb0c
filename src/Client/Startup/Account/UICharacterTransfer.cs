/*
 * Gives the current character to the account whose number the player enters. A channel shows the
 * window, Open prepares the input, and Transfer checks the number, asks for confirmation and sends
 * the request. A successful answer sets _isDone, and IsBusy then blocks further attempts from this
 * panel.
 */
using System.Globalization;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Startup;

/// <summary>Transfers the player's character to another account.</summary>
public sealed class UICharacterTransfer(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Give the character away"), static window => new UICharacterTransfer(window))
    {
        Name = "UICharacterTransfer", Kind = WindowKind.Dialog,
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Open<UICharacterTransfer>();

    static readonly ResultTexts s_results = new() { { 3, T(1584, "The other account has no free place for this character.") } };

    TextField _accountInput = null!;
    Button _transferButton = null!;

    /// <summary>The character was transferred, so no further transfer is possible.</summary>
    bool _isDone;

    /// <summary>
    /// True while an answer is pending and for good after a success. It is checked at opening,
    /// before the question and again after it.
    /// </summary>
    bool IsBusy => _isDone || Request.IsWaiting(this);

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Stage(new Picture(ItemArt.NameTag.Sprite) { Size = (72, 72) }) { Height = 96 },
            new Label(T("The character leaves this account for good. The new owner finds the number under Account in the menu.")),
            _accountInput = new TextField(T("Number of the other account"))
            {
                Limit = 10, Accepts = char.IsAsciiDigit, Submitted = Transfer, Changed = _ => _accountInput.Error = default,
            },
            Footer.ForDialog(window, _transferButton = new Button(T("Give away")) { Kind = ButtonKind.Danger, Clicked = Transfer }),
        ],
    };

    protected override void OnCreate()
    {
        Listen(Channels.CharacterTransferDisplay, window.Show);
        WhenOpened(window, Open);
        // A refusal leaves _isDone false, so the player can try again.
        On(PacketCode.CHARACTER_TRANSFER, packet => _isDone = s_results.CheckResult(packet));
    }

    void Open()
    {
        _accountInput.Error = default;
        // Without a character in the world, or while busy, the input is neither emptied nor
        // focused.
        if (IsBusy || ViewportManager.Me is not { } me) return;
        if (me.IsSafe())
        {
            _accountInput.SetTextSilently("");
            _accountInput.TakeFocus();
        }
        // The window stays open, because the player can still walk to a safe place. The server checks it.
        else PopUp.Show("", T(1513, "You can only do this in a safe place."));
    }

    void Transfer()
    {
        if (IsBusy) return;
        // Ten digits can still exceed a uint: 4294967295 is accepted, 4294967296 is not. An empty
        // input fails here too, so the error text is chosen by whether anything was entered.
        if (!uint.TryParse(_accountInput.Text, NumberStyles.None, CultureInfo.InvariantCulture, out var account))
        {
            _accountInput.Error = _accountInput.Text == "" ? T("Please enter the number.") : T("No account has so high a number.");
            return;
        }
        Confirm(QuestionAbout(T(1533, "Do you really want to give this character to the other account?"), UserManager.Name.ToSafeName()), () =>
        {
            // The answer to an earlier request may have arrived since, and a transfer cannot be undone.
            if (!window.IsOpen || IsBusy) return;
            window.Hide();
            // The number was parsed before the question, so what is sent is what the player
            // confirmed.
            SendRequest(PacketCode.CHARACTER_TRANSFER, packet => packet.AddUInt32(account));
        }, isDanger: true, acceptText: T("Give away"));
    }
}

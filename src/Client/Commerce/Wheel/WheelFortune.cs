/*
 * Keeps the wheel window in step with the server and takes a spin from request to finish.
 * WHEEL_FORTUNE_OPEN tells whether the wheel is closed, and WHEEL_FORTUNE_INFO brings the data and
 * opens the window unless it answers an update requested here. A successful spin answer starts the
 * animation, and EndSpin reports its end. Meanwhile _spinning holds back updates and further
 * spins; afterwards _available, as last sent by the server, decides whether the buttons work.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>Sells spins of the wheel of fortune. The server chooses the prize; the client animates the wheel and reports when it has stopped.</summary>
public sealed partial class WheelFortune(UIWindow window) : Panel
{
    static readonly ResultTexts s_spinTexts = new()
    {
        { 1, T(2993, "The wheel has stopped turning for now.") },
        { 2, T(2994, "You do not have enough for a spin.") },
        { 3, T(2995, "The wheel is still turning.") },
        { 4, T(2996, "The wheel has no prize for you right now.") },
        { 5, T(2287, Phrase.Failed) },
    };

    Item _currency = Item.Coins;
    long _price;
    bool _spinning, _available;

    /// <summary>Whether the wheel has closed while the window is open. Each request would then show the message about it again.</summary>
    bool _isClosed;

    /// <summary>Pending answers that only update the window. Any other answer opens it.</summary>
    readonly AwaitedAnswers _updates = new();

    protected override void OnCreate()
    {
        On(PacketCode.WHEEL_FORTUNE_OPEN, HandleOpen);
        On(PacketCode.WHEEL_FORTUNE_INFO, HandleWheelData);
        On(PacketCode.WHEEL_FORTUNE_SPIN, HandleSpin);
        WhenClosed(window, HandleClosed);
        WhenFundsChange(window, AskForUpdate);
    }

    void AskForUpdate()
    {
        if (_spinning || _isClosed) return;
        _updates.Add();
        SendRequest(PacketCode.WHEEL_FORTUNE_OPEN);
    }

    /// <summary>
    /// WheelFortuneButton handles the same packet and shows the message. Here a closed wheel
    /// discards the pending updates, or the data after a later click would pass for an update and
    /// not open the window.
    /// </summary>
    void HandleOpen(InPacket packet)
    {
        // Whether the wheel can be opened, which only matters to its button.
        packet.Skip(sizeof(bool));
        _isClosed = packet.GetUInt8() == WheelFortuneButton.CLOSED;
        // No data follows.
        if (_isClosed) _updates.Clear();
    }

    void HandleWheelData(InPacket packet)
    {
        // Taken even if the window has closed meanwhile, so that the late answer is used up and
        // does not reopen it.
        var isUpdate = _updates.Take();
        if (isUpdate && !window.IsOpen) return;
        if (!isUpdate) window.Show();
        _isClosed = false;
        _currency = packet.GetItem();
        var balance = packet.GetInt64();
        _price = packet.GetInt64();
        _available = packet.GetBool();
        // Needs the new _currency and _price, so it follows their reading.
        ShowBalance(balance);
        _disclaimerText.Text = packet.GetString();
        _startDate.Text.Caption = T(2991, "From {0}", packet.GetString());
        _endDate.Text.Caption = T(2992, "Until {0}", packet.GetString());
        // The id is the position on the wheel. Ids beyond its positions are skipped, and positions
        // that are not sent keep their prize.
        var slots = packet.List(packet.GetInt32(), static slot => (slot.GetUInt8(), slot.GetString(), slot.GetItem(), slot.GetInt64()));
        foreach (var (id, url, item, amount) in slots) _wheel.Items.ElementAtOrDefault(id)?.Load(url, item, amount);
        SetSpinButtonState(_available && !_spinning);
    }

    /// <summary>
    /// A balance equal to the price is enough: the hint shows at 99 of 100, but not at 100. It does
    /// not affect the buttons.
    /// </summary>
    void ShowBalance(long balance)
    {
        _balanceText.SetPrice(_currency, balance);
        _priceText.SetPrice(_currency, _price, balance);
        _tooLittle.Visible = balance < _price;
    }

    void SetSpinButtonState(bool state) => _spinButton.Interactable = _wheel.Hub.Interactable = state;

    void HandleClickSpin()
    {
        if (!_spinning) Request.Send(this, isWaiting => SetSpinButtonState(!isWaiting && _available), OutPacket.Create(PacketCode.WHEEL_FORTUNE_SPIN));
    }

    void HandleSpin(InPacket packet)
    {
        if (!window.IsOpen || !s_spinTexts.CheckResult(packet)) return;
        var index = packet.GetUInt8();
        ShowBalance(packet.GetInt64());
        _available = packet.GetBool();
        _spinning = true;
        // The callback in HandleClickSpin can enable the buttons when the wait ends, so a started
        // spin has to disable them here.
        SetSpinButtonState(false);
        _wheel.Spin(index, EndSpin);
    }

    void EndSpin()
    {
        _spinning = false;
        _wheel.Stop();
        OutPacket.SendSimple(PacketCode.WHEEL_FORTUNE_SPIN_FINISH);
        SetSpinButtonState(_available);
    }

    void HandleClosed()
    {
        // Closing in the middle of a spin ends it early, so the server gets the finish before the
        // close.
        if (_spinning) EndSpin();
        OutPacket.SendSimple(PacketCode.WHEEL_FORTUNE_CLOSE);
    }
}

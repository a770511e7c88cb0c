using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>Exchanges tickets for season experience. The server previews the resulting level for each amount.</summary>
public sealed partial class UISeasonPassTickets(UIWindow window) : Panel
{
    /// <summary>The kinds of request: all data of the tickets, or only the level after an exchange.</summary>
    public const byte FULL = 0, PREVIEW = 1;

    /// <param name="Experience">Season experience per ticket.</param>
    /// <param name="Amount">How many tickets the player holds.</param>
    /// <param name="MaxAmount">How many can be exchanged at once.</param>
    sealed record UseTicketData(Item Item, int Experience, long Amount, long MaxAmount);

    List<UseTicketData> _useTicketData = [];
    int _useTicketSelected;

    /// <summary>Whether the server allows the previewed exchange.</summary>
    bool _useTicketAvailable;

    UseTicketData? Selected => _useTicketData.ElementAtOrDefault(_useTicketSelected);

    protected override void OnCreate()
    {
        On(PacketCode.SEASON_PASS_USE_TICKET_INFORMATION, HandleTicketUseInformation);
        On(PacketCode.SEASON_PASS_USE_TICKET, packet =>
        {
            if (!packet.GetSuccess() || !window.IsOpen) return;
            SelectUseTicketData(_useTicketSelected, amount: 0);
            RequestUseTicketInformation();
        });
        WhenFundsChange(window, RequestUseTicketInformation);
    }

    public void Show(SeasonLevel level)
    {
        _useTicketData = [];
        _useTicketAvailable = false;
        SelectUseTicketData(0);
        _notEnough.Alpha = 0;
        _minusButton.Visible = _plusButton.Visible = _levelSpinner.Visible = false;
        level.Show(_levelBadge, _experienceBar);
        RequestUseTicketInformation();
    }

    /// <summary>Requests all data of the tickets.</summary>
    void RequestUseTicketInformation() => SendRequest(PacketCode.SEASON_PASS_USE_TICKET_INFORMATION, static packet => packet.AddUInt8(FULL));

    void HandleTicketUseInformation(InPacket packet)
    {
        if (!window.IsOpen) return;
        if (packet.GetUInt8() == FULL)
        {
            var selectedId = Selected?.Item.Id;
            var amount = _amountInput.Value;
            var previous = _useTicketData;
            _useTicketData = packet.List(packet.GetUInt8(), static ticket =>
                new UseTicketData(ticket.GetItem(), Experience: ticket.GetInt32(), Amount: ticket.GetInt64(), MaxAmount: ticket.GetInt64()));
            // Any looted item triggers this update. Unless the tickets have changed, the chosen amount and its preview stay.
            if (previous.Count > 0 && previous.Select(Amounts).SequenceEqual(_useTicketData.Select(Amounts))) return;
            _minusButton.Visible = _plusButton.Visible = _useTicketData.Count > 1;
            var index = _useTicketData.FindIndex(ticket => ticket.Item.Id == selectedId);
            SelectUseTicketData(Math.Max(0, index), index < 0 ? 0 : amount);
        }
        SeasonLevel.Read(packet).Show(_levelBadge, _experienceBar);
        _useTicketAvailable = packet.GetBool();
        UpdateUseTicketText();

        static (ushort, long, long) Amounts(UseTicketData ticket) => (ticket.Item.Id, ticket.Amount, ticket.MaxAmount);
    }

    void Switch(int by) => SelectUseTicketData((_useTicketSelected + by + _useTicketData.Count) % _useTicketData.Count);

    void SelectUseTicketData(int index, long amount = 0)
    {
        _useTicketSelected = index;
        _amountInput.SetRange(0, Math.Max(0, Selected?.MaxAmount ?? 0));
        _amountInput.SetSilently(amount);
        _ticketIcon.Assign(Selected?.Item);
        _ticketIcon.Count = "";
        _ticketNameText.Text = Selected is { } ticket ? Item.GetNameSimple(ticket.Item) : "";
        _held.Value = $"{Selected?.Amount}";
        UseTicketRequestInformation();
    }

    /// <summary>Requests a preview of the level after exchanging the chosen amount.</summary>
    void UseTicketRequestInformation()
    {
        if (Selected is { } ticket)
            Request.Send(_levelSpinner, ShowPreviewing,
                OutPacket.Create(PacketCode.SEASON_PASS_USE_TICKET_INFORMATION).AddUInt8(PREVIEW).AddUInt16(ticket.Item.Id).AddInt64(_amountInput.Value));
        UpdateUseTicketText();
    }

    void ShowPreviewing(bool isWaiting)
    {
        _levelSpinner.Visible = isWaiting;
        UpdateUseTicketText();
    }

    void UpdateUseTicketText()
    {
        var amount = _amountInput.Value;
        var held = Selected?.Amount ?? 0;
        _increase.Value = Selected is { } ticket ? $"{(Int128)ticket.Experience * amount}" : "";
        _exchangeButton.Interactable = amount >= 1 && amount <= held && !_levelSpinner.Visible && _useTicketAvailable;
        // Alpha instead of Visible, so that the buttons do not move under the pointer.
        _notEnough.Alpha = held < Math.Max(1, amount) ? 1 : 0;
        _notEnough.Text.Caption = held == 0 ? T("You have no tickets of this kind.") : T("You do not have enough tickets.");
    }

    void HandleUseTicketExchangeClick()
    {
        var ticket = Selected!.Item;
        var amount = _amountInput.Value;
        var question = T(3015, "Do you want to exchange these tickets for season experience?");
        Confirm(QuestionAbout(question, $"{amount} × {Item.GetNameSimple(ticket)}"),
            () => SendRequest(PacketCode.SEASON_PASS_USE_TICKET, packet => packet.AddUInt16(ticket.Id).AddInt64(amount)),
            acceptText: T("Exchange"), findIssue: () => HasEnough() ? default : Phrase.CannotPay);

        // Uses the server's amounts, because they include tickets outside the inventory.
        bool HasEnough() => _useTicketData.Exists(known => known.Item.Id == ticket.Id && known.Amount >= amount);
    }
}

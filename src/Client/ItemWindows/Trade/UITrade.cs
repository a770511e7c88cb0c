using Talveria.Client.Items;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// The trade window, with the offers of both players. The server makes the exchange. After the other offer has changed, the player cannot
/// accept for some seconds.
/// </summary>
public sealed partial class UITrade(UIWindow window) : Panel
{
    /// <summary>Seconds for which the warning about a changed offer is visible.</summary>
    const double WARNING_TIME = 5;

    /// <summary>Seconds after a change of the other offer in which the player cannot accept.</summary>
    const double LOCK_TIME = 4;

    /// <summary>The steps that a TRADE_PROCESS request names.</summary>
    const byte CANCEL = 0, ACCEPT = 1, WITHDRAW = 2;

    static readonly Color s_closeColor = new(255, 255, 133, 255);

    static readonly ResultTexts s_requestTexts = new()
    {
        { 1, T(481, "There is nobody to trade with.") },
        { 2, T(482, "You are already trading.") },
        { 3, Phrase.NotNow },
        { 4, T(484, "This player is busy.") },
        { 5, T(485, Phrase.TooFar) },
        { 6, T(486, "This player does not want to be asked.") },
        { 7, T(487, "You cannot trade here.") },
        { 8, T(488, "You cannot trade during an event.") },
        { 9, T(489, Phrase.LevelTooLow) },
        { 10, T(490, "This player cannot trade yet.") },
        { 11, T(491, "You cannot trade while your items are locked.") },
        { 12, T(492, "Make room in your bag before you trade again.") },
        { 13, Phrase.NotAllowed },
    };

    /// <summary>Chat messages for the reasons why a trade has ended, starting with reason 1.</summary>
    static readonly Caption[] s_closeTexts =
    [
        T(499, "The trade is done."),
        T(500, "The trade was called off."),
        T(501, "The trade has failed: there is no room in your bag."),
        T(502, "The trade has failed: there is no room in the other bag."),
        T(503, "The trade has failed: the coins do not add up."),
        T(504, "The trade has ended: you are too far apart."),
    ];

    bool _accepted;

    /// <summary>Whether the server has ended the trade, so that closing the window must not cancel it.</summary>
    bool _closedFromPacket;

    /// <summary>Counts the changes of the other offer, to detect one that happens while a confirmation is open.</summary>
    int _changes;
    Routine? _warningEnd, _lockEnd;

    protected override void OnCreate()
    {
        On(PacketCode.TRADE_REQUEST, static packet => s_requestTexts.Show(packet));
        On(PacketCode.TRADE_ANSWER, HandleAnswer);
        On(PacketCode.TRADE_OPEN, HandleOpen);
        On(PacketCode.TRADE_ITEM_ADD, packet => ShowTargetItem(packet.GetUInt8(), packet.GetItem()));
        On(PacketCode.TRADE_ITEM_REMOVE, packet => ShowTargetItem(packet.GetUInt8(), null));
        On(PacketCode.TRADE_MONEY_SET, HandleMoney);
        On(PacketCode.TRADE_PROCESS, HandleProcess);
        On(PacketCode.TRADE_CLOSE, HandleClose);
        WhenClosed(window, () => { if (!_closedFromPacket) SendProcess(CANCEL); });
    }

    static void SendAnswer(bool isAccepted) => OutPacket.Create(PacketCode.TRADE_ANSWER).AddBool(isAccepted).Send();
    static void SendProcess(byte step) => OutPacket.Create(PacketCode.TRADE_PROCESS).AddUInt8(step).Send();

    // Beginning and end

    static void HandleAnswer(InPacket packet)
    {
        const byte INVITED = 0, DECLINED = 1, TOO_LATE = 2, NOT_ALLOWED = 3;
        switch (packet.GetUInt8())
        {
            case INVITED:
                // Skips the unit index of the other player.
                packet.Skip(sizeof(uint));
                PopUp.Show(new PopUpData
                {
                    TypePopUp = PopUpType.FULL,
                    Title = s_title,
                    Content = T(493, "{0} would like to trade with you.", packet.GetString().ToSafeName()),
                    Accept = T(494, "Trade"),
                    Cancel = T(495, "Refuse"),
                    DurationTime = packet.GetInt32(),
                    OnAccept = static () => SendAnswer(true),
                    OnCancel = static () => SendAnswer(false),
                });
                break;
            case DECLINED: PopUp.ShowError(T(496, "The trade was refused.")); break;
            case TOO_LATE: PopUp.ShowError(T(497, "This offer to trade no longer stands.")); break;
            case NOT_ALLOWED: PopUp.ShowError(Phrase.NotAllowed); break;
        }
    }

    void HandleOpen(InPacket packet)
    {
        var name = packet.GetString();
        var currency = packet.GetItem();
        _mine.Begin(UserManager.Name, currency);
        _theirs.Begin(name, currency);
        TradeManager.Instance.RemoveItems();
        foreach (var slot in _targetSlots) slot.Unassign();
        Channels.ItemInfo(StorageType.Trade01).Invoke(null);
        UIWindow.GetWindow<UITradeMoney>()?.Hide();
        _changes++;
        _closedFromPacket = false;
        IsWarningVisible = false;
        _acceptButton.Interactable = true;
        SetAccepted(false);
        _own.ShowBag();
        window.Show();
    }

    void HandleClose(InPacket packet)
    {
        var text = s_closeTexts.ElementAtOrDefault(packet.GetUInt8() - 1);
        if (!text.IsEmpty) ChatManager.Instance.AddMessage(ChatType.System, "", text, s_closeColor);
        _closedFromPacket = true;
        window.Hide();
    }

    // The offers

    void ShowTargetItem(int id, Item? item)
    {
        if (_targetSlots.ElementAtOrDefault(id) is { } slot)
        {
            UIWindow.Find<UITradeItemInfo>()?.CloseIfShowing(slot);
            slot.Assign(item);
            slot.IsNew = item is not null;
        }
        WarnOfChange();
    }

    void HandleMoney(InPacket packet)
    {
        // Whose amount it is, or that the player's own amount was refused.
        const byte OWN = 0, OTHER = 1, REFUSED = 2;

        var side = packet.GetUInt8();
        var amount = packet.GetInt64();
        if (side == REFUSED) PopUp.ShowError(T(498, "You cannot offer that many coins."));
        if (side == OWN) _mine.Coins.SetValue(amount);
        if (side != OTHER) return;
        _theirs.Coins.SetValue(amount);
        WarnOfChange();
    }

    void WarnOfChange()
    {
        _changes++;
        IsWarningVisible = true;
        _acceptButton.Interactable = false;
        _acceptButton.Caption = s_holdOn;
        _warningEnd?.Stop();
        _lockEnd?.Stop();
        _warningEnd = Later(WARNING_TIME, () => IsWarningVisible = false);
        // The button's caption is reset when the server clears both acceptances because of the change.
        _lockEnd = Later(LOCK_TIME, () => _acceptButton.Interactable = true);
    }

    // Accepting

    void HandleClickAccept()
    {
        var changes = _changes;
        if (_accepted)
        {
            SetAccepted(false);
            SendProcess(WITHDRAW);
        }
        else if (!_targetSlots.Any(static slot => slot is { IsAssigned: true, IsNew: true })) Accept();
        else
        {
            var question = T(1569, "You have not looked at all that {0} offers. Do you accept anyway?", _theirs.PlayerName.ToSafeName());
            Confirm(Phrase.PleaseNote, question, Accept);
        }

        void Accept()
        {
            // The other offer may have changed while the confirmation was open. Then only the button's caption is reset.
            if (changes != _changes || _accepted)
            {
                ShowAccepted(_accepted);
                return;
            }
            SetAccepted(true);
            SendProcess(ACCEPT);
        }
    }

    void SetAccepted(bool value)
    {
        _accepted = value;
        ShowAccepted(value);
    }

    void ShowAccepted(bool value)
    {
        _mine.IsAccepted = value;
        _acceptButton.Caption = value ? s_holdOn : s_accept;
    }

    void HandleProcess(InPacket packet)
    {
        // Whose acceptance was given or cleared.
        const byte OWN_CLEARED = 0, OTHER_CLEARED = 1, BOTH_CLEARED = 2, OWN_ACCEPTED = 3, OTHER_ACCEPTED = 4;

        var state = packet.GetUInt8();
        if (state is OWN_CLEARED or BOTH_CLEARED) SetAccepted(false);
        if (state is OTHER_CLEARED or BOTH_CLEARED or OTHER_ACCEPTED) _theirs.IsAccepted = state == OTHER_ACCEPTED;
        // The click has already set _accepted, and another click may have cleared it since. So only the display follows the answer.
        if (state is OWN_ACCEPTED) ShowAccepted(true);
    }
}

using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The window of the guard at the Land of Trials. The castle's master sets the terms of entry, and other players see them.</summary>
public sealed partial class UILandOfTrialsGuard(UIWindow window) : Panel
{
    /// <summary>The modes in which the server opens the window.</summary>
    public const byte SET_UP = 0, CONFIRM = 1, RULES = 2;

    /// <summary>Why the server refuses entry.</summary>
    public const byte CLOSED = 1, CANNOT_PAY = 2;

    static readonly Caption s_title = T(1183, "Land of Trials"), s_closed = T(1181, "The holders of the castle have closed the way to the trials.");

    static readonly ResultTexts s_enterTexts = new(title: s_title)
    {
        { CLOSED, s_closed }, { CANNOT_PAY, T(1182, "You cannot pay what the entrance costs.") },
    };

    List<ushort> _currencyList = [];
    List<uint> _timeList = [];
    ushort _currency = Item.Empty;
    uint _time;

    protected override void OnCreate()
    {
        On(PacketCode.CASTLE_SIEGE_LOT_STATE, HandleData);
        On(PacketCode.CASTLE_SIEGE_LOT_ENTER, static packet => s_enterTexts.Show(packet));
        On(PacketCode.CASTLE_SIEGE_LOT_SAVE, HandleSave);
        WhenFundsChange(window, () => ShowPrice(_priceInput.Value, isMaster: _masterWindow.Visible));
    }

    void HandleData(InPacket packet)
    {
        var type = packet.GetUInt8();
        if (type == CONFIRM)
        {
            PopUp.Show(new PopUpData
            {
                TypePopUp = PopUpType.FULL, Title = s_title, Content = T(1184, "Do you want to go down to the Land of Trials?"),
                Accept = T("Enter"), OnAccept = HandleClickEnter, OnCancel = window.Hide, DestroyOnSceneChange = true,
            });
            return;
        }
        if (type > RULES) return;
        var isEnabled = packet.GetBool();
        _currency = packet.GetUInt16();
        var price = packet.GetInt64();
        _time = packet.GetUInt32();
        if (type == RULES && !isEnabled)
        {
            PopUp.ShowNotification(s_closed);
            window.Hide();
            return;
        }
        if (type == SET_UP) ReadChoices(packet);
        _entranceToggle.SetSilently(isEnabled);
        _priceInput.SetSilently(price);
        _price.Title = T(1187, "Price: <b>{0}</b>", price);
        ShowPrice(price, isMaster: type == SET_UP);
        _timeText.Caption = T(1195, "You may stay: <b>{0}</b>", MyUtil.SecToString(_time, seconds: false));
        _masterWindow.Visible = _saveButton.Visible = type == SET_UP;
        _commonWindow.Visible = _price.Visible = type == RULES;
        window.Show();
    }

    /// <summary>Shows the price of entry. The castle's master pays nothing, and so can always enter.</summary>
    void ShowPrice(long price, bool isMaster) => _enterButton.Interactable = _price.Show(new(_currency), price) || isMaster;

    void ReadChoices(InPacket packet)
    {
        _currencyList = packet.List(packet.GetUInt8(), static one => one.GetUInt16());
        _timeList = packet.List(packet.GetUInt8(), static one => one.GetUInt32());
        // A value that is no longer offered is replaced by the first choice, so that the switches show what will be saved.
        if (!_currencyList.Contains(_currency)) _currency = _currencyList.FirstOrDefault(_currency);
        if (!_timeList.Contains(_time)) _time = _timeList.FirstOrDefault(_time);
        _currencySwitch.Options = [.. _currencyList.Select(static id => (Caption)NameOf(id))];
        _currencySwitch.SetSilently(_currencyList.IndexOf(_currency));
        _timeSwitch.Options = [.. _timeList.Select(static time => (Caption)MyUtil.SecToString(time, seconds: false))];
        _timeSwitch.SetSilently(_timeList.IndexOf(_time));
    }

    static string NameOf(ushort currency) => LanguageManager.GetText(LanguageFile.ItemName, currency, "");

    void HandleClickEnter()
    {
        OutPacket.SendSimple(PacketCode.CASTLE_SIEGE_LOT_ENTER);
        window.Hide();
    }

    void HandleClickSave() => SendRequest(PacketCode.CASTLE_SIEGE_LOT_SAVE, packet =>
        packet.AddBool(_entranceToggle.Value).AddUInt16(_currency).AddInt64(_priceInput.Value).AddUInt32(_time));

    /// <summary>The controls keep the player's input, even if the server has refused it.</summary>
    void HandleSave(InPacket packet)
    {
        // Whether the entrance is open to guests
        packet.Skip(sizeof(bool));
        // A server that offers no choice of currencies sets the currency itself.
        if (_currencyList is []) _currency = packet.GetUInt16();
    }
}

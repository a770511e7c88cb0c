namespace Talveria.Client.Hud;

// The hunt manager: the server continues the hunt after the player has logged out.
partial class UIAutoAttack
{
    List<uint> _managerTimes = [];
    uint _managerTime;
    ushort _managerObtainInGameShopItemId;

    void HandleManagerState(InPacket packet)
    {
        var isAvailable = packet.GetBool();
        var isStartable = isAvailable && packet.GetBool();
        _managerTimes = isAvailable ? [.. packet.List(packet.GetUInt8(), static p => p.GetUInt32()).Distinct()] : [];
        // If no hunting time is left, the server says where the player can get more.
        var (bySubscription, byShop) = isAvailable && !isStartable ? (packet.GetBool(), packet.GetBool()) : default;
        if (byShop) _managerObtainInGameShopItemId = packet.GetUInt16();

        _manager.SetState(isAvailable);
        _managerStartButton.Interactable = isStartable;
        _managerObtain.Visible = bySubscription || byShop;
        _managerObtainSubscription.Visible = bySubscription;
        _managerObtainInGameShop.Visible = byShop;
        ShowManagerTimes(_managerTimes.FirstOrDefault());
    }

    uint GetSelectedManagerTimeValue() => _managerTime;

    void SelectManagerTimeValue(uint seconds) => ShowManagerTimes(_managerTimes.Contains(seconds) ? seconds : _managerTime);

    void ShowManagerTimes(uint chosen)
    {
        _managerTime = chosen;
        _managerTimeContent.Fill(_managerTimes);
    }

    Button ManagerTime(uint seconds) => new(seconds == 0 ? T(3147, "No limit") : MyUtil.SecToHour(seconds).Trim())
    {
        IsActive = seconds == _managerTime, Clicked = () => ShowManagerTimes(seconds),
    };

    void HandleClickStartManager()
    {
        var seconds = GetSelectedManagerTimeValue();
        Confirm(T(1630, "Auto hunt goes on while you are away. Do you want to start it?"), () =>
        {
            // The window sends the settings when it closes, so the server has them before the manager starts.
            window.Hide();
            OutPacket.Create(PacketCode.AUTO_ATTACK_MANAGER).AddUInt32(seconds).Send();
        }, acceptText: T("Start"));
    }

    void HandleClickManagerObtainInGameShop() => Channels.InGameShopOpenFilter.Invoke(new(Open: true, [_managerObtainInGameShopItemId]));
    static void HandleClickManagerObtainSubscription() => Channels.SubscriptionWindowDisplay.Invoke(true);
}

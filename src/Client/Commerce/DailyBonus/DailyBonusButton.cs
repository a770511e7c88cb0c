using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The menu's tile for the daily bonus. A click requests the data, and the server's answer opens the window.</summary>
public sealed class DailyBonusButtonSend : Component
{
    [InGameplayScene(Dock.Scene)] static DailyBonusButtonSend Tile() => new();

    public static void Send() => OutPacket.SendSimple(PacketCode.DAILY_BONUS_DATA);

    protected override void OnCreate()
    {
        Node.Add(new MenuTile(MenuEntry.DailyBonus, Send));
        Node.Add(new FeatureElement(FeatureId.LoginBonus));
    }
}

/// <summary>The daily bonus button in the upper row of the HUD. The server shows and hides it.</summary>
public sealed class DailyBonusButton() : HudButton(MenuEntry.DailyBonus)
{
    [InGameplayScene(Dock.UpperButtons, HudOrder.DailyBonus)]
    static DailyBonusButton Button() => new() { Visible = false, With = [new FeatureElement(FeatureId.LoginBonus)] };

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.DAILY_BONUS_OPEN, packet => Visible = packet.GetBool());
    }
}

/// <summary>A second button for the daily bonus. It is also visible outside safe zones, where the upper row is collapsed.</summary>
public sealed class UiDailyButtonState() : HudButton(Icon.Gift, T("A gift is waiting"))
{
    [InGameplayScene(Dock.Signs, HudOrder.WaitingGift)]
    static UiDailyButtonState Sign() => new() { ShowsOnlyWithNews = true, Clicked = DailyBonusButtonSend.Send, With = [new FeatureElement(FeatureId.LoginBonus)] };

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.DAILY_STATUS, packet => HasNews = packet.GetBool());
    }
}

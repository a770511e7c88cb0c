using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The tile of the menu, for which the buttons stand. It only asks: the answer opens the window.</summary>
public sealed class DailyBonusButtonSend : Component
{
    [Stands(Dock.Scene)] static DailyBonusButtonSend Tile() => new();

    protected override void OnCreate()
    {
        Node.Add(new MenuTile(MenuEntry.DailyBonus, static () => OutPacket.Create(PacketCode.DAILY_BONUS_DATA).Send()));
        Node.Add(new FeatureElement(FeatureId.LoginBonus));
    }
}

/// <summary>The gift among the upper buttons, while the server wants it there.</summary>
public class DailyBonusButton(ushort code = PacketCode.DAILY_BONUS_OPEN, Icon icon = Icon.None) : HudButton(MenuEntry.DailyBonus, icon)
{
    [Stands(Dock.UpperButtons, HudOrder.DailyBonus)] static DailyBonusButton Button() => new() { Visible = false };

    protected override void OnCreate()
    {
        base.OnCreate();
        Own(PacketReceiver.Listen(code, packet => Visible = packet.GetBool()));
        Node.Add(new FeatureElement(FeatureId.LoginBonus));
    }
}

/// <summary>The second one, among the signs, which do not fold away outside the town.</summary>
public sealed class UiDailyButtonState() : DailyBonusButton(PacketCode.DAILY_STATUS, Icon.Gift)
{
    [Stands(Dock.Signs, HudOrder.Dailies + 1)] static UiDailyButtonState Sign() => new() { Visible = false };
}

using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The daily login rewards. The server decides which one can be claimed, and when the window opens.</summary>
public sealed partial class DailyBonus(UIWindow window) : Panel
{
    protected override void OnCreate()
    {
        On(PacketCode.DAILY_BONUS_DATA, HandleData);
        WhenClosed(window, static () => OutPacket.SendSimple(PacketCode.DAILY_BONUS_CLOSE));
    }

    void HandleData(InPacket packet)
    {
        var next = packet.GetInt64();
        var end = packet.GetInt64();
        _disclaimerText.CountDown(new(next), left =>
            T(2527, "The next gift comes in {0}.<br>The round ends in {1}.", Durations.Left(left), Durations.Left(left + end - next)));
        var isClaimable = packet.GetBool();
        // The button becomes transparent instead of hidden, so that the layout does not change.
        _claimButton.Interactable = isClaimable;
        _claimButton.Alpha = isClaimable ? 1 : 0;
        MenuTile.Of(MenuEntry.DailyBonus)?.HasNews = isClaimable;
        _dailyBonusRewards.Fill(packet.List(packet.GetInt32(), DailyBonusReward.Read).Take(DailyBonusReward.SLOTS).Index());
        if (packet.GetBool()) window.Show();
        _showOnLoginCheck.SetSilently(packet.GetBool());
    }

    void OnClickClaim() => SendRequest(PacketCode.DAILY_BONUS_CLAIM, answers: [PacketCode.DAILY_BONUS_CLAIM, PacketCode.DAILY_BONUS_DATA]);

    static void OnToggleLoginCheckChange(bool state) => OutPacket.Create(PacketCode.DAILY_SET_SHOW).AddBool(state).Send();
}

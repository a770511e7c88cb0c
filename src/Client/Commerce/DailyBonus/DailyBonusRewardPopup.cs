using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>Shows the claimed rewards in place of the bonus window. Closing it closes both.</summary>
public sealed class DailyBonusRewardPopup(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Daily bonus"), static window => new DailyBonusRewardPopup(window))
    {
        Kind = WindowKind.Dialog, OpenSound = new("MixSuccess", Force: true), With = [new FeatureElement(FeatureId.LoginBonus)],
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("bonus 7").Locate<DailyBonus>().Click("_claimButton");
        driver.Step(0.5);
        return driver.Locate<DailyBonusRewardPopup>();
    }

    ItemReveal _reveal = null!;

    static UIWindow? WindowParent => UIWindow.GetWindow<DailyBonus>();

    protected override Element Layout() => _reveal = new ItemReveal(window);

    protected override void OnCreate()
    {
        On(PacketCode.DAILY_BONUS_CLAIM, ShowReward);
        WhenClosed(window, OnClaimReward);
    }

    void ShowReward(InPacket packet)
    {
        var items = packet.List(packet.GetInt32(), static body => DailyBonusReward.Read(body).Item);
        var isEmpty = items.Count == 0;
        _reveal.Show(items, isEmpty ? T("You have received nothing.") : T("You have received"), success: !isEmpty, WindowParent);
        if (WindowParent is { IsOpen: true } parent)
        {
            // UIWindow resets both when the bonus window opens again.
            parent.Alpha = 0;
            parent.BlocksPointer = false;
        }
    }

    static void OnClaimReward()
    {
        WindowParent?.Hide();
        // Without this, the transparent window would reappear for its closing animation.
        WindowParent?.Visible = false;
    }
}

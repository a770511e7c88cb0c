/*
 * Starts or stops auto hunt on a click, but takes its look from the status events of the hunt, so
 * it also follows changes made elsewhere.
 */
using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The HUD button that starts and stops auto hunt.</summary>
public sealed class UIAutoAttackButton() : Button(Icon.SwordLoop, T(2358, "Auto hunt"))
{
    [InGameplayScene(Dock.HuntButtons, HudOrder.AutoHunt)] static UIAutoAttackButton Part() => new() { Width = 156, Clicked = AutoAttack.StartStopAutoAttack };

    protected override void OnCreate()
    {
        Listen(AutoAttack.OnUpdateStatus, ShowStatus);
        Listen(AutoAttackProc.OnIdleChange, isIdle => Caption = isIdle ? T("Nothing near") : T(2359, "Hunting"));
    }

    void ShowStatus(bool isHunting)
    {
        IsActive = isHunting;
        // This also replaces an idle caption that the last hunt left behind.
        Caption = isHunting ? T(2359, "Hunting") : T(2358, "Auto hunt");
    }
}

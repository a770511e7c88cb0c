/*
 * Flips AttackManager.IsPVP on a click, announces the new value on Channels.SetPvP and updates
 * highlight and hint, keeping no copy of the state itself.
 */
using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>Switches whether the player's attacks may hit other players.</summary>
sealed class UIPvPButton : HudButton
{
    public UIPvPButton() : base(Icon.Sword, default)
    {
        Clicked = Toggle;
        Show();
    }

    void Toggle()
    {
        AttackManager.IsPVP = !AttackManager.IsPVP;
        Channels.SetPvP.Invoke(AttackManager.IsPVP);
        Show();
    }

    void Show()
    {
        IsActive = AttackManager.IsPVP;
        Hint = AttackManager.IsPVP ? T(222, "Fights players") : T(223, "At peace");
    }
}

using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>Lets the own attacks go to other players, or spares them.</summary>
sealed class UIPvPButton : Button
{
    readonly UIToolTip _text = new(default);

    public UIPvPButton() : base(Icon.Sword)
    {
        (Kind, Size, IconSize, Clicked) = (ButtonKind.Normal, (36, 36), 21, Toggle);
        Node.Add(_text);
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
        _text.Text = AttackManager.IsPVP ? T(222, "Fights players") : T(223, "At peace");
    }
}

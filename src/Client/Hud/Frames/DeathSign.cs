using Talveria.Client.Combat;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>Tells the player that the own character has died, and what happens next, until it stands again.</summary>
sealed class DeathSign : SceneSign
{
    [Stands(Dock.Headline)] static DeathSign Sign() => new();

    static readonly Caption s_headline = T("You have died");

    bool _isShown, _drinks;

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(ViewportManager.OnUnitDeath, unit => { if (unit.IsMe) Show(); });
        Listen(UserManager.OnWorldTeleportEvent, Hide);
        Listen(Channels.PvPWindowDisplay, _ => Hide());
        Listen(Channels.AutoPotionUpdate, data => { if (data.Type == AutoPotionData.HP) _drinks = data.Enabled; });
        // After a reconnect nobody tells of a respawn.
        Listen(ViewportManager.OnAddUnit, unit => { if (unit.IsMe) Hide(); });
    }

    void Show()
    {
        // The banner says what this death has meant, whichever comes first.
        if (_isShown || UIWindow.GetWindow<UIPVPMessage>() is { IsOpen: true }) return;
        _isShown = true;
        var line = _drinks || AttackManager.HasFallen || !UserManager.HasBoundHealing
            ? T("You will wake again in a moment")
            : T("You will wake again in a moment. Auto potion (X) can drink for you next time.");
        Appear(s_headline, line, double.PositiveInfinity);
        if (Parent is { } dock && UIWindow.IsOver(dock.ScreenBox)) Channels.Complain(s_headline);
    }

    void Hide()
    {
        if (!_isShown) return;
        _isShown = false;
        FadeAway();
    }

    [Gallery]
    static DeathSign Sample()
    {
        var sign = Game.Root.Add(new DeathSign { Place = Place.On(Corner.Centre) });
        sign.Show();
        return sign;
    }
}

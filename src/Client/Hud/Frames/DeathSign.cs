using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>Tells the player that the own character has died, and what happens next, until it stands again.</summary>
sealed class DeathSign : SceneSign
{
    [Stands(Dock.Headline)] static DeathSign Sign() => new();

    static readonly Caption s_headline = T("You have died");

    bool _isShown;

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(ViewportManager.OnUnitDeath, unit => { if (unit.IsMe) Show(); });
        Listen(UserManager.OnWorldTeleportEvent, Hide);
        // After a reconnect nobody tells of a respawn.
        Listen(ViewportManager.OnAddUnit, unit => { if (unit.IsMe) Hide(); });
    }

    void Show()
    {
        if (_isShown) return;
        _isShown = true;
        Appear(s_headline, T("You will wake again in a moment"), double.PositiveInfinity);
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

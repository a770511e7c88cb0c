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

    bool _isShown, _hasAutoPotion;

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(ViewportManager.OnUnitDeath, unit => { if (unit.IsMe) Show(); });
        Listen(UserManager.OnWorldTeleportEvent, Hide);
        Listen(Channels.PvPWindowDisplay, _ => Hide());
        Listen(Channels.AutoPotionUpdate, data => { if (data.Type == AutoPotionData.HP) _hasAutoPotion = data.Enabled; });
        // After a reconnect the server tells of no respawn, and the character is simply there again.
        Listen(ViewportManager.OnAddUnit, unit => { if (unit.IsMe) Hide(); });
    }

    void Show()
    {
        // After a fight between players a banner says what the death has meant. It takes the place of this sign, whichever comes first.
        if (_isShown || UIWindow.GetWindow<UIPVPMessage>() is { IsOpen: true }) return;
        _isShown = true;
        // No potion helps against a fall into a hole.
        var wouldAutoPotionHelp = !_hasAutoPotion && !AttackManager.HasFallenIntoHole && UserManager.HasBoundHealing;
        var line = wouldAutoPotionHelp
            ? T("You will wake again in a moment. Auto potion (X) can drink for you next time.")
            : T("You will wake again in a moment");
        Appear(s_headline, line, double.PositiveInfinity);
        // Behind a window the sign is not seen. Its own box is known only in the next frame.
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

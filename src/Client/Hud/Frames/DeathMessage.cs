using Talveria.Client.Combat;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>Shows that the player's character has died, until it respawns.</summary>
sealed class DeathMessage : SceneMessage
{
    [InGameplayScene(Dock.Headline)] static DeathMessage Sign() => new();

    static readonly Caption s_headline = T("You have died");

    bool _isShown, _hasAutoPotion;

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(ViewportManager.OnUnitDeath, unit => { if (unit.IsMe) Show(); });
        Listen(UserManager.OnWorldTeleportEvent, Hide);
        Listen(Channels.PvPWindowDisplay, _ => Hide());
        Listen(Channels.AutoPotionUpdate, data => { if (data.Type == AutoPotionData.HP) _hasAutoPotion = data.Enabled; });
        // After a reconnect, the server adds the character again without reporting a respawn.
        Listen(ViewportManager.OnAddUnit, unit => { if (unit.IsMe) Hide(); });
    }

    void Show()
    {
        // A result banner, such as that of a duel, replaces this message, whichever comes first.
        if (_isShown || UIWindow.GetWindow<UIPVPMessage>() is { IsOpen: true }) return;
        _isShown = true;
        // A potion does not help against a fall into a hole.
        var wouldAutoPotionHelp = !_hasAutoPotion && !AttackManager.HasFallenIntoHole && UserManager.HasBoundHealing;
        var line = wouldAutoPotionHelp
            ? T("You will wake again in a moment. Auto potion (X) can drink for you next time.")
            : T("You will wake again in a moment");
        Appear(s_headline, line, double.PositiveInfinity);
        // A window in front hides the message, so a notice replaces it. The message is placed only in the next frame.
        if (Parent is { } dock && UIWindow.IsAreaCovered(dock.ScreenBox)) Channels.ShowError(s_headline);
    }

    void Hide()
    {
        if (!_isShown) return;
        _isShown = false;
        FadeAway();
    }

    [Gallery]
    static DeathMessage Sample()
    {
        var sign = Game.Root.Add(new DeathMessage { Place = Place.On(Corner.Centre) });
        sign.Show();
        return sign;
    }
}

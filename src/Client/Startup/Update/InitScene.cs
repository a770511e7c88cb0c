namespace Talveria.Client.Startup;

/// <summary>Shows the logo for a moment while the game starts, then allows the connection. A key or a click skips the logo.</summary>
public sealed class InitScene : Composite
{
    // Seconds in which the logo fades in, stays and fades out
    const double APPEAR = 0.45, STAY = 0.75, GO = 0.35;

    Canvas _logoCanvas = null!;
    GameLogo _logo = null!;

    protected override Element Layout() => _logoCanvas = new Canvas
    {
        Order = 10,
        Children =
        [
            new Plate { Fill = Theme.Void, Corner = 0, Place = Place.Fill() },
            _logo = new GameLogo { UseAnim = true, Size = (156, 156), OwnLayer = true, Alpha = 0, Place = Place.On(Corner.Centre) },
        ],
    };

    protected override void OnCreate()
    {
        _logo.Visible = SceneLoader.TenantDatabase.InitSceneLogo;
        if (!SceneLoader.TenantDatabase.LogEnabled)
        {
            Log.File = null;
            Log.Writer = TextWriter.Null;
        }
        SuggestMovementType();
    }

    /// <summary>Lets clicks move the character unless the player has chosen otherwise, because desktops have a mouse.</summary>
    public static void SuggestMovementType()
    {
        if (SettingsManager.GetInt(SettingId.MovementTypeNew, -1) < 0) SettingsManager.Change(SettingId.MovementTypeNew, Movement.CLICKS);
    }

    protected override void OnStart()
    {
        ExternalSDKWrapper.Init();
        Run(PlayLogo());
    }

    IEnumerator<Wait> PlayLogo()
    {
        // The first frame takes long, and the logo would skip the start of its fade.
        yield return Wait.Frame;
        _logo.FadeTo(1, APPEAR, Ease.Out);
        var end = Game.Clock.RealNow + APPEAR + STAY;
        yield return Wait.Until(() => Game.Clock.RealNow >= end || Game.Input.AnyKeyPressed || Game.Input.WasPressed(MouseButton.Left));
        Channels.UpdateInit.Invoke();
        yield return Wait.End(_logoCanvas.FadeTo(0, GO));
        _logoCanvas.Visible = false;
    }
}

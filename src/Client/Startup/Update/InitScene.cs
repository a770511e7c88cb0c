namespace Talveria.Client.Startup;

/// <summary>Shows the mark for a moment while everything wakes, then lets the connection begin. A key or a click ends it sooner.</summary>
public sealed class InitScene : Composite
{
    // Seconds of the mark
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
        SuggestSettings();
    }

    public static void SuggestSettings()
    {
        // The program has already taken a frame rate from its settings file. This one is for a start without it.
        Suggest(SettingId.FPS, AppHelper.ConvertFromFPS(30));
        // A desktop has a mouse.
        Suggest(SettingId.MovementTypeNew, Movement.CLICKS);
    }

    /// <summary>Sets a value that the player has never chosen.</summary>
    static void Suggest(SettingId setting, int value)
    {
        if (SettingsManager.GetInt(setting, -1) < 0) SettingsManager.Change(setting, value);
    }

    protected override void OnStart()
    {
        ExternalSDKWrapper.Init();
        Run(PlayLogo());
    }

    IEnumerator<Wait> PlayLogo()
    {
        // The first frame takes long, and the mark would jump over its beginning.
        yield return Wait.Frame;
        _logo.FadeTo(1, APPEAR, Ease.Out);
        var end = Game.Clock.RealNow + APPEAR + STAY;
        yield return Wait.Until(() => Game.Clock.RealNow >= end || Game.Input.AnyKeyPressed || Game.Input.WasPressed(MouseButton.Left));
        Channels.UpdateInit.Invoke();
        yield return Wait.End(_logoCanvas.FadeTo(0, GO));
        _logoCanvas.Visible = false;
    }
}

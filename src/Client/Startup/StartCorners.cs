using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

/// <summary>The bottom corners of the start screens: version and web links on the left, buttons such as settings and quit on the right.</summary>
/// <param name="account">The account window. Null until a server is chosen, because each server has its own accounts and web links.</param>
public sealed class StartCorners(UIWindow? account = null) : Panel
{
    const int FULL_VOLUME = 100;

    /// <summary>The volume to restore when the sound is turned on again.</summary>
    int _volume = FULL_VOLUME;

    Button _accountButton = null!;
    Button _serverButton = null!;
    Button _soundButton = null!;
    Button _settingsButton = null!;
    Button _quitButton = null!;

    protected override Element Layout() => new Canvas
    {
        Children =
        [
            new Row
            {
                Gap = Theme.WideGap,
                Height = 36,
                Place = Place.On(Corner.BottomLeft, 150, 42),
                Children = account is null ? [new UIVersion()] : [new UIVersion(), new Legal()],
            },
            new Row
            {
                Gap = Theme.Gap,
                Place = Place.On(Corner.BottomRight, 48, 42),
                Children =
                [
                    _accountButton = IconButton(Icon.Person, () => account?.Toggle()),
                    _serverButton = IconButton(Icon.Server, ChangeServer),
                    _soundButton = IconButton(Icon.Sound, ToggleSound),
                    _settingsButton = IconButton(Icon.Gear, static () => Channels.SettingsDisplay.Invoke(true)),
                    _quitButton = new UIExitButton { Size = (36, 36), IconSize = 21 },
                ],
            },
        ],
    };

    static Button IconButton(Icon icon, Action clicked) => new(icon) { Size = (36, 36), IconSize = 21, Clicked = clicked };

    protected override void OnCreate()
    {
        _accountButton.Visible = false;
        _serverButton.Visible = account is not null && LoginData.ServerSelectEnabled;
        Listen(Channels.AccountManagerButtonDisplay, value =>
        {
            _accountButton.Visible = value;
            if (!value) account?.Hide();
        });
        Follow(SettingId.MasterVolume, FULL_VOLUME, volume =>
        {
            if (volume > 0) _volume = volume;
            _soundButton.Icon = volume > 0 ? Icon.Sound : Icon.Muted;
        });
    }

    void ChangeServer() =>
        Confirm(T(2981, "Do you want to choose another server?"), static () => SceneLoader.LoadScene(SceneID.ServerSelect), acceptText: T("Choose"));

    void ToggleSound() =>
        SettingsManager.Change(SettingId.MasterVolume, SettingsManager.GetInt(SettingId.MasterVolume, FULL_VOLUME) > 0 ? 0 : _volume);
}

/// <summary>The version of the program.</summary>
public sealed class UIVersion : Label
{
    public UIVersion() : base(T(1408, "Version {0}", SceneLoader.Version)) => Look = Look.Quiet.OnScene;
}

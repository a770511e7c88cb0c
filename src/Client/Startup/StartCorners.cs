using Talveria.Client.Foundation;
using Talveria.Client.Ui;
using Talveria.Engine;

namespace Talveria.Client.Startup;

/// <summary>The version, and the buttons in the corner of the start screen: sound, settings, the way out.</summary>
public sealed class StartCorners : Composite
{
    const int LOUD = 100;

    Button _soundButton = null!;
    Button _settingsButton = null!;
    Button _quitButton = null!;

    protected override Element Layout() => new Canvas
    {
        Children =
        [
            new Label(MyUtil.BuildString(TextManager.GetText(1408, "Version {0}"), SceneLoader.Version))
            {
                Look = Look.Quiet.OnScene,
                Place = Place.On(Corner.BottomLeft, 150, 49),
            },
            new Row
            {
                Gap = Theme.Gap,
                Place = Place.On(Corner.BottomRight, 48, 42),
                Children =
                [
                    _soundButton = new Button(Icon.Sound) { Size = (36, 36), IconSize = 21, Clicked = ToggleSound },
                    _settingsButton = new Button(Icon.Gear) { Size = (36, 36), IconSize = 21, Clicked = static () => Channels.SettingsDisplay.Invoke(true) },
                    _quitButton = new UIExitButton { Size = (36, 36), IconSize = 21 },
                ],
            },
        ],
    };

    protected override void OnCreate() =>
        this.Follow(SettingId.MasterVolume, LOUD, volume => _soundButton.Icon = volume > 0 ? Icon.Sound : Icon.Muted);

    static void ToggleSound() =>
        SettingsManager.Change(SettingId.MasterVolume, SettingsManager.GetInt(SettingId.MasterVolume, LOUD) > 0 ? 0 : LOUD);
}

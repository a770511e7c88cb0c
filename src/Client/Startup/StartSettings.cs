/*
 * Builds a column of controls that apply a change as soon as the player makes it, with no button
 * to confirm. Language, full screen and frame rate take their value once, when the layout is
 * built. The volume sliders instead follow their settings through Follower, so they also move when
 * a volume is changed elsewhere, for example by a mute button.
 */
using Talveria.Client.Foundation;
using Talveria.Client.Ui;
using Talveria.Engine;

namespace Talveria.Client.Startup;

/// <summary>What a player may want to set before the game: language, sound, window.</summary>
public sealed class StartSettings : Panel
{
    [Gallery] static UIWindow Sample() => new("Settings", static _ => new StartSettings());

    DropDown _languageSelect = null!;
    Toggle _fullScreenToggle = null!;
    DropDown _frameRateSelect = null!;

    /// <summary>
    /// Both lists work with positions, not texts: choosing "60" stores 3 as the FPS setting, and a
    /// language's position is its index in LanguageManager.Languages. Reordering or inserting frame
    /// rates would change the meaning of values already stored.
    /// </summary>
    protected override Element Layout() => new Column
    {
        Width = 360,
        Gap = 18,
        Children =
        [
            Line("Language", _languageSelect = new DropDown
            {
                Width = 210,
                Options = [.. LanguageManager.Languages.Select(static language => (Caption)language.Value)],
                Selected = LanguageManager.CurrentLanguageID,
                Changed = static place => LanguageManager.ChangeLanguage(LanguageManager.Languages[place].Value, setting: true),
            }),
            Line("Full screen", _fullScreenToggle = new Toggle { Value = Window.FullScreen, Changed = SetFullScreen }),
            Line("Frames a second", _frameRateSelect = new DropDown
            {
                Width = 210,
                Options = ["25", "30", "45", "60", "144", "No limit"],
                Selected = SettingsManager.GetInt(SettingId.FPS, AppHelper.ConvertFromFPS(Window.FrameCap)),
                Changed = static option => SettingsManager.Change(SettingId.FPS, option),
            }),
            Volume("Everything", SettingId.MasterVolume),
            Volume("Music", SettingId.MusicVolume),
            Volume("Sounds", SettingId.SoundVolume),
            Volume("Surroundings", SettingId.AmbientVolume),
        ],
    };

    static Row Line(string name, Element control) => new() { Spread = Spread.Between, Children = [new Label(name), control] };

    static Column Volume(string name, SettingId setting)
    {
        var value = new Label { Look = Look.Value };
        var slider = new Slider { Max = 100, Interval = 1, Changed = volume => SettingsManager.Change(setting, (int)volume) };
        // This method is static and has no component to listen with, so the slider's node gets one
        // that does.
        slider.Node.Add(new Follower(setting, volume =>
        {
            // Set silently, because this already answers a change of the setting; raising Changed
            // here would write the same setting again.
            slider.SetSilently(volume);
            value.Text = $"{volume} %";
        }));
        return new() { Gap = 3, Children = [Line(name, value), slider] };
    }

    static void SetFullScreen(bool value)
    {
        Window.FullScreen = value;
        // The stored value is the reverse of the toggle: full screen writes "0", a window "1".
        IniWorker.IniWriteValue(IniWorker.Sections.Game, IniWorker.Keys.WindowMode, value ? "0" : "1");
    }

    /// <summary>Keeps a slider at its setting, whoever moves it.</summary>
    sealed class Follower(SettingId setting, Action<int> show) : Component
    {
        /// <summary>
        /// Without a stored value, 100 applies, so an untouched volume reads "100 %".
        /// </summary>
        protected override void OnCreate() => this.Follow(setting, 100, show);
    }
}

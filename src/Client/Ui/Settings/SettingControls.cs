namespace Talveria.Client.Ui;

// Controls that show a setting and change it. Whoever brings it into effect follows it.

/// <summary>A setting that is on or off.</summary>
public sealed class ToggleSetting(SettingId setting, bool standard) : Toggle
{
    protected override void OnCreate()
    {
        this.Follow(setting, standard, SetSilently);
        Changed = value => SettingsManager.Change(setting, value);
    }
}

/// <summary>A percentage, or one of several named steps.</summary>
public sealed class SliderSetting(SettingId setting, Caption text, int standard) : UISlider(text)
{
    protected override void OnCreate()
    {
        base.OnCreate();
        this.Follow(setting, standard, value => SetSilently(value));
        Changed = value => SettingsManager.Change(setting, (int)value);
    }
}

/// <summary>One of several options; the setting is its place.</summary>
public sealed class OptionSelectSetting(SettingId setting, int standard, params Caption[] options) : DropDown
{
    protected override void OnCreate()
    {
        Options = options;
        this.Follow(setting, standard, SetSilently);
        Changed = value => SettingsManager.Change(setting, value);
    }
}

/// <summary>The languages that the game has texts for.</summary>
public sealed class LanguageSetting : DropDown
{
    protected override void OnCreate()
    {
        Listen(LanguageManager.OnChangeLanguage, Show);
        Show();
        Changed = static place => LanguageManager.ChangeLanguage(LanguageManager.Languages[place].Value, setting: true);
    }

    /// <summary>Which languages there are is known once the game has its bundles.</summary>
    void Show()
    {
        Options = [.. LanguageManager.Languages.Select(static language => (Caption)language.Value)];
        SetSilently(LanguageManager.CurrentLanguageID);
    }
}

/// <summary>On while the game fills the screen.</summary>
public sealed class WindowModeSetting : Toggle
{
    protected override void OnCreate()
    {
        SetSilently(Window.FullScreen);
        Changed = static value =>
        {
            Window.FullScreen = value;
            IniWorker.IniWriteValue(IniWorker.Sections.Game, IniWorker.Keys.WindowMode, value ? "0" : "1");
        };
    }
}

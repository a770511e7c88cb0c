namespace Talveria.Client.Ui;

// Controls that show and change a stored setting. Other classes apply it, by listening for changes.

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

/// <summary>Selects one of several options. The setting is the index of the option.</summary>
public sealed class OptionSelectSetting(SettingId setting, int standard, params Caption[] options) : DropDown
{
    protected override void OnCreate()
    {
        Options = options;
        this.Follow(setting, standard, SetSilently);
        Changed = value => SettingsManager.Change(setting, value);
    }
}

/// <summary>Selects one of the available languages.</summary>
public sealed class LanguageSetting : DropDown
{
    protected override void OnCreate()
    {
        Listen(LanguageManager.OnChangeLanguage, Show);
        Show();
        // "setting" means that the language is given by its display name.
        Changed = static index => LanguageManager.ChangeLanguage(LanguageManager.Languages[index].Value, setting: true);
    }

    /// <summary>Also updates the options, because the languages are known only once the bundles are loaded.</summary>
    void Show()
    {
        Options = [.. LanguageManager.Languages.Select(static language => (Caption)language.Value)];
        SetSilently(LanguageManager.CurrentLanguageID);
    }
}

/// <summary>Switches full screen on and off.</summary>
public sealed class WindowModeSetting : Toggle
{
    public WindowModeSetting() => Changed = static value =>
    {
        Window.FullScreen = value;
        IniWorker.IniWriteValue(IniWorker.Sections.Game, IniWorker.Keys.WindowMode, value ? "0" : "1");
    };

    /// <summary>Read each time, because the control is created before the window.</summary>
    protected override void OnEnable() => SetSilently(Window.FullScreen);
}

/// <summary>Lists the graphics features that are off, by the player's choice or because the machine is too slow.</summary>
public sealed class QualityRemark : Label
{
    public QualityRemark() => Look = Look.Quiet;

    protected override void OnCreate()
    {
        Listen(Quality.OnChange, Show);
        Listen(LanguageManager.OnChangeLanguage, Show);
        Show();
    }

    void Show()
    {
        var now = Quality.Current;
        (bool IsMissing, Caption Name)[] parts =
        [
            (now.Samples == 0, now.SmoothsEdges ? T("finest edges") : T("smooth edges")), (!now.Bloom, T("bloom")), (!now.Grass, T("grass")),
            (now.Resolution < 1, T("full sharpness")), (now.Shadows <= 1, now.Shadows == 0 ? T("shadows") : T("soft shadows")),
        ];
        var missing = string.Join(", ", parts.Where(static part => part.IsMissing).Select(static part => part.Name));
        if (missing == "") Text = T("Nothing is left out for speed.");
        else if (Quality.Chosen is null) Text = T("Left out just now, to keep the game fluid: {0}.", missing);
        else Text = T("Left out: {0}.", missing);
    }
}

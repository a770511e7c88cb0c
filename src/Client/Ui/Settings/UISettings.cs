namespace Talveria.Client.Ui;

/// <summary>Everything that the player can set, by subject.</summary>
public sealed class UISettings : Panel
{
    const float WIDTH = 540, HEIGHT = 450, CONTROL = 210;

    [Gallery] static Sight Sample(Visitor visitor) => visitor.Open<UISettings>();

    [Gallery] static Sight Graphics(Visitor visitor) => visitor.Open<UISettings>().Tab(1);

    SliderSetting _brightness = null!;

    protected override Element Layout() => new TabPages(
        (T("General"), Page(
            Row(T("Language"), new LanguageSetting()),
            Row(T("Full screen"), new WindowModeSetting()),
            Row(T("Frames a second"), new OptionSelectSetting(SettingId.FPS, 1, "25", "30", "45", "60", "144", T("No limit"))),
            Row(T("Movement"), new OptionSelectSetting(SettingId.MovementTypeNew, Movement.CLICKS, T("Stick or W A S D"), T("Click to walk"))),
            Row(T("Potions beside the stick"), new OptionSelectSetting(SettingId.PotionBindPositionNew, 0, T("On the right"), T("On the left"))),
            Row(T("Zoom with the wheel"), new ToggleSetting(SettingId.ZoomEnabled, true)))),
        (T("Graphics"), Page(
            Row(T("Quality"), new OptionSelectSetting(SettingId.QualityLevel, GlobalSettings.AUTOMATIC_QUALITY, s_qualities)),
            new QualityRemark(),
            Row(T("Sharpness"), new OptionSelectSetting(SettingId.DPI, 3, "38 %", "50 %", "75 %", "100 %")),
            Row(T("Shadows"), new OptionSelectSetting(SettingId.ShadowDisplayNew, 3, s_units)),
            Row(T("Bloom"), new ToggleSetting(SettingId.Bloom, true)),
            Row(T("Adjust the brightness"), new ToggleSetting(SettingId.Gamma, true)),
            _brightness = new SliderSetting(SettingId.GammaValue, T("Brightness"), 100) { Min = 50, Max = 150, Describe = Percent },
            Row(T("Patterns of the ground"), new ToggleSetting(SettingId.MapDisplay, true)),
            Row(T("Show grass"), new ToggleSetting(SettingId.MapGrassDisplay, true)),
            Row(T("Buildings and trees"), new ToggleSetting(SettingId.MapObjectDisplay, true)),
            Row(T("Weather"), new ToggleSetting(SettingId.MapEnvironmentDisplay, true)),
            Row(T("Glow of precious things"), new ToggleSetting(SettingId.ItemVisualEffect, true)),
            Row(T("Show other players' effects"), new OptionSelectSetting(SettingId.PlayerVisualEffectDisplayNew, 2, s_people)))),
        (T("World"), Page(
            Row(T("Show names"), new OptionSelectSetting(SettingId.NameDisplayNew, 3, s_units)),
            Row(T("Show health"), new OptionSelectSetting(SettingId.HPDisplayNew, 3, s_units)),
            Row(T("Show what people say"), new ToggleSetting(SettingId.DialogDisplay, true)),
            Row(T("Show names of things on the ground"), new ToggleSetting(SettingId.ItemNameFloor, true)),
            Row(T("Show damage"), new ToggleSetting(SettingId.DisplayDamageEnemies, true)),
            Row(T("Show experience gained"), new ToggleSetting(SettingId.DisplayExperienceGain, true)),
            Row(T("Show coins found"), new ToggleSetting(SettingId.DisplayZenLoot, true)),
            Row(T("Show equipment"), new OptionSelectSetting(SettingId.EquipmentDisplayNew, 2, s_people)),
            Row(T("Show mounts"), new OptionSelectSetting(SettingId.MountDisplayNew, 2, s_people)),
            Row(T("Show companions"), new OptionSelectSetting(SettingId.TovraDisplayNew, 2, s_people)),
            new SliderSetting(SettingId.PlayerSoulDisplay, T("Other players in view"), 100) { Describe = Percent },
            new SliderSetting(SettingId.MonsterSoulDisplay, T("Monsters in view"), 100) { Describe = Percent })),
        (T("Sound"), Page(
            new SliderSetting(SettingId.MasterVolume, T("Volume"), 100) { Describe = Percent },
            new SliderSetting(SettingId.MusicVolume, T("Music"), 100) { Describe = Percent },
            new SliderSetting(SettingId.SoundVolume, T("Effects"), 100) { Describe = Percent },
            new SliderSetting(SettingId.AmbientVolume, T("Surroundings"), 100) { Describe = Percent },
            new SliderSetting(SettingId.NpcDialogVolume, T("Voices"), 100) { Describe = Percent })));

    protected override void OnCreate() => Follow(SettingId.Gamma, true, value => _brightness.Interactable = value);

    static readonly Caption[] s_qualities = [T("High"), T("Medium"), T("Low"), T("Automatic")];
    static readonly Caption[] s_units = [T("Nobody"), T("Monsters"), T("Players"), T("Everyone")], s_people = [T("Nobody"), T("Only me"), T("Everyone")];

    static ScrollView Page(params Element[] rows) => new() { Size = (WIDTH, HEIGHT), BarRoom = 18, Gap = Theme.Wide, Children = rows };

    static Row Row(Caption text, Element control)
    {
        if (control is DropDown) control.Width = CONTROL;
        return new() { Height = 36, Spread = Spread.Between, Children = [new Label(text), control] };
    }

    static string Percent(float value) => $"{value} %";
}

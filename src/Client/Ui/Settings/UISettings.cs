namespace Talveria.Client.Ui;

/// <summary>Everything that the player can set, by subject.</summary>
public sealed class UISettings : Panel
{
    const float WIDTH = 540, HEIGHT = 450, CONTROL = 210;

    [Gallery] static UIWindow Sample() => new(20019, static _ => new UISettings());

    protected override Element Layout() => new TabPages(
        (20401, Page(
            Row(20410, new WindowModeSetting()),
            Row(20434, new OptionSelectSetting(SettingId.QualityLevel, 0, 20425, 20424, 20423)),
            Row(20435, new OptionSelectSetting(SettingId.DPI, 3, "38 %", "50 %", "75 %", "100 %")),
            Row(20415, new OptionSelectSetting(SettingId.FPS, 1, "25", "30", "45", "60", "144", 20436)),
            Row(20412, new OptionSelectSetting(SettingId.ShadowDisplayNew, 3, s_units)),
            Row(20413, new ToggleSetting(SettingId.Bloom, true)),
            new SliderSetting(SettingId.GammaValue, 20414, 100) { Min = 50, Max = 150, Describe = Percent },
            Row(20419, new ToggleSetting(SettingId.MapGrassDisplay, true)),
            Row(20454, new ToggleSetting(SettingId.MapObjectDisplay, true)),
            Row(20453, new ToggleSetting(SettingId.MapEnvironmentDisplay, true)),
            Row(20452, new ToggleSetting(SettingId.ItemVisualEffect, true)),
            Row(20420, new OptionSelectSetting(SettingId.PlayerVisualEffectDisplayNew, 2, s_people)))),
        (20456, Page(
            Row(20416, new OptionSelectSetting(SettingId.NameDisplayNew, 3, s_units)),
            Row(20440, new OptionSelectSetting(SettingId.HPDisplayNew, 3, s_units)),
            Row(20443, new ToggleSetting(SettingId.DialogDisplay, true)),
            Row(20444, new ToggleSetting(SettingId.ItemNameFloor, true)),
            Row(20418, new ToggleSetting(SettingId.DisplayDamageEnemies, true)),
            Row(20445, new ToggleSetting(SettingId.DisplayExperienceGain, true)),
            Row(20446, new ToggleSetting(SettingId.DisplayZenLoot, true)),
            Row(20447, new OptionSelectSetting(SettingId.EquipmentDisplayNew, 2, s_people)),
            Row(20448, new OptionSelectSetting(SettingId.MountDisplayNew, 2, s_people)),
            Row(20449, new OptionSelectSetting(SettingId.TovraDisplayNew, 2, s_people)),
            new SliderSetting(SettingId.PlayerSoulDisplay, 20450, 100) { Describe = Percent },
            new SliderSetting(SettingId.MonsterSoulDisplay, 20451, 100) { Describe = Percent })),
        (20021, Page(
            new SliderSetting(SettingId.MasterVolume, 20408, 100) { Describe = Percent },
            new SliderSetting(SettingId.MusicVolume, 20404, 100) { Describe = Percent },
            new SliderSetting(SettingId.SoundVolume, 20405, 100) { Describe = Percent },
            new SliderSetting(SettingId.AmbientVolume, 20406, 100) { Describe = Percent },
            new SliderSetting(SettingId.NpcDialogVolume, 20407, 100) { Describe = Percent })),
        (20402, Page(
            Row(20437, new OptionSelectSetting(SettingId.MovementTypeNew, 1, 20439, 20438)),
            Row(20458, new ToggleSetting(SettingId.ZoomEnabled, true)),
            Row(20403, new LanguageSetting()))));

    static readonly Caption[] s_units = [20431, 20441, 20442, 20433], s_people = [20431, 20455, 20433];

    static ScrollView Page(params Element[] rows) => new() { Size = (WIDTH, HEIGHT), BarRoom = 18, Gap = Theme.Wide, Children = rows };

    static Row Row(Caption text, Element control)
    {
        if (control is DropDown) control.Width = CONTROL;
        return new() { Height = 36, Spread = Spread.Between, Children = [new Label(text), control] };
    }

    static string Percent(float value) => $"{value} %";
}

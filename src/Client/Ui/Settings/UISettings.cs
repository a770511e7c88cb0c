/*
 * Builds the settings window and links the settings that affect other controls. Layout makes the
 * pages from rows, each with a control that loads and saves its own value, so there is no step
 * that applies or confirms the whole window. OnCreate then uses the elements that Layout left in
 * fields, to hide or disable them as a setting or the list of languages changes. Layout must
 * therefore have run before OnCreate.
 */
namespace Talveria.Client.Ui;

/// <summary>The settings window, with a page per subject.</summary>
public sealed class UISettings : Panel
{
    /// <summary>The size of a page.</summary>
    const float WIDTH = 540, HEIGHT = 450;

    /// <summary>The width of the drop-down lists.</summary>
    const float LIST_WIDTH = 210;

    /// <summary>The size of the icons before the texts, and the indentation of the texts.</summary>
    const float ICON = 18, INDENT = ICON + 2 * Theme.WideGap;

    [Gallery] static Locator Sample(GameDriver driver) => driver.Open<UISettings>();

    /// <summary>
    /// The number picks a page by its place in Layout, so reordering the pages there changes what
    /// this sample opens.
    /// </summary>
    [Gallery] static Locator Graphics(GameDriver driver) => driver.Open<UISettings>().Tab(1);

    SliderSetting _brightness = null!;
    /// <summary>
    /// These are whole rows, not just the controls, so that the icon and text disappear as well.
    /// </summary>
    Element _language = null!, _potionSide = null!;

    // Each control gets its setting's default, the same as where the setting is applied. For lists, it is the index of an option.
    protected override Element Layout() => new TabPages(
        (T("General"), Page(
            _language = Row(Icon.Globe, T("Language"), new LanguageSetting()),
            Row(Icon.Expand, T("Full screen"), new WindowModeSetting()),
            Row(Icon.Stopwatch, T("Frames a second"), new OptionSelectSetting(SettingId.FPS, 1, "25", "30", "45", "60", "144", T("No limit"))),
            Row(Icon.Footprints, T("Movement"),
                new OptionSelectSetting(SettingId.MovementTypeNew, Movement.CLICKS, T("Stick or W A S D"), T("Click to walk"))),
            _potionSide = Row(Icon.Potion, T("Potions beside the stick"),
                new OptionSelectSetting(SettingId.PotionBindPositionNew, 0, T("On the right"), T("On the left"))),
            Row(Icon.Mouse, T("Zoom with the wheel"), new ToggleSetting(SettingId.ZoomEnabled, true)))),
        (T("Graphics"), Page(
            new Column
            {
                Children =
                [
                    Row(Icon.Sliders, T("Quality"), new OptionSelectSetting(SettingId.QualityLevel, GlobalSettings.AUTOMATIC_QUALITY, s_qualities)),
                    new Row { Padding = (INDENT, 0, Theme.WideGap, 9), Children = [new QualityRemark { Grow = 1 }] },
                ],
            },
            Row(Icon.Screen, T("Sharpness"), new OptionSelectSetting(SettingId.DPI, 3, "38 %", "50 %", "75 %", "100 %")),
            Row(Icon.Moon, T("Shadows"), new OptionSelectSetting(SettingId.ShadowDisplayNew, 3, s_units)),
            Row(Icon.Sparkles, T("Bloom"), new ToggleSetting(SettingId.Bloom, true)),
            Row(Icon.Sun, T("Adjust the brightness"), new ToggleSetting(SettingId.Gamma, true)),
            Row(Icon.Eye, _brightness = new SliderSetting(SettingId.GammaValue, T("Brightness"), 100) { Min = 50, Max = 150, Describe = Percent }),
            Row(Icon.Grid, T("Ground patterns"), new ToggleSetting(SettingId.MapDisplay, true)),
            Row(Icon.Leaf, T("Show grass"), new ToggleSetting(SettingId.MapGrassDisplay, true)),
            Row(Icon.Home, T("Buildings and trees"), new ToggleSetting(SettingId.MapObjectDisplay, true)),
            Row(Icon.Flake, T("Weather"), new ToggleSetting(SettingId.MapEnvironmentDisplay, true)),
            Row(Icon.Gem, T("Glow of precious items"), new ToggleSetting(SettingId.ItemVisualEffect, true)),
            Row(Icon.Bolt, T("Show players' effects"), new OptionSelectSetting(SettingId.PlayerVisualEffectDisplayNew, 2, s_people)))),
        (T("World"), Page(
            Row(Icon.Tag, T("Show names"), new OptionSelectSetting(SettingId.NameDisplayNew, 3, s_units)),
            Row(Icon.Heart, T("Show life"), new OptionSelectSetting(SettingId.HPDisplayNew, 3, s_units)),
            Row(Icon.Chat, T("Show what people say"), new ToggleSetting(SettingId.DialogDisplay, true)),
            Row(Icon.Bag, T("Show names of items on the ground"), new ToggleSetting(SettingId.ItemNameFloor, true)),
            Row(Icon.Sword, T("Show damage"), new ToggleSetting(SettingId.DisplayDamageEnemies, true)),
            Row(Icon.Star, T("Show experience gained"), new ToggleSetting(SettingId.DisplayExperienceGain, true)),
            Row(Icon.Coins, T("Show coins found"), new ToggleSetting(SettingId.DisplayZenLoot, true)),
            Row(Icon.Armour, T("Show equipment"), new OptionSelectSetting(SettingId.EquipmentDisplayNew, 2, s_people)),
            Row(Icon.Horse, T("Show mounts"), new OptionSelectSetting(SettingId.MountDisplayNew, 2, s_people)),
            Row(Icon.Paw, T("Show pets"), new OptionSelectSetting(SettingId.TovraDisplayNew, 2, s_people)),
            Row(Icon.People, new SliderSetting(SettingId.PlayerSoulDisplay, T("Other players in view"), 100) { Describe = Percent }),
            Row(Icon.Skull, new SliderSetting(SettingId.MonsterSoulDisplay, T("Beasts in view"), 100) { Describe = Percent }))),
        (T("Sound"), Page(
            Row(Icon.Sound, new SliderSetting(SettingId.MasterVolume, T("Volume"), 100) { Describe = Percent }),
            Row(Icon.Note, new SliderSetting(SettingId.MusicVolume, T("Music"), 100) { Describe = Percent }),
            Row(Icon.Daggers, new SliderSetting(SettingId.SoundVolume, T("Effects"), 100) { Describe = Percent }),
            Row(Icon.Wind, new SliderSetting(SettingId.AmbientVolume, T("Surroundings"), 100) { Describe = Percent }),
            Row(Icon.TwoBubbles, new SliderSetting(SettingId.NpcDialogVolume, T("Voices"), 100) { Describe = Percent }))));

    protected override void OnCreate()
    {
        // The languages are unknown until the connect server has listed the bundles.
        Listen(LanguageManager.OnChangeLanguage, ShowLanguage);
        // The languages may be known already, and then no event has to follow.
        ShowLanguage();
        // The default must match that of the toggle in Layout. Otherwise the toggle and the slider
        // disagree as long as nothing is stored.
        Follow(SettingId.Gamma, true, value => _brightness.Interactable = value);
        // The side of the potions matters only with the stick, so the row goes away while click to
        // walk is selected.
        Follow(SettingId.MovementTypeNew, Movement.CLICKS, value => _potionSide.Visible = value != Movement.CLICKS);
    }

    /// <summary>
    /// With an empty list there would be nothing to select, so the row stays hidden until a
    /// language is known.
    /// </summary>
    void ShowLanguage() => _language.Visible = LanguageManager.Languages.Count > 0;

    /// <summary>
    /// The index is what gets stored: 0 is High and 3 is Automatic. Reordering these lists changes
    /// the meaning of stored choices, and AUTOMATIC_QUALITY must remain the index of Automatic.
    /// </summary>
    static readonly Caption[] s_qualities = [T("High"), T("Medium"), T("Low"), T("Automatic")];
    /// <summary>
    /// Shared by shadows, names and life, whose default of 3 is Everyone.
    /// </summary>
    static readonly Caption[] s_units = [T("Nobody"), T("Beasts"), T("Players"), T("Everyone")];
    static readonly Caption[] s_people = [T("Nobody"), T("Only me"), T("Everyone")];

    /// <summary>
    /// The fixed size keeps the pages equal, and longer ones scroll: the rows of General take 6 *
    /// 48 = 288 of the 450, those of World 10 * 48 + 2 * 66 = 612. Stripes go by child, which is
    /// why Layout wraps the quality row and its remark in one Column.
    /// </summary>
    static ScrollView Page(params Element[] rows) => new() { Size = (WIDTH, HEIGHT), IsStriped = true, Children = rows };

    /// <summary>
    /// The label grows to take the free width, which pushes the control to the right edge.
    /// </summary>
    static Row Row(Icon icon, Caption text, Element control)
    {
        // Equal widths line the lists up below each other. Toggles keep their own width.
        if (control is DropDown) control.Width = LIST_WIDTH;
        return IconRow(icon, 48, new Label(text) { Grow = 1 }, control);
    }

    /// <summary>
    /// Chosen for sliders passed without a text, because a slider brings its own caption. It gets a
    /// higher row and all the width beside the icon.
    /// </summary>
    static Row Row(Icon icon, SliderSetting slider)
    {
        slider.Grow = 1;
        return IconRow(icon, 66, slider);
    }

    /// <summary>
    /// Texts start after the padding, the icon and the gap, which together are INDENT. The remark
    /// below the quality is indented by that, so change them together.
    /// </summary>
    static Row IconRow(Icon icon, float height, params Element[] parts) =>
        new() { Height = height, Gap = Theme.WideGap, Padding = (Theme.WideGap, 0), Children = [new Glyph(icon, ICON), .. parts] };

    /// <summary>
    /// The stored number is the percentage itself, so 100 becomes "100 %" without scaling.
    /// </summary>
    static string Percent(float value) => $"{value} %";
}

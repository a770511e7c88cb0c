namespace Talveria.Client.Foundation;

/// <summary>Brings the settings of the device into effect: frame rate, resolution, the glow of items.</summary>
public sealed class GlobalSettings : Component
{
    /// <summary>The option that follows high, medium and low in the list.</summary>
    public const int AUTOMATIC_QUALITY = 3;

    const int DESKTOP_RATE = 60;
    const string SUGGESTED_OPTION = "SuggestedFPS";

    static readonly Quality[] s_qualities = [Quality.High, Quality.Medium, Quality.Low];

    public static Signal<bool> OnItemVisualEffect { get; } = new();

    protected override void OnCreate()
    {
        this.Follow(SettingId.ItemVisualEffect, true, OnItemVisualEffect.Invoke);
        this.Follow(SettingId.QualityLevel, AUTOMATIC_QUALITY, static option => Quality.Chosen = s_qualities.ElementAtOrDefault(option));
        this.Follow(SettingId.Bloom, true, static value => PostEffects.Bloom = value);
        this.Follow(SettingId.Gamma, true, static _ => ApplyGamma());
        this.Follow(SettingId.GammaValue, 100, static _ => ApplyGamma());
        // The options are made for screens twice as dense as those of desktops. So option 3, half the resolution, is all of it here.
        this.Follow(SettingId.DPI, 3, option => Quality.ResolutionFactor = Math.Min(1, SettingsManager.GetDPI(option) * 2));
        this.Follow(SettingId.FPS, AppHelper.ConvertFromFPS(30), static option => Window.FrameCap = AppHelper.ConvertToFPS(option));
    }

    /// <summary>Until the player has chosen a frame rate, a desktop takes the one nearest to that of its settings file.</summary>
    public static void SuggestFrameRate()
    {
        var stored = SettingsManager.GetInt(SettingId.FPS, -1);
        var isChosen = stored >= 0 && stored != Prefs.GetInt(SUGGESTED_OPTION, -1);
        if (isChosen) return;
        if (!int.TryParse(IniWorker.IniReadValue(IniWorker.Sections.Game, IniWorker.Keys.Fps, ""), out var rate)) rate = DESKTOP_RATE;
        var option = AppHelper.ConvertFromFPS(AppHelper.NearestFPS(rate));
        Prefs.Set(SUGGESTED_OPTION, option);
        SettingsManager.Change(SettingId.FPS, option);
    }

    static void ApplyGamma() =>
        PostEffects.Gamma = SettingsManager.GetBool(SettingId.Gamma, true) ? SettingsManager.GetInt(SettingId.GammaValue, 100) / 100f - 1 : 0;
}

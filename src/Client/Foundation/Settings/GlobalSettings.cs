namespace Talveria.Client.Foundation;

/// <summary>Applies the graphics settings, such as frame rate, resolution and item effects.</summary>
public sealed class GlobalSettings : Component
{
    /// <summary>The option after high, medium and low.</summary>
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
        // The options assume phone screens, with twice the pixel density of a desktop. So option 3, a factor of 0.5, is full resolution here.
        this.Follow(SettingId.DPI, 3, option => Quality.ResolutionFactor = Math.Min(1, SettingsManager.GetDPI(option) * 2));
        // Only tests use the default, because SuggestFrameRate stores another.
        this.Follow(SettingId.FPS, AppHelper.ConvertFromFPS(30), static option => Window.FrameCap = AppHelper.ConvertToFPS(option));
    }

    /// <summary>Until the player chooses a frame rate, uses the option nearest to the one in Settings.ini.</summary>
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

namespace Talveria.Client.Foundation;

/// <summary>Brings the settings of the device into effect: frame rate, resolution, the glow of items.</summary>
public sealed class GlobalSettings : Component
{
    /// <summary>The option that follows high, medium and low in the list.</summary>
    public const int AUTOMATIC_QUALITY = 3;

    const int DESKTOP_RATE = 60;

    static readonly Quality[] s_qualities = [Quality.High, Quality.Medium, Quality.Low];

    public static Signal<bool> OnItemVisualEffect { get; } = new();

    protected override void OnCreate()
    {
        this.Follow(SettingId.ItemVisualEffect, true, OnItemVisualEffect.Invoke);
        this.Follow(SettingId.QualityLevel, AUTOMATIC_QUALITY, static option => Quality.Chosen = s_qualities.ElementAtOrDefault(option));
        this.Follow(SettingId.Bloom, true, static value => PostEffects.Bloom = value);
        this.Follow(SettingId.Gamma, true, static _ => ApplyGamma());
        this.Follow(SettingId.GammaValue, 100, static _ => ApplyGamma());
        // Option 3 stands for half the resolution. The shares are made for screens twice as dense as those of desktops, so here it is all of it.
        this.Follow(SettingId.DPI, 3, option => Quality.ResolutionFactor = Math.Min(1, SettingsManager.GetDPI(option) * 2));
        this.Follow(SettingId.FPS, AppHelper.ConvertFromFPS(30), static option => Window.FrameCap = AppHelper.ConvertToFPS(option));
    }

    /// <summary>Until the player has chosen a frame rate, a desktop takes that of its settings file, or the next that can be chosen.</summary>
    public static void SuggestFrameRate()
    {
        if (SettingsManager.GetInt(SettingId.FPS, -1) >= 0) return;
        if (!int.TryParse(IniWorker.IniReadValue(IniWorker.Sections.Game, IniWorker.Keys.Fps, ""), out var rate)) rate = DESKTOP_RATE;
        SettingsManager.Change(SettingId.FPS, AppHelper.ConvertFromFPS(AppHelper.NearestFPS(rate)));
    }

    static void ApplyGamma() =>
        PostEffects.Gamma = SettingsManager.GetBool(SettingId.Gamma, true) ? SettingsManager.GetInt(SettingId.GammaValue, 100) / 100f - 1 : 0;
}

namespace Talveria.Client.Foundation;

/// <summary>Brings the settings of the device into effect: frame rate, resolution, the glow of items.</summary>
public sealed class GlobalSettings : Component
{
    /// <summary>High, medium and low, as levels of the engine.</summary>
    static readonly int[] s_qualities = [0, 2, 5];

    public static Signal<bool> OnItemVisualEffect { get; } = new();

    protected override void OnCreate()
    {
        this.Follow(SettingId.ItemVisualEffect, true, OnItemVisualEffect.Invoke);
        this.Follow(SettingId.QualityLevel, 0, option => Quality.Level = s_qualities[Math.Clamp(option, 0, 2)]);
        this.Follow(SettingId.Bloom, true, static value => PostEffects.Bloom = value);
        this.Follow(SettingId.GammaValue, 100, static value => PostEffects.Gamma = value / 100f - 1);
        // The shares are made for screens twice as dense as those of desktops.
        this.Follow(SettingId.DPI, 3, option => Quality.ResolutionFactor = Math.Min(1, SettingsManager.GetDPI(option) * 2));
    }

    protected override void OnStart() =>
        this.Follow(SettingId.FPS, 1, option => Window.FrameCap = AppHelper.ConvertToFPS(option));
}

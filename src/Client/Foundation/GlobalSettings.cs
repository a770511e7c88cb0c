using Talveria.Engine;

namespace Talveria.Client.Foundation;

/// <summary>Brings the settings of the device into effect: frame rate, resolution, the glow of items.</summary>
public sealed class GlobalSettings : Component
{
    /// <summary>Frames a second; -1 sets no limit.</summary>
    public static Signal<int> OnFrameRate { get; } = new();

    /// <summary>The share of the window's resolution in which the world is drawn.</summary>
    public static Signal<float> OnResolutionScale { get; } = new();

    public static Signal<bool> OnItemVisualEffect { get; } = new();

    static readonly int[] s_frameRates = [25, 30, 45, 60, 144];

    public static int ToFrameRate(int index) => index >= 0 && index < s_frameRates.Length ? s_frameRates[index] : -1;

    protected override void OnCreate()
    {
        this.Follow(SettingId.ItemVisualEffect, true, OnItemVisualEffect.Invoke);
        this.Follow(SettingId.DPI, 3, value => OnResolutionScale.Invoke(SettingsManager.GetDPI(value)));
    }

    protected override void OnStart() =>
        this.Follow(SettingId.FPS, 1, index => OnFrameRate.Invoke(ToFrameRate(index)));
}

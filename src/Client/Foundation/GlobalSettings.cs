using Talveria.Client.Startup;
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

    protected override void OnCreate()
    {
        this.Follow(SettingId.ItemVisualEffect, true, OnItemVisualEffect.Invoke);
        this.Follow(SettingId.DPI, 3, value => OnResolutionScale.Invoke(SettingsManager.GetDPI(value)));
    }

    protected override void OnStart() =>
        this.Follow(SettingId.FPS, 1, index => OnFrameRate.Invoke(AppHelper.ConvertToFPS(index)));
}

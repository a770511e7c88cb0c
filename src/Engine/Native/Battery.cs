using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <param name="Level">From 0 to 1.</param>
/// <param name="IsCharging">Also true for a full battery on mains power.</param>
public readonly record struct BatteryState(float Level, bool IsCharging);

/// <summary>The computer's battery.</summary>
public static class Battery
{
    const string LinuxSupplies = "/sys/class/power_supply";

    static readonly Lock s_lock = new();
    static Timer? s_watch;

    static Battery() => Game.OnRestart(static () => State = null);

    /// <summary>The state when last read; null without a battery or if its state is unknown. Gallery samples set it.</summary>
    public static BatteryState? State
    {
        get { lock (s_lock) return field; }
        set { lock (s_lock) field = value; }
    }

    /// <summary>Starts reading the battery once a second, on another thread because reading is slow.</summary>
    public static void Watch() => s_watch ??= new(static _ => State = OperatingSystem.IsWindows() ? ReadWindows() : ReadLinux(), null, 0, 1000);

    static BatteryState? ReadLinux()
    {
        try
        {
            if (!Directory.Exists(LinuxSupplies)) return null;
            if (Directory.EnumerateDirectories(LinuxSupplies, "BAT*").Order().FirstOrDefault() is not { } battery) return null;
            var status = File.ReadAllText(Path.Combine(battery, "status")).Trim();
            if (status == "Unknown" || !int.TryParse(File.ReadAllText(Path.Combine(battery, "capacity")), out var percent)) return null;
            return new(Math.Clamp(percent, 0, 100) / 100f, status is "Charging" or "Full");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    readonly record struct PowerStatus(byte Mains, byte Flags, byte Percent, byte Saver, uint SecondsLeft, uint SecondsFull);

    [DllImport("kernel32.dll"), DefaultDllImportSearchPaths(DllImportSearchPath.System32)]
    static extern int GetSystemPowerStatus(out PowerStatus status);

    static BatteryState? ReadWindows()
    {
        const byte Charging = 8, NoBattery = 128;

        if (GetSystemPowerStatus(out var power) == 0 || (power.Flags & NoBattery) != 0 || power.Percent > 100) return null;
        return new(power.Percent / 100f, (power.Flags & Charging) != 0 || power is { Mains: 1, Percent: 100 });
    }
}

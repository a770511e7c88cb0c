using System.Globalization;
using System.Text;

namespace Talveria.Client.Foundation;

/// <summary>What the game tells servers about this machine.</summary>
public static class Device
{
    const string KEY = "DeviceId", FILE = "device.txt";

    static string? s_uniqueId;

    static Device()
    {
        DataFolder.OnOpen.AddPermanentListener(static () => s_uniqueId = null);
        Game.OnRestart(static () => s_uniqueId = null);
    }

    /// <summary>A random id, created at the first start. It reveals nothing about the machine or the player.</summary>
    public static string UniqueId => s_uniqueId ??= FindId();

    /// <summary>Servers expect the name of a phone system.</summary>
    public static string Platform => "android";

    public static string Name => Environment.MachineName;
    public static string Kind => "Desktop";

    public static string Model
    {
        get
        {
            if (OperatingSystem.IsWindows()) return "Windows";
            return OperatingSystem.IsMacOS() ? "Mac" : "Linux";
        }
    }

    /// <summary>The two-letter country code.</summary>
    public static string Region
    {
        get
        {
            // The program sets the current culture to the invariant one, which has no region.
            try { return new RegionInfo(CultureInfo.InstalledUICulture.Name).TwoLetterISORegionName; }
            catch (ArgumentException) { return ""; }
        }
    }

    /// <summary>A guest account depends on the id, so it is stored in a file that is written only once, with a copy in the preferences.</summary>
    static string FindId()
    {
        var id = IsId(Prefs.GetText(KEY)) ? Prefs.GetText(KEY) : Guid.NewGuid().ToString("N");
        try
        {
            var content = Encoding.ASCII.GetBytes(id);
            if (ReadId() is null && !DataFolder.TryAdd(FILE, content))
            {
                // The file exists: another running game has just created it, or it is damaged.
                if (ReadId() is null) DataFolder.Write(FILE, content);
            }
            id = ReadId() ?? id;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Write($"The file {FILE} cannot be used: {e.Message}");
        }
        Prefs.Set(KEY, id);
        Prefs.Save();
        return id;

        static string? ReadId()
        {
            if (DataFolder.Find(FILE) is not { } path) return null;
            var stored = File.ReadAllText(path).Trim();
            return IsId(stored) ? stored : null;
        }

        static bool IsId(string text) => Guid.TryParseExact(text, "N", out _);
    }
}

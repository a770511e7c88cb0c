using System.Globalization;
using System.Text;

namespace Talveria.Client.Foundation;

/// <summary>What servers are told about the machine.</summary>
public static class Device
{
    const string KEY = "DeviceId", FILE = "device.txt";

    static string? s_uniqueId;

    static Device()
    {
        DataFolder.OnOpen.Bind(static () => s_uniqueId = null);
        Game.OnRestart(static () => s_uniqueId = null);
    }

    /// <summary>A random id from the first start, which says nothing about machine or player.</summary>
    public static string UniqueId => s_uniqueId ??= FindId();

    /// <summary>Servers expect the name of a phone's system.</summary>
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

    /// <summary>The two letters of the country.</summary>
    public static string Region
    {
        get
        {
            // The installed culture stays when the program switches to one whose numbers are plain.
            try { return new RegionInfo(CultureInfo.InstalledUICulture.Name).TwoLetterISORegionName; }
            catch (ArgumentException) { return ""; }
        }
    }

    /// <summary>A guest's characters hang on the id, so it has a file that is written once; the preferences hold a second copy.</summary>
    static string FindId()
    {
        var id = IsId(Prefs.GetText(KEY)) ? Prefs.GetText(KEY) : Guid.NewGuid().ToString("N");
        try
        {
            var content = Encoding.ASCII.GetBytes(id);
            if (ReadId() is null && !DataFolder.TryAdd(FILE, content))
            {
                // The file is there: another game has just added it, or it is damaged.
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
            var kept = File.ReadAllText(path).Trim();
            return IsId(kept) ? kept : null;
        }

        static bool IsId(string text) => Guid.TryParseExact(text, "N", out _);
    }
}

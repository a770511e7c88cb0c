using System.Globalization;

namespace Talveria.Client.Foundation;

/// <summary>What servers are told about the machine.</summary>
public static class Device
{
    const string KEY = "DeviceId";

    /// <summary>Drawn by lot at the first start, so that it says nothing about machine or player.</summary>
    public static string UniqueId
    {
        get
        {
            if (!Prefs.Has(KEY))
            {
                Prefs.Set(KEY, Guid.NewGuid().ToString("N"));
                Prefs.Save();
            }
            return Prefs.GetText(KEY);
        }
    }

    /// <summary>Servers expect the name of a phone's system.</summary>
    public static string Platform => "android";

    public static string Name => Environment.MachineName;
    public static string Model { get; } = OperatingSystem.IsWindows() ? "Windows" : OperatingSystem.IsMacOS() ? "Mac" : "Linux";
    public static string Kind => "Desktop";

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
}

using System.Diagnostics;

namespace Talveria.Client.Foundation;

/// <summary>What the game asks of the machine it runs on.</summary>
public static class AppHelper
{
    /// <summary>In the order of the options in the settings. What the player has chosen is stored as a place in this list.</summary>
    static readonly int[] s_frameRates = [25, 30, 45, 60, 144];

    /// <summary>Opens an address in the player's browser; the program decides with what.</summary>
    public static Action<string> Browser { get; set; } = static url => Process.Start(new ProcessStartInfo(url) { UseShellExecute = true })?.Dispose();

    /// <summary>Opens web addresses only: anything else that a server names could start a program.</summary>
    /// <returns>Whether a page was opened.</returns>
    public static bool OpenURL(string url)
    {
        if (!Http.IsWebAddress(url)) return false;
        try { Browser(new Uri(url).AbsoluteUri); }
        catch (Exception e)
        {
            // The message would name the address, which may hold a token.
            Log.Write($"No browser opens: {e.GetType().Name}");
            return false;
        }
        return true;
    }

    public static void Quit() => Game.Quit();

    /// <summary>Whether others play in a realm that ends with this game.</summary>
    public static Func<bool> HostsOthers { get; set; } = static () => false;

    /// <summary>Frames a second of a setting's option; -1 sets no limit.</summary>
    public static int ConvertToFPS(int option) => option >= 0 && option < s_frameRates.Length ? s_frameRates[option] : -1;

    public static int NearestFPS(int rate) => rate <= 0 ? -1 : s_frameRates.MinBy(one => Math.Abs(one - rate));

    public static int ConvertFromFPS(int rate) => rate == -1 ? s_frameRates.Length : Math.Max(0, Array.IndexOf(s_frameRates, rate));
}

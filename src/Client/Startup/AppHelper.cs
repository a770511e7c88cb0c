using System.Diagnostics;
using Talveria.Engine;

namespace Talveria.Client.Startup;

/// <summary>What the game asks of the desktop.</summary>
public static class AppHelper
{
    /// <summary>Opens a page in the browser. Servers name the addresses, so nothing else than web pages is opened.</summary>
    public static void OpenURL(string url)
    {
        if (Http.IsWebAddress(url)) Open(url);
        else Log.Write("An address that is no web page was not opened.");
    }

    /// <summary>How pages are opened; tests put their own here.</summary>
    public static Action<string> Open { get; set; } = static url => Process.Start(new ProcessStartInfo(url) { UseShellExecute = true })?.Dispose();

    public static void Quit() => Game.Quit();
}

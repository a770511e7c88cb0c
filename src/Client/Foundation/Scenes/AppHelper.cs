using System.Diagnostics;

namespace Talveria.Client.Foundation;

/// <summary>Access to the browser and other services of the system.</summary>
public static class AppHelper
{
    /// <summary>In the order of the options in the settings, which store an index into this list.</summary>
    static readonly int[] s_frameRates = [25, 30, 45, 60, 144];

    /// <summary>Seconds after which a page counts as open on Linux.</summary>
    const double PATIENCE = 5;

    /// <summary>Opens a URL in the player's browser. Returns whether that has succeeded, or throws an exception. Tests replace it.</summary>
    public static Func<string, Task<bool>> Browser { get; set; } = static url =>
    {
        // A session of its own, so that Ctrl+C in the game's terminal does not end the browser as well.
        if (OperatingSystem.IsLinux()) return HasOpened(Process.Start("setsid", ["xdg-open", url]));
        Process.Start(new ProcessStartInfo(url) { UseShellExecute = true })?.Dispose();
        return Task.FromResult(true);
    };

    /// <summary>Opens a page in the player's browser, or says that this has failed.</summary>
    /// <param name="opened">Called once the page has opened.</param>
    /// <returns>Whether a page was opened. On Linux, it takes a moment longer to find out that there is no browser.</returns>
    public static bool OpenURL(string url, Action? opened = null)
    {
        // Other URLs from a server could start a program.
        if (!Http.IsWebAddress(url) || StartBrowser(new Uri(url)) is not { } opening)
        {
            ShowFailure();
            return false;
        }
        Game.When(opening, hasOpened =>
        {
            if (hasOpened) opened?.Invoke();
            else ShowFailure();
        });
        return true;
    }

    /// <summary>Null if the browser could not be started.</summary>
    static Task<bool>? StartBrowser(Uri url)
    {
        try { return Browser(url.AbsoluteUri); }
        catch (Exception e)
        {
            // The message would contain the URL, which may hold a token.
            Log.Write($"No browser could be opened: {e.GetType().Name}");
            return null;
        }
    }

    /// <summary>Whether xdg-open has found a browser. It may then run as long as the browser.</summary>
    static async Task<bool> HasOpened(Process opener)
    {
        using var scope = opener;
        using var patience = new CancellationTokenSource(TimeSpan.FromSeconds(PATIENCE));
        try { await opener.WaitForExitAsync(patience.Token); }
        catch (OperationCanceledException) { return true; }
        return opener.ExitCode == 0;
    }

    static void ShowFailure() => PopUp.ShowError(T("No page has opened. See that your system has a default web browser, then try again."));

    public static void Quit() => Game.Quit();

    /// <summary>Whether other players are connected to this game's practice realm, which ends when the game quits.</summary>
    public static Func<bool> HostsOthers { get; set; } = static () => false;

    /// <summary>The frame rate of an option in the settings; -1 means no limit.</summary>
    public static int ConvertToFPS(int option) => option >= 0 && option < s_frameRates.Length ? s_frameRates[option] : -1;

    public static int NearestFPS(int rate) => rate <= 0 ? -1 : s_frameRates.MinBy(one => Math.Abs(one - rate));

    public static int ConvertFromFPS(int rate) => rate == -1 ? s_frameRates.Length : Math.Max(0, Array.IndexOf(s_frameRates, rate));
}

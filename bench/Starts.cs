using System.Diagnostics;
using System.Globalization;
using Talveria.Client;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Bench;

/// <summary>The time from launch to the login form, compared with opening an empty window. The game has run before, and its logo is skipped.</summary>
static class Starts
{
    const int MIN_TURNS = 4;

    public static Comparison[] All { get; } = [new("start", "s", Start) { AtMost = 5, Tolerated = 7 }];

    /// <summary>Each start needs a new process, because a process does everything slowest the first time. The fastest start counts.</summary>
    static (double, double) Start(double seconds)
    {
        var data = Directory.CreateTempSubdirectory("bench").FullName;
        try
        {
            // The first start fills the data folder, so it isn't timed.
            Run("--start", data);
            var whole = double.MaxValue;
            var bare = double.MaxValue;
            for (var turn = 0; turn < MIN_TURNS + seconds; turn++)
            {
                whole = Math.Min(whole, Run("--start", data));
                bare = Math.Min(bare, Run("--window", data));
            }
            return (whole, bare);
        }
        finally { Directory.Delete(data, true); }
    }

    static double Run(string what, string data)
    {
        var start = new ProcessStartInfo(Environment.ProcessPath!, [typeof(Starts).Assembly.Location, what, data]) { RedirectStandardOutput = true };
        using var process = Process.Start(start)!;
        var output = process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        return double.Parse(output.Trim().Split('\n')[^1], CultureInfo.InvariantCulture);
    }

    /// <summary>Runs in the child process, and prints the seconds since that was launched.</summary>
    public static int Play(string what, string data)
    {
        CultureInfo.CurrentCulture = CultureInfo.DefaultThreadCurrentCulture = CultureInfo.InvariantCulture;
        if (what == "--start") OpenGame(data);
        else Window.Open("Bench", 1280, 720);
        Window.RunFrame();
        using var own = Process.GetCurrentProcess();
        Console.WriteLine((DateTime.Now - own.StartTime).TotalSeconds);
        return 0;
    }

    static void OpenGame(string data)
    {
        DataFolder.Open(data);
        WarmStart.Begin();
        UIManager.Start();
        var realm = Task.Run(static () =>
        {
            var realm = new PracticeRealm(ArtFolder.Path);
            realm.Start();
            return realm;
        });
        Backdrop.Prepare();
        Window.Open("Bench", 1280, 720);
        ConnectServerService.LauncherUrl = realm.Result.Web.LauncherUrl;
        SceneLoader.TenantDatabase = SceneLoader.TenantDatabase with { ConnectServerPort = realm.Result.ConnectServer.Port };
        Scenes.Begin();
        for (var isDown = true; Screen.Find<Element>("LoginScreen/_loginButton") is not { IsOn: true }; isDown = !isDown)
        {
            // Pressing a key skips the logo.
            Game.Input.Set(Key.Space, isDown);
            Window.RunFrame();
        }
    }
}

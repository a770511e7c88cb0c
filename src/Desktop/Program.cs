using System.Globalization;
using Talveria.Client;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Desktop;

static class Program
{
    /// <summary>The minimum window size. The smallest text is still nine pixels high, and the window fits on a small laptop.</summary>
    const int MIN_WIDTH = 1152, MIN_HEIGHT = 648;

    static int Main(string[] arguments)
    {
        if (OperatingSystem.IsWindows()) NativeConsole.Attach();
        // Numbers in tables and packets have the same format in every country.
        CultureInfo.CurrentCulture = CultureInfo.DefaultThreadCurrentCulture = CultureInfo.InvariantCulture;
        try
        {
            var options = Options.Current = Options.Read(arguments);
            if (options.Gallery is { } folder) return new Gallery(folder, options).Write() ? 0 : 1;
            if (options.Screenshots is { } bundles) return ModelPictures.Write(bundles, options) ? 0 : 1;
            if (!options.Help) return Play(options);
            Console.Write(Options.HelpText);
            return 0;
        }
        catch (Exception e) when (e is Options.InvalidOptionException or MissingException or IOException or UnauthorizedAccessException)
        {
            MissingException.ShowError(e.Message);
            return 1;
        }
    }

    static int Play(Options options)
    {
        if (options.Link is { } link && LinkPipe.Send(link)) return 0;

        DataFolder.Open(options.Data);
        StartLog();
        WarmStart.Begin();
        IniWorker.Init();
        GlobalSettings.SuggestFrameRate();
        options.ApplyEdition();
        UIManager.Start();
        // The servers start and the first backdrop loads while the window opens.
        var servers = Task.Run(() => Servers.Choose(options));
        Backdrop.Prepare();
        Window.Open(Edition.ProductName, Math.Max(MIN_WIDTH, options.Size.Width), Math.Max(MIN_HEIGHT, options.Size.Height));
        Window.SetMinimumSize(MIN_WIDTH, MIN_HEIGHT);
        Window.SetIcon(static (painter, box) => Posters.DrawLogo(painter, box));
        // Window mode 0 is full screen.
        Window.FullScreen = IniWorker.IniReadValue(IniWorker.Sections.Game, IniWorker.Keys.WindowMode, "1") == "0";
        Speakers.Open();
        Battery.Watch();
        // Must outlive the realm, which saves on disposal.
        using var terminationHandler = new TerminationHandler();
        using var realm = servers.GetAwaiter().GetResult();
        var tour = options.Tour is { } folder ? Game.Persistent.Add(new Tour(folder)) : null;
        Scenes.Begin();
        if (realm?.Get<KeepingAnswers>().Warning is { } warning) PopUp.Show(T("Practice realm"), warning);
        Game.Persistent.Add(new Node("LinkPipe", new LinkPipe(options.Link)));
        Window.Run();
        Game.ShutDown();
        Speakers.Close();
        Window.Close();
        if (options.Fps) Console.WriteLine(Window.Statistics);
        return tour is null or { Succeeded: true } ? 0 : 1;
    }

    static void StartLog()
    {
        Log.File = Path.Combine(DataFolder.Path!, "log.txt");
        Logger.Sink = static (e, where, _) => Log.Error(e, where == "" ? "game" : where);
        TaskScheduler.UnobservedTaskException += static (_, failure) => Log.Error(failure.Exception, "background");
        AppDomain.CurrentDomain.UnhandledException += static (_, failure) =>
        {
            // Log.Error skips repeated errors and stops after many, but this one must be written.
            Log.Write($"crash: {failure.ExceptionObject}");
            MissingException.ShowError($"A fault has ended the game. What went wrong stands in {Log.File}.", "The game has ended");
        };
    }
}

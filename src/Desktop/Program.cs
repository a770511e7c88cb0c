using System.Globalization;
using Talveria.Client;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Desktop;

static class Program
{
    static int Main(string[] arguments)
    {
        // Tables and packets write numbers one way, wherever the player lives.
        CultureInfo.CurrentCulture = CultureInfo.DefaultThreadCurrentCulture = CultureInfo.InvariantCulture;
        try
        {
            var options = Options.Current = Options.Read(arguments);
            if (options.Gallery is { } folder) return new Gallery(folder, options).Write() ? 0 : 1;
            if (!options.Help) return Play(options);
            Console.Write(Options.HelpText);
            return 0;
        }
        catch (Exception e) when (e is Options.Fault or MissingException or IOException or UnauthorizedAccessException)
        {
            Console.Error.WriteLine(e.Message);
            return 1;
        }
    }

    static int Play(Options options)
    {
        if (options.Link is { } link && LinkDoor.HandOver(link)) return 0;

        DataFolder.Open(options.Data);
        IniWorker.Init();
        UIManager.Start();
#if DEBUG
        Logger.Sink = static (e, where, _) => Log.Write(LoginData.HideSecrets($"{where}: {e}"));
#endif
        // While the window opens, the servers start and the first place is read.
        var servers = Task.Run(() => Servers.Choose(options));
        Backdrop.Prepare();
        Window.Open("Talveria Reach", options.Size.Width, options.Size.Height);
        Window.FullScreen = IniWorker.IniReadValue(IniWorker.Sections.Game, IniWorker.Keys.WindowMode, "1") == "0";
        Speakers.Open();
        using var realm = servers.GetAwaiter().GetResult();
        var tour = options.Tour is { } folder ? Game.Persistent.Add(new Tour(folder)) : null;
        Scenes.Begin();
        if (realm?.Get<KeepingAnswers>().Warning is { } warning) PopUp.Show(T("Practice realm"), warning);
        Game.Persistent.Add(new Node("LinkDoor", new LinkDoor(options.Link)));
        Window.Run();
        Game.ShutDown();
        Speakers.Close();
        Window.Close();
        if (options.Fps) Console.WriteLine(Window.Statistics);
        return tour is null or { Succeeded: true } ? 0 : 1;
    }
}

using Talveria.Client;
using Talveria.Client.Startup;
using Talveria.Realm;

namespace Talveria.Desktop;

/// <summary>Chooses the servers that the game connects to.</summary>
static class Servers
{
    /// <summary>Uses the servers that the options name, or else starts a practice realm in this process and returns it.</summary>
    public static PracticeRealm? Choose(Options options)
    {
        if (options.FrameKey is { } key) FrameKey.Current = new(key);
        FakeBrowser.SocialEndpoint = options.LoginPage?.AbsoluteUri ?? "";
        RememberedLogin.Server = ServerName(options);
        ConnectServerService.LauncherUrl = LauncherUrl(options.Launcher);
        if (options.Connect is { } server)
            SceneLoader.TenantDatabase = SceneLoader.TenantDatabase with
            {
                ConnectServerIp = server.Host,
                ConnectServerPort = (ushort)server.Port,
                ConnectServerForced = true,
            };
        if (options.Connect is not null || options.Launcher is not null) return null;

        if (ArtFolder.Path is null) throw new MissingException("The game's art is missing: the folder art must lie beside the program.");
        var realm = new PracticeRealm(ArtFolder.Path);
        // A tour saves nothing in the player's own data folder.
        var isPlayersFolder = options.Data == new Options().Data;
        if (options.Tour is null || !isPlayersFolder) realm.Get<KeepingAnswers>().StartSaving();
        realm.Start();
        AppHelper.HostsOthers = () => realm.PlayingCount > (SceneLoader.IsGameplay ? 1 : 0);
        ConnectServerService.LauncherUrl = realm.Web.LauncherUrl;
        SceneLoader.TenantDatabase = SceneLoader.TenantDatabase with { ConnectServerIp = Server.HOST, ConnectServerPort = realm.ConnectServer.Port };
        return realm;
    }

    /// <summary>The server name that remembered logins belong to; empty for the practice realm.</summary>
    static string ServerName(Options options)
    {
        if (options.Connect is { } server) return $"{server.Host}:{server.Port}";
        return options.Launcher?.GetLeftPart(UriPartial.Path) ?? "";
    }

    /// <summary>The launcher's URL. If the option has no path, the usual one is added.</summary>
    static string LauncherUrl(Uri? launcher)
    {
        if (launcher is null) return "";
        return launcher.AbsolutePath == "/" ? new Uri(launcher, "/api/cs").AbsoluteUri : launcher.AbsoluteUri;
    }
}

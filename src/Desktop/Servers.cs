using Talveria.Client;
using Talveria.Client.Startup;
using Talveria.Realm;

namespace Talveria.Desktop;

/// <summary>Which servers the game talks to.</summary>
static class Servers
{
    /// <summary>Points the game to the servers that the player named, or else to a practice realm that lives in this process.</summary>
    public static PracticeRealm? Choose(Options options)
    {
        if (options.FrameKey is { } key) FrameKey.Current = new(key);
        FakeBrowser.SocialEndpoint = options.LoginPage?.AbsoluteUri ?? "";
        RememberedLogin.Server = Name(options);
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
        // A tour leaves nothing behind in the player's own folder.
        var isPlayersFolder = options.Data == new Options().Data;
        if (options.Tour is null || !isPlayersFolder) realm.Get<KeepingAnswers>().Begin();
        realm.Start();
        AppHelper.HostsOthers = () => realm.PlayingCount > (SceneLoader.IsGameplay ? 1 : 0);
        ConnectServerService.LauncherUrl = realm.Web.LauncherUrl;
        SceneLoader.TenantDatabase = SceneLoader.TenantDatabase with { ConnectServerIp = Server.HOST, ConnectServerPort = realm.ConnectServer.Port };
        return realm;
    }

    /// <summary>The name under which a login is remembered; empty for the practice realm.</summary>
    static string Name(Options options)
    {
        if (options.Connect is { } server) return $"{server.Host}:{server.Port}";
        return options.Launcher?.GetLeftPart(UriPartial.Path) ?? "";
    }

    /// <summary>The launcher's full address; the player may have named its host alone.</summary>
    static string LauncherUrl(Uri? launcher)
    {
        if (launcher is null) return "";
        return launcher.AbsolutePath == "/" ? new Uri(launcher, "/api/cs").AbsoluteUri : launcher.AbsoluteUri;
    }
}

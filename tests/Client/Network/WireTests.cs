/*
 * Leads one client through the whole connection to a PracticeRealm: launcher service, connect
 * server, guest login, game server and a forced disconnect. StepUntil waits after each stage,
 * because sockets answer in their own time and the next call needs the state that the last one
 * reached.
 */
using Talveria.Client.Startup;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Connects to the practice realm through real sockets. Other tests connect in memory.</summary>
public class WireTests : CleanStart
{
    [Fact]
    public void The_launcher_and_both_servers_can_be_reached_through_sockets()
    {
        using var realm = new PracticeRealm();
        realm.Start();
        ConnectServerService.LauncherUrl = realm.Web.LauncherUrl;
        Game.Persistent.Add(new Node("service", new ConnectServerService()));
        // In the game, InitScene raises this signal.
        Channels.UpdateInit.Invoke();
        var login = new LoginHandler();
        Game.Root.Add(new Node("login", login));
        InMemoryHttpServer.StepUntil(() => NetworkManagerCSS.IsConnected);

        login.LogInAsGuest();
        InMemoryHttpServer.StepUntil(() => login.CurrentState == LoginHandler.State.SELECT_SERVER);
        var scenes = new List<SceneID>();
        using var listening = SceneLoader.OnLoadSceneRequest.Listen(scenes.Add);
        NetworkManager.Connect("127.0.0.1", realm.GameServers[0].Port);
        InMemoryHttpServer.StepUntil(() => scenes.Count > 0);

        var ended = false;
        using var ending = NetworkManager.OnDisconnect.Listen(() => ended = true);
        // Post hands the call over to the realm instead of making it here. The test then waits
        // until the client itself notices the loss.
        realm.Post(realm.GameServers[0].DisconnectAll);
        InMemoryHttpServer.StepUntil(() => ended);
        Assert.True(NetworkManager.IsIdle);
    }
}

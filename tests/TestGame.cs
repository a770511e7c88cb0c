using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests;

/// <summary>
/// The game and the practice realm, joined by memory and stepped by hand. What either of them throws or reports fails the
/// test, unless the test takes it.
/// </summary>
public sealed class TestGame : IDisposable
{
    readonly List<string> _errors = [];

    /// <param name="artFolder">Bundles for the realm to hand out, besides those that a test puts there.</param>
    public TestGame(string? artFolder = null)
    {
        Realm = new(artFolder);
        Game.Restart();
        Screen.Resize(1920, 1080);
        Game.ErrorSink = (e, where) => _errors.Add($"{where}: {e}");
        Realm.ErrorSink = Game.ErrorSink;
        Logger.Sink = (e, data, isReported) => { if (isReported) Game.ErrorSink(e, data); };
        Boot.Init();
        UIManager.Start();
        Rehearsal.Join(Realm);
        AppHelper.Browser = Pages.Add;
        Talveria.Client.Foundation.PopUp.OnRequest.AddListener(PopUps.Add);
        SceneLoader.OnLoadSceneRequest.AddListener(SceneRequests.Add);
        foreach (var server in Realm.Servers)
            server.OnReceived = (code, body) => (server.IsGame ? Sent : SentCSS).Add(new(code, body));
    }

    public PracticeRealm Realm { get; }

    /// <summary>What the game has sent to the game server and to the connect server.</summary>
    public List<InPacket> Sent { get; } = [];
    public List<InPacket> SentCSS { get; } = [];
    public List<PopUpData> PopUps { get; } = [];
    public List<SceneID> SceneRequests { get; } = [];

    /// <summary>The pages that the game wanted to open in the browser.</summary>
    public List<string> Pages { get; } = [];

    /// <summary>The player on the other side of the game link.</summary>
    public Session Player => Realm.Players.Last();

    /// <summary>A game whose player is logged in on the game server.</summary>
    public static TestGame Online(string? artFolder = null)
    {
        var game = new TestGame(artFolder);
        Rehearsal.LogIn(game.Realm);
        game.Until(() => game.Realm.Players.Any(player => player.Account is not null));
        game.Step();
        NetworkManager.AbortAuthThread();
        return game;
    }

    /// <summary>A game whose player has a character in the world.</summary>
    public static TestGame InWorld(string? artFolder = null)
    {
        var game = Online(artFolder);
        Rehearsal.ChooseCharacter(game.Realm, game.Player.Account!);
        game.Step();
        SceneLoader.Enter(SceneID.Gameplay);
        game.Sent.Clear();
        return game;
    }

    /// <summary>Says a command in the chat, without its #.</summary>
    public void Command(string line)
    {
        OutPacket.Create(PacketCode.TALK).AddUInt8(0).AddString("").AddString($"#{line}").Send();
        Step();
    }

    /// <summary>Runs frames of the game and steps of the realm, a tenth of a second each at most.</summary>
    public void Step(double seconds = 0.02)
    {
        for (; seconds > 1e-9; seconds -= 0.1)
        {
            Realm.Step(Math.Min(seconds, 0.1));
            Game.Step(Math.Min(seconds, 0.1));
        }
    }

    /// <summary>Opens a window; its controls are found below it.</summary>
    public TestWindow Open(WindowId id)
    {
        UIWindow.Open(id);
        return Look(UIWindow.GetWindow(id) ?? throw new InvalidOperationException($"There is no {id}."));
    }

    /// <summary>The box that asks or tells something just now.</summary>
    public UIPopUp PopUp => Game.Persistent.All<UIPopUp>().Last(static box => box.IsOpen);

    public TestWindow Look(Element? element = null)
    {
        // Windows need a moment to open.
        Step(0.2);
        return new(this, element?.Node ?? Game.Root);
    }

    /// <summary>Clicks a control by its path, if a player could.</summary>
    public void Click(string path) => Look().Click(path);

    /// <summary>Clicks a field and writes into it.</summary>
    public void Type(string path, string text) => Look().Type(path, text);

    /// <summary>Presses a key and lets it go.</summary>
    public void Strike(Key key)
    {
        Game.Input.Set(key, true);
        Step();
        Game.Input.Set(key, false);
        Step();
    }

    public void Until(Func<bool> condition, double seconds = 60)
    {
        var start = Game.Clock.RealNow;
        for (var steps = 0; !condition(); steps++, Step())
        {
            if (Game.Clock.RealNow > start + seconds) Assert.Fail($"It has not happened within {seconds} seconds.\n{string.Join("\n", _errors)}");
            // Files are read in the background, in time of their own; a busy machine needs more of it.
            Thread.Sleep(steps < 100 ? 1 : 4);
        }
    }

    /// <summary>Lets the game server send a packet, and the game take it.</summary>
    public void Receive(ushort code, Action<OutPacket>? body = null)
    {
        Player.Send(code, body);
        Step();
    }

    /// <summary>Lets the connect server send a packet, and the game take it.</summary>
    public void ReceiveCSS(ushort code, Action<OutPacket>? body = null)
    {
        Realm.ConnectServer.Sessions[^1].Send(code, body);
        Step();
    }

    /// <summary>The errors up to now, which were expected.</summary>
    public List<string> TakeErrors()
    {
        var errors = _errors.ToList();
        _errors.Clear();
        return errors;
    }

    public void Dispose()
    {
        Talveria.Client.Foundation.PopUp.OnRequest.RemoveListener(PopUps.Add);
        SceneLoader.OnLoadSceneRequest.RemoveListener(SceneRequests.Add);
        Game.Restart();
        Logger.Sink = null;
        PacketLink.Dial = TcpWire.Connect;
        Http.Use(null);
        Realm.Dispose();
        Assert.Empty(TakeErrors());
    }
}

/// <summary>A part of the screen in a test's hands.</summary>
public sealed record TestWindow(TestGame Game, Node Node)
{
    public T Find<T>(string path) where T : class =>
        Screen.Find<T>(path, Node) ?? throw new InvalidOperationException($"There is no {typeof(T).Name} \"{path}\" in \"{Node}\".");

    public TestWindow Click(string path)
    {
        Assert.True(Pointer.Click(Find<Element>(path)), $"\"{path}\" is hidden or covered.");
        Game.Step();
        return this;
    }

    public TestWindow Type(string path, string text)
    {
        Click(path);
        Talveria.Engine.Game.Input.Type(text);
        Game.Step();
        return this;
    }
}

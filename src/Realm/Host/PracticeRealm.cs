using System.Collections.Concurrent;
using System.Diagnostics;
using System.Text.Json;
using Talveria.Client.Startup;

namespace Talveria.Realm;

/// <summary>
/// A small world to practise in: the servers that the game talks to, all within this process and in memory. Everything
/// in it happens on one thread, step by step: its own, or that of a test.
/// </summary>
public sealed class PracticeRealm : IDisposable
{
    /// <summary>Seconds between two steps when nobody says anything.</summary>
    const double TICK = 0.05;

    readonly ConcurrentQueue<Action> _calls = new();
    readonly AutoResetEvent _wake = new(false);
    readonly Answers[] _answers;
    volatile bool _isOver;
    Thread? _thread;

    /// <param name="artFolder">Where the bundles lie that the realm hands out.</param>
    public PracticeRealm(string? artFolder = null)
    {
        Web = new(new(artFolder));
        ConnectServer = new(this, Server.CONNECT_PORT, isGame: false);
        GameServers = [new(this, Server.GAME_PORT, isGame: true), new(this, Server.GAME_PORT + 1, isGame: true)];
        NameServers();
        _answers = [.. typeof(PracticeRealm).Assembly.GetTypes()
            .Where(type => type.IsSubclassOf(typeof(Answers)) && !type.IsAbstract)
            .OrderBy(type => type.FullName, StringComparer.Ordinal)
            .Select(type => (Answers)Activator.CreateInstance(type, this)!)];
    }

    public Server ConnectServer { get; }

    /// <summary>Two doors to the same world, so that players can move from one to the other.</summary>
    public IReadOnlyList<Server> GameServers { get; }
    public Web Web { get; }
    public Accounts Accounts { get; } = new();
    public Random Random { get; set; } = new();

    /// <summary>Seconds that the realm has lived; it rests between two runs.</summary>
    public double Now { get; internal set; }
    public long Milliseconds => (long)(Now * 1000);

    /// <summary>What clients reported as their own faults.</summary>
    public List<string> Reports { get; } = [];

    /// <summary>A fault for tests: codes that the game servers hear and do not answer.</summary>
    public HashSet<ushort> Unanswered { get; } = [];

    /// <summary>Takes what an answer throws.</summary>
    public Action<Exception, string> ErrorSink { get; set; } = Log.Error;

    internal Dictionary<ushort, Answer> GamePackets { get; } = new();
    internal Dictionary<ushort, Answer> ConnectPackets { get; } = new();
    internal Dictionary<string, Command> Commands { get; } = new(StringComparer.OrdinalIgnoreCase);

    public IEnumerable<Server> Servers => GameServers.Prepend(ConnectServer);

    /// <summary>Everybody who is connected to a game server.</summary>
    public IEnumerable<Session> Players => GameServers.SelectMany(server => server.Sessions);

    /// <summary>The realm's knowledge of one subject.</summary>
    public T Get<T>() where T : Answers => _answers.OfType<T>().First();

    /// <summary>Does something in the realm's next step; any thread may ask.</summary>
    public void Post(Action call)
    {
        _calls.Enqueue(call);
        _wake.Set();
    }

    public void Step(double seconds)
    {
        Now += seconds;
        for (var count = _calls.Count; count > 0 && _calls.TryDequeue(out var call); count--) Guard(call, "realm");
        foreach (var answers in _answers) Guard(() => answers.Step(seconds), answers.GetType().Name);
        foreach (var server in Servers) server.Flush();
    }

    /// <summary>Opens the doors on the loopback address and lets the realm live by itself.</summary>
    public void Start()
    {
        Web.Listen();
        foreach (var server in Servers) server.Listen();
        NameServers();
        _thread = new(Live) { IsBackground = true, Name = "Realm" };
        _thread.Start();
    }

    /// <summary>Joins a client in this process to the server that listens on a port, without any socket.</summary>
    public IWire Dial(string host, ushort port, IWireListener client) =>
        Servers.FirstOrDefault(server => server.Port == port && !server.IsDown && host is "127.0.0.1" or "localhost") is { } server
            ? MemoryWire.Join(client, server)
            : MemoryWire.Nowhere;

    public void Dispose()
    {
        Web.Dispose();
        foreach (var server in Servers)
        {
            server.Dispose();
            Post(server.HangUp);
        }
        _isOver = true;
        if (_thread is null) Step(0);
        else _thread.Join(TimeSpan.FromSeconds(1));
        Guard(Get<KeepingAnswers>().End, "keeping");
    }

    /// <summary>Takes a player out of the world, back to the list of characters.</summary>
    public void Leave(Session player)
    {
        if (player.Character is null) return;
        foreach (var answers in _answers) Guard(() => answers.Left(player), answers.GetType().Name);
        player.Character = null;
    }

    internal void Guard(Action action, string where)
    {
        try { action(); }
        catch (Exception e) { ErrorSink(e, where); }
    }

    // The ports are known for good only once the doors are open.
    void NameServers() => Web.Launcher = JsonSerializer.Serialize(new UserDataConnect { connect_ip = "127.0.0.1", connect_port = ConnectServer.Port });

    void Live()
    {
        var clock = Stopwatch.StartNew();
        do
        {
            _wake.WaitOne(TimeSpan.FromSeconds(TICK));
            var seconds = clock.Elapsed.TotalSeconds;
            clock.Restart();
            Step(seconds);
        }
        while (!_isOver);
    }
}

using System.Collections.Concurrent;
using System.Diagnostics;
using System.Text.Json;

namespace Talveria.Realm;

/// <summary>
/// A small world to practise in: the servers that the game talks to, all within this process and in memory. Everything
/// in it happens on one thread, step by step: its own, or that of a test.
/// </summary>
public sealed class PracticeRealm : IDisposable
{
    /// <summary>Seconds between two steps when nobody says anything.</summary>
    const double TICK = 0.05;

    /// <summary>Seconds that the end may take; a realm that hangs must not hold the game for ever.</summary>
    const double PATIENCE = 30;

    readonly ConcurrentQueue<Action> _calls = new();
    readonly AutoResetEvent _wake = new(false);
    readonly PriorityQueue<Action, (double Time, long Number)> _later = new();
    readonly Answers[] _answers;
    long _lastLater;
    volatile bool _isOver;
    volatile int _playingCount;
    Thread? _thread;

    static PracticeRealm() => Translations.Add(typeof(PracticeRealm).Assembly);

    /// <param name="artFolder">Where the bundles lie that the realm hands out.</param>
    public PracticeRealm(string? artFolder = null)
    {
        Checkout = new(this);
        Web = new(new(artFolder), Checkout);
        ConnectServer = new(this, Server.CONNECT_PORT, isGame: false);
        GameServers = [new(this, Server.GAME_PORT, isGame: true), new(this, Server.GAME_PORT + 1, isGame: true)];
        TellLauncher();
        Hooks = new(this);
        World = new(this);
        Beats.Add(new("sight", 0.2, World.Look));
        _answers = [.. Announced.Types.Where(static type => type.IsSubclassOf(typeof(Answers)) && !type.IsAbstract)
            .Select(type => (Answers)Activator.CreateInstance(type, this)!)];
        if (Hooks.Talks.Keys.Except(World.Roles.Select(static role => role.Name)).FirstOrDefault() is { } unknown)
            throw new InvalidOperationException($"No NPC has the role {unknown}.");
    }

    public Server ConnectServer { get; }

    /// <summary>Two doors to the same world, so that players can move from one to the other.</summary>
    public IReadOnlyList<Server> GameServers { get; }
    public Web Web { get; }
    public Checkout Checkout { get; }
    public Accounts Accounts { get; } = new();
    public World World { get; }

    /// <summary>The source of all chance; a test gives it a seed.</summary>
    public Random Random { get; set; } = new();

    /// <summary>While set, every <see cref="Chance"/> that can go either way ends so.</summary>
    public bool? Luck { get; set; }

    /// <summary>Seconds that the realm has lived; it rests between two runs.</summary>
    public double Now { get; internal set; }
    public long Milliseconds => (long)(Now * 1000);

    /// <summary>What clients reported as their own faults.</summary>
    public List<string> Reports { get; } = [];

    /// <summary>A fault for tests: codes that the game servers hear and do not answer.</summary>
    public HashSet<ushort> Unanswered { get; } = [];

    /// <summary>Takes what an answer throws.</summary>
    public Action<Exception, string> ErrorSink { get; set; } = Log.Error;

    internal Hooks Hooks { get; }
    internal List<Beat> Beats { get; } = [];
    internal Keeper Keeper { get; set; } = new();
    internal Dictionary<ushort, Answer> GamePackets { get; } = new();
    internal Dictionary<ushort, Answer> ConnectPackets { get; } = new();
    internal Dictionary<string, Command> Commands { get; } = new(StringComparer.OrdinalIgnoreCase);

    public IEnumerable<Server> Servers => GameServers.Prepend(ConnectServer);

    /// <summary>Everybody who is connected to a game server.</summary>
    public IEnumerable<Session> Players => GameServers.SelectMany(server => server.Sessions);

    /// <summary>Everybody who has chosen a character.</summary>
    public IEnumerable<Session> Playing => Players.Where(static player => player.IsPlaying);

    /// <summary>How many players have chosen a character. Any thread may ask.</summary>
    public int PlayingCount => _playingCount;

    /// <summary>What is kept for all players together; see <see cref="Keeper.Kept"/>.</summary>
    public T Kept<T>() where T : class, new() => Keeper.Kept<T>();

    /// <summary>Whether a character bears a name, or one of the realm's own people.</summary>
    public bool IsNameTaken(string name)
    {
        if (Accounts.IsNameTaken(name)) return true;
        if (World.Find(name) is not null) return true;
        // The people of the town and of the guilds keep their names even while they are nowhere in the world.
        var townsfolk = World.Townsfolk.Select(static person => person.Name);
        var guildMembers = Get<Guilds>().All.SelectMany(static guild => guild.Members, static (_, member) => member.Name);
        return townsfolk.Concat(guildMembers).Contains(name, StringComparer.OrdinalIgnoreCase);
    }

    public bool Chance(double percent) => percent >= 100 || percent > 0 && (Luck ?? Random.NextDouble() * 100 < percent);
    public T Pick<T>(IReadOnlyList<T> choices) => choices[Random.Next(choices.Count)];

    /// <summary>Does something after a while, unless the run ends first.</summary>
    public void Later(double seconds, Action call) => _later.Enqueue(call, (Now + seconds, ++_lastLater));

    /// <summary>Does something for a player after a while, unless the character has left by then.</summary>
    public void Later(double seconds, Session player, Action call)
    {
        var character = player.Character;
        Later(seconds, () => { if (player.Character == character) call(); });
    }

    /// <summary>The realm's knowledge of one subject.</summary>
    public T Get<T>() where T : Answers => All<T>().First();
    public IEnumerable<T> All<T>() where T : Answers => _answers.OfType<T>();

    /// <summary>Does something in the realm's next step; any thread may ask.</summary>
    public void Post(Action call)
    {
        _calls.Enqueue(call);
        _wake.Set();
    }

    public void Step(double seconds)
    {
        Now += seconds;
        // A call that renews itself waits for the next step, or it would hold this one for ever.
        for (var count = _calls.Count; count > 0 && _calls.TryDequeue(out var call); count--) Guard(call, "realm");
        var last = _lastLater;
        while (_later.TryPeek(out _, out var due) && due.Time <= Now && due.Number <= last) Guard(_later.Dequeue(), "later");
        Guard(() => World.Step(seconds), "world");
        foreach (var beat in Beats) beat.Step(this);
        foreach (var server in Servers) server.Flush();
    }

    /// <summary>Opens the doors on the loopback address and lets the realm live by itself.</summary>
    public void Start()
    {
        Web.Listen();
        foreach (var server in Servers) server.Listen();
        TellLauncher();
        _thread = new(Live) { IsBackground = true, Name = "Realm" };
        _thread.Start();
    }

    /// <summary>Joins a client in this process to the server that listens on a port, without any socket.</summary>
    public IWire Dial(string host, ushort port, IWireListener client) =>
        Servers.FirstOrDefault(server => server.Port == port && !server.IsDown && host is Server.HOST or "localhost") is { } server
            ? MemoryWire.Join(client, server)
            : MemoryWire.Nowhere;

    public void Dispose()
    {
        Web.Dispose();
        Post(Get<NetworkAnswers>().SayGoodbye);
        foreach (var server in Servers)
        {
            server.Dispose();
            Post(server.HangUp);
        }
        _isOver = true;
        if (_thread is null) End();
        else _thread.Join(TimeSpan.FromSeconds(PATIENCE));
    }

    void End()
    {
        Step(0);
        Guard(Get<KeepingAnswers>().End, "keeping");
    }

    /// <summary>Takes a player out of the world, back to the list of characters.</summary>
    public void Leave(Session player)
    {
        if (!player.IsPlaying) return;
        Hooks.Left.Raise(player);
        World.Remove(player);
        player.Character.Player = null;
        player.Character = null!;
        player.TalksTo = null;
        player.Entries = 0;
        CountPlaying();
    }

    internal void CountPlaying() => _playingCount = Playing.Count();

    internal void Guard(Action action, string where)
    {
        try { action(); }
        catch (Exception e) { ErrorSink(e, where); }
    }

    /// <summary>Lets the launcher name the connect server. Its port is known for good only once the doors are open.</summary>
    void TellLauncher() => Web.Launcher = JsonSerializer.Serialize(new UserDataConnect { connect_ip = Server.HOST, connect_port = ConnectServer.Port });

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
        End();
    }
}

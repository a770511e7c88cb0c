using System.Collections.Concurrent;
using System.Diagnostics;
using System.Text.Json;

namespace Talveria.Realm;

/// <summary>
/// A small game world with all servers that the client needs, in this process. Everything except <see cref="Web"/> runs in steps
/// on one thread: the realm's own after <see cref="Start"/>, or a test's.
/// </summary>
public sealed class PracticeRealm : IDisposable
{
    /// <summary>Seconds between two steps while no packet arrives.</summary>
    const double TICK = 0.05;

    /// <summary>Seconds that <see cref="Dispose"/> waits for the realm's thread, so that a hanging realm cannot keep the game open.</summary>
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

    /// <param name="artFolder">The folder of the bundles that the realm serves.</param>
    public PracticeRealm(string? artFolder = null)
    {
        Checkout = new(this);
        Web = new(new(artFolder), Checkout);
        ConnectServer = new(this, Server.CONNECT_PORT, isGame: false);
        GameServers = [new(this, Server.GAME_PORT, isGame: true), new(this, Server.GAME_PORT + 1, isGame: true)];
        UpdateLauncher();
        Hooks = new(this);
        World = new(this);
        PeriodicTasks.Add(new("sight", 0.2, World.UpdateViews));
        _answers = [.. AssemblyScanner.Types.Where(static type => type.IsSubclassOf(typeof(Answers)) && !type.IsAbstract)
            .Select(type => (Answers)Activator.CreateInstance(type, this)!)];
        if (Hooks.TalkHandlers.Keys.Except(World.Roles.Select(static role => role.Name)).FirstOrDefault() is { } unknown)
            throw new InvalidOperationException($"No NPC has the role {unknown}.");
    }

    public Server ConnectServer { get; }

    /// <summary>Two channels of the same world, so that players can change between them.</summary>
    public IReadOnlyList<Server> GameServers { get; }
    public Web Web { get; }
    public Checkout Checkout { get; }
    public Accounts Accounts { get; } = new();
    public World World { get; }

    /// <summary>Tests replace it with a seeded one.</summary>
    public Random Random { get; set; } = new();

    /// <summary>Overrides the result of every <see cref="Chance"/> above 0 and below 100 percent.</summary>
    public bool? Luck { get; set; }

    /// <summary>Seconds that the realm has run, including earlier runs.</summary>
    public double Now { get; internal set; }
    public long Milliseconds => (long)(Now * 1000);

    /// <summary>Error reports from clients.</summary>
    public List<string> ClientErrors { get; } = [];

    /// <summary>For tests: codes of packets that the game servers ignore.</summary>
    public HashSet<ushort> IgnoredCodes { get; } = [];

    /// <summary>Receives the exceptions of handlers, and where they were thrown.</summary>
    public Action<Exception, string> ErrorSink { get; set; } = Log.Error;

    internal Hooks Hooks { get; }
    internal List<PeriodicTask> PeriodicTasks { get; } = [];
    internal Keeper Keeper { get; set; } = new();
    internal Dictionary<ushort, Answer> GamePackets { get; } = new();
    internal Dictionary<ushort, Answer> ConnectPackets { get; } = new();
    internal Dictionary<string, Command> Commands { get; } = new(StringComparer.OrdinalIgnoreCase);

    public IEnumerable<Server> Servers => GameServers.Prepend(ConnectServer);

    /// <summary>All connections to the game servers, also before the login.</summary>
    public IEnumerable<Session> Players => GameServers.SelectMany(server => server.Sessions);

    /// <summary>The players who have chosen a character.</summary>
    public IEnumerable<Session> Playing => Players.Where(static player => player.IsPlaying);

    /// <summary>The number of players who have chosen a character. Can be read on any thread.</summary>
    public int PlayingCount => _playingCount;

    /// <summary>Saved state of the whole realm; see <see cref="Keeper.GetSaved"/>.</summary>
    public T GetSaved<T>() where T : class, new() => Keeper.GetSaved<T>();

    /// <summary>Whether a character or a simulated player has this name.</summary>
    public bool IsNameTaken(string name)
    {
        if (Accounts.IsNameTaken(name)) return true;
        if (World.Find(name) is not null) return true;
        // World.Find misses simulated players while the town is not loaded, and guild members outside the world.
        var townsfolk = World.SimulatedPlayersInTown.Select(static person => person.Name);
        var guildMembers = Get<Guilds>().All.SelectMany(static guild => guild.Members, static (_, member) => member.Name);
        return townsfolk.Concat(guildMembers).Contains(name, StringComparer.OrdinalIgnoreCase);
    }

    public bool Chance(double percent) => percent >= 100 || percent > 0 && (Luck ?? Random.NextDouble() * 100 < percent);
    public T Pick<T>(IReadOnlyList<T> choices) => choices[Random.Next(choices.Count)];

    /// <summary>Runs an action after a delay. It is lost if the realm ends first.</summary>
    public void Later(double seconds, Action call) => _later.Enqueue(call, (Now + seconds, ++_lastLater));

    /// <summary>The same for a player, unless the character has left by then.</summary>
    public void Later(double seconds, Session player, Action call)
    {
        var character = player.Character;
        Later(seconds, () => { if (player.Character == character) call(); });
    }

    /// <summary>The instance of a subject.</summary>
    public T Get<T>() where T : Answers => All<T>().First();
    public IEnumerable<T> All<T>() where T : Answers => _answers.OfType<T>();

    /// <summary>Runs an action in the next step of the realm. Can be called on any thread.</summary>
    public void Post(Action call)
    {
        _calls.Enqueue(call);
        _wake.Set();
    }

    public void Step(double seconds)
    {
        Now += seconds;
        // Calls that are added now run in the next step. Otherwise, a call that adds itself again would never end this loop.
        for (var count = _calls.Count; count > 0 && _calls.TryDequeue(out var call); count--) Guard(call, "realm");
        var last = _lastLater;
        while (_later.TryPeek(out _, out var due) && due.Time <= Now && due.Number <= last) Guard(_later.Dequeue(), "later");
        Guard(() => World.Step(seconds), "world");
        foreach (var task in PeriodicTasks) task.Step(this);
        foreach (var server in Servers) server.Flush();
    }

    /// <summary>Listens on the loopback address, and runs the realm on its own thread.</summary>
    public void Start()
    {
        Web.Listen();
        foreach (var server in Servers) server.Listen();
        UpdateLauncher();
        _thread = new(RunLoop) { IsBackground = true, Name = "Realm" };
        _thread.Start();
    }

    /// <summary>Connects a client in this process to the server of a port, without a socket.</summary>
    public IWire Dial(string host, ushort port, IWireListener client) =>
        Servers.FirstOrDefault(server => server.Port == port && !server.IsDown && host is Server.HOST or "localhost") is { } server
            ? MemoryWire.Join(client, server)
            : MemoryWire.Unreachable;

    public void Dispose()
    {
        Web.Dispose();
        Post(Get<NetworkAnswers>().LogOutAll);
        foreach (var server in Servers)
        {
            server.Dispose();
            Post(server.DisconnectAll);
        }
        _isOver = true;
        if (_thread is null) End();
        else _thread.Join(TimeSpan.FromSeconds(PATIENCE));
    }

    void End()
    {
        Step(0);
        Guard(Get<KeepingAnswers>().SaveAndStop, "keeping");
    }

    /// <summary>Removes a player's character from the world. The player stays connected.</summary>
    public void Leave(Session player)
    {
        if (!player.IsPlaying) return;
        Hooks.Left.Raise(player);
        World.Remove(player);
        player.Character.Player = null;
        player.Character = null!;
        player.CurrentNpc = null;
        player.Entries = 0;
        CountPlaying();
    }

    internal void CountPlaying() => _playingCount = Playing.Count();

    internal void Guard(Action action, string where)
    {
        try { action(); }
        catch (Exception e) { ErrorSink(e, where); }
    }

    /// <summary>Writes the connect server's address into the launcher's response. The port may change when the server starts listening.</summary>
    void UpdateLauncher() => Web.LauncherResponse = JsonSerializer.Serialize(new UserDataConnect { connect_ip = Server.HOST, connect_port = ConnectServer.Port });

    void RunLoop()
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

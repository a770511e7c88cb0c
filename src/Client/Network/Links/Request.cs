namespace Talveria.Client.Network;

/// <summary>
/// A request whose answer is pending. Its owner shows a waiting state until the answer arrives, the connection ends or the
/// timeout passes. That state ends before the answer is handled. All requests of an owner share it, so pass the same
/// <c>showWaiting</c> for each.
/// </summary>
public sealed class Request
{
    /// <summary>Real seconds until a request is given up.</summary>
    public const double TIMEOUT = 15;

    static readonly List<Request> s_open = [];
    static readonly Predicate<Request> s_isExpired = static request => request._owner.IsDestroyed || Game.Clock.RealNow >= request._end;

    readonly Component _owner;
    readonly Action<bool> _showWaiting;
    readonly bool _connectServer;
    readonly ushort[] _answers;
    readonly double _end;

    static Request()
    {
        Game.OnPackets.AddPermanentListener(static () => { if (s_open.Exists(s_isExpired)) Lose(s_isExpired); });
        Game.OnRestart(s_open.Clear);
        NetworkManagerCSS.CloseIfSilentWhile(static () => s_open.Exists(static request => request._connectServer));
    }

    Request(Component owner, Action<bool> showWaiting, bool connectServer, ushort[] answers, double patience)
    {
        _owner = owner;
        _showWaiting = showWaiting;
        _connectServer = connectServer;
        _answers = answers;
        _end = Game.Clock.RealNow + patience;
    }

    /// <summary>Sends a packet to the game server and waits for one of the answers, by default for the packet's own code.</summary>
    public static void Send(Component owner, Action<bool> showWaiting, OutPacket packet, double timeout = TIMEOUT, params ReadOnlySpan<ushort> answers)
    {
        if (!NetworkManager.IsConnected)
        {
            OnUnanswered.Invoke(owner);
            return;
        }
        Open(owner, showWaiting, connectServer: false, answers.IsEmpty ? [packet.Code] : answers.ToArray(), timeout);
        packet.Send();
    }

    /// <summary>Sends a packet to the game server, and disables a control until the answer arrives.</summary>
    public static void Send(Control control, OutPacket packet, double timeout = TIMEOUT) =>
        Send(control, isWaiting => control.Interactable = !isWaiting, packet, timeout);

    /// <summary>Sends a packet to the connect server, connecting first if necessary, and waits for one of the answers.</summary>
    public static void SendCSS(Component owner, Action<bool> showWaiting, OutPacket packet, params ReadOnlySpan<ushort> answers)
    {
        Open(owner, showWaiting, connectServer: true, answers.IsEmpty ? [packet.Code] : answers.ToArray());
        packet.SendCSS();
    }

    /// <summary>Waits for a packet from the game server that other code has requested.</summary>
    public static void Await(Component owner, Action<bool> showWaiting, ushort answer) => Open(owner, showWaiting, connectServer: false, [answer]);

    /// <summary>Raised with the owner of a request that the game server will not answer: it has timed out, or there is no connection.</summary>
    public static Signal<Component> OnUnanswered { get; } = new();

    public static bool IsWaiting(Component owner) => s_open.Exists(request => request._owner == owner);

    /// <summary>Gives up all requests of a component.</summary>
    public static void GiveUp(Component owner) => End(request => request._owner == owner);

    internal static void Answered(bool connectServer, ushort code)
    {
        if (s_open.Count > 0) End(request => request._connectServer == connectServer && request._answers.Contains(code));
    }

    internal static void LinkEnded(bool connectServer) => Lose(request => request._connectServer == connectServer);

    static void Lose(Predicate<Request> isLost)
    {
        foreach (var request in s_open.FindAll(isLost))
            if (!request._connectServer && !request._owner.IsDestroyed) OnUnanswered.Invoke(request._owner);
        End(isLost);
    }

    static void Open(Component owner, Action<bool> showWaiting, bool connectServer, ushort[] answers, double patience = TIMEOUT)
    {
        var isFirst = !IsWaiting(owner);
        s_open.Add(new(owner, showWaiting, connectServer, answers, patience));
        if (isFirst) showWaiting(true);
    }

    static void End(Predicate<Request> isOver)
    {
        for (var i = 0; i < s_open.Count; i++)
        {
            var request = s_open[i];
            if (!request._owner.IsDestroyed && !isOver(request)) continue;
            s_open.RemoveAt(i--);
            if (!request._owner.IsDestroyed && !IsWaiting(request._owner)) request._showWaiting(false);
        }
    }
}

namespace Talveria.Client.Network;

/// <summary>Hands every packet of the game server to those who need it.</summary>
public static class PacketReceiver
{
    /// <summary>Servers send these, and the game ignores them. They are claimed, so listening to one is a fault.</summary>
    static readonly ushort[] s_unheard =
    [
        PacketCode.LIVE_GAME_SETTINGS, PacketCode.PET_LEVEL_UP, PacketCode.ITEM_UPDATE_NOTIFICATION, PacketCode.MOUNT_STATE, PacketCode.MOUNT,
        PacketCode.PARTY_ITEM_LOOT, PacketCode.WORLD_ENVIRONMENT, PacketCode.APPEARANCES_VISUAL_EFFECT_PURCHASE,
        PacketCode.APPEARANCES_VISUAL_EFFECT_STATE,
    ];

    static readonly Dictionary<ushort, Action<InPacket>> s_claims = [];
    static readonly PacketListeners s_listeners = new("game server");

    /// <summary>The result in each greeting of a game server. The owner of the greetings raises this.</summary>
    public static Signal<byte> OnConnectResult { get; } = new();

    /// <summary>
    /// Gives the packets of a code to the one manager that keeps their state, for good; windows listen to that manager.
    /// Call it where the manager <see cref="WakesAttribute">wakes</see>.
    /// </summary>
    public static void Claim(ushort code, Action<InPacket> handler)
    {
        if (!s_claims.TryAdd(code, handler)) Report(code, $"{NameOf(handler)} claims what belongs to {NameOf(s_claims[code])}.");
        else if (s_listeners.IsHeard(code)) Report(code, $"{NameOf(handler)} claims what somebody listens to.");
    }

    /// <summary>Hears the packets of a code until the returned thing is disposed. Each listener reads the whole packet.</summary>
    public static IDisposable Listen(ushort id, Action<InPacket> action)
    {
        if (s_claims.TryGetValue(id, out var owner)) Report(id, $"{NameOf(action)} will not hear what belongs to {NameOf(owner)}.");
        return s_listeners.Listen(id, action);
    }

    public static bool IsHeard(ushort code) => s_claims.ContainsKey(code) || s_listeners.IsHeard(code);

    /// <summary>Runs the handlers of one packet. An exception is reported and costs this packet only.</summary>
    public static void ReceivePacket(InPacket packet)
    {
        if (!packet.IsValid) return;
        // This packet may be the first, and the managers claim theirs only when they wake.
        Boot.Init();
        try
        {
            Request.Answered(connectServer: false, packet.Code);
            if (s_claims.TryGetValue(packet.Code, out var handler)) handler(packet);
            else s_listeners.Tell(packet);
        }
        catch (Exception e)
        {
            Logger.LogException(e, sendPacket: true, $"game server packet {packet.Code}");
        }
    }

    [Wakes]
    static void Init()
    {
        foreach (var code in s_unheard) Claim(code, static _ => { });
    }

    static void Report(ushort code, string fault) => Game.ErrorSink(new InvalidOperationException(fault), $"game server packet {code}");

    static string NameOf(Delegate handler) => $"{handler.Method.DeclaringType}.{handler.Method.Name}";
}

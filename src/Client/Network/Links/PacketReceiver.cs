namespace Talveria.Client.Network;

/// <summary>Passes packets from the game server to their handlers.</summary>
public static class PacketReceiver
{
    /// <summary>Packets that must have no effect. They are claimed, so that listening to them is an error.</summary>
    static readonly ushort[] s_ignored =
    [
        PacketCode.LIVE_GAME_SETTINGS, PacketCode.PET_LEVEL_UP, PacketCode.ITEM_UPDATE_NOTIFICATION, PacketCode.MOUNT_STATE, PacketCode.MOUNT,
        PacketCode.PARTY_ITEM_LOOT, PacketCode.WORLD_ENVIRONMENT, PacketCode.APPEARANCES_VISUAL_EFFECT_PURCHASE,
        PacketCode.APPEARANCES_VISUAL_EFFECT_STATE,
    ];

    static readonly Dictionary<ushort, Action<InPacket>> s_claims = [];
    static readonly PacketListeners s_listeners = new("game server");

    /// <summary>Raised with the result of each CONNECT_SUCCESS packet, by its handler.</summary>
    public static Signal<byte> OnConnectResult { get; } = new();

    /// <summary>
    /// Makes a manager the only handler of a packet code, permanently. Windows listen to the manager instead.
    /// Call this in a method with <see cref="RunAtStartAttribute"/>.
    /// </summary>
    public static void RegisterHandler(ushort code, Action<InPacket> handler)
    {
        if (!s_claims.TryAdd(code, handler)) Report(code, $"{NameOf(handler)} cannot claim this code: {NameOf(s_claims[code])} already has.");
        else if (s_listeners.HasListeners(code)) Report(code, $"{NameOf(handler)} claims a code that already has listeners.");
    }

    /// <summary>Adds a listener for packets with a code, until the result is disposed. Each listener reads the packet from its start.</summary>
    public static IDisposable Listen(ushort id, Action<InPacket> action)
    {
        if (s_claims.TryGetValue(id, out var owner)) Report(id, $"{NameOf(action)} will never be called: {NameOf(owner)} has claimed this code.");
        return s_listeners.Listen(id, action);
    }

    public static bool HasHandler(ushort code) => s_claims.ContainsKey(code) || s_listeners.HasListeners(code);

    /// <summary>Runs the handlers of one packet, and reports their exceptions.</summary>
    public static void ReceivePacket(InPacket packet)
    {
        if (!packet.IsValid) return;
        // Managers claim their codes here, before the first packet is handled.
        Boot.Init();
        try
        {
            Request.Answered(connectServer: false, packet.Code);
            if (s_claims.TryGetValue(packet.Code, out var handler)) handler(packet);
            else s_listeners.Raise(packet);
        }
        catch (Exception e)
        {
            Logger.LogException(e, sendPacket: true, $"game server packet {packet.Code}");
        }
    }

    [RunAtStart]
    static void Init()
    {
        foreach (var code in s_ignored) RegisterHandler(code, static _ => { });
    }

    static void Report(ushort code, string fault) => Game.ErrorSink(new InvalidOperationException(fault), $"game server packet {code}");

    static string NameOf(Delegate handler) => $"{handler.Method.DeclaringType}.{handler.Method.Name}";
}

namespace Talveria.Client.Network;

/// <summary>The listeners to a server's packets, by packet code.</summary>
sealed class PacketListeners(string server)
{
    readonly Dictionary<ushort, Signal<InPacket>> _signals = [];

    /// <summary>Each listener reads the packet from its start. Exceptions are reported, and do not affect other listeners.</summary>
    public IDisposable Listen(ushort code, Action<InPacket> action)
    {
        if (!_signals.TryGetValue(code, out var signal)) _signals[code] = signal = new();
        return signal.Listen(packet =>
        {
            try { action(packet.FromStart()); }
            catch (Exception e) { Logger.LogException(e, sendPacket: true, $"{server} packet {packet.Code}"); }
        });
    }

    public bool HasListeners(ushort code) => _signals.GetValueOrDefault(code)?.Count > 0;

    public void Raise(InPacket packet)
    {
        if (_signals.TryGetValue(packet.Code, out var signal)) signal.Invoke(packet);
    }
}

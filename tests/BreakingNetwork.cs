using Talveria.Realm;

namespace Talveria.Tests;

/// <summary>
/// How a network fails: a connection is closed, or one or all become silent. A silent connection loses all packets without an error.
/// </summary>
public enum Break { HangUp, OneSilent, AllSilent }

/// <summary>
/// A network between the game and the practice realm that fails once, after a given number of sent and received packets. Later
/// connections work.
/// </summary>
sealed class BreakingNetwork
{
    readonly List<Line> _lines = [];
    readonly Break _fault;

    /// <summary>Packets until the failure.</summary>
    int _packetsLeft;

    public BreakingNetwork(PracticeRealm realm, Break fault, int packet)
    {
        _fault = fault;
        _packetsLeft = packet;
        PacketLink.Dial = (host, port, game) =>
        {
            var line = new Line(this, game);
            _lines.Add(line);
            line.Wire = realm.Dial(host, port, line);
            return line;
        };
    }

    public bool HasBroken => _packetsLeft <= 0;

    /// <summary>Counts a transferred packet, and fails after the given number.</summary>
    void CountPacket(Line line)
    {
        _packetsLeft--;
        if (_packetsLeft != 0) return;
        if (_fault == Break.HangUp) line.Wire.Close();
        else if (_fault == Break.OneSilent) line.IsSilent = true;
        else _lines.ForEach(static each => each.IsSilent = true);
    }

    sealed class Line(BreakingNetwork network, IWireListener game) : IWire, IWireListener
    {
        public IWire Wire { get; set; } = null!;
        public bool IsSilent { get; set; }

        public void Send(byte[] data)
        {
            if (IsSilent) return;
            Wire.Send(data);
            network.CountPacket(this);
        }

        public void Received(ReadOnlySpan<byte> data)
        {
            if (IsSilent) return;
            game.Received(data);
            network.CountPacket(this);
        }

        public void Connected() => game.Connected();

        public void Close()
        {
            if (!IsSilent) Wire.Close();
        }

        public void Ended()
        {
            if (!IsSilent) game.Ended();
        }
    }
}

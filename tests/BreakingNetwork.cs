using Talveria.Realm;

namespace Talveria.Tests;

/// <summary>
/// How a network fails: one link ends, one falls silent, or all do. A silent link loses everything, and neither end hears of that.
/// </summary>
public enum Break { HangUp, OneSilent, AllSilent }

/// <summary>
/// Stands between game and realm, and fails once after so many packets, sent and received ones together. Later connections are sound.
/// </summary>
sealed class BreakingNetwork
{
    readonly List<Line> _lines = [];
    readonly Break _fault;

    /// <summary>Packets until the fault.</summary>
    int _left;

    public BreakingNetwork(PracticeRealm realm, Break fault, int packet)
    {
        _fault = fault;
        _left = packet;
        PacketLink.Dial = (host, port, game) =>
        {
            var line = new Line(this, game);
            _lines.Add(line);
            line.Wire = realm.Dial(host, port, line);
            return line;
        };
    }

    public bool HasBroken => _left <= 0;

    /// <summary>Counts a packet that a line has carried, and fails behind the wanted one.</summary>
    void Passed(Line line)
    {
        _left--;
        if (_left != 0) return;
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
            network.Passed(this);
        }

        public void Received(ReadOnlySpan<byte> data)
        {
            if (IsSilent) return;
            game.Received(data);
            network.Passed(this);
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

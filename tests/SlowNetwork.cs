using Talveria.Realm;

namespace Talveria.Tests;

/// <summary>Stands between game and realm and takes its time, as a real line does. Nothing is lost or overtakes another thing.</summary>
sealed class SlowNetwork
{
    readonly PracticeRealm _realm;

    public SlowNetwork(PracticeRealm realm)
    {
        _realm = realm;
        PacketLink.Dial = (host, port, game) =>
        {
            var line = new Line(this, game);
            line.Wire = realm.Dial(host, port, line);
            return line;
        };
    }

    /// <summary>Seconds that a packet takes, each way.</summary>
    public double Delay { get; set; }

    sealed class Line(SlowNetwork network, IWireListener game) : IWire, IWireListener
    {
        /// <summary>When the last packet so far reaches the realm, and when the last one reaches the game.</summary>
        double _lastThere, _lastBack;

        public IWire Wire { get; set; } = null!;

        public void Send(byte[] data) => Pass(ref _lastThere, () => Wire.Send(data));
        public void Close() => Pass(ref _lastThere, () => Wire.Close());
        public void Connected() => Pass(ref _lastBack, game.Connected);
        public void Ended() => Pass(ref _lastBack, game.Ended);

        public void Received(ReadOnlySpan<byte> data)
        {
            var copy = data.ToArray();
            Pass(ref _lastBack, () => game.Received(copy));
        }

        /// <summary>Does something when it has come through the line, and never before what went ahead of it.</summary>
        void Pass(ref double last, Action deed)
        {
            var now = network._realm.Now;
            last = Math.Max(last, now + network.Delay);
            if (last <= now) deed();
            else network._realm.Later(last - now, deed);
        }
    }
}

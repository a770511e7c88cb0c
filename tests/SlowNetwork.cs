using Talveria.Realm;

namespace Talveria.Tests;

/// <summary>Delays packets between the game and the practice realm, like a real network. None is lost, and their order stays.</summary>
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

    /// <summary>Seconds that a packet takes in each direction.</summary>
    public double Delay { get; set; }

    sealed class Line(SlowNetwork network, IWireListener game) : IWire, IWireListener
    {
        /// <summary>When the last packet sent so far arrives at the realm, and at the game.</summary>
        double _lastAtRealm, _lastAtGame;

        public IWire Wire { get; set; } = null!;

        public void Send(byte[] data) => Pass(ref _lastAtRealm, () => Wire.Send(data));
        public void Close() => Pass(ref _lastAtRealm, () => Wire.Close());
        public void Connected() => Pass(ref _lastAtGame, game.Connected);
        public void Ended() => Pass(ref _lastAtGame, game.Ended);

        public void Received(ReadOnlySpan<byte> data)
        {
            var copy = data.ToArray();
            Pass(ref _lastAtGame, () => game.Received(copy));
        }

        /// <summary>Runs an action after the delay, and never before an earlier one in the same direction.</summary>
        void Pass(ref double last, Action action)
        {
            var now = network._realm.Now;
            last = Math.Max(last, now + network.Delay);
            if (last <= now) action();
            else network._realm.Later(last - now, action);
        }
    }
}

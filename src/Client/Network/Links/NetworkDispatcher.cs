using System.Collections.Concurrent;

namespace Talveria.Client.Network;

/// <summary>
/// Runs calls from threads of libraries on the main thread, at the start of the next frame. Not used yet, because packets go
/// through <see cref="PacketLink.Pump"/>.
/// </summary>
public static class NetworkDispatcher
{
    static readonly ConcurrentQueue<Action> s_calls = new();

    static NetworkDispatcher()
    {
        Game.OnPackets.AddPermanentListener(Run);
        Game.OnRestart(s_calls.Clear);
    }

    public static void Enqueue(Action call) => s_calls.Enqueue(call);

    static void Run()
    {
        for (var count = s_calls.Count; count > 0 && s_calls.TryDequeue(out var call); count--)
        {
            try { call(); }
            catch (Exception e) { Logger.LogException(e, sendPacket: false, "dispatcher"); }
        }
    }
}

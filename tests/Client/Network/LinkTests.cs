/*
 * Runs the client against the servers of a TestGame and checks the link as a whole: handshakes,
 * queued packets, requests, handlers and reassembly of the stream. Probe stands for a game
 * component and writes what happens to it into Events, so a test can compare the order of calls.
 * Game.Step advances the time in which queued packets and timeouts are handled.
 */
using Talveria.Realm;

namespace Talveria.Tests.Client;

public class LinkTests
{
    sealed class Probe : GameComponent
    {
        public List<string> Events { get; } = [];

        protected override void OnCreate()
        {
            // Both handlers read their first byte from the same packet. For the body 1, 2 both get
            // 1, so each one starts reading at the beginning.
            On(PacketCode.MAIL_LIST, packet => Events.Add($"first {packet.GetUInt8()}"));
            On(PacketCode.MAIL_LIST, packet => Events.Add($"second {packet.GetUInt8()}"));
            On(PacketCode.MAIL_OPEN, _ => throw new InvalidOperationException("no such mail"));
        }

        /// <summary>
        /// Request calls this with true when it sends and with false when the answer arrives or the
        /// time runs out.
        /// </summary>
        void ShowWaiting(bool isWaiting) => Events.Add(isWaiting ? "waiting" : "done");

        public void AskForMail() => Request.Send(this, ShowWaiting, OutPacket.Create(PacketCode.MAIL_LIST).AddUInt8(7));
    }

    [Fact]
    public void The_client_completes_the_handshake_with_both_servers()
    {
        using var game = TestGame.Online();
        Assert.Equal([PacketCode.CONNECT_SUCCESS, PacketCode.LOGIN, PacketCode.AUTOATTACK_STATE, PacketCode.PING], game.Sent.Select(packet => packet.Code));

        NetworkManagerCSS.IsReadyForConnection = true;
        // Packets are queued until the handshake. The second one replaces the first, which has the same code.
        OutPacket.SendSimpleCSS(PacketCodeCSS.SERVER_LIST);
        OutPacket.SendSimpleCSS(PacketCodeCSS.SERVER_LIST);
        OutPacket.SendSimpleCSS(PacketCodeCSS.CHANNEL_LIST);
        game.Step(0.2);
        // The handshake goes out before the queue, and the two requests for SERVER_LIST have
        // become one.
        Assert.Equal([PacketCodeCSS.CONNECT_SUCCESS, PacketCodeCSS.SERVER_LIST, PacketCodeCSS.CHANNEL_LIST], game.SentCSS.Select(packet => packet.Code));
    }

    [Fact]
    public void Components_receive_packets_until_they_are_destroyed()
    {
        using var game = TestGame.Online();
        var probe = new Probe();
        Game.Root.Add(new Node("probe", probe));

        probe.AskForMail();
        Assert.Equal(7, game.Sent[^1].GetUInt8());
        game.Receive(PacketCode.MAIL_LIST, packet => packet.AddUInt8(1).AddUInt8(2));
        // The waiting state ends before the handlers see the answer.
        Assert.Equal(["waiting", "done", "first 1", "second 1"], probe.Events);

        game.Player.Send(PacketCode.MAIL_OPEN);
        game.Receive(PacketCode.MAIL_LIST);
        // The empty body reads as 0. That this packet is handled at all shows that the exception
        // for MAIL_OPEN did not stop the ones after it.
        Assert.Equal("second 0", probe.Events[^1]);
        Assert.Contains("no such mail", Assert.Single(game.TakeErrors()));

        // The exception is also reported to the connect server.
        NetworkManagerCSS.IsReadyForConnection = true;
        game.Step(0.2);
        Assert.Contains(game.SentCSS, static packet => packet.Code == PacketCodeCSS.EXCEPTION);

        // The realm does not answer players without a character.
        probe.Events.Clear();
        probe.AskForMail();
        // The extra second passes the time limit, so the waiting state ends without an answer and
        // no handler runs.
        game.Step(Request.TIMEOUT + 1);
        Assert.Equal(["waiting", "done"], probe.Events);

        // Destroying the node must also remove the handlers that On registered.
        probe.Node.Destroy();
        probe.Events.Clear();
        game.Receive(PacketCode.MAIL_LIST);
        Assert.Empty(probe.Events);
    }

    [Fact]
    public void Packets_arrive_intact_however_the_stream_is_split()
    {
        // Each way of splitting gets its own game. Distinct leaves one body only if all are equal,
        // and it must not be empty, since games that receive nothing would agree as well.
        var bodies = Enum.GetValues<StreamSplit>().Select(RequestBundles).Distinct();
        Assert.NotEqual("", Assert.Single(bodies));

        static string RequestBundles(StreamSplit cut)
        {
            using var game = new TestGame();
            // The split is set before the connection starts, so it also applies to the handshake.
            foreach (var server in game.Realm.Servers) server.StreamSplit = cut;
            NetworkManagerCSS.IsReadyForConnection = true;
            NetworkManagerCSS.StartConnection();
            var body = "";
            using var listening = NetworkManagerCSS.Listen(PacketCodeCSS.UPDATE_BUNDLES, packet => body += packet.ToLog());
            OutPacket.SendSimpleCSS(PacketCodeCSS.UPDATE_BUNDLES);
            game.Step(1);
            return body;
        }
    }
}

using Talveria.Realm;

namespace Talveria.Tests.Client;

public class LinkTests
{
    sealed class Probe : GameComponent
    {
        public List<string> Heard { get; } = [];

        protected override void OnCreate()
        {
            On(PacketCode.MAIL_LIST, packet => Heard.Add($"first {packet.GetUInt8()}"));
            On(PacketCode.MAIL_LIST, packet => Heard.Add($"second {packet.GetUInt8()}"));
            On(PacketCode.MAIL_OPEN, _ => throw new InvalidOperationException("no such mail"));
        }

        void ShowWaiting(bool isWaiting) => Heard.Add(isWaiting ? "waits" : "waits no more");

        public void AskForMail() => Request.Send(this, ShowWaiting, OutPacket.Create(PacketCode.MAIL_LIST).AddUInt8(7));
    }

    [Fact]
    public void Both_servers_shake_hands()
    {
        using var game = TestGame.Online();
        Assert.Equal([PacketCode.CONNECT_SUCCESS, PacketCode.LOGIN, PacketCode.AUTOATTACK_STATE, PacketCode.PING], game.Sent.Select(packet => packet.Code));

        NetworkManagerCSS.IsReadyForConnection = true;
        OutPacket.SendSimpleCSS(PacketCodeCSS.SERVER_LIST);
        OutPacket.SendSimpleCSS(PacketCodeCSS.SERVER_LIST);
        OutPacket.SendSimpleCSS(PacketCodeCSS.CHANNEL_LIST);
        game.Step(0.2);
        Assert.Equal([PacketCodeCSS.CONNECT_SUCCESS, PacketCodeCSS.SERVER_LIST, PacketCodeCSS.CHANNEL_LIST], game.SentCSS.Select(packet => packet.Code));
    }

    [Fact]
    public void Components_hear_packets_until_they_are_gone()
    {
        using var game = TestGame.Online();
        var probe = new Probe();
        Game.Root.Add(new Node("probe", probe));

        probe.AskForMail();
        Assert.Equal(7, game.Sent[^1].GetUInt8());
        game.Receive(PacketCode.MAIL_LIST, packet => packet.AddUInt8(1).AddUInt8(2));
        Assert.Equal(["waits", "waits no more", "first 1", "second 1"], probe.Heard);

        game.Player.Send(PacketCode.MAIL_OPEN);
        game.Receive(PacketCode.MAIL_LIST);
        Assert.Equal("second 0", probe.Heard[^1]);
        Assert.Contains("no such mail", Assert.Single(game.TakeErrors()));

        // The connect server hears of the fault, too.
        NetworkManagerCSS.IsReadyForConnection = true;
        game.Step(0.2);
        Assert.Contains(game.SentCSS, static packet => packet.Code == PacketCodeCSS.EXCEPTION);

        probe.Heard.Clear();
        probe.AskForMail();
        game.Step(Request.TIMEOUT + 1);
        Assert.Equal(["waits", "waits no more"], probe.Heard);

        probe.Node.Destroy();
        probe.Heard.Clear();
        game.Receive(PacketCode.MAIL_LIST);
        Assert.Empty(probe.Heard);
    }

    [Fact]
    public void What_arrives_does_not_depend_on_how_the_stream_is_cut()
    {
        var bodies = Enum.GetValues<Cut>().Select(Fetch).Distinct();
        Assert.NotEqual("", Assert.Single(bodies));

        static string Fetch(Cut cut)
        {
            using var game = new TestGame();
            foreach (var server in game.Realm.Servers) server.Cut = cut;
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

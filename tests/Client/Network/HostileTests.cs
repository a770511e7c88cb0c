using Talveria.Client.Startup;

namespace Talveria.Tests.Client;

/// <summary>Servers that lie or talk nonsense, and readers of what should stay secret.</summary>
public class HostileTests
{
    [Fact]
    public void A_link_recovers_from_every_damaged_stream()
    {
        using var game = new TestGame();
        var random = new Random(7);
        var greetings = 0;
        using var listening = NetworkManagerCSS.OnConnectHandShake.Listen(() => greetings++);
        NetworkManagerCSS.IsReadyForConnection = true;
        var memory = 0L;
        for (var i = 0; i < 1000; i++)
        {
            NetworkManagerCSS.StartConnection();
            game.Until(() => game.Realm.ConnectServer.Sessions.Count > 0 && greetings > i, 5);
            // A frame of ours with one damaged byte, or plain noise.
            var frame = new PacketEncode().Encode(OutPacket.Create(1).AddArray(new byte[random.Next(40)]));
            frame[random.Next(12)] ^= (byte)random.Next(1, 256);
            var noise = new byte[random.Next(1, 200)];
            random.NextBytes(noise);
            game.Realm.ConnectServer.Sessions[^1].SendRaw(i % 2 == 0 ? frame : noise);
            game.Step();
            game.Realm.ConnectServer.HangUp();
            // The game leaves a server that hung up alone for half a second.
            game.Step(0.6);
            if (i == 200) memory = GC.GetTotalMemory(true);
        }
        Assert.InRange(GC.GetTotalMemory(true) - memory, long.MinValue, 4 << 20);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(3)]
    [InlineData(1 << 30)]
    public void A_length_that_cannot_be_ends_the_connection(int length)
    {
        using var game = TestGame.Online();
        var key = FrameKey.Current;
        // A header of zeros, but for the length at its end
        var frame = new byte[PacketEncode.FULL_HEADER_SIZE];
        BitConverter.TryWriteBytes(frame.AsSpan(^sizeof(int)..), length);
        FrameKey.Shift(frame, frame, (byte)-key[0, 0]);
        frame[0] = key.Key1[0];
        frame[1] = key.Key2[0];
        var ended = 0;
        using var listening = NetworkManager.OnDisconnect.Listen(() => ended++);
        game.Player.SendRaw(frame);
        game.Step(0.2);
        Assert.Equal((1, true), (ended, NetworkManager.IsIdle));
    }

    [Fact]
    public void Secrets_are_written_nowhere()
    {
        using var log = new TestLog();
        using var game = new TestGame();
        var account = game.Realm.Accounts.Add("corva", "seasalt");
        NetworkManagerCSS.IsReadyForConnection = true;
        var login = new LoginHandler();
        Game.Root.Add(new Node("login", login));
        game.Step();
        login.Login[LoginField.Account] = "corva";
        login.Login[LoginField.Password] = "seasalt";
        login.RememberMe = true;
        login.Submit();
        game.Step(0.5);
        Assert.Equal(account.Token, LoginData.JWT);

        using var listening = NetworkManagerCSS.Listen(PacketCodeCSS.SERVER_LIST, _ =>
            throw new InvalidOperationException($"{LoginData.Password} {LoginData.JWT} {LoginData.AccountData}"));
        game.ReceiveCSS(PacketCodeCSS.SERVER_LIST);
        game.Step(0.2);
        Log.Error(new InvalidOperationException($"?jwt={LoginData.JWT}"), "uncaught");
        // The remembered login lies under these two names.
        var seen = string.Join("\n", [.. game.Realm.Reports, $"{log}", Prefs.GetText("MKQ"), Prefs.GetText("HKQ")]);
        Assert.Contains("*** *** ***", seen);
        foreach (var secret in (string[])["seasalt", account.Token, account.Data]) Assert.DoesNotContain(secret, seen);
        game.TakeErrors();
    }
}

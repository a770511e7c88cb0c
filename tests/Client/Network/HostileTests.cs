/*
 * Lets the servers of a TestGame send broken bytes to the client, and checks that it drops the
 * connection, connects again and does not pile up memory. Another test logs in with known secrets,
 * provokes errors that contain them, and searches the output for them. The tests act on static
 * client state such as NetworkManagerCSS and LoginData, so a game must exist before they touch it.
 */
using Talveria.Client.Startup;

namespace Talveria.Tests.Client;

/// <summary>Damaged data from the servers, and secrets that must not leak.</summary>
public class HostileTests
{
    [Fact]
    public void The_client_reconnects_after_any_damaged_data()
    {
        using var game = new TestGame();
        var random = new Random(7);
        var handshakes = 0;
        using var listening = NetworkManagerCSS.OnConnectHandShake.Listen(() => handshakes++);
        NetworkManagerCSS.IsReadyForConnection = true;
        var memoryAfterWarmup = 0L;
        for (var i = 0; i < 1000; i++)
        {
            NetworkManagerCSS.StartConnection();
            // Each round adds a handshake, so round 0 waits for the first and round 1 for the
            // second. Without this wait, the damaged data could be sent before the client is
            // connected.
            game.WaitUntil(() => game.Realm.ConnectServer.Sessions.Count > 0 && handshakes > i, 5);
            // A valid frame with one damaged byte, or random bytes.
            var frame = new PacketEncode().Encode(OutPacket.Create(1).AddArray(new byte[random.Next(40)]));
            // XOR with 1 to 255 changes the byte in every case, and the place is always within the
            // header.
            frame[random.Next(PacketEncode.FULL_HEADER_SIZE)] ^= (byte)random.Next(1, 256);
            var noise = new byte[random.Next(1, 200)];
            random.NextBytes(noise);
            game.Realm.ConnectServer.Sessions[^1].SendRaw(i % 2 == 0 ? frame : noise);
            game.Step();
            // Damage such as a longer length can leave the client waiting for more data, so the
            // server ends the round itself.
            game.Realm.ConnectServer.DisconnectAll();
            // After a disconnect, the client waits half a second before it connects again.
            game.Step(0.6);
            if (i == 200) memoryAfterWarmup = GC.GetTotalMemory(true);
        }
        // The baseline is taken in round 200, when one-time allocations are done. The 799 rounds
        // after it may add 4 MiB in total.
        Assert.InRange(GC.GetTotalMemory(true) - memoryAfterWarmup, long.MinValue, 4 << 20);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(3)]
    [InlineData(1 << 30)]
    public void An_invalid_frame_length_ends_the_connection(int length)
    {
        using var game = TestGame.Online();
        var key = FrameKey.Current;
        // The length is the last field of the header. The others are zero.
        var frame = new byte[PacketEncode.FULL_HEADER_SIZE];
        BitConverter.TryWriteBytes(frame.AsSpan(^sizeof(int)..), length);
        // The shift covers the whole frame, so the two index bytes must be written after it, or
        // they would be changed too.
        FrameKey.Shift(frame, frame, (byte)-key[0, 0]);
        frame[0] = key.Key1[0];
        frame[1] = key.Key2[0];
        var ended = 0;
        using var listening = NetworkManager.OnDisconnect.Listen(() => ended++);
        game.Player.SendRaw(frame);
        game.Step(0.2);
        // The disconnect must be raised exactly once, and the client must be idle afterwards.
        Assert.Equal((1, true), (ended, NetworkManager.IsIdle));
    }

    [Fact]
    public void Secrets_are_neither_logged_nor_reported_nor_stored_in_plain_text()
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
        // This proves that the login worked. Otherwise the secrets would not be in LoginData, and
        // the search below would prove nothing.
        Assert.Equal(account.Token, LoginData.JWT);

        using var listening = NetworkManagerCSS.Listen(PacketCodeCSS.SERVER_LIST, _ =>
            throw new InvalidOperationException($"{LoginData.Password} {LoginData.JWT} {LoginData.AccountData}"));
        game.ReceiveCSS(PacketCodeCSS.SERVER_LIST);
        // This gives the error report time to reach the realm, where ClientErrors is read.
        game.Step(0.2);
        Log.Error(new InvalidOperationException($"?jwt={LoginData.JWT}"), "uncaught");
        // MKQ and HKQ store the remembered login.
        var output = string.Join("\n", [.. game.Realm.ClientErrors, $"{log}", Prefs.GetText("MKQ"), Prefs.GetText("HKQ")]);
        // The mask shows that the provoked messages did arrive, so the secrets are not missing
        // merely because the output is empty.
        Assert.Contains("*** *** ***", output);
        foreach (var secret in (string[])["seasalt", account.Token, account.Data]) Assert.DoesNotContain(secret, output);
        game.TakeErrors();
    }
}

using Talveria.Client.World;

namespace Talveria.Tests.Client;

public sealed class ClaimTests
{
    // Codes that no server sends. A claim lasts for all tests, so the other tests need a code that is never claimed.
    const ushort CLAIMED = 60_000, SPARE = 60_001;

    [Fact]
    public void A_claim_outlives_a_restart_and_the_first_one_holds()
    {
        // After this game the managers have claimed their codes for good. The next one begins with a restart.
        new TestGame().Dispose();
        using var game = TestGame.Online();
        PacketReceiver.Claim(PacketCode.ATTACK_SPEED, static _ => Assert.Fail("The second claim was heard."));
        Assert.Contains(nameof(CharacterManager), Assert.Single(game.TakeErrors()));

        game.Receive(PacketCode.ATTACK_SPEED, packet => packet.AddInt32(77));
        Assert.Equal(77, CharacterManager.AttackSpeed);
    }

    [Theory]
    [InlineData(PacketCode.CHARACTER_POWERS)]
    [InlineData(PacketCode.PARTY_ITEM_LOOT)]
    [InlineData(PacketCode.TRELO_SDK_DATA)]
    public void Listening_to_a_claimed_code_is_a_fault(ushort code)
    {
        using var game = TestGame.Online();
        using var listening = PacketReceiver.Listen(code, static _ => Assert.Fail("The listener was told."));
        Assert.Contains($"{code}", Assert.Single(game.TakeErrors()));
        game.Receive(code, packet => packet.AddUInt8(0));
    }

    [Fact]
    public void Claiming_what_somebody_hears_is_a_fault()
    {
        using var game = TestGame.Online();
        var heard = new List<string>();
        using var listening = PacketReceiver.Listen(CLAIMED, _ => heard.Add("listener"));
        game.Receive(CLAIMED);
        PacketReceiver.Claim(CLAIMED, _ => heard.Add("manager"));
        game.Receive(CLAIMED);

        Assert.Single(game.TakeErrors());
        Assert.Equal(["listener", "manager"], heard);
    }

    [Fact]
    public void A_listener_that_throws_keeps_the_packet_from_nobody_else()
    {
        using var game = TestGame.Online();
        var heard = new List<ushort>();
        Try(PacketReceiver.Listen, PacketReceiver.ReceivePacket);
        Try(NetworkManagerCSS.Listen, NetworkManagerCSS.ReceivePacket);
        Assert.Equal([SPARE, SPARE], heard);

        void Try(Func<ushort, Action<InPacket>, IDisposable> listen, Action<InPacket> receive)
        {
            using var broken = listen(SPARE, static _ => throw new InvalidOperationException("I am out of sorts."));
            using var sound = listen(SPARE, packet => heard.Add(packet.Code));
            receive(new(SPARE, [0]));
            Assert.Contains("out of sorts", Assert.Single(game.TakeErrors()));
        }
    }
}

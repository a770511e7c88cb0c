/*
 * Checks the rules by which the static receivers hand a packet code either to one claiming manager
 * or to listeners. Each test brings a TestGame online, sets up a conflict or a throwing listener,
 * sends packets and takes the reported errors. Claims outlive a game, so the tests share them, and
 * a code claimed in one test stays claimed in the next.
 */
using Talveria.Client.World;

namespace Talveria.Tests.Client;

public sealed class ClaimTests
{
    // Codes that no server sends. A claim lasts for all tests, so UNCLAIMED must never be claimed.
    const ushort CLAIMED = 60_000, UNCLAIMED = 60_001;

    [Fact]
    public void A_claim_survives_a_restart_and_cannot_be_replaced()
    {
        // The first game makes all managers claim their codes. The second one starts with a restart.
        new TestGame().Dispose();
        using var game = TestGame.Online();
        // CharacterManager already holds this claim, so the attempt is reported under its name and
        // this handler stays unused.
        PacketReceiver.RegisterHandler(PacketCode.ATTACK_SPEED, static _ => Assert.Fail("The second claim was used."));
        Assert.Contains(nameof(CharacterManager), Assert.Single(game.TakeErrors()));

        game.Receive(PacketCode.ATTACK_SPEED, packet => packet.AddInt32(77));
        Assert.Equal(77, CharacterManager.AttackSpeed);
    }

    [Theory]
    [InlineData(PacketCode.CHARACTER_POWERS)]
    [InlineData(PacketCode.PARTY_ITEM_LOOT)]
    [InlineData(PacketCode.TRELO_SDK_DATA)]
    public void Listening_to_a_claimed_code_is_reported(ushort code)
    {
        using var game = TestGame.Online();
        using var listening = PacketReceiver.Listen(code, static _ => Assert.Fail("The listener was called."));
        Assert.Contains($"{code}", Assert.Single(game.TakeErrors()));
        // The code belongs to a manager, so the refused listener must stay silent even when a
        // packet arrives.
        game.Receive(code, packet => packet.AddUInt8(0));
    }

    [Fact]
    public void Claiming_a_code_with_listeners_is_reported()
    {
        using var game = TestGame.Online();
        var called = new List<string>();
        using var listening = PacketReceiver.Listen(CLAIMED, _ => called.Add("listener"));
        game.Receive(CLAIMED);
        // The claim takes over from the listener added before it: the first packet reached the
        // listener, and the next reaches only the manager.
        PacketReceiver.RegisterHandler(CLAIMED, _ => called.Add("manager"));
        game.Receive(CLAIMED);

        Assert.Single(game.TakeErrors());
        Assert.Equal(["listener", "manager"], called);
    }

    [Fact]
    public void An_exception_in_a_listener_does_not_affect_the_others()
    {
        using var game = TestGame.Online();
        var received = new List<ushort>();
        Try(PacketReceiver.Listen, PacketReceiver.ReceivePacket);
        Try(NetworkManagerCSS.Listen, NetworkManagerCSS.ReceivePacket);
        Assert.Equal([UNCLAIMED, UNCLAIMED], received);

        void Try(Func<ushort, Action<InPacket>, IDisposable> listen, Action<InPacket> receive)
        {
            // The broken listener is added first. If its exception stopped the delivery, the
            // working one would miss the packet.
            using var broken = listen(UNCLAIMED, static _ => throw new InvalidOperationException("broken listener"));
            using var working = listen(UNCLAIMED, packet => received.Add(packet.Code));
            receive(new(UNCLAIMED, [0]));
            Assert.Contains("broken listener", Assert.Single(game.TakeErrors()));
        }
    }
}

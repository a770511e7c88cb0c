namespace Talveria.Tests.Client;

public sealed class PostProcessingTests
{
    [Fact]
    public void Low_health_and_blindness_share_one_edge_and_a_stun_passes()
    {
        using var game = TestGame.InTown();
        Health(21);
        Assert.Null(PostEffects.Vignette);
        Health(20);
        var warning = PostEffects.Vignette!.Value;
        game.Command("buff 73").Step(0.3);
        Assert.Equal(warning.Color, PostEffects.Vignette!.Value.Color);
        Assert.NotEqual(warning, PostEffects.Vignette);

        game.Command("buff 73");
        Health(90);
        game.Command("buff 73");
        Health(5);
        Assert.Equal(Color.Black, PostEffects.Vignette!.Value.Color);

        game.Command("buff 73").Command("stun");
        Assert.Equal((null, true), (PostEffects.Vignette, PostEffects.Aberration));
        game.Until(() => !PostEffects.Aberration, 4);

        void Health(int percent)
        {
            game.Receive(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8(0).AddInt32(percent).AddInt32(100));
            game.Step();
        }
    }
}

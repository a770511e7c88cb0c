/*
 * Drives PostEffects through one long scenario, in which each step builds on the state that the
 * previous one left.
 */
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class PostProcessingTests
{
    [Fact]
    public void The_vignette_shows_low_health_or_blindness_whichever_came_first_and_a_stun_effect_ends()
    {
        // This command toggles the blindness.
        var blindness = $"buff {Buffs.BLINDED}";
        using var game = TestGame.InTown();
        // The values 21 and 20 pin the limit: the warning starts at 20 percent.
        Health(21);
        Assert.Null(PostEffects.Vignette);
        Health(20);
        var warning = PostEffects.Vignette!.Value;
        game.Command(blindness).Step(0.3);
        var pulse = PostEffects.Vignette!.Value;
        // The same colour shows that blindness did not replace the warning, and the changed
        // smoothness shows that it still pulses.
        Assert.Equal(warning.Color, pulse.Color);
        Assert.NotEqual(warning.Smoothness, pulse.Smoothness);

        game.Command(blindness);
        // Ends the warning, so that this time blindness comes first and must keep its black at 5
        // percent.
        Health(90);
        game.Command(blindness);
        Health(5);
        Assert.Equal(Color.Black, PostEffects.Vignette!.Value.Color);

        // The warning returns only when the health changes.
        game.Command(blindness).Command("stun");
        Assert.Equal((null, true), (PostEffects.Vignette, PostEffects.Aberration));
        game.WaitUntil(() => !PostEffects.Aberration, 4);

        void Health(int percent)
        {
            game.Receive(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8((byte)UnitPower.Life).AddInt32(percent).AddInt32(100));
            game.Step();
        }
    }
}

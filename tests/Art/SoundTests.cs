using System.Buffers.Binary;
using Talveria.Art.Sounds;

namespace Talveria.Tests.Art;

public class SoundTests
{
    [Fact]
    public void Sounds_of_a_group_are_equally_loud_and_begin_and_end_in_silence()
    {
        foreach (var group in ShortSounds.Groups)
        {
            // Tests only a few of each group, because sounds take long to generate.
            foreach (var (name, make) in group.Sounds.Take(6))
            {
                var samples = SoundBundles.Short(make, group.Decibels);
                Assert.True(samples.Max(Math.Abs) < .9f, $"{name} is cut off");
                Assert.True(Math.Abs(samples[0]) + Math.Abs(samples[^1]) < .02f, $"{name} clicks");
                Assert.True(Math.Abs(Loudness.Of(samples) - group.Decibels) < 1.5, $"{name} has {Loudness.Of(samples):0.0} dB");
            }
        }
    }

    /// <summary>The game does not restart a sound that still plays. The seconds are those between two attacks of a character with haste.</summary>
    [Theory]
    [InlineData(0.23, "Skill_Weapon01", "Skill_Weapon02", "eSwingLightSword", "MeleeHit1", "MeleeHit2", "MeleeHit3", "MeleeHit4", "MeleeHit5")]
    [InlineData(0.27, "Gun_Attack_MagicGun", "Bow", "Crossbow", "MagicShot")]
    [InlineData(0.47, "Fire")]
    [InlineData(0.57, "Curse")]
    [InlineData(1.97, "Dark")]
    public void A_sound_ends_before_the_next_attack(double seconds, params string[] names)
    {
        foreach (var name in names)
        {
            var length = SoundBundles.Short(() => ShortSounds.Find(name), -23).Length / (double)Sound.Rate;
            Assert.True(length <= seconds, $"{name} lasts {length:0.00} seconds");
        }
    }

    [Fact]
    public void A_loop_has_no_gap_and_keeps_its_length_when_compressed()
    {
        var channels = Ambience.All["FieldAir"]();
        var steps = channels[0].Zip(channels[0].Skip(1), (a, b) => Math.Abs(a - b)).ToArray();
        Assert.InRange(Math.Abs(channels[0][0] - channels[0][^1]), 0, steps.Max());

        // The last page of the file contains the total number of samples.
        var file = SoundFile.Ogg(channels[0], channels[1]);
        Assert.Equal(channels[0].Length, BinaryPrimitives.ReadInt64LittleEndian(file.AsSpan(file.AsSpan().LastIndexOf("OggS"u8) + 6)));
    }

    [Fact]
    public void A_piece_without_a_loop_ends_in_silence()
    {
        foreach (var channel in Music.Play("EndTheme"))
            Assert.InRange(channel[^(Sound.Rate / 10)..].Max(Math.Abs) / channel.Max(Math.Abs), 0, .01f);
    }
}

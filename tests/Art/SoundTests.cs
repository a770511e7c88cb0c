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

    /// <summary>The game does not restart a sound that still plays, and the fastest attacks follow each other after 0.4 seconds.</summary>
    [Theory]
    [InlineData("Skill_Weapon01")]
    [InlineData("Bow")]
    [InlineData("Crossbow")]
    [InlineData("Gun_Attack_MagicGun")]
    [InlineData("MagicShot")]
    public void A_weapon_is_heard_at_every_attack(string name) => Assert.InRange(ShortSounds.Find(name).Samples.Length, 1, Sound.Count(.4));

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

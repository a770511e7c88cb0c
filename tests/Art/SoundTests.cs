using System.Buffers.Binary;
using Talveria.Art.Sounds;

namespace Talveria.Tests.Art;

public class SoundTests
{
    [Fact]
    public void Sounds_of_a_shelf_are_equally_loud_and_begin_and_end_in_silence()
    {
        foreach (var shelf in ShortSounds.Shelves)
        {
            // A few of each shelf will do, for sounds take long to make.
            foreach (var (name, make) in shelf.Sounds.Take(6))
            {
                var samples = SoundBundles.Short(make, shelf.Decibels);
                Assert.True(samples.Max(Math.Abs) < .9f, $"{name} is cut off");
                Assert.True(Math.Abs(samples[0]) + Math.Abs(samples[^1]) < .02f, $"{name} clicks");
                Assert.True(Math.Abs(Loudness.Of(samples) - shelf.Decibels) < 1.5, $"{name} has {Loudness.Of(samples):0.0} dB");
            }
        }
    }

    [Fact]
    public void A_loop_goes_on_where_it_ends_and_keeps_its_length_when_it_is_compressed()
    {
        var ears = Surroundings.All["FieldAir"]();
        var steps = ears[0].Zip(ears[0].Skip(1), (a, b) => Math.Abs(a - b)).ToArray();
        Assert.InRange(Math.Abs(ears[0][0] - ears[0][^1]), 0, steps.Max());

        // The last page of the file says after how many samples the sound ends.
        var file = SoundFile.Ogg(ears[0], ears[1]);
        Assert.Equal(ears[0].Length, BinaryPrimitives.ReadInt64LittleEndian(file.AsSpan(file.AsSpan().LastIndexOf("OggS"u8) + 6)));
    }

    [Fact]
    public void A_piece_that_is_played_once_rings_out()
    {
        foreach (var ear in Music.Play("EndTheme"))
            Assert.InRange(ear[^(Sound.Rate / 10)..].Max(Math.Abs) / ear.Max(Math.Abs), 0, .01f);
    }
}

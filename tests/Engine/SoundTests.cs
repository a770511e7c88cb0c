/*
 * Checks how sounds are read from bytes and played, and how particle emitters behave over time.
 * The playback and particle tests hang a component on a node below Game.Root and advance time by
 * hand with Game.Step, so the results depend on the chosen step lengths and not on the clock. The
 * reading tests pass byte arrays to AudioClip.Read, which must answer unusable input with an
 * InvalidDataException. Several of them alter the file from Wave at fixed offsets, so its header
 * layout must stay as it is.
 */
using System.Buffers.Binary;
using System.Numerics;
using Talveria.Art.Sounds;

namespace Talveria.Tests.Engine;

/// <summary>Tests sounds and particle emitters without any sound or graphics device.</summary>
public sealed class SoundTests : CleanStart
{
    /// <summary>A second of silence: 8000 samples of one byte.</summary>
    static byte[] Wave()
    {
        // The header takes 44 bytes and the samples follow. Fields that stay zero, such as the
        // RIFF size at offset 4 and the byte rate at 28, are ones the reader must manage without.
        var file = new byte[44 + 8000];
        "RIFF"u8.CopyTo(file);
        "WAVEfmt "u8.CopyTo(file.AsSpan(8));
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(16), 16);
        // The format, channel and bit fields are two bytes wide and little-endian. Setting the low
        // byte is enough because the high byte is already zero.
        file[20] = 1; // PCM
        file[22] = 1; // channels
        file[34] = 8; // bits per sample
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(24), 8000);
        "data"u8.CopyTo(file.AsSpan(36));
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(40), 8000);
        return file;
    }

    [Fact]
    public void A_clip_plays_once_or_in_a_loop()
    {
        var source = Game.Root.Add(new Node("bell", new AudioSource { Clip = AudioClip.Read("Bell", Wave()) })).Get<AudioSource>()!;
        Game.Step(0);
        Assert.False(source.IsPlaying);

        source.Play();
        // The clip lasts 1 second, so it still plays after 0.6 seconds and has ended after 1.2.
        Game.Step(0.6);
        Assert.True(source.IsPlaying);
        Game.Step(0.6);
        Assert.False(source.IsPlaying);

        source.Loop = true;
        source.Play();
        // These steps add up to 3 seconds, three times the clip's length.
        for (var i = 0; i < 5; i++) Game.Step(0.6);
        Assert.True(source.IsPlaying);
        // No step follows, so deactivating the node must silence the source at once and not in the
        // next frame.
        source.Node.Active = false;
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void Damaged_sounds_are_refused()
    {
        var file = Wave();
        // These cuts all fall inside the header. At 40 bytes the "data" tag is complete, but the
        // length after it is missing.
        foreach (var length in new[] { 0, 3, 12, 30, 40 })
            Assert.Throws<InvalidDataException>(() => AudioClip.Read("cut", file[..length]));
        Assert.Throws<InvalidDataException>(() => AudioClip.Read("cut", [.. "OggS"u8, 1, 2, 3]));
        var random = new Random(2);
        for (var i = 0; i < 500; i++)
        {
            var damaged = file[..60];
            // The offsets run from 4 to 43, so the "RIFF" tag survives and the damage reaches the
            // code that reads the remaining header. A successful read is acceptable here; an
            // exception of another type fails the test.
            for (var n = 0; n < 6; n++) damaged[4 + random.Next(40)] = (byte)random.Next(256);
            try { AudioClip.Read("damaged", damaged); }
            catch (InvalidDataException) { }
        }
    }

    /// <summary>
    /// The expected length counts whole samples. At 24 bits, 8000 bytes hold 2666 samples of 3
    /// bytes with 2 bytes left over, which last 2666 / 8000 = 0.33325 seconds; at 32 bits, 2000
    /// samples last 0.25. Null means that the format must be refused.
    /// </summary>
    [Theory]
    [InlineData(1, 24, 8000 / 3 / 8000.0)]
    [InlineData(3, 32, 8000 / 4 / 8000.0)]
    [InlineData(0x11, 4, null)]
    public void Wave_files_with_integer_or_float_samples_are_read_but_compressed_ones_are_refused(byte format, byte bits, double? seconds)
    {
        var wave = Wave();
        wave[20] = format;
        wave[34] = bits;
        if (seconds is null) Assert.Throws<InvalidDataException>(() => AudioClip.Read("wave", wave));
        else Assert.Equal(seconds, AudioClip.Read("wave", wave).Length);
    }

    [Fact]
    public void False_claims_in_a_vorbis_file_cost_neither_time_nor_memory()
    {
        var file = SoundFile.Ogg(new float[8000], new float[8000]);
        var length = AudioClip.Read("whole", file).Length;
        // The comment header declares the maximum length.
        file.AsSpan(file.AsSpan().IndexOf("\x03vorbis"u8) + "\x03vorbis".Length, 4).Fill(byte.MaxValue);
        Assert.Equal(length, AudioClip.Read("comments", file).Length);

        // The last page declares how long the sound is.
        var overlong = file.ToArray();
        // The position field of an Ogg page is 8 bytes long and starts after the 4-byte tag, the
        // version and the flags, hence offset 6.
        BinaryPrimitives.WriteInt64LittleEndian(overlong.AsSpan(overlong.AsSpan().LastIndexOf("OggS"u8) + 6), 1L << 40);
        Assert.InRange(AudioClip.Read("overlong", overlong).Length, length, 60);

        // A codebook without the code lengths that should follow its header. A decoder that reads zeros instead would loop for ever.
        // The second page has two packets: a comment header of 1 byte, and a setup header of 17 bytes with the codebook.
        const int FirstPage = 58;
        // The first page has 27 fixed bytes, 1 byte for the packet length and a 30-byte
        // identification header, 58 in all. In the new page, 22 zero bytes fill the fixed part up
        // to the packet count of 2, followed by the lengths 1 and 17.
        byte[] endless = [.. file[..FirstPage], .. "OggS"u8, .. new byte[22], 2, 1, 17, 0, .. "\x05vorbis\0BCV\x01\0\x01\0\0\x01"u8];
        Assert.Throws<InvalidDataException>(() => AudioClip.Read("endless", endless));

        // A codebook with the maximum dimensions (two bytes) and number of entries (three bytes).
        file.AsSpan(file.AsSpan().IndexOf("BCV"u8) + 3, 5).Fill(byte.MaxValue);
        Assert.Throws<InvalidDataException>(() => AudioClip.Read("huge", file));
    }

    [Fact]
    public void An_emitter_reports_when_its_last_particle_has_died()
    {
        // Births begin after 0.5 seconds and are spread over 1 second, and each particle lives for
        // 1 second. Thus nothing lives at 0.3 seconds, all four live at 1.35, and all are dead by
        // 2.55.
        var emitter = new Emitter { Count = 4, Birth = 1, Delay = 0.5f, Life = new(1, 1) };
        Game.Root.Add(new Node("sparks", emitter));
        var stops = 0;
        emitter.OnStop.AddListener(() => stops++);

        int Alive()
        {
            var count = 0;
            foreach (var particle in emitter.Particles) count += particle.IsAlive ? 1 : 0;
            return count;
        }
        // Rounding can leave a tiny remainder after the last subtraction. The threshold keeps it
        // from causing an extra step.
        void Pass(double seconds) { for (; seconds > 1e-6; seconds -= 0.05) Game.Step(0.05); }

        Pass(0.3);
        Assert.Equal((0, true), (Alive(), emitter.IsPlaying));
        Pass(1.05);
        Assert.Equal(4, Alive());
        Pass(1.2);
        Assert.Equal((0, false), (Alive(), emitter.IsPlaying));
        Assert.Equal(1, stops);

        // Enabling the node again restarts the emitter.
        emitter.Node.Active = false;
        emitter.Node.Active = true;
        // Reaching four again after 1.4 seconds means that the births start afresh.
        Pass(1.4);
        Assert.Equal(4, Alive());
    }

    [Fact]
    public void Looping_particles_stay_evenly_spaced_when_frame_times_vary()
    {
        var emitter = new Emitter { Count = 40, Birth = 4, Life = new(4, 4), Loop = true, Speed = new(0, -1) };
        Game.Root.Add(new Node("snow", emitter));
        // Every fiftieth frame takes 5 seconds, longer than a whole life. The last one is followed
        // by 49 frames of 0.03, or 1.47 seconds, so particles older than that were born somewhere
        // inside the long frame.
        for (var i = 0; i < 500; i++) Game.Step(i % 50 == 0 ? 5 : 0.03);
        var ages = emitter.Particles.ToArray().Select(static particle => particle.Age).Order().ToArray();
        // 40 births over 4 seconds lie 0.1 seconds apart.
        for (var i = 1; i < ages.Length; i++) Assert.Equal(0.1f, ages[i] - ages[i - 1], 0.01f);
        // A particle born during a frame may move only for its own age, not for the full frame.
        foreach (var particle in emitter.Particles) Assert.Equal(particle.Velocity.Y * particle.Age, particle.Position.Y, 0.05f);
    }

    [Fact]
    public void Looping_particles_are_emitted_again_after_hitting_the_ground()
    {
        var emitter = new Emitter { Count = 4, Life = new(1, 1), Loop = true, Collides = true, Start = new(0, 1), Push = new(0, -2, 0) };
        var hits = 0;
        emitter.OnHit.AddListener(_ => hits++);
        Game.Root.Add(new Node("rain", emitter));
        // 100 steps of 0.05 make 5 seconds, so the four particles must report 20 hits, one per
        // fall.
        for (var i = 0; i < 100; i++) Game.Step(0.05);
        // In five seconds, each particle falls five times.
        Assert.Equal(5 * emitter.Count, hits);
    }

    [Fact]
    public void Particles_fly_outwards_when_their_node_is_rotated()
    {
        var emitter = new Emitter { Count = 10, Life = new(9, 9), Start = new(1, 0), Speed = new(1, 0) };
        Game.Root.Add(new Node("burst", emitter) { Yaw = 180 });
        Game.Step(0.1);
        // Position and velocity must turn together. If just one of them were rotated by 180
        // degrees, they would point in opposite directions and the product would be negative.
        foreach (var particle in emitter.Particles) Assert.True(Vector3.Dot(particle.Position, particle.Velocity) > 0);
    }
}

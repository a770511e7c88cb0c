using System.Buffers.Binary;
using System.Numerics;
using Talveria.Art.Sounds;

namespace Talveria.Tests.Engine;

/// <summary>Sounds and particles keep their time without any device.</summary>
public sealed class SoundTests : CleanStart
{
    /// <summary>A second of silence: 8000 samples of one byte.</summary>
    static byte[] Wave()
    {
        var file = new byte[44 + 8000];
        "RIFF"u8.CopyTo(file);
        "WAVEfmt "u8.CopyTo(file.AsSpan(8));
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(16), 16);
        file[20] = 1; // not packed
        file[22] = 1; // channels
        file[34] = 8; // bits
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
        Game.Step(0.6);
        Assert.True(source.IsPlaying);
        Game.Step(0.6);
        Assert.False(source.IsPlaying);

        source.Loop = true;
        source.Play();
        for (var i = 0; i < 5; i++) Game.Step(0.6);
        Assert.True(source.IsPlaying);
        source.Node.Active = false;
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void Damaged_sounds_are_refused()
    {
        var file = Wave();
        foreach (var length in new[] { 0, 3, 12, 30, 40 })
            Assert.Throws<InvalidDataException>(() => AudioClip.Read("cut", file[..length]));
        Assert.Throws<InvalidDataException>(() => AudioClip.Read("cut", [.. "OggS"u8, 1, 2, 3]));
        var random = new Random(2);
        for (var i = 0; i < 500; i++)
        {
            var damaged = file[..60];
            for (var n = 0; n < 6; n++) damaged[4 + random.Next(40)] = (byte)random.Next(256);
            try { AudioClip.Read("damaged", damaged); }
            catch (InvalidDataException) { }
        }
    }

    [Theory]
    [InlineData(1, 24, 8000 / 3 / 8000.0)]
    [InlineData(3, 32, 0.25)]
    [InlineData(0x11, 4, null)]
    public void A_wave_holds_whole_numbers_or_fractions_but_nothing_packed(byte kind, byte bits, double? seconds)
    {
        var wave = Wave();
        wave[20] = kind;
        wave[34] = bits;
        if (seconds is null) Assert.Throws<InvalidDataException>(() => AudioClip.Read("wave", wave));
        else Assert.Equal(seconds, AudioClip.Read("wave", wave).Length);
    }

    [Fact]
    public void A_vorbis_file_costs_no_more_than_it_holds()
    {
        var file = SoundFile.Ogg(new float[8000], new float[8000]);
        var length = AudioClip.Read("whole", file).Length;
        // The remarks in the file claim to be as long as can be.
        file.AsSpan(file.AsSpan().IndexOf("\x03vorbis"u8) + "\x03vorbis".Length, 4).Fill(byte.MaxValue);
        Assert.Equal(length, AudioClip.Read("remarks", file).Length);

        // The last page says how long the sound is.
        var boast = file.ToArray();
        BinaryPrimitives.WriteInt64LittleEndian(boast.AsSpan(boast.AsSpan().LastIndexOf("OggS"u8) + 6), 1L << 40);
        Assert.InRange(AudioClip.Read("boast", boast).Length, length, 60);

        // A table of codes has its width in two bytes and its length in three. The runs of codes that should fill it are missing here.
        // After the file's first page comes one with two packets: remarks of one byte, and the 17 bytes with the table.
        const int FirstPage = 58;
        byte[] endless = [.. file[..FirstPage], .. "OggS"u8, .. new byte[22], 2, 1, 17, 0, .. "\x05vorbis\0BCV\x01\0\x01\0\0\x01"u8];
        Assert.Throws<InvalidDataException>(() => AudioClip.Read("endless", endless));

        file.AsSpan(file.AsSpan().IndexOf("BCV"u8) + 3, 5).Fill(byte.MaxValue);
        Assert.Throws<InvalidDataException>(() => AudioClip.Read("huge", file));
    }

    [Fact]
    public void An_effect_tells_when_its_last_piece_has_died()
    {
        var emitter = new Emitter { Count = 4, Birth = 1, Delay = 0.5f, Life = new(1, 1), Pull = -10 };
        Game.Root.Add(new Node("sparks", emitter));
        var stops = 0;
        emitter.OnStop.AddListener(() => stops++);

        int Alive()
        {
            var count = 0;
            foreach (var particle in emitter.Particles) count += particle.IsAlive ? 1 : 0;
            return count;
        }
        void Pass(double seconds) { for (; seconds > 1e-6; seconds -= 0.05) Game.Step(0.05); }

        Pass(0.3);
        Assert.Equal((0, true), (Alive(), emitter.IsPlaying));
        Pass(1.05);
        Assert.Equal(4, Alive());
        Pass(1.2);
        Assert.Equal((0, false), (Alive(), emitter.IsPlaying));
        Assert.Equal(1, stops);

        // The next use of the same instance begins anew.
        emitter.Node.Active = false;
        emitter.Node.Active = true;
        Pass(1.4);
        Assert.Equal(4, Alive());
    }

    [Fact]
    public void Snow_falls_evenly_however_long_and_unevenly_time_passes()
    {
        var emitter = new Emitter { Count = 40, Birth = 4, Life = new(4, 4), Loop = true, Speed = new(0, -1) };
        Game.Root.Add(new Node("snow", emitter));
        for (var i = 0; i < 500; i++) Game.Step(i % 50 == 0 ? 5 : 0.03);
        var ages = emitter.Particles.ToArray().Select(static particle => particle.Age).Order().ToArray();
        for (var i = 1; i < ages.Length; i++) Assert.Equal(0.1f, ages[i] - ages[i - 1], 0.01f);
        foreach (var particle in emitter.Particles) Assert.Equal(particle.Velocity.Y * particle.Age, particle.Position.Y, 0.05f);
    }

    [Fact]
    public void Rain_goes_on_when_its_first_drops_have_met_the_ground()
    {
        var emitter = new Emitter { Count = 4, Life = new(1, 1), Loop = true, Collides = true, Start = new(0, 1), Push = new(0, -2, 0) };
        var hits = 0;
        emitter.OnHit.AddListener(_ => hits++);
        Game.Root.Add(new Node("rain", emitter));
        for (var i = 0; i < 100; i++) Game.Step(0.05);
        Assert.Equal(5 * emitter.Count, hits);
    }

    [Fact]
    public void Pieces_fly_outwards_however_their_node_is_turned()
    {
        var emitter = new Emitter { Count = 10, Life = new(9, 9), Start = new(1, 0), Speed = new(1, 0) };
        Game.Root.Add(new Node("burst", emitter) { Yaw = 180 });
        Game.Step(0.1);
        foreach (var particle in emitter.Particles) Assert.True(Vector3.Dot(particle.Position, particle.Velocity) > 0);
    }
}

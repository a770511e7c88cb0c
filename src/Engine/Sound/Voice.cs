using Raylib_cs;

namespace Talveria.Engine;

/// <summary>Plays a clip on the sound device.</summary>
abstract class Voice
{
    public static Voice Open(AudioClip clip) => clip.IsLong ? new LongVoice(clip) : new ShortVoice(clip);

    /// <summary>Plays the clip from its start.</summary>
    public abstract void Play(float gain);

    /// <summary>Called when a looping clip starts again.</summary>
    public abstract void Repeat(float gain);

    /// <summary>Called once per frame while the clip plays.</summary>
    public abstract void Update(float gain, bool loop);

    public abstract void Stop();
    public abstract void Close();
}

sealed class ShortVoice : Voice
{
    readonly Raylib_cs.Sound _sound;

    public unsafe ShortVoice(AudioClip clip)
    {
        fixed (short* samples = clip.Samples)
            _sound = Raylib.LoadSoundFromWave(new Wave
            {
                // Raylib expects the samples per channel.
                SampleCount = (uint)(clip.Samples.Length / clip.Channels),
                SampleRate = (uint)clip.Rate,
                SampleSize = 16,
                Channels = (uint)clip.Channels,
                Data = samples,
            });
    }

    public override void Play(float gain)
    {
        Raylib.SetSoundVolume(_sound, gain);
        Raylib.PlaySound(_sound);
    }

    public override void Repeat(float gain) => Play(gain);

    public override void Update(float gain, bool loop) => Raylib.SetSoundVolume(_sound, gain);

    public override void Stop() => Raylib.StopSound(_sound);

    public override void Close() => Raylib.UnloadSound(_sound);
}

/// <summary>Plays a long clip. It is decoded in the background, one piece ahead of the two that the device buffers.</summary>
sealed class LongVoice : Voice
{
    /// <summary>Samples per channel in a piece: two seconds, so that long frames and the loading of a map cause no gaps.</summary>
    public const int PieceSamples = 88_200;

    readonly AudioClip _clip;
    readonly AudioStream _stream;
    Reader? _reader;
    Task<int>? _next;

    public LongVoice(AudioClip clip)
    {
        _clip = clip;
        _stream = Raylib.LoadAudioStream((uint)clip.Rate, 16, (uint)clip.Channels);
    }

    public override void Play(float gain)
    {
        Stop();
        _reader = new(_clip);
        _next = Background.Run(_reader.Read);
        Raylib.SetAudioStreamVolume(_stream, gain);
        Raylib.PlayAudioStream(_stream);
    }

    /// <summary>
    /// Usually does nothing, because the reader of a looping clip continues at the start by itself. Only a clip that began to loop after
    /// its end had been read is restarted.
    /// </summary>
    public override void Repeat(float gain)
    {
        var hasFailed = _reader is null;
        var isReadToEnd = _next is null;
        if (isReadToEnd && !hasFailed) Play(gain);
    }

    public override unsafe void Update(float gain, bool loop)
    {
        Raylib.SetAudioStreamVolume(_stream, gain);
        if (_reader is not { } reader) return;
        reader.Loops = loop;
        while (_next is { IsCompleted: true } && Raylib.IsAudioStreamProcessed(_stream))
        {
            if (_next.Exception is { } failure)
            {
                Log.Write($"The sound \"{_clip.Name}\" breaks off: {failure.InnerException!.Message}");
                Stop();
                return;
            }
            fixed (short* piece = reader.Piece) Raylib.UpdateAudioStream(_stream, piece, _next.Result / _clip.Channels);
            _next = _next.Result == 0 ? null : Background.Run(reader.Read);
        }
    }

    /// <summary>A read that is still running finishes in the background, and its result is dropped.</summary>
    public override void Stop()
    {
        _reader = null;
        _next = null;
        Raylib.StopAudioStream(_stream);
    }

    public override void Close() => Raylib.UnloadAudioStream(_stream);

    sealed class Reader(AudioClip clip)
    {
        AudioFile? _file;

        public short[] Piece { get; } = new short[PieceSamples * clip.Channels];
        public volatile bool Loops;

        public int Read()
        {
            _file ??= clip.Open();
            var count = _file.Read(Piece);
            if (count == Piece.Length || !Loops) return count;
            _file = clip.Open();
            return count + _file.Read(Piece.AsSpan(count));
        }
    }
}

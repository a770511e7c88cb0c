using System.Buffers.Binary;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A film: an animated WebP file and an optional sound track.</summary>
public sealed class VideoClip
{
    /// <summary>Limits for the pixels of a frame, the number of frames, and the length.</summary>
    public const int MaxPixels = 1920 * 1080, MaxFrames = 18_000, MaxSeconds = 600;

    /// <summary>The end time of each frame, in seconds.</summary>
    readonly List<double> _ends;
    readonly byte[] _file;

    /// <summary>A film that is damaged, too large or too long throws <see cref="InvalidDataException"/>.</summary>
    public VideoClip(byte[] file, AudioClip? track = null)
    {
        _file = file;
        _ends = ReadEnds(file);
        Track = track;
        using var codec = Open();
        Width = codec.Info.Width;
        Height = codec.Info.Height;
    }

    public int Width { get; }
    public int Height { get; }
    public AudioClip? Track { get; }

    /// <summary>The film's length in seconds.</summary>
    public double Length => _ends[^1];

    internal SKCodec Open() => PictureFile.Open(_file, MaxPixels);

    internal int FrameAt(double seconds)
    {
        var found = _ends.BinarySearch(seconds);
        // If no frame ends exactly at this time, BinarySearch returns the complement of the index of the next end.
        var frame = found < 0 ? ~found : found + 1;
        return Math.Min(frame, _ends.Count - 1);
    }

    /// <summary>
    /// Reads the end time of each frame, and throws if the film is too long. This runs before the decoder opens the file, because
    /// the decoder's time grows with the square of the number of frames.
    /// </summary>
    static List<double> ReadEnds(ReadOnlySpan<byte> file)
    {
        const int Head = 12, DurationAt = 20, ThreeBytes = 0xFFFFFF;

        var ends = new List<double>();
        var end = 0.0;
        for (long at = Head; at + DurationAt + 4 <= file.Length;)
        {
            var chunk = file[(int)at..];
            if (chunk.StartsWith("ANMF"u8))
            {
                var milliseconds = BinaryPrimitives.ReadInt32LittleEndian(chunk[DurationAt..]) & ThreeBytes;
                end += milliseconds / 1000.0;
                ends.Add(end);
            }
            if (ends.Count > MaxFrames || end > MaxSeconds) throw new InvalidDataException("The film is too long.");
            // A chunk of odd length is followed by a padding byte.
            var length = BinaryPrimitives.ReadUInt32LittleEndian(chunk[4..]);
            at += 8 + (length + 1L & ~1L);
        }
        return end > 0 ? ends : throw new InvalidDataException("The film has no frames.");
    }
}

/// <summary>Decodes the frames of a film. Any thread may call it, but only one at a time.</summary>
sealed class VideoReader(VideoClip clip) : IDisposable
{
    /// <summary>The most frames that one call decodes, so that a film that lags behind still moves.</summary>
    const int MaxSteps = 4;

    /// <summary>The decoder's value for "no previous frame".</summary>
    const int NoFrame = -1;

    SKCodec? _codec;
    SKBitmap? _bitmap;

    /// <summary>The frame that was decoded last.</summary>
    public int Frame { get; private set; } = NoFrame;

    /// <summary>Decodes the wanted frame and those it depends on. After <see cref="MaxSteps"/> frames it stops and returns an earlier one.</summary>
    public SKImage Read(int wanted)
    {
        _codec ??= clip.Open();
        _bitmap ??= new(new SKImageInfo(clip.Width, clip.Height, SKColorType.Rgba8888, SKAlphaType.Premul));
        if (wanted >= _codec.FrameCount) throw PictureFile.Damaged();
        var first = wanted;
        while (first > Frame + 1 && !IsKeyFrame(first)) first--;
        for (var frame = first; frame <= wanted && frame < first + MaxSteps; frame++)
        {
            var options = new SKCodecOptions(frame, IsKeyFrame(frame) ? NoFrame : frame - 1);
            if (_codec.GetPixels(_bitmap.Info, _bitmap.GetPixels(), options) is not SKCodecResult.Success) throw PictureFile.Damaged();
            Frame = frame;
        }
        return SKImage.FromPixelCopy(_bitmap.Info, _bitmap.GetPixels());
    }

    bool IsKeyFrame(int frame) => _codec!.GetFrameInfo(frame, out var info) && info.RequiredFrame == NoFrame;

    public void Dispose()
    {
        _codec?.Dispose();
        _bitmap?.Dispose();
    }
}

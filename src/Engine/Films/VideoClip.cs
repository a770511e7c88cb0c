using System.Buffers.Binary;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A film as it lies in its file, an animated WebP, and the sound that goes with it.</summary>
public sealed class VideoClip
{
    /// <summary>What a film may have at most: pixels in a picture, pictures, and seconds.</summary>
    public const int MostPixels = 1920 * 1080, MostFrames = 18_000, MostSeconds = 600;

    /// <summary>The second at which each picture is over.</summary>
    readonly List<double> _ends;
    readonly byte[] _file;

    /// <summary>Takes a film. A film that is damaged, too large or too long throws <see cref="InvalidDataException"/>.</summary>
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

    internal SKCodec Open() => PictureFile.Open(_file, MostPixels);

    internal int FrameAt(double seconds)
    {
        var found = _ends.BinarySearch(seconds);
        // A time between two ends gives the complement of the later one's place.
        var frame = found < 0 ? ~found : found + 1;
        return Math.Min(frame, _ends.Count - 1);
    }

    /// <summary>
    /// Finds the end of each picture, and refuses a film of too many. This comes before the decoder sees the file, which would
    /// need time for the square of their number.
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
            if (ends.Count > MostFrames || end > MostSeconds) throw new InvalidDataException("The film is too long.");
            // A chunk of odd length is followed by an empty byte.
            var length = BinaryPrimitives.ReadUInt32LittleEndian(chunk[4..]);
            at += 8 + (length + 1L & ~1L);
        }
        return end > 0 ? ends : throw new InvalidDataException("The film has no pictures.");
    }
}

/// <summary>Unpacks the pictures of a film, on any thread but one at a time.</summary>
sealed class VideoReader(VideoClip clip) : IDisposable
{
    /// <summary>
    /// How many pictures one call unpacks at most, where each builds on the one before. So a film that lags behind still moves.
    /// </summary>
    const int MostSteps = 4;

    /// <summary>Stands for the picture before, where there is none or it doesn't matter.</summary>
    const int NoFrame = -1;

    SKCodec? _codec;
    SKBitmap? _sheet;

    /// <summary>The picture that was read last.</summary>
    public int Frame { get; private set; } = NoFrame;

    /// <summary>Unpacks the pictures on which the wanted one builds, then that one, and returns the last.</summary>
    public SKImage Read(int wanted)
    {
        _codec ??= clip.Open();
        _sheet ??= new(new SKImageInfo(clip.Width, clip.Height, SKColorType.Rgba8888, SKAlphaType.Premul));
        if (wanted >= _codec.FrameCount) throw PictureFile.Damaged();
        var first = wanted;
        while (first > Frame + 1 && !StandsAlone(first)) first--;
        for (var frame = first; frame <= wanted && frame < first + MostSteps; frame++)
        {
            var options = new SKCodecOptions(frame, StandsAlone(frame) ? NoFrame : frame - 1);
            if (_codec.GetPixels(_sheet.Info, _sheet.GetPixels(), options) is not SKCodecResult.Success) throw PictureFile.Damaged();
            Frame = frame;
        }
        return SKImage.FromPixelCopy(_sheet.Info, _sheet.GetPixels());
    }

    bool StandsAlone(int frame) => _codec!.GetFrameInfo(frame, out var info) && info.RequiredFrame == NoFrame;

    public void Dispose()
    {
        _codec?.Dispose();
        _sheet?.Dispose();
    }
}

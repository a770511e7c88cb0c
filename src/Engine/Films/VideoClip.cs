using System.Buffers.Binary;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A film as it lies in its file, an animated WebP, and the sound that goes with it.</summary>
public sealed class VideoClip
{
    public const int MostPixels = 1920 * 1080, MostFrames = 18_000, MostSeconds = 600;

    /// <summary>The second at which each picture is over.</summary>
    readonly List<double> _ends;
    readonly byte[] _file;

    /// <summary>What is damaged, too large or too long throws <see cref="InvalidDataException"/>.</summary>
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

    /// <summary>Seconds.</summary>
    public double Length => _ends[^1];

    internal SKCodec Open() => PictureFile.Open(_file, MostPixels);

    internal int FrameAt(double seconds) => _ends.BinarySearch(seconds) is var found ? Math.Min(found < 0 ? ~found : found + 1, _ends.Count - 1) : 0;

    /// <summary>Counted before the decoder sees the file, whose own count takes the square of their number.</summary>
    static List<double> ReadEnds(ReadOnlySpan<byte> file)
    {
        const int Head = 12, DurationAt = 20;

        var ends = new List<double>();
        var end = 0.0;
        for (long at = Head; at + DurationAt + 4 <= file.Length;)
        {
            var chunk = file[(int)at..];
            if (chunk.StartsWith("ANMF"u8)) ends.Add(end += (BinaryPrimitives.ReadInt32LittleEndian(chunk[DurationAt..]) & 0xFFFFFF) / 1000.0);
            if (ends.Count > MostFrames || end > MostSeconds) throw new InvalidDataException("The film is too long.");
            at += 8 + (BinaryPrimitives.ReadUInt32LittleEndian(chunk[4..]) + 1L & ~1L);
        }
        return end > 0 ? ends : throw new InvalidDataException("The film has no pictures.");
    }
}

/// <summary>Unpacks the pictures of a film, on any thread but one at a time.</summary>
sealed class VideoReader(VideoClip clip) : IDisposable
{
    /// <summary>Pictures that one call unpacks at most, where each builds on the one before.</summary>
    const int MostSteps = 4;

    SKCodec? _codec;
    SKBitmap? _sheet;

    /// <summary>The picture that was read last.</summary>
    public int Frame { get; private set; } = -1;

    /// <summary>Goes on towards a picture, and leaves out all that it doesn't need.</summary>
    public SKImage Read(int wanted)
    {
        _codec ??= clip.Open();
        _sheet ??= new(new SKImageInfo(clip.Width, clip.Height, SKColorType.Rgba8888, SKAlphaType.Premul));
        if (wanted >= _codec.FrameCount) throw PictureFile.Damaged();
        var first = wanted;
        while (first > Frame + 1 && !StandsAlone(first)) first--;
        for (var frame = first; frame <= wanted && frame < first + MostSteps; frame++)
        {
            var options = new SKCodecOptions(frame, StandsAlone(frame) ? -1 : frame - 1);
            if (_codec.GetPixels(_sheet.Info, _sheet.GetPixels(), options) is not SKCodecResult.Success) throw PictureFile.Damaged();
            Frame = frame;
        }
        return SKImage.FromPixelCopy(_sheet.Info, _sheet.GetPixels());
    }

    bool StandsAlone(int frame) => _codec!.GetFrameInfo(frame, out var info) && info.RequiredFrame < 0;

    public void Dispose()
    {
        _codec?.Dispose();
        _sheet?.Dispose();
    }
}

using NVorbis;

namespace Talveria.Engine;

/// <summary>A Vorbis file. Its decoder is managed code, so that a damaged file cannot write past the game's memory.</summary>
sealed class VorbisFile : AudioFile
{
    readonly VorbisPackets _packets;
    readonly StreamDecoder _decoder;
    readonly float[] _piece = new float[4096];

    /// <summary>Samples still to be read. The last packet may hold more than the file says.</summary>
    long _left;

    public VorbisFile(byte[] file)
    {
        _packets = new(file);
        _decoder = new(_packets) { ClipSamples = false };
        Describe(_decoder.Channels, _decoder.SampleRate, _packets.Samples * _decoder.Channels);
        _left = Samples;
    }

    public override int Read(Span<short> piece)
    {
        _packets.LimitTime();
        var count = 0;
        while (count < piece.Length)
        {
            var wanted = (int)Math.Min(_left, Math.Min(_piece.Length, piece.Length - count));
            var read = wanted == 0 ? 0 : _decoder.Read(_piece, 0, wanted);
            if (read == 0) break;
            foreach (var sample in _piece.AsSpan(0, read)) piece[count++] = Round(sample);
            _left -= read;
        }
        return count;
    }
}

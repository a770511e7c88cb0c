using NVorbis;

namespace Talveria.Engine;

/// <summary>Decodes Vorbis files. The decoder is managed code, so a malicious file cannot corrupt memory.</summary>
sealed class VorbisFile : AudioFile
{
    readonly VorbisPackets _packets;
    readonly StreamDecoder _decoder;
    readonly float[] _decoded = new float[4096];

    /// <summary>Samples still to be read. The last packet may contain more than the file declares.</summary>
    long _left;

    public VorbisFile(byte[] file)
    {
        _packets = new(file);
        _decoder = new(_packets) { ClipSamples = false };
        SetFormat(_decoder.Channels, _decoder.SampleRate, _packets.Samples * _decoder.Channels);
        _left = Samples;
    }

    public override int Read(Span<short> buffer)
    {
        _packets.LimitTime();
        var count = 0;
        while (count < buffer.Length)
        {
            var wanted = (int)Math.Min(_left, Math.Min(_decoded.Length, buffer.Length - count));
            var read = wanted == 0 ? 0 : _decoder.Read(_decoded, 0, wanted);
            if (read == 0) break;
            foreach (var sample in _decoded.AsSpan(0, read)) buffer[count++] = Round(sample);
            _left -= read;
        }
        return count;
    }
}

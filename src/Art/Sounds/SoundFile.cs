using System.Buffers.Binary;
using OggVorbisEncoder;

namespace Talveria.Art.Sounds;

/// <summary>Writes sounds: short ones plain, long ones compressed.</summary>
public static class SoundFile
{
    public static byte[] Wav(float[] samples)
    {
        const int HeaderBytes = 44, FormatBytes = 16, SampleBytes = 2;
        const short Uncompressed = 1, Channels = 1;
        var bytes = new byte[HeaderBytes + samples.Length * SampleBytes];
        var head = bytes.AsSpan();
        "RIFF"u8.CopyTo(head);
        BinaryPrimitives.WriteInt32LittleEndian(head[4..], bytes.Length - 8);
        "WAVEfmt "u8.CopyTo(head[8..]);
        BinaryPrimitives.WriteInt32LittleEndian(head[16..], FormatBytes);
        BinaryPrimitives.WriteInt16LittleEndian(head[20..], Uncompressed);
        BinaryPrimitives.WriteInt16LittleEndian(head[22..], Channels);
        BinaryPrimitives.WriteInt32LittleEndian(head[24..], Sound.Rate);
        BinaryPrimitives.WriteInt32LittleEndian(head[28..], Sound.Rate * SampleBytes);
        BinaryPrimitives.WriteInt16LittleEndian(head[32..], SampleBytes);
        BinaryPrimitives.WriteInt16LittleEndian(head[34..], SampleBytes * 8);
        "data"u8.CopyTo(head[36..]);
        BinaryPrimitives.WriteInt32LittleEndian(head[40..], samples.Length * SampleBytes);
        for (var i = 0; i < samples.Length; i++)
            BinaryPrimitives.WriteInt16LittleEndian(head[(HeaderBytes + i * SampleBytes)..], (short)Math.Round(samples[i] * short.MaxValue));
        return bytes;
    }

    /// <summary>Both ears, compressed. A player can repeat it without a gap.</summary>
    public static byte[] Ogg(float[] left, float[] right)
    {
        // The encoder swallows its first samples, so the end of the sound comes before its start, as in a loop.
        const int Piece = 4096, Swallowed = 1024;
        float[][] ears = [[.. left[^Swallowed..], .. left], [.. right[^Swallowed..], .. right]];

        using var file = new MemoryStream();
        var stream = new OggStream(1);
        var info = VorbisInfo.InitVariableBitRate(2, Sound.Rate, .3f);
        stream.PacketIn(HeaderPacketBuilder.BuildInfoPacket(info));
        stream.PacketIn(HeaderPacketBuilder.BuildCommentsPacket(new Comments()));
        stream.PacketIn(HeaderPacketBuilder.BuildBooksPacket(info));
        Write(all: true);

        var state = ProcessingState.Create(info);
        for (var start = 0; start < ears[0].Length; start += Piece)
        {
            state.WriteData(ears, Math.Min(Piece, ears[0].Length - start), start);
            Take();
        }
        state.WriteEndOfStream();
        Take();
        Write(all: true);
        return file.ToArray();

        void Take()
        {
            while (!stream.Finished && state.PacketOut(out var packet))
            {
                stream.PacketIn(packet);
                Write(all: false);
            }
        }

        // Writes the pages that are full, or also the last one.
        void Write(bool all)
        {
            while (stream.PageOut(out var page, all))
            {
                file.Write(page.Header);
                file.Write(page.Body);
            }
        }
    }
}

/*
 * Turns float samples into the bytes of a complete sound file, built in memory at the one rate
 * Sound.Rate. The mono path fills a fixed header and writes 16-bit samples behind it. The stereo
 * path works in stages: the encoder state yields packets, the stream gathers them into pages, and
 * the pages go to a memory stream. There the header packets must come first and the end mark last.
 */
using System.Buffers.Binary;
using OggVorbisEncoder;

namespace Talveria.Art.Sounds;

/// <summary>Encodes sounds: short ones as WAV, long ones as Ogg Vorbis.</summary>
public static class SoundFile
{
    public static byte[] Wav(float[] samples)
    {
        const int HeaderBytes = 44, FormatBytes = 16, SampleBytes = 2;
        const short Uncompressed = 1, Channels = 1;
        var bytes = new byte[HeaderBytes + samples.Length * SampleBytes];
        var head = bytes.AsSpan();
        "RIFF"u8.CopyTo(head);
        // This size leaves out the eight bytes up to and including itself: 100 samples make 244
        // bytes, so 236 goes here and 200 before the data.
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
        // Samples must lie within -1 to 1, which become -32767 and 32767; much larger values do
        // not fit a short.
        for (var i = 0; i < samples.Length; i++)
            BinaryPrimitives.WriteInt16LittleEndian(head[(HeaderBytes + i * SampleBytes)..], (short)Math.Round(samples[i] * short.MaxValue));
        return bytes;
    }

    /// <summary>Encodes a stereo sound that can be looped without a gap.</summary>
    public static byte[] Ogg(float[] left, float[] right)
    {
        // The encoder drops its first samples, so the end of the sound is repeated before its start, as in a loop.
        const int Piece = 4096, Dropped = 1024;
        // Each channel needs at least 1024 samples, or the range throws, and both need the same
        // length, because the loop below measures only the first.
        float[][] channels = [[.. left[^Dropped..], .. left], [.. right[^Dropped..], .. right]];

        using var file = new MemoryStream();
        var stream = new OggStream(1);
        var info = VorbisInfo.InitVariableBitRate(2, Sound.Rate, .3f);
        stream.PacketIn(HeaderPacketBuilder.BuildInfoPacket(info));
        stream.PacketIn(HeaderPacketBuilder.BuildCommentsPacket(new Comments()));
        stream.PacketIn(HeaderPacketBuilder.BuildBooksPacket(info));
        // Vorbis audio has to begin on a fresh page, so the headers are flushed even though their
        // page is not full.
        WritePages(all: true);

        var state = ProcessingState.Create(info);
        for (var start = 0; start < channels[0].Length; start += Piece)
        {
            // The last piece may be shorter: 16 seconds plus the repeated 1024 samples are 706624,
            // which gives 172 full pieces and one of 2112.
            state.WriteData(channels, Math.Min(Piece, channels[0].Length - start), start);
            WritePackets();
        }
        // The end mark lets the encoder hand out its remaining packets, so they and the unfinished
        // page are written after it.
        state.WriteEndOfStream();
        WritePackets();
        WritePages(all: true);
        return file.ToArray();

        void WritePackets()
        {
            while (!stream.Finished && state.PacketOut(out var packet))
            {
                stream.PacketIn(packet);
                WritePages(all: false);
            }
        }

        // Writes the full pages, or also the unfinished last one.
        void WritePages(bool all)
        {
            while (stream.PageOut(out var page, all))
            {
                file.Write(page.Header);
                file.Write(page.Body);
            }
        }
    }
}

using System.Buffers.Binary;
using NVorbis;

namespace Vessel.Sound;

/// <summary>A sound that can be played. Short ones are decoded in advance, long ones while they play.</summary>
public sealed class SoundClip
{
    /// <summary>The greatest length in seconds of a clip that is decoded in advance.</summary>
    const float LongestDecoded = 4;

    readonly Func<SampleReader> open;

    SoundClip(int rate, float seconds, Func<SampleReader> open) => (Rate, Seconds, this.open) = (rate, seconds, open);

    public float Seconds { get; }

    /// <summary>The number of samples per second in each channel.</summary>
    internal int Rate { get; }

    internal SampleReader Open() => open();

    /// <summary>Creates a clip from samples that are interleaved for the left and the right channel.</summary>
    public static SoundClip From(float[] stereo, int rate) =>
        new(rate, stereo.Length / 2f / rate, () => new DecodedSamples(stereo));

    /// <summary>Reads a file in Ogg Vorbis or WAV. Throws <see cref="InvalidDataException"/> when it is neither.</summary>
    public static SoundClip Decode(byte[] file) => file.AsSpan().StartsWith("RIFF"u8) ? Wave.Decode(file) : DecodeVorbis(file);

    static SoundClip DecodeVorbis(byte[] file)
    {
        VorbisSamples Open() => new(new VorbisReader(new MemoryStream(file)));
        try
        {
            var reader = Open();
            return reader.Seconds > LongestDecoded ? new(reader.Rate, reader.Seconds, Open) : From(reader.ReadAll(), reader.Rate);
        }
        catch (Exception failure) when (failure is ArgumentException or InvalidOperationException)
        {
            throw new InvalidDataException("It is neither Ogg Vorbis nor WAV.", failure);
        }
    }
}

/// <summary>Reads the samples of a clip in blocks, interleaved for the left and the right channel.</summary>
abstract class SampleReader
{
    /// <summary>Returns the next block; an empty one at the end.</summary>
    public abstract ArraySegment<float> Next();

    public abstract void Rewind();
}

sealed class DecodedSamples(float[] stereo) : SampleReader
{
    bool isRead;

    public override ArraySegment<float> Next()
    {
        if (isRead) return default;
        isRead = true;
        return stereo;
    }

    public override void Rewind() => isRead = false;
}

sealed class VorbisSamples(VorbisReader vorbis) : SampleReader
{
    const int Frames = 2048;

    readonly float[] read = new float[Frames * vorbis.Channels], stereo = new float[Frames * 2];

    public int Rate => vorbis.SampleRate;

    public float Seconds => (float)vorbis.TotalTime.TotalSeconds;

    public override ArraySegment<float> Next()
    {
        var channels = vorbis.Channels;
        var frames = vorbis.ReadSamples(read, 0, read.Length) / channels;
        for (var i = 0; i < frames; i++)
            (stereo[2 * i], stereo[2 * i + 1]) = (read[i * channels], read[i * channels + (channels > 1 ? 1 : 0)]);
        return new(stereo, 0, frames * 2);
    }

    public override void Rewind() => vorbis.SeekTo(0);

    public float[] ReadAll()
    {
        var all = new List<float>((int)(Seconds * Rate + 1) * 2);
        while (Next() is { Count: > 0 } piece) all.AddRange(piece);
        return [.. all];
    }
}

/// <summary>Reads WAV files whose samples are integers of 8 to 32 bits or floating-point numbers.</summary>
static class Wave
{
    const int FloatingPoint = 3;

    public static SoundClip Decode(ReadOnlySpan<byte> file)
    {
        ReadOnlySpan<byte> format = default;
        for (var rest = file.Length > 12 ? file[12..] : default; rest.Length >= 8;)
        {
            var name = rest[..4];
            var length = (int)Math.Min(BinaryPrimitives.ReadUInt32LittleEndian(rest[4..]), (uint)rest.Length - 8);   // some programs write the largest possible length
            var body = rest.Slice(8, length);
            if (name.SequenceEqual("fmt "u8)) format = body;
            if (name.SequenceEqual("data"u8) && format.Length >= 16) return Decode(format, body);
            rest = rest[Math.Min(8 + length + length % 2, rest.Length)..];
        }
        throw new InvalidDataException("It has no samples.");
    }

    static SoundClip Decode(ReadOnlySpan<byte> format, ReadOnlySpan<byte> data)
    {
        var isFloat = format[0] == FloatingPoint || (format[0] == 0xFE && format.Length >= 26 && format[24] == FloatingPoint);
        int channels = BinaryPrimitives.ReadInt16LittleEndian(format[2..]), rate = BinaryPrimitives.ReadInt32LittleEndian(format[4..]);
        var (bytes, oddBits) = Math.DivRem(BinaryPrimitives.ReadInt16LittleEndian(format[14..]), (short)8);
        if (channels < 1 || rate < 1 || oddBits != 0 || bytes is < 1 or > 4 || (isFloat && bytes != 4)) throw new InvalidDataException("Its kind of samples is unknown.");

        var stereo = new float[data.Length / (channels * bytes) * 2];
        for (var i = 0; i < stereo.Length; i++)
            stereo[i] = Sample(data[((i / 2 * channels + (channels > 1 ? i % 2 : 0)) * bytes)..], bytes, isFloat);
        return SoundClip.From(stereo, rate);
    }

    static float Sample(ReadOnlySpan<byte> at, int bytes, bool isFloat) => bytes switch
    {
        1 => (at[0] - 128) / 128f,
        2 => BinaryPrimitives.ReadInt16LittleEndian(at) / 32768f,
        3 => (at[0] << 8 | at[1] << 16 | at[2] << 24) / 2147483648f,
        _ => isFloat ? BinaryPrimitives.ReadSingleLittleEndian(at) : BinaryPrimitives.ReadInt32LittleEndian(at) / 2147483648f,
    };
}

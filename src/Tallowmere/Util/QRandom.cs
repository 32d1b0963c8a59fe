using System.Buffers.Binary;

namespace Tallowmere.Util;

/// <summary>
/// A random generator with a seed (PCG32). To continue the same series of numbers later, save <see cref="State"/> and <see cref="Sequence"/>,
/// and set them again.
/// </summary>
public sealed class QRandom : ICloneable
{
    const ulong InternalMultiplier = 6364136223846793005;
    const ulong InternalIncrement = 1442695040888963407;
    const ulong SeedAddend = 0x826886B3864A1B1B;
    const string alphaNumeric = "ABCDEFGHIJKLMNOPQRSTUVWXYZ1234567890";

    /// <summary>
    /// The factor that converts a sample to a number below 1. It is slightly above 2^-32, so that <see cref="NextFloat"/> returns exactly 1 for the
    /// largest samples.
    /// </summary>
    const double DoubleConversion = 2.3283064365387E-10;
    const decimal DecimalConversion = 0.00000000023283064365387m;

    public QRandom(int state) => Reset(state);

    public QRandom(long state) => Reset(state);

    /// <summary>Sets the state and the sequence directly. The other constructors derive the state from a seed.</summary>
    public QRandom(ulong state, ulong sequence) => Reset(state, sequence);

    public ulong State { get; set; }

    /// <summary>Selects one of the generator's independent series of numbers; 0 is the default.</summary>
    public ulong Sequence { get; set; }

    ulong Increment => Sequence == 0 ? InternalIncrement : Sequence << 1 | 1;

    /// <summary>Creates a generator that is seeded with the current time.</summary>
    public static QRandom NewRandom() => new(TimeStamp.Now.Ticks);

    public static ulong GenerateState(ulong value) => unchecked(value * InternalMultiplier + SeedAddend);

    public void Reset() => Reset(TimeStamp.Now.Ticks);

    public void Reset(int state) => Reset((long)state);

    public void Reset(long state) => Reset(GenerateState(unchecked((ulong)state)), 0);

    public void Reset(ulong state, ulong sequence) => (State, Sequence) = (state, sequence);

    public QRandom Clone() => new(State, Sequence);

    object ICloneable.Clone() => Clone();

    /// <summary>Advances the generator, and returns 32 random bits.</summary>
    public uint Sample()
    {
        var old = State;
        State = unchecked(old * InternalMultiplier + Increment);
        return uint.RotateRight((uint)((old >> 18 ^ old) >> 27), (int)(old >> 59));
    }

    /// <summary>
    /// Returns a number from 0 to <paramref name="maxValue"/> - 1, each equally likely. If <paramref name="maxValue"/> is 0, returns 0 without advancing
    /// the generator.
    /// </summary>
    public uint Range(uint maxValue)
    {
        if (maxValue == 0) return 0;
        var threshold = (uint)(((1L << 32) - maxValue) % maxValue);   // samples below it are dropped, because they would make small results more likely
        uint sample;
        do sample = Sample(); while (sample < threshold);
        return sample % maxValue;
    }

    public int Next() => Next(int.MaxValue);

    public int Next(int maxValue) => maxValue >= 0
        ? (int)Range((uint)maxValue)
        : throw new ArgumentOutOfRangeException(nameof(maxValue), maxValue, "Max value must be larger or equal to 0.");

    public int Next(int minValue, int maxValue) => maxValue >= minValue
        ? unchecked(minValue + (int)Range((uint)(maxValue - minValue)))
        : throw new ArgumentOutOfRangeException(nameof(minValue), minValue, "Min value must be smaller than max value.");

    /// <summary>Returns a number from 0 to 1, both included.</summary>
    public float NextFloat() => (float)NextDouble();

    /// <summary>Returns a number from 0 to just below 1.</summary>
    public double NextDouble() => Sample() * DoubleConversion;

    public decimal NextDecimal() => Sample() * DecimalConversion;

    public bool NextBool() => NextDouble() >= 0.5;

    public void NextBytes(byte[] buffer)
    {
        ArgumentNullException.ThrowIfNull(buffer);
        Span<byte> block = stackalloc byte[sizeof(uint)];
        for (var i = 0; i < buffer.Length; i += block.Length)
        {
            BinaryPrimitives.WriteUInt32LittleEndian(block, Sample());
            block[..Math.Min(block.Length, buffer.Length - i)].CopyTo(buffer.AsSpan(i));
        }
    }

    /// <summary>
    /// Returns <paramref name="min"/> plus a random multiple of <paramref name="interval"/>, but at most <paramref name="max"/>. With an interval of 0 it
    /// returns any value between them.
    /// </summary>
    public float NextFloatByInterval(float min, float max, float interval)
    {
        if (interval <= 0) return (max - min) * NextFloat() + min;
        var steps = (int)((max - min) / interval);
        return Math.Max(min, Math.Min(max, Next(steps + 1) * interval + min));
    }

    public string RandString(int length) => length <= 0 ? "" : string.Create(length, this, static (text, random) =>
    {
        foreach (ref var letter in text) letter = alphaNumeric[random.Next(alphaNumeric.Length)];
    });

    public override string ToString() => $"State: {State} Increment: {(Sequence != 0 ? Sequence : InternalIncrement)}";
}

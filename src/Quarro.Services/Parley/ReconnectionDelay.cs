using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Parley;

/// <summary>Calculates the delay before the next reconnect.</summary>
static class ReconnectionDelay
{
    /// <summary>The maximum delay if the settings have none. It keeps the time of the next reconnect within the range of <see cref="DateTime"/>.</summary>
    static readonly TimeSpan longestDelay = TimeSpan.FromDays(365);

    /// <param name="attempts">The number of reconnects without a session; at least 1.</param>
    /// <param name="previous">The delay before the last reconnect.</param>
    public static TimeSpan Next(ParleySettings settings, int attempts, TimeSpan previous)
    {
        var maximum = Min(settings.ReconnectionIntervalMax ?? longestDelay, longestDelay);
        var delay = settings.ReconnectionStrategy switch
        {
            ReconnectionStrategy.Constant => settings.ReconnectionInterval,
            ReconnectionStrategy.Arithmetic => Times(attempts),
            ReconnectionStrategy.Exponential => Times(Math.Pow(2, attempts - 1)),
            ReconnectionStrategy.CustomFunction => settings.ReconnectionDelayFunction!(settings, attempts),
            var unknown => Unknown(unknown),
        };
        return Min(Randomise(Min(delay, maximum)), maximum);

        // Limited before the conversion, since a TimeSpan cannot hold every product.
        TimeSpan Times(double factor)
        {
            var milliseconds = settings.ReconnectionInterval.TotalMilliseconds * factor;
            return milliseconds < maximum.TotalMilliseconds ? Duration.FromMilliseconds(milliseconds) : maximum;
        }

        TimeSpan Unknown(ReconnectionStrategy strategy)
        {
            Log<ParleyClient>.Error("Unexpected ReconnectionStrategy {0}, defaulting to ReconnectionStrategy.Constant", strategy);
            return settings.ReconnectionInterval;
        }

        TimeSpan Randomise(TimeSpan delay)
        {
            switch (settings.JitterStrategy)
            {
                case null:
                    return delay;
                case JitterStrategy.Equal:
                    return delay.Ticks / 2 is > 0 and var half ? new(half + settings.JitterRandom.NextLong(half)) : delay;
                case JitterStrategy.Decorrelated:
                    var (low, high) = (settings.ReconnectionInterval.Ticks, 3 * previous.Ticks);
                    return new(low < high ? settings.JitterRandom.NextLong(low, high) : low);
                case not JitterStrategy.Full:
                    Log<ParleyClient>.Error("Unexpected JitterStrategy {0}, defaulting to JitterStrategy.Full", settings.JitterStrategy);
                    break;
            }
            return delay > TimeSpan.Zero ? new(settings.JitterRandom.NextLong(delay.Ticks)) : delay;
        }
    }

    static TimeSpan Min(TimeSpan a, TimeSpan b) => a < b ? a : b;
}

public static class RandomExtensionMethods
{
    public static long NextLong(this Random random) => random.NextLong(long.MinValue, long.MaxValue);

    public static long NextLong(this Random random, long max) => random.NextLong(0, max);

    /// <summary>Returns a random number from <paramref name="min"/> up to, but not including, <paramref name="max"/>. All numbers are equally likely.</summary>
    public static long NextLong(this Random random, long min, long max)
    {
        if (min >= max) throw new ArgumentOutOfRangeException(nameof(max), "max must be > min!");

        // Random numbers above the last whole multiple of the range are drawn again: they would make its lower numbers more likely.
        var range = unchecked((ulong)(max - min));
        var last = ulong.MaxValue - (ulong.MaxValue % range + 1) % range;
        Span<byte> drawn = stackalloc byte[sizeof(ulong)];
        ulong number;
        do
        {
            random.NextBytes(drawn);
            number = System.Buffers.Binary.BinaryPrimitives.ReadUInt64LittleEndian(drawn);
        }
        while (number > last);
        return unchecked(min + (long)(number % range));
    }
}

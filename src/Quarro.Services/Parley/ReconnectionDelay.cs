using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Parley;

/// <summary>Finds the pause before the next reconnect.</summary>
static class ReconnectionDelay
{
    /// <summary>For settings that know no limit: a pause has to end within the dates that there are.</summary>
    static readonly TimeSpan longest = TimeSpan.FromDays(365);

    /// <param name="attempts">Reconnects that brought no session; at least 1.</param>
    /// <param name="previous">The pause before the last one.</param>
    public static TimeSpan Next(ParleySettings settings, int attempts, TimeSpan previous)
    {
        var maximum = Least(settings.ReconnectionIntervalMax ?? longest, longest);
        var delay = settings.ReconnectionStrategy switch
        {
            ReconnectionStrategy.Constant => settings.ReconnectionInterval,
            ReconnectionStrategy.Arithmetic => Times(attempts),
            ReconnectionStrategy.Exponential => Times(Math.Pow(2, attempts - 1)),
            ReconnectionStrategy.CustomFunction => settings.ReconnectionDelayFunction!(settings, attempts),
            var unknown => Unknown(unknown),
        };
        return Least(Spread(Least(delay, maximum)), maximum);

        // Capped before it becomes a time span, which would not hold every product.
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

        TimeSpan Spread(TimeSpan delay)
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

    static TimeSpan Least(TimeSpan a, TimeSpan b) => a < b ? a : b;
}

public static class RandomExtensionMethods
{
    public static long NextLong(this Random random) => random.NextLong(long.MinValue, long.MaxValue);

    public static long NextLong(this Random random, long max) => random.NextLong(0, max);

    /// <summary>Any whole number from <paramref name="min"/> up to, but not including, <paramref name="max"/>; each is as likely as the others.</summary>
    public static long NextLong(this Random random, long min, long max)
    {
        if (min >= max) throw new ArgumentOutOfRangeException(nameof(max), "max must be > min!");

        // Draws beyond the last whole multiple of the range would favour its lower numbers.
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

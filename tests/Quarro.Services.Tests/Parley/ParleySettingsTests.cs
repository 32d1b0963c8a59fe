/*
 * Checks the validation in ParleySettings.Builder, the pauses chosen by ReconnectionDelay.Next and
 * the number ranges of NextLong. Each row of settings changes a fresh builder, and Build has to
 * return null exactly when the row lists problems, which are read back from the captured log.
 * Pauses are random, so their test draws 2000 from a seeded generator and compares the extremes
 * with the expected bounds.
 */
using Quarro.Core.Tests;
using Quarro.Qdk.Services.Parley;

namespace Quarro.Services.Tests.Parley;

public sealed class ParleySettingsTests
{
    /// <summary>
    /// Problems are listed in the order in which they must be logged, and one Build reports several
    /// at once: port 0 with a buffer of 1023 gives two. The second row shows that a buffer of
    /// exactly 1024 is accepted.
    /// </summary>
    static readonly (Action<ParleySettings.Builder> Change, string[] Problems)[] choices =
    [
        (static _ => { }, []),
        (static s => (s.TransportBufferSize, s.ReconnectionIntervalMax, s.ServiceTimeout) = (1024, null, default), []),
        (static s => (s.ReconnectionStrategy, s.ReconnectionDelayFunction) = (ReconnectionStrategy.CustomFunction, static (_, _) => default), []),
        (static s => (s.Port, s.TransportBufferSize) = (0, 1023), ["\"Port\" is 0 or negative number.", "\"TransportBufferSize\" is less than 1024 bytes."]),
        (static s => (s.Host, s.WebSocketUri) = ("", null), ["\"Host\" is empty or null.", "\"WebSocketUri\" is null."]),
        (static s => s.WebSocketUri = new("ws://127.0.0.1:5000/"), []),
        (static s => s.WebSocketUri = new("ws://parley.quarro.example/"), ["\"WebSocketUri\" is not encrypted."]),
        (static s => s.WebSocketUri = new("parley", UriKind.Relative), ["\"WebSocketUri\" is relative."]),
        (static s => s.MaxReconnectionAttempts = 0, ["\"MaxReconnectionAttempts\"  must be >= 1 or == kUnlimitedRetryAttempts."]),
        (static s => s.ReconnectionIntervalMax = TimeSpan.Zero, ["\"ReconnectionIntervalMax\" is not greater than 0."]),
        (static s => s.ReconnectionStrategy = ReconnectionStrategy.CustomFunction, ["ReconnectionDelayFunction must not be null when ReconnectionStrategy is CustomFunction."]),
    ];

    [Fact]
    public void Invalid_settings_are_logged_and_built_as_null()
    {
        foreach (var (change, problems) in choices)
        {
            // A new log for each row keeps the messages of earlier rows out of the comparison.
            using var log = new CapturedLog();
            var builder = new ParleySettings.Builder();
            change(builder);
            Assert.Equal(problems.Length == 0, builder.Build() is not null);
            // Cuts off the lead-in of each message, up to and including its first full stop and
            // space, so that only the problem itself is compared.
            Assert.Equal(problems, log.Messages.Select(static message => message[message.IndexOf(". ", StringComparison.Ordinal)..][2..]));
        }
    }

    /// <summary>The pauses, in seconds, are random between <paramref name="least"/> and <paramref name="most"/>.</summary>
    [Theory]
    [InlineData(ReconnectionStrategy.Arithmetic, JitterStrategy.Full, 1, 0, 0, 5)]
    [InlineData(ReconnectionStrategy.Arithmetic, JitterStrategy.Full, 11, 0, 0, 55)]
    [InlineData(ReconnectionStrategy.Arithmetic, JitterStrategy.Full, int.MaxValue, 0, 0, 60)]
    [InlineData(ReconnectionStrategy.Arithmetic, JitterStrategy.Equal, 2, 0, 5, 10)]
    [InlineData(ReconnectionStrategy.Constant, null, 9, 0, 5, 5)]
    [InlineData(ReconnectionStrategy.Exponential, null, 4, 0, 40, 40)]
    [InlineData(ReconnectionStrategy.Exponential, null, 39, 0, 60, 60)]
    [InlineData(ReconnectionStrategy.Exponential, null, 5000, 0, 60, 60)]
    [InlineData(ReconnectionStrategy.Constant, JitterStrategy.Decorrelated, 1, 0, 5, 5)]
    [InlineData(ReconnectionStrategy.Constant, JitterStrategy.Decorrelated, 2, 5, 5, 15)]
    [InlineData(ReconnectionStrategy.Constant, JitterStrategy.Decorrelated, 2, 60, 5, 60)]
    [InlineData(ReconnectionStrategy.CustomFunction, JitterStrategy.Full, 1, 0, 0, 0)]
    [InlineData(ReconnectionStrategy.CustomFunction, JitterStrategy.Equal, 1, 0, 0, 0)]
    [InlineData((ReconnectionStrategy)9, (JitterStrategy)9, 3, 0, 0, 5)]
    public void Pauses_between_reconnects_grow_within_their_bounds(ReconnectionStrategy strategy, JitterStrategy? jitter, int attempts, double previous, double least, double most)
    {
        // The seed makes each run draw the same numbers. The other settings keep their defaults,
        // from which the rows expect steps of 5 seconds and a limit of 60: arithmetic attempt 11
        // gives 55, exponential attempt 4 gives 5 * 8 = 40, and attempt 39 stops at 60.
        var settings = new ParleySettings.Builder
        {
            ReconnectionStrategy = strategy, JitterStrategy = jitter, ReconnectionDelayFunction = static (_, _) => default, JitterRandom = new(5),
        }.Build()!;
        // The previous pause matters to decorrelated jitter: after 5 seconds the next may reach
        // 15, after 60 it stays at the limit.
        var pauses = Enumerable.Range(0, 2000).Select(_ => ReconnectionDelay.Next(settings, attempts, TimeSpan.FromSeconds(previous)).TotalSeconds).ToList();
        // Random pauses seldom hit a bound exactly, so the extremes may miss it by a fiftieth of
        // the range: for 5 to 15 the smallest must lie within 5 to 5.2. Where both bounds are
        // equal, the tolerance is zero.
        Assert.InRange(pauses.Min(), least, least + (most - least) / 50);
        Assert.InRange(pauses.Max(), most - (most - least) / 50, most);
    }

    [Fact]
    public void NextLong_returns_random_numbers_from_any_range()
    {
        var random = new Random(5);
        // The upper bound is exclusive, so a range of one number can return nothing but its lower
        // end.
        Assert.All(Enumerable.Range(0, 100), _ => Assert.Equal(long.MaxValue - 1, random.NextLong(long.MaxValue - 1, long.MaxValue)));
        // Without arguments, negative numbers belong to the range too.
        Assert.Contains(Enumerable.Range(0, 100), _ => random.NextLong() < 0);
        Assert.StartsWith("max must be > min!", Assert.Throws<ArgumentOutOfRangeException>(() => random.NextLong(5, 5)).Message);
    }
}

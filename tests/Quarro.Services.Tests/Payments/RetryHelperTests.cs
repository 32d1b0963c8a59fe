/*
 * Checks how RetryHelper spaces and ends its attempts, without waiting for real time. Helper
 * passes in a delay function that records each delay and completes at once, unless a test has set
 * held. The queue attempts supplies prepared results, and once it is empty each attempt fails.
 */
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Payments.IAP.Impl;

namespace Quarro.Services.Tests.Payments;

public sealed class RetryHelperTests : IDisposable
{
    readonly CapturedLog log = new();
    readonly List<double> delays = [];
    readonly Queue<Task<Result>> attempts = [];
    TaskCompletionSource? held;

    public void Dispose() => log.Dispose();

    RetryHelper<Result> Helper(int retries, double first = 2, double longest = 10) => new(
        () => attempts.TryDequeue(out var next) ? next : Failed, retries, TimeSpan.FromSeconds(first), 2, TimeSpan.FromSeconds(longest), null, null, (delay, token, _) =>
        {
            delays.Add(delay.TotalSeconds);
            if (held is null) return Task.CompletedTask;
            token.Register(() => held.TrySetCanceled());
            return held.Task;
        });

    static Task<Result> Failed => Task.FromResult(Result.Error(null, "no"));

    /// <summary>
    /// Doubling from 2 gives 2, 4, 8 and then 16, which is cut to 10. With no retries there is no
    /// delay.
    /// </summary>
    [Theory]
    [InlineData(0, 2, 10, "")]
    [InlineData(5, 2, 10, "2 4 8 10 10")]
    [InlineData(3, 20, 10, "20 10 10")]   // the limit does not apply to the first delay
    public async Task Delays_between_retries_grow_up_to_a_limit(int retries, double first, double longest, string expected)
    {
        Assert.False((await Helper(retries, first, longest).RunTask()).IsSuccessful);
        Assert.Equal(expected, string.Join(' ', delays));
    }

    [Fact]
    public void Retries_end_with_a_successful_or_canceled_attempt()
    {
        foreach (var last in new[] { Task.FromResult(Result.Success()), Task.FromCanceled<Result>(new(true)) })
        {
            attempts.Enqueue(Task.FromException<Result>(new IOException()));
            attempts.Enqueue(Failed);
            attempts.Enqueue(last);
            // An exception counts as a failed attempt and is retried. The status can be read
            // without awaiting because delays and attempts are all complete already.
            Assert.Equal(last.Status, Helper(9).RunTask().Status);
        }
        Assert.Equal([2, 4, 2, 4], delays);
    }

    [Fact]
    public async Task After_Stop_a_forced_retry_is_the_last_attempt()
    {
        held = new();
        var helper = Helper(9);
        var run = helper.RunTask();
        // Stop does not cut the current delay short; ForceRetryNow ends it. The single recorded
        // delay shows that the remaining retries are dropped.
        helper.Stop();
        Assert.False(run.IsCompleted);
        helper.ForceRetryNow();   // makes one more attempt, whatever its result
        Assert.Equal((false, 1), ((await run).IsSuccessful, delays.Count));
    }
}

/*
 * Checks the methods that limit how long a task is waited for. One source, work, stays open until
 * a test completes it, so several waits with different limits can run on it at once. The short
 * limits elapse in real time, while the long one cannot elapse during a test. What zero means
 * depends on the method.
 */
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Tasks;

public sealed class TimeoutTests
{
    static readonly TimeSpan soon = TimeSpan.FromMilliseconds(1), late = TimeSpan.FromDays(1);
    readonly ImmediateThreadDispatcher dispatcher = new();
    readonly TaskCompletionSource<string> work = new();

    [Fact]
    public async Task Timeout_returns_the_task_if_it_ends_in_time_and_is_canceled_otherwise()
    {
        var inTime = work.Task.Timeout(late, dispatcher);
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => work.Task.Timeout(soon, dispatcher));
        work.SetException(new IOException());
        // Timeout gives back the task itself, so its fault stays inside it and does not fault the
        // wait.
        Assert.Same(work.Task, inTime.Ended());
    }

    [Fact]
    public async Task The_callback_receives_whether_the_task_timed_out()
    {
        var received = new List<bool>();
        void Receive(Task task, bool timedOut) => received.Add(timedOut);
        using var force = new CancellationTokenSource();

        // Zero means no limit here, whereas WithTimeout gives up at once.
        var unlimited = ((Task)work.Task).CallbackWithTimeout(Receive, TimeSpan.Zero, dispatcher);
        var inTime = work.Task.CallbackWithTimeout(Receive, late, dispatcher);
        var forced = ((Task)work.Task).CallbackWithTimeout(Receive, late, dispatcher, force.Token);
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => work.Task.CallbackWithTimeout(Receive, soon, dispatcher));
        force.Cancel();
        Assert.True(forced.IsCanceled);
        // The short limit and the forced cancellation both report true. The other two waits are
        // still open.
        Assert.Equal([true, true], received);

        work.SetException(new IOException());
        // Only the two open waits are called now, with false. Those that timed out are not called
        // again.
        Assert.Equal([true, true, false, false], received);
        // Without a result type the returned task succeeds despite the fault of work. The typed
        // variant below passes the fault on.
        Assert.True(unlimited.IsCompletedSuccessfully);
        Assert.IsType<IOException>(inTime.Exception!.InnerException);
    }

    [Fact]
    public async Task WithTimeout_returns_no_value_if_the_task_does_not_end_in_time()
    {
        using var stop = new CancellationTokenSource();
        var inTime = work.Task.WithTimeout(late);
        Assert.True((await work.Task.WithTimeout(TimeSpan.Zero, stop)).IsEmpty);
        // Running out of time also cancels the given source, so that the work can be told to stop.
        Assert.True(stop.IsCancellationRequested);
        Assert.True((await work.Task.WithTimeout(soon)).IsEmpty);
        work.SetResult("value");
        Assert.Equal("value", (await inTime).Value);
        // A task that has already ended gives its value even with a limit of zero.
        Assert.Equal("value", (await work.Task.WithTimeout(TimeSpan.Zero)).Value);

        Assert.Equal(5, await Task.FromResult(5).WithTimeoutStruct(late));
        // A fault reads as no value and is not thrown.
        Assert.Null(await Task.FromException<int>(new IOException()).WithTimeoutStruct(late));
        var refused = await Assert.ThrowsAsync<ArgumentOutOfRangeException>(() => work.Task.WithTimeout(-soon));
        Assert.StartsWith("wrong timeout: -00:00:00.0010000", refused.Message);
        // Passes if nothing is thrown: SafeWait keeps the fault to itself.
        Task.FromException(new IOException()).SafeWait(late);
    }
}

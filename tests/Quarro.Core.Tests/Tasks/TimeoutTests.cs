using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Tasks;

public sealed class TimeoutTests
{
    static readonly TimeSpan soon = TimeSpan.FromMilliseconds(1), late = TimeSpan.FromDays(1);
    readonly ImmediateThreadDispatcher dispatcher = new();
    readonly TaskCompletionSource<string> work = new();

    [Fact]
    public async Task A_task_in_time_comes_back_as_it_ended_and_a_late_one_is_a_cancellation()
    {
        var inTime = work.Task.Timeout(late, dispatcher);
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => work.Task.Timeout(soon, dispatcher));
        work.SetException(new IOException());
        Assert.Same(work.Task, inTime.Ended());
    }

    [Fact]
    public async Task The_callback_learns_whether_the_time_was_up()
    {
        var heard = new List<bool>();
        void Hear(Task task, bool timedOut) => heard.Add(timedOut);
        using var force = new CancellationTokenSource();

        var unlimited = ((Task)work.Task).CallbackWithTimeout(Hear, TimeSpan.Zero, dispatcher);
        var inTime = work.Task.CallbackWithTimeout(Hear, late, dispatcher);
        var forced = ((Task)work.Task).CallbackWithTimeout(Hear, late, dispatcher, force.Token);
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => work.Task.CallbackWithTimeout(Hear, soon, dispatcher));
        force.Cancel();
        Assert.True(forced.IsCanceled);
        Assert.Equal([true, true], heard);

        work.SetException(new IOException());
        Assert.Equal([true, true, false, false], heard);
        Assert.True(unlimited.IsCompletedSuccessfully);
        Assert.IsType<IOException>(inTime.Exception!.InnerException);
    }

    [Fact]
    public async Task A_value_that_does_not_come_in_time_is_none()
    {
        using var stop = new CancellationTokenSource();
        var inTime = work.Task.WithTimeout(late);
        Assert.True((await work.Task.WithTimeout(TimeSpan.Zero, stop)).IsEmpty);
        Assert.True(stop.IsCancellationRequested);
        Assert.True((await work.Task.WithTimeout(soon)).IsEmpty);
        work.SetResult("value");
        Assert.Equal("value", (await inTime).Value);
        Assert.Equal("value", (await work.Task.WithTimeout(TimeSpan.Zero)).Value);

        Assert.Equal(5, await Task.FromResult(5).WithTimeoutStruct(late));
        Assert.Null(await Task.FromException<int>(new IOException()).WithTimeoutStruct(late));
        var refused = await Assert.ThrowsAsync<ArgumentOutOfRangeException>(() => work.Task.WithTimeout(-soon));
        Assert.StartsWith("wrong timeout: -00:00:00.0010000", refused.Message);
        Task.FromException(new IOException()).SafeWait(late);
    }
}

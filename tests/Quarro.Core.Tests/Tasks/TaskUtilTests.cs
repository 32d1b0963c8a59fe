using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Tasks;

[Collection(nameof(KitClock))]   // alone: the ids in use and the default dispatcher are shared by the whole program
public sealed class TaskUtilTests : IDisposable
{
    readonly List<TaskCompletionSource<int>> started = [];

    public void Dispose() => TaskUtil.Cleanup();

    Task<int> Start()
    {
        started.Add(new());
        return started[^1].Task;
    }

    public static TheoryData<Func<Func<Task<int>>, Task<int>>> TurnTakers => new(
        new TaskLock().Lock,
        static create => TaskUtil.RunExclusively(create, "id"));

    [Theory, MemberData(nameof(TurnTakers), DisableDiscoveryEnumeration = true)]
    public void Runs_take_turns_whatever_becomes_of_those_before(Func<Func<Task<int>>, Task<int>> run)
    {
        var first = run(Start);
        var second = run(Start);
        Assert.Single(started);
        started[0].SetException(new IOException());
        Assert.True(first.IsFaulted);
        Assert.Equal(2, started.Count);
        started[1].SetResult(2);
        Assert.Equal(2, second.Ended());

        var next = run(Start);
        var failing = run(() => throw new IOException("creator"));
        var last = run(Start);
        started[2].SetCanceled();
        Assert.True(next.IsCanceled);
        Assert.Equal("creator", failing.Exception!.InnerException!.Message);
        started[3].SetResult(3);
        Assert.Equal(3, last.Ended());
    }

    [Fact]
    public void So_many_ids_may_be_in_use_and_no_more()
    {
        using var log = new CapturedLog();
        for (var i = 0; i < TaskUtil.MaxExclusiveTasks; i++) TaskUtil.RunExclusively(Start, $"{i}");
        var refused = TaskUtil.RunExclusively(Start, "new");
        Assert.Equal("Too many exclusive tasks are created 256", refused.Exception!.InnerException!.Message);
        Assert.EndsWith(refused.Exception.InnerException.Message, Assert.Single(log.Messages));

        var queued = TaskUtil.RunExclusively(Start, "0");
        started[0].SetResult(0);
        started[^1].SetResult(1);
        Assert.Equal(1, queued.Ended());
        TaskUtil.RunExclusively(Start, "new");
        Assert.Single(log.Lines);
    }

    [Fact]
    public void The_first_to_end_wins_and_of_those_that_have_the_first_in_order()
    {
        Task[] tasks = [Start(), Task.FromException(new IOException()), Task.CompletedTask];
        Assert.Same(tasks[1], TaskUtil.WhenAny(tasks).Ended());
        var first = TaskUtil.WhenAny(new List<Task<int>> { Start(), Start() });
        started[2].SetResult(2);
        started[1].SetResult(1);
        Assert.Equal(2, first.Ended().Ended());

        static string Refusal(Func<object> wait) => Assert.Throws<ArgumentException>(wait).Message;
        Assert.StartsWith("The tasks argument contains no tasks.", Refusal(() => TaskUtil.WhenAny(Array.Empty<Task>())));
        Assert.StartsWith("The tasks argument included a null value.", Refusal(() => TaskUtil.WhenAll([Task.CompletedTask, null!])));
    }

    [Fact]
    public void All_have_ended_when_the_last_has()
    {
        var values = TaskUtil.WhenAll(Start(), Start());
        started[1].SetResult(2);
        Assert.False(values.IsCompleted);
        started[0].SetResult(1);
        Assert.Equal([1, 2], values.Ended());

        var canceled = Task.FromCanceled(new(canceled: true));
        Assert.True(TaskUtil.WhenAll(canceled, Task.CompletedTask).IsCanceled);
        Assert.Equal(2, TaskUtil.WhenAll(Task.FromException(new IOException()), canceled, Task.FromException(new IOException())).Exception!.InnerExceptions.Count);
        Assert.True(TaskUtil.WhenAll().IsCompletedSuccessfully);
        Assert.Empty(TaskUtil.WhenAll(new List<Task<int>>()).Ended());
    }

    [Fact]
    public void All_are_counted_also_when_many_threads_end_them_at_once()
    {
        var all = TaskUtil.WhenAll(Enumerable.Range(0, 10_000).Select(_ => Start()).ToList());
        Parallel.ForEach(started, static source => source.SetException(new IOException()));
        Assert.Equal(10_000, all.Exception!.InnerExceptions.Count);
    }

    [Fact]
    public void Delays_end_through_their_dispatcher_and_the_first_one_given_serves_the_others_for_as_long_as_it_lives()
    {
        using var clock = new KitClock();
        TaskUtil.DefaultDispatcher.Dispose();   // what an earlier test has left
        var queue = new ManualThreadDispatcher(invokeOnThisThread: false);
        var given = TaskUtil.Delay(TimeSpan.FromSeconds(1), queue);
        clock.Pass(0.9);
        Assert.False(queue.HasQueuedActions);
        clock.Pass(0.1);
        Assert.False(given.IsCompleted);

        TaskUtil.Cleanup();
        Assert.Same(queue, TaskUtil.DefaultDispatcher);
        var canceled = TaskUtil.Delay(TimeSpan.FromDays(1), new CancellationToken(canceled: true));
        Assert.False(canceled.IsCompleted);
        queue.ProcessQueue();
        Assert.True(given.IsCompletedSuccessfully && canceled.IsCanceled);

        queue.Dispose();
        Assert.True(TaskUtil.Delay(TimeSpan.Zero).IsCompleted);
    }
}

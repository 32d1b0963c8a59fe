/*
 * Checks exclusive execution, WhenAny, WhenAll and Delay of TaskUtil. Start creates a task that a
 * test completes by hand through the started list, so the length of the list shows which creators
 * have been called. Exclusive ids and the default dispatcher are static state that outlives a
 * test, so Dispose calls Cleanup after each one.
 */
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Tasks;

[Collection(nameof(KitClock))]   // not in parallel: the whole program shares the ids in use and the default dispatcher
public sealed class TaskUtilTests : IDisposable
{
    /// <summary>
    /// Holds the sources in the order in which their creators ran, which for queued tasks can be
    /// much later than the call that queued them.
    /// </summary>
    readonly List<TaskCompletionSource<int>> started = [];

    public void Dispose() => TaskUtil.Cleanup();

    Task<int> Start()
    {
        started.Add(new());
        return started[^1].Task;
    }

    /// <summary>
    /// Two ways to the same guarantee, tested alike: a lock object of its own and an id shared
    /// through TaskUtil.
    /// </summary>
    public static TheoryData<Func<Func<Task<int>>, Task<int>>> ExclusiveRunners => new(
        new TaskLock().Lock,
        static create => TaskUtil.RunExclusively(create, "id"));

    [Theory, MemberData(nameof(ExclusiveRunners), DisableDiscoveryEnumeration = true)]
    public void Exclusive_tasks_run_one_after_another_even_if_earlier_ones_fail(Func<Func<Task<int>>, Task<int>> run)
    {
        var first = run(Start);
        var second = run(Start);
        // The second creator must not even be called while the first task is running.
        Assert.Single(started);
        started[0].SetException(new IOException());
        Assert.True(first.IsFaulted);
        Assert.Equal(2, started.Count);
        started[1].SetResult(2);
        Assert.Equal(2, second.Ended());

        var next = run(Start);
        // This creator throws before it adds a source, so started[3] belongs to last. The
        // exception ends up in the task and does not stop the queue.
        var failing = run(() => throw new IOException("creator"));
        var last = run(Start);
        started[2].SetCanceled();
        Assert.True(next.IsCanceled);
        Assert.Equal("creator", failing.Exception!.InnerException!.Message);
        started[3].SetResult(3);
        Assert.Equal(3, last.Ended());
    }

    [Fact]
    public void A_new_id_is_refused_while_the_maximum_number_of_ids_is_in_use()
    {
        using var log = new CapturedLog();
        // Each id is held by a running task, so the next unknown id exceeds the maximum.
        for (var i = 0; i < TaskUtil.MaxExclusiveTasks; i++) TaskUtil.RunExclusively(Start, $"{i}");
        var refused = TaskUtil.RunExclusively(Start, "new");
        Assert.Equal("Too many exclusive tasks are created 256", refused.Exception!.InnerException!.Message);
        Assert.EndsWith(refused.Exception.InnerException.Message, Assert.Single(log.Messages));

        // The limit counts ids, not tasks: "0" is already in use, so another task may queue behind
        // it.
        var queued = TaskUtil.RunExclusively(Start, "0");
        started[0].SetResult(0);
        // Ending the first task of "0" has just called the queued creator, so the last source is
        // now its own. When that ends too, the id is free and "new" is accepted.
        started[^1].SetResult(1);
        Assert.Equal(1, queued.Ended());
        TaskUtil.RunExclusively(Start, "new");
        Assert.Single(log.Lines);
    }

    [Fact]
    public void WhenAny_returns_the_task_that_ends_first_or_the_first_in_order_that_has_already_ended()
    {
        Task[] tasks = [Start(), Task.FromException(new IOException()), Task.CompletedTask];
        // A faulted task counts as ended, and it comes before the successful one in the list.
        Assert.Same(tasks[1], TaskUtil.WhenAny(tasks).Ended());
        var first = TaskUtil.WhenAny(new List<Task<int>> { Start(), Start() });
        // The first test array has already used started[0], so the list holds started[1] and
        // started[2]. The later end of started[1] must not change the winner.
        started[2].SetResult(2);
        started[1].SetResult(1);
        Assert.Equal(2, first.Ended().Ended());

        // Bad arguments are thrown by the call itself and not stored in the returned task.
        static string Refusal(Func<object> wait) => Assert.Throws<ArgumentException>(wait).Message;
        Assert.StartsWith("The tasks argument contains no tasks.", Refusal(() => TaskUtil.WhenAny(Array.Empty<Task>())));
        Assert.StartsWith("The tasks argument included a null value.", Refusal(() => TaskUtil.WhenAll([Task.CompletedTask, null!])));
    }

    [Fact]
    public void WhenAll_completes_after_the_last_task_with_all_results_or_exceptions()
    {
        var values = TaskUtil.WhenAll(Start(), Start());
        started[1].SetResult(2);
        Assert.False(values.IsCompleted);
        started[0].SetResult(1);
        // Results follow the order of the arguments, although the second task ended first.
        Assert.Equal([1, 2], values.Ended());

        var canceled = Task.FromCanceled(new(canceled: true));
        Assert.True(TaskUtil.WhenAll(canceled, Task.CompletedTask).IsCanceled);
        // A fault outranks a cancellation, and the canceled task adds no exception: two of three
        // tasks are counted.
        Assert.Equal(2, TaskUtil.WhenAll(Task.FromException(new IOException()), canceled, Task.FromException(new IOException())).Exception!.InnerExceptions.Count);
        Assert.True(TaskUtil.WhenAll().IsCompletedSuccessfully);
        Assert.Empty(TaskUtil.WhenAll(new List<Task<int>>()).Ended());
    }

    [Fact]
    public void WhenAll_counts_every_task_when_many_threads_complete_them_at_once()
    {
        var all = TaskUtil.WhenAll(Enumerable.Range(0, 10_000).Select(_ => Start()).ToList());
        // A completion lost between threads would leave the combined task running, with no
        // exception to read.
        Parallel.ForEach(started, static source => source.SetException(new IOException()));
        Assert.Equal(10_000, all.Exception!.InnerExceptions.Count);
    }

    [Fact]
    public void Delays_complete_on_the_given_dispatcher_which_is_then_the_default_until_it_is_disposed()
    {
        using var clock = new KitClock();
        TaskUtil.DefaultDispatcher.Dispose();   // an earlier test may have left it
        var queue = new ManualThreadDispatcher(invokeOnThisThread: false);
        var given = TaskUtil.Delay(TimeSpan.FromSeconds(1), queue);
        clock.Pass(0.9);
        Assert.False(queue.HasQueuedActions);
        // The second is now over, but the task completes only when the dispatcher runs the queued
        // action.
        clock.Pass(0.1);
        Assert.False(given.IsCompleted);

        TaskUtil.Cleanup();
        Assert.Same(queue, TaskUtil.DefaultDispatcher);
        // Even a token that is already canceled takes effect through the default dispatcher, so
        // the task is still open until ProcessQueue.
        var canceled = TaskUtil.Delay(TimeSpan.FromDays(1), new CancellationToken(canceled: true));
        Assert.False(canceled.IsCompleted);
        queue.ProcessQueue();
        Assert.True(given.IsCompletedSuccessfully && canceled.IsCanceled);

        queue.Dispose();
        Assert.True(TaskUtil.Delay(TimeSpan.Zero).IsCompleted);
    }
}

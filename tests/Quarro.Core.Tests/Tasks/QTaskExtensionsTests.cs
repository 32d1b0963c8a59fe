/*
 * Checks the extension methods that chain callbacks to tasks and then forward, log or copy their
 * outcome. Source makes completed tasks from a name, Next is the usual callback and counts its
 * runs in calls, and End and Lines turn outcomes and log lines into text for comparison.
 * Continuations run inline, so most tests can check a result directly after the call that
 * completes the task, without waiting.
 */
using System.Collections.Concurrent;
using System.Globalization;
using System.Runtime.CompilerServices;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Tasks;

public sealed class QTaskExtensionsTests : IDisposable
{
    /// <summary>
    /// One shared instance, so that End and Lines can tell by reference whether the original
    /// exception was passed on. A different one shows up as its type name, or as a line without "
    /// !".
    /// </summary>
    static readonly IOException broken = new("broken");
    readonly CapturedLog log = new();
    readonly Logger logger = new("Tasks");
    int calls;

    public void Dispose()
    {
        logger.Dispose();
        log.Dispose();
    }

    static Task<int> Source(string end) => end switch
    {
        "7" => Task.FromResult(7),
        "faulted" => Task.FromException<int>(broken),
        "canceled" => Task.FromCanceled<int>(new(canceled: true)),
        _ => throw new ArgumentException(end),
    };

    /// <summary>Returns the outcome of a task as text: its result, "done", "faulted", "canceled" or "running".</summary>
    static string End(Task task) => task switch
    {
        { IsCompleted: false } => "running",
        { IsCanceled: true } => "canceled",
        { IsFaulted: true } => Assert.Single(task.Exception.InnerExceptions) is var e && e == broken ? "faulted" : e.GetType().Name,
        Task<int> typed => typed.Result.ToString(CultureInfo.InvariantCulture),
        _ => "done",
    };

    /// <summary>
    /// Result would throw for a faulted or canceled task, so the status is checked first. The value
    /// -1 shows that the callback ran after a failure.
    /// </summary>
    int Next(Task<int> task)
    {
        calls++;
        return task.Status == TaskStatus.RanToCompletion ? task.Result + 1 : -1;
    }

    string Lines => string.Join('|', log.Lines.Select(line => $"{line.Level} {line.Message}{(line.Exception == broken ? " !" : "")}"));

    [Theory]
    [InlineData("7", "8", "8", "8")]
    [InlineData("faulted", "-1", "faulted", "faulted", "Error Task 'load' has faulted. !")]
    [InlineData("canceled", "-1", "canceled", "canceled", "Warn Task 'load' has been canceled.")]
    public void Callback_runs_after_failures_too_while_the_other_methods_forward_or_log_them(string end, string callback, string forward, string logged, string lines = "")
    {
        // Callback runs Next whatever the outcome, so its own result hides the failure of the
        // task.
        Assert.Equal(callback, End(Source(end).Callback(Next)));
        Assert.Equal(forward, End(Source(end).CallbackOrForwardErrors(Next)));
        Assert.Equal(forward, End(Source(end).CallbackAndForwardErrors(Next)));
        // Forwarding writes nothing to the log. This has to be checked before the logging variant
        // runs.
        Assert.Equal("", Lines);
        Assert.Equal(logged, End(Source(end).CallbackOrLogErrors(logger, "load", Next)));
        Assert.Equal(lines, Lines);
        // After success Next has run in four chains. After a failure only the first one, Callback,
        // has called it.
        Assert.Equal(end == "7" ? 4 : 1, calls);
    }

    [Theory]
    [InlineData("7"), InlineData("faulted"), InlineData("canceled")]
    public void A_task_returned_by_a_callback_is_awaited(string end)
    {
        var inner = new TaskCompletionSource<int>();
        var outer = new TaskCompletionSource();
        // Both methods unwrap a task returned by the callback, so chained ends with the outcome of
        // inner and not with a task inside a task.
        var chained = outer.Task.CallbackOrForwardErrors(_ => inner.Task).Callback(done => done);
        // The cast selects the overload without a result, so success reads "done" here and "7" in
        // the typed chain.
        var plain = outer.Task.Callback(_ => (Task)inner.Task);
        outer.SetResult();
        // The outer task has ended, but the one its callback returned has not, so the chain must
        // still be waiting.
        Assert.Equal("running", End(chained));
        inner.MarshalResults(Source(end));
        Assert.Equal(end, End(chained));
        Assert.Equal(end == "7" ? "done" : end, End(plain));
    }

    [Fact]
    public void An_exception_in_a_callback_faults_the_chain()
    {
        int Fail(Task<int> task) => throw broken;
        Assert.Equal("faulted", End(Source("7").Callback(Fail)));
        // The fault of the first callback travels through the second call, which skips Next. The
        // zero calls at the end confirm it.
        Assert.Equal("faulted", End(Source("7").CallbackOrForwardErrors(Fail).CallbackOrForwardErrors(Next)));
        // Here the task succeeded and the callback failed, which has its own log text and still
        // faults the returned task.
        Assert.Equal("faulted", End(Source("7").CallbackOrLogErrors(logger, "load", Fail)));
        Assert.Equal("Error Callback for task 'load' has faulted. !", Lines);
        // A callback that returns null in place of a task faults the chain instead of leaving it
        // waiting forever.
        Assert.Equal("InvalidOperationException", End(Source("7").Callback(Task (_) => null!)));
        Assert.Equal(0, calls);
    }

    [Fact]
    public void A_logged_fault_is_not_reported_as_unobserved()
    {
        // The event is raised on the finalizer thread, hence the concurrent queue. It also covers
        // the whole process, so faults from elsewhere may arrive and only the presence or absence
        // of certain messages is checked.
        var reported = new ConcurrentQueue<string>();
        void OnUnobserved(object? sender, UnobservedTaskExceptionEventArgs e) => reported.Enqueue(e.Exception.InnerException!.Message);
        TaskScheduler.UnobservedTaskException += OnUnobserved;
        try
        {
            // The tasks are created in a separate method that is not inlined, so that no local
            // variable keeps them alive when the collector runs.
            FailAndForget();
            GC.Collect();
            GC.WaitForPendingFinalizers();
        }
        finally { TaskScheduler.UnobservedTaskException -= OnUnobserved; }
        // Proves that the collection did report a fault. Without this, the absence of "logged"
        // would mean nothing.
        Assert.Contains("forwarded", reported);
        Assert.DoesNotContain("logged", reported);

        [MethodImpl(MethodImplOptions.NoInlining)]
        void FailAndForget()
        {
            Task.FromException<int>(new IOException("forwarded")).CallbackOrForwardErrors(Next);
            Task.FromException<int>(new IOException("logged")).CallbackOrLogErrors(logger, "load", Next);
            Task.FromException<int>(new IOException("logged")).LogIfAnyErrors(logger, "load");
        }
    }

    [Fact]
    public void A_completion_source_takes_the_outcome_unless_it_is_already_completed()
    {
        var fresh = new TaskCompletionSource<bool>();
        Assert.Same(fresh.Task, Source("7").CallbackOrForwardErrors(fresh, _ => { calls++; }));
        // A callback without a result completes a bool source with true.
        Assert.True(fresh.Task.Ended());

        var (afterWork, work) = (new TaskCompletionSource<bool>(), new TaskCompletionSource());
        // If the callback returns a task, the source has to wait for that task too.
        Source("7").CallbackOrForwardErrors(afterWork, _ => work.Task);
        Assert.False(afterWork.Task.IsCompleted);
        work.SetResult();
        Assert.True(afterWork.Task.Ended());

        var taken = new TaskCompletionSource<int>();
        taken.SetResult(1);
        // The source already holds 1, so the 8 from Next is dropped without an exception. Next
        // still runs, which makes two calls.
        Assert.Equal("1", End(Source("7").CallbackOrForwardErrors(taken, Next)));
        Assert.Equal(2, calls);

        var canceled = new TaskCompletionSource<int>();
        // The cancellation is logged and also passed on to the source, so that whoever waits for
        // it is released.
        Source("canceled").CallbackOrLogErrors(logger, "load", canceled, Next);
        Assert.Equal("canceled", End(canceled.Task));
    }

    [Fact]
    public void An_unsuccessful_result_is_logged_and_the_callback_is_not_called()
    {
        var failure = Task.FromResult(Result.Error("code", "no such level"));
        var target = new TaskCompletionSource<bool>();
        Assert.Equal("done", End(failure.CallbackOrLogIfUnsuccessful(logger, "load", _ => { calls++; })));
        Assert.False(failure.CallbackOrLogIfUnsuccessful(logger, "load", target, _ => Task.CompletedTask).IsFaulted);
        // An unsuccessful result completes the target with false and not with a fault.
        Assert.False(target.Task.Ended());
        Assert.Equal(0, calls);
        Assert.Equal(2, log.Lines.Count);
        Assert.All(log.Messages, message => Assert.Matches("^Task 'load' has completed, but with unsuccessful result. .*no such level", message));

        Task.FromResult(Result.Success()).CallbackOrLogIfUnsuccessful(logger, "load", _ => { calls++; });
        Assert.Equal(1, calls);

        // Clears the mark that the earlier calls set on the result. LogIfAnyErrors must set it
        // again and pass on the same object, but it writes no line for an unsuccessful result.
        failure.Ended().ResetErrorCheck();
        Assert.Same(failure.Ended(), failure.LogIfAnyErrors(logger, "load").Ended());
        Assert.True(failure.Ended().IsErrorChecked);
        Assert.Equal(2, log.Lines.Count);
    }

    [Fact]
    public void The_outcome_of_a_running_task_cannot_be_copied()
    {
        var number = new TaskCompletionSource<int>();
        Assert.Throws<InvalidOperationException>(() => number.MarshalResults(new TaskCompletionSource().Task));
        // A result of another type is not converted: the text leaves the int source with its
        // default, 0.
        number.MarshalResults(Task.FromResult("text"));
        Assert.Equal(0, number.Task.Ended());
    }

    [Fact]
    public void Callbacks_run_on_the_thread_that_completes_the_task()
    {
        var source = new TaskCompletionSource<int>();
        Thread? ranOn = null;
        source.Task.Callback(Next).CallbackOrForwardErrors(_ => Task.FromResult(1)).Callback(_ => { ranOn = Thread.CurrentThread; });
        Worker.Run(() =>
        {
            source.SetResult(1);
            // Checked directly after SetResult, so the three chained callbacks must have run
            // before it returned, on this same thread.
            Assert.Same(Thread.CurrentThread, ranOn);
        });
    }

    [Fact]
    public void Faults_of_tasks_after_FireAndForget_are_written_to_the_error_log()
    {
        using var written = new ManualResetEventSlim();
        var text = "";
        // The target is shared by the program and is therefore set back in the finally block.
        ErrorSink.SetTarget(line =>
        {
            text = line;
            written.Set();
        });
        try
        {
            // The canceled task comes first: a line written for it would set the event early, and
            // the text could then lack "broken".
            Source("canceled").FireAndForget();
            Source("faulted").FireAndForget();
            written.Wait();
        }
        finally { ErrorSink.SetTarget(Console.Error.WriteLine); }
        Assert.Contains("broken", text);
        Assert.Null(((Task?)null).Hollaback(_ => { calls++; }));
    }
}

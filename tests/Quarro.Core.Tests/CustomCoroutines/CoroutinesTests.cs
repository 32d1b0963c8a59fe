/*
 * Tests how routines resume, fail, time out, stop and exclude each other, on one thread and
 * without real time. The dispatcher given to Coroutines runs actions at once and holds timers
 * until a test calls Pass. Routines made by Steps write their progress into a shared list, and the
 * tests compare the joined entries, which checks the order of events as well. xUnit creates an
 * instance for each test, so the list starts out empty.
 */
using System.Collections;
using Quarro.Core.CustomCoroutines;
using Quarro.Core.Util;
using ITimer = Quarro.Core.Util.ITimer;

namespace Quarro.Core.Tests.CustomCoroutines;

public sealed class CoroutinesTests : IDisposable
{
    /// <summary>Runs actions immediately, and timers when the test advances time.</summary>
    sealed class SteppedDispatcher : ThreadDispatcherBase
    {
        readonly List<SteppedTimer> timers = [];

        public void Pass(double seconds)
        {
            // Copies the list, since an action can resume a routine that starts another timer, and
            // adding to a list during its enumeration throws. Such a new timer first advances in
            // the next pass.
            foreach (var timer in timers.ToArray()) timer.Pass(TimeSpan.FromSeconds(seconds));
        }

        public override void Invoke(Action action) => RunLogged<SteppedDispatcher>(action);

        public override ITimer StartTimer(TimeSpan delay, Action action)
        {
            timers.Add(new(action));
            timers[^1].RestartWithTime(delay);
            return timers[^1];
        }

        public override IHeartBeat? GenerateHeartBeat() => null;
        protected override void Dispose(bool disposing) => IsDisposed = true;
    }

    sealed class SteppedTimer(Action action) : ITimer
    {
        TimeSpan? left;

        public void Cancel() => left = null;
        public void RestartWithTime(TimeSpan newTime) => left = newTime;

        public void Pass(TimeSpan time)
        {
            // Subtracting from null gives null, so a cancelled timer stays idle. With a delay of
            // 2, passes of 1 and 1.1 leave 1 and then -0.1, which fires.
            left -= time;
            if (left is null || left > TimeSpan.Zero) return;
            // Comes before the action, so that the action can restart this timer without losing
            // the new time.
            Cancel();
            action();
        }
    }

    readonly CapturedLog log = new();
    readonly SteppedDispatcher dispatcher = new();
    readonly Coroutines coroutines;
    readonly List<string> ran = [];

    public CoroutinesTests() => coroutines = new(dispatcher);

    public void Dispose()
    {
        coroutines.Dispose();
        log.Dispose();
    }

    string Ran => string.Join(' ', ran);

    /// <summary>Yields the values one after another. Adds an entry to <see cref="ran"/> when it is resumed ("a1", "a2") and when it ends ("/a").</summary>
    IEnumerator Steps(string name, params object?[] yielded)
    {
        // The finally block also runs when a suspended routine is disposed, so "/a" without "a1"
        // means that the routine ended at its first yield. A routine that never started leaves no
        // entry.
        try
        {
            for (var i = 0; i < yielded.Length; i++)
            {
                yield return yielded[i];
                ran.Add($"{name}{i + 1}");
            }
        }
        finally { ran.Add($"/{name}"); }
    }

    static IEnumerator Failing()
    {
        yield return Task.CompletedTask;
        throw new IOException("broken");
    }

    [Fact]
    public void A_routine_resumes_when_the_task_or_wait_or_routine_that_it_yielded_has_ended()
    {
        var notify = new WaitForNotify();
        var work = new TaskCompletionSource();
        coroutines.Begin(Steps("a", Task.CompletedTask, new Wait(2), Steps("b", notify), Steps("c"), work.Task))!.Finally(() => ran.Add("end"));
        Assert.Equal("a1", Ran);
        dispatcher.Pass(1);
        dispatcher.Pass(1.1);
        Assert.Equal("a1 a2", Ran);
        // The first call ends b and lets a run on through c, which yields nothing and ends at
        // once. The second call finds b ended and must add nothing.
        notify.Notify();
        notify.Notify();
        Assert.Equal("a1 a2 b1 /b a3 /c a4", Ran);
        // A TaskCompletionSource without further options can run continuations inside SetResult,
        // so the entries are expected as soon as it returns.
        work.SetResult();
        Assert.Equal("a1 a2 b1 /b a3 /c a4 a5 /a end", Ran);
        Assert.Empty(log.Lines);
    }

    /// <summary>
    /// A yielded exception counts as thrown. Null is an error here, while VesselCoroutinesTests,
    /// which passes an adapter, yields it to wait for a frame.
    /// </summary>
    public static TheoryData<object?, string> Errors => new()
    {
        { new IOException("yielded"), "yielded" },
        { Task.FromException(new IOException("faulted")), "faulted" },
        { Task.FromCanceled(new(canceled: true)), "Task was canceled" },
        { null, "Unexpected object returned from custom coroutine: " },
        { 7, "Unexpected object returned from custom coroutine: 7" },
        { Failing(), "broken" },
    };

    [Theory, MemberData(nameof(Errors), DisableDiscoveryEnumeration = true)]
    public void An_unhandled_error_ends_the_routine_and_its_parent(object? yielded, string message)
    {
        var inner = Steps("inner", yielded);
        var outer = coroutines.Begin(Steps("outer", inner))!;
        Assert.True(outer.Executed);
        Assert.Equal(message, outer.ExceptionThrown!.Message);
        Assert.Equal("/inner /outer", Ran);
        var line = Assert.Single(log.Lines);
        Assert.StartsWith("Unhandled coroutine exception: Coroutine stack trace:\n", line.Message);
        Assert.Same(outer.ExceptionThrown, line.Exception);
    }

    [Fact]
    public void The_first_handler_of_matching_type_catches_an_error_and_the_parent_continues()
    {
        var stack = "";
        // Handlers are tried in the order in which they were added: ArgumentException does not
        // match, IOException does, and the handler for Exception is skipped although it would
        // match too.
        var failing = Failing()
            .TryCatch<ArgumentException>(_ => ran.Add("wrong type"))
            .TryCatch<IOException>((_, at) => stack = at.ToString())
            .TryCatch<Exception>(_ => ran.Add("second"))
            .Finally(() => ran.Add("finally"));
        coroutines.Begin(Steps("parent", failing));
        Assert.Equal("finally parent1 /parent", Ran);
        // The asterisks mark the routine that threw; the line after it names the one that waited
        // for it.
        Assert.Matches(@"^Coroutine stack trace:\n \*\*\t.*Failing.*\n\t.*Steps.*\n$", stack);
        Assert.Empty(log.Lines);
    }

    [Fact]
    public void With_a_subscriber_an_unhandled_error_raises_the_event_instead_of_being_logged()
    {
        coroutines.UnhandledException += (_, e) => ran.Add(e.Exception.Message);
        coroutines.Begin(Steps("a", Failing()));
        Assert.Equal("/a broken", Ran);
        Assert.Empty(log.Lines);
    }

    [Fact]
    public void A_routine_is_stopped_at_its_timeout_which_can_be_changed_or_removed()
    {
        var slow = Steps("slow", new Wait(2)).OnTimeout(0.5f, timeout => ran.Add($"late {timeout.TimedOutCoroutine.Executed}"));
        coroutines.Begin(Steps("parent", slow, new Wait(10)));
        dispatcher.Pass(0.6);
        Assert.Equal("/slow late True parent1", Ran);
        // By now 3.6 seconds have passed, more than the wait of 2 in the stopped routine, which
        // must not resume. The parent is still in its wait of 10.
        dispatcher.Pass(3);
        Assert.Equal("/slow late True parent1", Ran);

        var endless = coroutines.Begin(Steps("endless", new WaitForNotify()))!;
        endless.Timeout = 1;
        // Replaces the timeout of 1, so a pass of 2 does not end the routine. Setting 0 then
        // removes the limit, and 9 more seconds do not end it either.
        endless.Timeout = 5;
        dispatcher.Pass(2);
        Assert.False(endless.Executed);
        endless.Timeout = 0;
        dispatcher.Pass(9);
        Assert.False(endless.Executed);
    }

    [Fact]
    public void Stopping_a_routine_stops_its_inner_routines_and_resumes_its_parent_once()
    {
        var middle = CustomCoroutine.Wrap(Steps("middle", Steps("inner", new Wait(1))));
        coroutines.Begin(Steps("outer", middle, new Wait(1)));
        middle.Stop(null);
        Assert.Equal("/inner /middle outer1", Ran);
        dispatcher.Pass(1.1);
        Assert.Equal("/inner /middle outer1 outer2 /outer", Ran);

        var failing = CustomCoroutine.Wrap(Steps("middle", Steps("inner", new Wait(1))));
        var outer = coroutines.Begin(Steps("outer", failing).TryCatch<IOException>(_ => { }))!;
        ran.Clear();
        // An exception given to Stop reaches the parent as if the routine had failed: outer ends
        // at its yield, without an entry "outer1", and its handler takes the error.
        failing.Stop(new IOException());
        Assert.Equal("/inner /middle /outer", Ran);
        Assert.True(outer.Handled);
    }

    [Fact]
    public void A_routine_that_stops_itself_runs_until_its_next_yield()
    {
        CustomCoroutine? itself = null;
        IEnumerator Quitting()
        {
            try
            {
                // Runs only after Begin, when the variable has been assigned. Stop does not
                // interrupt the code, which goes on to its next yield. The routine yielded there
                // is never started, or it would leave "/never".
                itself!.Stop(null);
                ran.Add("rest");
                yield return Steps("never");
                ran.Add("never");
            }
            finally { ran.Add("finally"); }
        }
        itself = CustomCoroutine.Wrap(Quitting());
        coroutines.Begin(Steps("parent", itself));
        Assert.Equal("rest finally parent1 /parent", Ran);
    }

    [Fact]
    public void Of_exclusive_routines_of_the_same_method_only_one_runs_at_a_time()
    {
        IEnumerator Alone(string name, WaitForNotify work)
        {
            yield return coroutines.Exclusive();
            yield return coroutines.Exclusive();   // does not wait for itself
            ran.Add(name);
            yield return work;
        }
        var (first, second) = (new WaitForNotify(), new WaitForNotify());
        coroutines.Begin(Alone("first", first));
        coroutines.Begin(Alone("second", second));
        // Steps is a different method, so this routine runs to its end while the second Alone
        // still waits for the first.
        coroutines.Begin(Steps("other", Task.CompletedTask));
        Assert.Equal("first other1 /other", Ran);
        first.Notify();
        Assert.Equal("first other1 /other second", Ran);
    }

    [Fact]
    public void Wrapping_a_routine_twice_returns_the_same_wrapper_and_disposed_coroutines_start_no_routine()
    {
        var steps = Steps("a");
        var wrapper = CustomCoroutine.Wrap(steps);
        Assert.Same(wrapper, CustomCoroutine.Wrap(steps));
        Assert.Same(wrapper, CustomCoroutine.Wrap(wrapper));
        Assert.Same(wrapper, coroutines.Begin(steps));
        // Begin has run the routine to its end, since Steps without values ends at once, and an
        // ended routine no longer keeps its wrapper.
        Assert.NotSame(wrapper, CustomCoroutine.Wrap(steps));

        new CoroutinesPackage(dispatcher).Dispose();
        Assert.True(dispatcher.IsDisposed);
        coroutines.Dispose();
        Assert.Null(coroutines.Begin(Steps("b")));
        Assert.Equal("/a", Ran);
    }

    [Fact]
    public async Task IgnoreExceptions_completes_successfully_although_the_task_has_failed() =>
        Assert.True(await Task.FromException(new IOException()).IgnoreExceptions());
}

using System.Collections;
using Quarro.Core.CustomCoroutines;
using Quarro.Core.Util;
using ITimer = Quarro.Core.Util.ITimer;

namespace Quarro.Core.Tests.CustomCoroutines;

public sealed class CoroutinesTests : IDisposable
{
    /// <summary>Runs work at once, and timers when the test lets time pass.</summary>
    sealed class SteppedDispatcher : ThreadDispatcherBase
    {
        readonly List<SteppedTimer> timers = [];

        public void Pass(double seconds)
        {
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
            left -= time;
            if (left is null || left > TimeSpan.Zero) return;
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

    /// <summary>Yields the values one after another, and tells when it goes on.</summary>
    IEnumerator Steps(string name, params object?[] yielded)
    {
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
    public void A_routine_goes_on_when_what_it_yielded_is_over()
    {
        var notify = new WaitForNotify();
        var work = new TaskCompletionSource();
        coroutines.Begin(Steps("a", Task.CompletedTask, new Wait(2), Steps("b", notify), Steps("c"), work.Task))!.Finally(() => ran.Add("end"));
        Assert.Equal("a1", Ran);
        dispatcher.Pass(1);
        dispatcher.Pass(1.1);
        Assert.Equal("a1 a2", Ran);
        notify.Notify();
        notify.Notify();
        Assert.Equal("a1 a2 b1 /b a3 /c a4", Ran);
        work.SetResult();
        Assert.Equal("a1 a2 b1 /b a3 /c a4 a5 /a end", Ran);
        Assert.Empty(log.Lines);
    }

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
    public void An_error_ends_the_routine_and_those_that_wait_for_it(object? yielded, string message)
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
    public void The_first_handler_of_its_type_takes_an_error_and_the_parent_goes_on()
    {
        var stack = "";
        var failing = Failing()
            .TryCatch<ArgumentException>(_ => ran.Add("wrong type"))
            .TryCatch<IOException>((_, at) => stack = at.ToString())
            .TryCatch<Exception>(_ => ran.Add("second"))
            .Finally(() => ran.Add("finally"));
        coroutines.Begin(Steps("parent", failing));
        Assert.Equal("finally parent1 /parent", Ran);
        Assert.Matches(@"^Coroutine stack trace:\n \*\*\t.*Failing.*\n\t.*Steps.*\n$", stack);
        Assert.Empty(log.Lines);
    }

    [Fact]
    public void Subscribers_hear_of_errors_that_nobody_took()
    {
        coroutines.UnhandledException += (_, e) => ran.Add(e.Exception.Message);
        coroutines.Begin(Steps("a", Failing()));
        Assert.Equal("/a broken", Ran);
        Assert.Empty(log.Lines);
    }

    [Fact]
    public void A_time_out_ends_the_routine_and_its_waiting()
    {
        var slow = Steps("slow", new Wait(2)).OnTimeout(0.5f, timeout => ran.Add($"late {timeout.TimedOutCoroutine.Executed}"));
        coroutines.Begin(Steps("parent", slow, new Wait(10)));
        dispatcher.Pass(0.6);
        Assert.Equal("/slow late True parent1", Ran);
        dispatcher.Pass(3);
        Assert.Equal("/slow late True parent1", Ran);

        var endless = coroutines.Begin(Steps("endless", new WaitForNotify()))!;
        endless.Timeout = 1;
        endless.Timeout = 5;
        dispatcher.Pass(2);
        Assert.False(endless.Executed);
        endless.Timeout = 0;
        dispatcher.Pass(9);
        Assert.False(endless.Executed);
    }

    [Fact]
    public void Stopping_a_routine_stops_those_it_waits_for_and_resumes_its_parent_once()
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
        failing.Stop(new IOException());
        Assert.Equal("/inner /middle /outer", Ran);
        Assert.True(outer.Handled);
    }

    [Fact]
    public void A_routine_that_stops_itself_ends_with_that_step()
    {
        CustomCoroutine? itself = null;
        IEnumerator Quitting()
        {
            try
            {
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
    public void Exclusive_routines_of_a_kind_wait_for_the_first()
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
        coroutines.Begin(Steps("other", Task.CompletedTask));
        Assert.Equal("first other1 /other", Ran);
        first.Notify();
        Assert.Equal("first other1 /other second", Ran);
    }

    [Fact]
    public void A_routine_has_one_wrapper_and_a_disposed_package_begins_none()
    {
        var steps = Steps("a");
        var wrapper = CustomCoroutine.Wrap(steps);
        Assert.Same(wrapper, CustomCoroutine.Wrap(steps));
        Assert.Same(wrapper, CustomCoroutine.Wrap(wrapper));
        Assert.Same(wrapper, coroutines.Begin(steps));
        Assert.NotSame(wrapper, CustomCoroutine.Wrap(steps));

        new CoroutinesPackage(dispatcher).Dispose();
        Assert.True(dispatcher.IsDisposed);
        coroutines.Dispose();
        Assert.Null(coroutines.Begin(Steps("b")));
        Assert.Equal("/a", Ran);
    }

    [Fact]
    public async Task Whoever_ignores_exceptions_only_learns_that_it_is_over() =>
        Assert.True(await Task.FromException(new IOException()).IgnoreExceptions());
}

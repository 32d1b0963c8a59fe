/*
 * Checks the dispatchers, which take actions through Invoke and run them on a thread of their own,
 * when ProcessQueue is called, or at once. The actions note what they did in ran, and exceptions
 * and refusals end up in log. With SingleThreadDispatcher a test must call WaitToFinish before it
 * reads ran, because the list is filled on another thread without a lock.
 */
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Util;

public sealed class DispatcherTests : IDisposable
{
    readonly CapturedLog log = new();
    readonly List<string> ran = [];

    public void Dispose() => log.Dispose();

    string Ran => string.Join(' ', ran);

    [Fact]
    public void Actions_run_one_after_another_in_order_and_nested_ones_immediately()
    {
        using var dispatcher = new SingleThreadDispatcher();
        dispatcher.Invoke(() =>
        {
            // Called on the dispatcher's own thread, so it runs on the spot and "nested" comes
            // before "first". The exception below ends this action but not the dispatcher.
            dispatcher.Invoke(() => ran.Add("nested"));
            ran.Add("first");
            throw new IOException();
        });
        for (var i = 0; i < 100; i++)
        {
            // The loop has one variable for all rounds, and the actions run later. Without this
            // copy they could add a number from a later round.
            var number = i;
            dispatcher.Invoke(() => ran.Add($"{number}"));
        }
        dispatcher.WaitToFinish();

        Assert.Equal(["nested", "first", .. Enumerable.Range(0, 100).Select(i => $"{i}")], ran);
        Assert.Equal(0, dispatcher.Count);
        var line = Assert.Single(log.Lines);
        Assert.Equal("Exception thrown during execution", line.Message);
        Assert.IsType<IOException>(line.Exception);
    }

    [Fact]
    public void A_full_queue_drops_actions_and_logs_one_warning_for_consecutive_ones()
    {
        using var gate = new ManualResetEventSlim();
        using var dispatcher = new SingleThreadDispatcher(maxQueueSize: 2);
        // Keeps the dispatcher's thread busy until the gate opens, so the queue cannot empty while
        // the test fills it.
        dispatcher.Invoke(gate.Wait);
        dispatcher.Invoke(() => dispatcher.Invoke(() => ran.Add("inline")));
        // This action and the one behind it use up the limit of 2, so all three are dropped, with
        // a single warning for the row.
        for (var i = 0; i < 3; i++) dispatcher.Invoke(() => ran.Add("dropped"));
        Assert.Equal(1, dispatcher.Count);
        gate.Set();
        dispatcher.WaitToFinish();
        // Once the queue has been worked off, it takes actions again.
        dispatcher.Invoke(() => ran.Add("room"));
        dispatcher.WaitToFinish();

        Assert.Equal("inline room", Ran);
        Assert.Equal(LogLevel.Warn, Assert.Single(log.Lines).Level);
    }

    [Fact]
    public void An_action_can_wait_for_its_own_dispatcher_and_dispose_it()
    {
        var dispatcher = new SingleThreadDispatcher();
        dispatcher.Invoke(() =>
        {
            // Must return although the current action is unfinished; waiting for itself would
            // never end.
            dispatcher.WaitToFinish();
            dispatcher.Dispose();
            ran.Add("done");
        });
        // The dispatcher may already be disposed here, but this must still wait for the running
        // action, or ran could be read too early.
        dispatcher.WaitToFinish();
        Assert.Equal("done", Ran);
        Assert.True(dispatcher.IsDisposed);
    }

    [Fact]
    public void A_manual_dispatcher_runs_its_actions_when_ProcessQueue_is_called()
    {
        // With false, nested calls are queued even on the thread that processes the queue. The
        // first round logs an exception and queues three more actions. ProcessQueue goes on to run
        // those as well, including the one that stands behind Dispose.
        var queue = new ManualThreadDispatcher(invokeOnThisThread: false);
        queue.Invoke(() => throw new IOException());
        queue.Invoke(() => queue.Invoke(() => ran.Add("added meanwhile")));
        queue.Invoke(() => queue.Invoke(queue.Dispose));
        queue.Invoke(() => queue.Invoke(() => ran.Add("behind its end")));
        Assert.True(queue.HasQueuedActions);
        queue.ProcessQueue();
        Assert.False(queue.HasQueuedActions);

        var own = new ManualThreadDispatcher(invokeOnThisThread: true);
        // With true, an action invoked on the creating thread runs without ProcessQueue.
        own.Invoke(() => ran.Add("at once"));
        Assert.Equal("added meanwhile|behind its end|at once", string.Join('|', ran));
        Assert.Single(log.Lines);
    }

    /// <summary>
    /// Builds new dispatchers at each read, as the test disposes those it gets.
    /// </summary>
    public static TheoryData<ThreadDispatcherBase> All => [new ImmediateThreadDispatcher(), new SingleThreadDispatcher(), new ManualThreadDispatcher(true)];

    [Theory, MemberData(nameof(All), DisableDiscoveryEnumeration = true)]
    public void A_disposed_dispatcher_refuses_everything(ThreadDispatcherBase dispatcher)
    {
        dispatcher.Dispose();
        dispatcher.Invoke(() => ran.Add("refused"));
        Assert.Null(dispatcher.StartTimer(TimeSpan.Zero, () => ran.Add("refused")));
        Assert.Null(dispatcher.GenerateHeartBeat());
        Assert.Empty(ran);
        // Invoke, StartTimer and GenerateHeartBeat each log one refusal.
        Assert.Equal(3, log.Messages.Count(message => message.EndsWith("disposed", StringComparison.Ordinal)));
    }
}

/*
 * Checks Batcher, which collects jobs and hands them to a runner in batches, without real waiting.
 * The helper Batcher builds one whose runner notes each batch in sent and either answers at once
 * or leaves its answer in answers for the test to call; dropped jobs go to dropped. Beat is the
 * usual step: it moves the clock, pumps the heartbeat, and returns and clears what was sent. Some
 * tests build their own batcher because their runner has to throw, look at the queue or count.
 */
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Util;

/// <summary>
/// xUnit runs the classes of one collection one after another. PeriodicJobSchedulerTests is in the
/// same collection, so the two classes do not move a KitClock at the same time. The batcher gets no
/// clock as an argument, so the clock has to be shared state.
/// </summary>
[Collection(nameof(KitClock))]
public sealed class BatcherTests : IDisposable
{
    readonly CapturedLog log = new();
    readonly KitClock clock = new();
    readonly ManualHeartBeat heartBeat = new();
    readonly List<string> sent = [];
    readonly List<string> dropped = [];
    /// <summary>
    /// Filled when the helper gets a null retry. Until the test calls an entry, that batch counts
    /// as still running and takes up one of the concurrent places.
    /// </summary>
    readonly List<Action<BatchRetryType>> answers = [];

    public void Dispose()
    {
        clock.Dispose();
        log.Dispose();
    }

    /// <param name="retry">The answer that the runner gives immediately. If null, the test answers later, through <see cref="answers"/>.</param>
    Batcher<int> Batcher(int queue = 100, int concurrent = 16, int size = 3, int retries = 3, BatchRetryType? retry = BatchRetryType.None)
    {
        var batcher = new Batcher<int>(heartBeat, (jobs, answer) =>
        {
            sent.Add(string.Join(',', jobs));
            if (retry is { } now) answer(now);
            else answers.Add(answer);
        }, new(queue, concurrent, size, interval: 5, retries));
        // Joins job, cause and reason into one text, for example "1 QueueSizeExceeded", or "2
        // Canceled!" when a listener gave "!" as its reason.
        batcher.OnJobDropped += (_, e) => dropped.Add($"{e.Job} {e.Cause}{e.CancelReason}");
        return batcher;
    }

    /// <summary>Returns the batches that were sent since the previous call, for example "1,2,3|4".</summary>
    string TakeSent()
    {
        var text = string.Join('|', sent);
        sent.Clear();
        return text;
    }

    /// <summary>Advances the clock by some seconds, raises a heartbeat, and returns the batches that were sent.</summary>
    string Beat(double after = 0)
    {
        // The clock has to move before the pump, so that the heartbeat already sees the new time.
        clock.Pass(after);
        heartBeat.Pump();
        return TakeSent();
    }

    [Fact]
    public void Jobs_are_sent_when_the_interval_has_passed_or_a_batch_is_full()
    {
        using var batcher = Batcher();
        batcher.Add([1, 2]);
        Assert.Equal("1,2", Beat());
        batcher.Add([3, 4]);
        // The 5 seconds count from the sending of 1,2. After 4.9 seconds it is too early; another
        // 0.1 reaches exactly 5, which is enough.
        Assert.Equal("", Beat(after: 4.9));
        Assert.Equal("3,4", Beat(after: 0.1));
        // With a batch size of 3, the jobs 5,6,7 fill a batch and go without waiting. The 8 goes
        // in the same heartbeat, although it is alone and no time has passed.
        batcher.Add([5, 6, 7, 8]);
        Assert.Equal("5,6,7|8", Beat());

        batcher.Add(9);
        // The last sending now lies a year in the future. Job 9 must go at once instead of waiting
        // for the clock to catch up.
        clock.Now = clock.Now.AddYears(-1);
        Assert.Equal("9", Beat());
    }

    [Fact]
    public void A_paused_batcher_sends_only_when_SendBatchImmediately_is_called()
    {
        using var batcher = Batcher();
        batcher.Pause();
        batcher.Add(1);
        Assert.Equal("", Beat());
        batcher.SendBatchImmediately();
        Assert.Equal("1", TakeSent());
        batcher.Add(2);
        batcher.Resume();
        // The full interval has passed, so it cannot be what holds job 2 back; the result depends
        // on Resume alone.
        Assert.Equal("2", Beat(after: 5));
    }

    [Fact]
    public void The_runner_never_gets_more_batches_at_once_than_the_maximum()
    {
        using var batcher = Batcher(concurrent: 1, retry: null);
        batcher.Add([1, 2, 3, 4]);
        batcher.SendBatchImmediately();
        // Does nothing: the single place is taken until 1,2,3 is answered.
        batcher.SendBatchImmediately();
        Assert.Equal("1,2,3", TakeSent());
        // Frees the place and puts 1,2,3 back. As the answer comes after the runner has returned,
        // they line up behind the waiting 4, so the next batch is 4,1,2 and 3 stays queued.
        answers[0](BatchRetryType.UncountedRetry);
        answers[0](BatchRetryType.CountedRetry);   // ignored: only the first answer counts
        batcher.SendBatchImmediately();
        Assert.Equal("4,1,2", TakeSent());
    }

    [Fact]
    public void While_the_runner_cannot_send_it_is_called_once_per_interval_and_the_jobs_keep_their_order()
    {
        using var batcher = Batcher(retry: BatchRetryType.UncountedRetry);
        batcher.Add(Enumerable.Range(1, 8));
        // Sixty heartbeats of 0.1 seconds cover 6 seconds: the runner is called at 0.1 and again
        // at 5.1. Eight jobs would fill two batches, but an uncounted retry ends the sending until
        // the interval has passed. Because the runner answers during its own call, 1,2,3 return to
        // the front of the queue.
        Assert.Equal(["1,2,3", "1,2,3"], Enumerable.Range(0, 60).Select(_ => Beat(after: 0.1)).Where(static text => text != ""));
        Assert.Equal(Enumerable.Range(1, 8), batcher.WaitingJobs);
        batcher.SendBatchImmediately();
        Assert.Equal("1,2,3", TakeSent());
    }

    [Fact]
    public void WaitingJobs_contains_the_jobs_behind_the_batch_that_is_being_sent()
    {
        var seen = new List<string>();
        // The runner reads this variable, so it must be declared before the lambda. It is assigned
        // by the time the first heartbeat calls the runner.
        Batcher<int> batcher = null!;
        batcher = new(heartBeat, (_, done) =>
        {
            seen.Add(string.Join(',', batcher.WaitingJobs));
            // Job 6 arrives while 1,2 is being sent. The same heartbeat still sends 3,4 and then 5
            // alone, but leaves 6 waiting: it sends what was queued when it began, so a runner
            // that adds jobs cannot keep it busy forever.
            if (seen.Count == 1) batcher.Add(6);
            done();
        }, new(100, 16, 2, 5, 0));
        using (batcher)
        {
            batcher.Add([1, 2, 3, 4, 5]);
            heartBeat.Pump();
            Assert.Equal(["3,4,5", "5,6", "6"], seen);
        }
    }

    [Fact]
    public void Jobs_are_retried_until_their_retries_are_used_up_and_then_dropped()
    {
        // One retry means two sendings in total. The second needs no wait, because the four
        // returned jobs again fill a batch; after it the jobs are dropped.
        using var batcher = Batcher(retries: 1, retry: BatchRetryType.CountedRetry);
        batcher.Add([1, 2, 3, 4]);
        Assert.Equal("1,2,3|4", Beat());
        Assert.Equal("1,2,3|4", Beat());
        Assert.Equal(["1 MaxRetriesReached", "2 MaxRetriesReached", "3 MaxRetriesReached", "4 MaxRetriesReached"], dropped);
        Assert.Equal(0, batcher.QueuedJobs);
    }

    [Fact]
    public void A_full_queue_drops_the_oldest_job_and_listeners_can_cancel_jobs()
    {
        using var batcher = Batcher(queue: 3);
        batcher.OnBeforeBatch += (_, e) =>
        {
            foreach (var job in e.Jobs.Where(job => job.Job % 2 == 0)) (job.IsCanceled, job.CancelReason) = (true, "!");
        };
        // The queue holds 3, so adding 4 pushes out 1. The heartbeat takes 2,3,4, the listener
        // cancels 2 and 4, and the runner gets 3.
        batcher.Add([1, 2, 3, 4]);
        Assert.Equal("3", Beat());
        Assert.Equal(["1 QueueSizeExceeded", "2 Canceled!", "4 Canceled!"], dropped);
        batcher.Add(6);
        Assert.Equal("", Beat(after: 5));
        batcher.Add(7);
        Assert.Equal("", Beat(after: 1));   // a batch whose jobs were all canceled counts as sent
    }

    [Fact]
    public void Jobs_are_retried_after_an_exception_in_a_listener_or_the_runner()
    {
        var fail = true;
        var runs = 0;
        using var batcher = new Batcher<int>(heartBeat, (jobs, answer) =>
        {
            runs++;
            if (fail) throw new IOException("runner");
            sent.Add(string.Join(',', jobs));
            answer(false);
            throw new IOException("late");
        }, new(10, maxConcurrentBatches: 1, 2, 0, maxRetries: 2));
        // Counts the heartbeats that reach another subscriber. The final 3 shows that no exception
        // from the batcher stopped a heartbeat.
        var beats = 0;
        heartBeat.HeartBeat += () => beats++;
        EventHandler<JobBatchEventArgs<int>> failing = (_, _) => throw new IOException("listener");

        batcher.Add([1, 2]);
        batcher.OnBeforeBatch += failing;
        // The listener fails before the runner is called, so runs stays 0. This uses the first of
        // two retries, and the runner's exception in the next heartbeat uses the second. Each
        // failure must also free the single place, or the third heartbeat could send nothing.
        Assert.Equal("", Beat());
        batcher.OnBeforeBatch -= failing;
        Assert.Equal("", Beat());
        fail = false;
        // The runner answers and then throws. The answer stands, so the jobs are not sent again
        // and the late exception is merely logged, as the third line.
        Assert.Equal("1,2", Beat());
        Assert.Equal((3, 2, 0), (beats, runs, batcher.QueuedJobs));
        Assert.Equal(3, log.Lines.Count);
        Assert.All(log.Lines, line => Assert.Null(line.Exception));   // a log line with an exception would open the game's error dialog
    }

    [Fact]
    public void Jobs_added_by_many_threads_all_arrive()
    {
        var arrived = 0;
        using var batcher = new Batcher<int>(heartBeat, (jobs, done) =>
        {
            // Needs no lock, because the runner is called from Pump on the test's own thread while
            // the pool threads add jobs.
            arrived += jobs.Count();
            done();
        }, new(1_000_000, 16, 100, 0, 0));
        var adding = Task.Run(() => Parallel.For(0, 20_000, batcher.Add));
        while (!adding.IsCompleted) heartBeat.Pump();
        // Fetches jobs that were added after the last pump in the loop but before the task was
        // seen as completed.
        heartBeat.Pump();
        Assert.Equal(20_000, arrived);
    }

    [Fact]
    public void Invalid_settings_are_ignored_and_a_disposed_batcher_takes_no_jobs()
    {
        var batcher = Batcher();
        batcher.MaxBatchSize = 0;
        batcher.IntervalTimeSpan = TimeSpan.FromSeconds(-1);
        Assert.Equal((3, TimeSpan.FromSeconds(5)), (batcher.MaxBatchSize, batcher.IntervalTimeSpan));
        batcher.Add([1, 2, 3, 4]);
        using (var drained = batcher.DrainBatches())
        {
            // One step takes one batch out of the queue. Disposing the enumerator afterwards
            // neither takes nor returns jobs, so 4 stays queued.
            Assert.True(drained.MoveNext());
            Assert.Equal([1, 2, 3], drained.Current);
        }
        Assert.Equal(1, batcher.QueuedJobs);

        batcher.Dispose();
        batcher.Add(5);
        Assert.Equal("", Beat(after: 10));
        Assert.Equal((0, 0), (batcher.MaxBatchSize, batcher.QueuedJobs));
        // Two refused settings come first. The three "disposed" lines come from Add and from
        // reading MaxBatchSize and QueuedJobs, which return 0 once the batcher is disposed.
        Assert.Equal(["value > 0", "value >= TimeSpan.Zero", "disposed", "disposed", "disposed"], log.Messages.Select(m => m.Split(". ")[^1]));
        // Stands after the check of the log, so nothing it logs is counted. It passes if neither
        // the constructor nor Add throws on the missing heartbeat.
        new Batcher<int>(null!, (_, done) => done()).Add(1);   // refused as well
    }
}

/*
 * Checks that log records reach the server in batches, and which of them are kept when sending
 * fails or the game ends. A typical test logs texts, flushes, and then restarts the service, which
 * stands for the next start of the game and sends what was left over. The texts that have arrived
 * accumulate on the server across restarts, so each comparison covers the whole test and also
 * reveals records that were sent twice. Later tests cover logging from other threads, batch
 * modifiers and refused records.
 */
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Log;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Log;

public sealed class BatchedLogServiceTests : LogTest
{
    /// <summary>
    /// One batch at a time keeps the order of arrival fixed, on which the comparisons of lists
    /// depend. By default a batch has room for all records of a test and a failed one is not
    /// retried.
    /// </summary>
    static BatcherSettings Batches(int size = 100, int retries = 0) => new(maxQueuedJobs: 1000, maxConcurrentBatches: 1, size, interval: 5, retries);

    [Fact]
    public void Records_logged_before_signing_in_are_sent_afterwards()
    {
        Restart(signIn: false);
        LogTexts("one", "two");
        Service.LogPerformance(new PerformanceMetricLevelUp { LevelId = "7" });
        Flush();
        // Without a session the flush sends nothing, and the records have to wait for the sign-in.
        Assert.Empty(Server.Reports());

        SignIn();
        Assert.Equal(["one", "two"], Arrived(2));
        Restart();
        LogTexts("three");
        Assert.Equal(["one", "two", "three"], Arrived(3));
    }

    [Fact]
    public void Records_that_could_not_be_sent_are_sent_after_the_next_start()
    {
        Restart(signIn: false);
        LogTexts("held back");
        Flush();
        // Planned while the record is still waiting, so that the first batch after signing in
        // meets the fault.
        Server.Faults.Plan(Fault.Status(503), "levels");
        SignIn();
        Flush();   // the planned fault affects the records from before
        LogTexts("one");
        Assert.Equal(["one"], Arrived(1));

        Restart();
        Assert.Equal(["one", "held back"], Arrived(2));
        // A further restart shows that the stored record was removed once it had been sent: it
        // must not arrive again.
        Restart();
        LogTexts("two");
        Assert.Equal(["one", "held back", "two"], Arrived(3));
    }

    /// <summary>
    /// A failed status or an unreadable body is retried and then dropped. Readable JSON ends the
    /// call at once, and only records not confirmed in it are sent after the next start: both for
    /// "{}", just "two" when the first has status 0.
    /// </summary>
    [Theory]
    [InlineData(503, "", 1)]
    [InlineData(200, "no JSON", 1)]
    [InlineData(200, "{}", 0)]   // it is unknown whether the service has stored the records
    [InlineData(200, """{"data": [{"status_code": 0}, {"status_code": 3, "error_data": {"category": "x", "code": 7}}]}""", 0)]
    public void A_dropped_record_is_sent_again_after_the_next_start(int status, string answer, int dropped)
    {
        Restart(settings: Batches(retries: 1));
        var droppedRecords = new List<string>();
        Service.OnCallDropped += (_, args) => droppedRecords.Add($"{args.DroppedCall.Entry["message"]}: {args.Cause}");
        // With one retry a batch is tried twice, so two faults are needed to have it dropped.
        // Where no retry is expected, a single one suffices, and the loop below flushes equally
        // often.
        Server.Faults.Plan(Fault.Reply(status, answer), "levels", times: 1 + dropped);
        LogTexts("one", "two");
        for (var i = 0; i <= dropped; i++) Flush();
        Assert.Equal(dropped == 0 ? [] : ["one: MaxRetriesReached", "two: MaxRetriesReached"], droppedRecords);

        LogTexts("three");
        Assert.Equal(["three"], Arrived(1));
        Restart();
        var later = answer.Contains("data\":", StringComparison.Ordinal) ? ["three", "two"] : new[] { "three", "one", "two" };
        Assert.Equal(later, Arrived(later.Length));
        Restart();
        LogTexts("four");
        Assert.Equal([.. later, "four"], Arrived(later.Length + 1));
    }

    [Fact]
    public void Records_behind_the_batch_that_was_sent_are_kept_until_the_next_start()
    {
        // With two records to a batch, one flush sends "one" and "two" and leaves three records
        // behind.
        Restart(settings: Batches(size: 2));
        LogTexts("one", "two", "three", "four", "five");
        Flush();
        // Without signing in, the new service cannot send yet, so the next check sees just what
        // the first run had sent.
        Restart(signIn: false, Batches(size: 2));
        Assert.Equal(["one", "two"], Records("log").Select(static record => (string)record["message"]!));
        SignIn();
        Assert.Equal(["one", "two", "three", "four", "five"], Arrived(5));
    }

    [Fact]
    public void Only_the_batch_that_was_being_sent_when_the_game_ended_is_sent_again()
    {
        Restart(settings: Batches(size: 2));
        LogTexts("one", "two", "three", "four", "five");
        // The server receives the batch but does not answer, so the game cannot know that its two
        // records have arrived.
        Server.Faults.Plan(Fault.NoAnswer, "levels");
        Service.Flush();
        Until(() => Records("log").Count == 2);
        Restart();
        // Five records and the two repeated ones make seven. They are sorted by text, so the order
        // of arrival does not matter here.
        Assert.Equal(["five", "four", "one", "one", "three", "two", "two"], Arrived(7).Order());
    }

    [Fact]
    public void Records_that_several_threads_log_at_once_arrive_once()
    {
        // The queue has far more room than the 4 × 500 = 2000 records need, so none is lost to its
        // limit. Four batches of up to 50 may be under way at once.
        Restart(settings: new(100_000, 4, 50, 5, 3));
        var talking = Enumerable.Range(0, 4).Select(speaker => Task.Run(() =>
        {
            for (var i = 0; i < 500; i++) LogTexts($"{speaker} {i}");
        })).ToList();
        // Flushing while the other threads still log makes adding and sending overlap, which is
        // the situation under test.
        Until(() =>
        {
            Service.Flush();
            return talking.TrueForAll(static speaker => speaker.IsCompleted);
        });
        Flush();
        Restart();
        var arrived = Arrived(2000);
        // The first number shows that no record is lost or repeated, the second that all are
        // different.
        Assert.Equal((2000, 2000), (arrived.Count, arrived.Distinct().Count()));
    }

    [Fact]
    public void A_log_line_is_sent_with_information_about_the_device()
    {
        Restart();
        var appender = new LogServiceAppender(null, Service);
        // Writes from another thread while the main thread runs frames, since log lines need not
        // come from the main thread.
        Await(Task.Run(() =>
        {
            appender.WriteMessage(LogLevel.Warn, "Game", "dark", null);
            return true;
        }));
        Assert.Equal(["dark"], Arrived(1));
        var record = Records("log").Single();
        Assert.Equal(("warn", appender.DeviceInfoBatchModifiers["DeviceOS"]), ((string?)record["level"], (string?)record["DeviceOS"]));
    }

    [Fact]
    public void Batch_modifiers_are_added_to_the_next_batch_only()
    {
        Restart();
        var preferences = new InMemoryPreferences();
        // This service gets modifiers but no records and is disposed. The next one has the same
        // preferences and adds them to its first batch, where a record's own "os" takes precedence
        // over "wick".
        using (var left = CreateService(preferences)) left.Log([], new Dictionary<string, string> { ["device"] = "lamp", ["os"] = "wick" });
        using var service = CreateService(preferences);
        service.Log([new("info", new Dictionary<string, string> { ["message"] = "one", ["os"] = "own" })], new Dictionary<string, string> { ["more"] = "oil" });
        service.Flush();
        service.Log("info", new() { ["message"] = "two" });
        service.Flush();
        Until(() => Records("log").Count == 2);
        Assert.Equal(
        [
            """{"message":"one","os":"own","level":"info","device":"lamp","more":"oil"}""",
            """{"message":"two","level":"info"}""",
        ], Server.Reports("log").OrderBy(static record => record.Text, StringComparer.Ordinal).Select(static record => record.Text));

        BatchedLogService CreateService(PreferencesBase preferences) =>
            new(new LogService(Install.Client, Install.Common.Settings, null), new ManualHeartBeat(), null, null, null, null, preferences);
    }

    [Fact]
    public void Invalid_records_are_refused_immediately()
    {
        Restart();
        // Invalid input does not throw: the call returns a result whose message names the violated
        // condition or the parameter.
        Assert.Contains("!string.IsNullOrEmpty(level)", Await(Service.Log("", new() { ["message"] = "one" })).ErrorInfo!.Message);
        Assert.Contains("entry.Count > 0", Await(Service.Log("info", [])).ErrorInfo!.Message);
        Assert.Contains("entries", Await(Service.Log(null!)).ErrorInfo!.Message);
        Assert.Contains("metric", Await(Service.LogPerformance((IPerformanceMetric)null!)).ErrorInfo!.Message);
        var ended = Service;
        ended.Dispose();
        // Without a log service to send through, the new object refuses records just as a disposed
        // one does.
        using var inert = new BatchedLogService(null!, new ManualHeartBeat(), null, null, null, null, null);
        foreach (var service in new[] { ended, inert }) Assert.Contains("disposed", Await(service.Log("info", new() { ["message"] = "one" })).ErrorInfo!.Message);
    }
}

/*
 * Drives a LogService against a test back end and compares the JSON text of the reports that
 * arrive there with the records that were logged. CreateService builds the service from an install
 * and writes the method name of each begin event to a list, so a test can also see which calls
 * began at all. The tests differ mainly in whether the player has signed in: with a player,
 * records go out immediately, without one they wait in a queue until the login. Planned replies of
 * the back end stand in for refusals and partly failed batches.
 */
using Quarro.Qdk.Services.Log;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Log;

public sealed class LogServiceTests : SignInTest
{
    /// <summary>
    /// Shared by the tests and has no level of its own; the level given to Log is added as a
    /// further member after the message.
    /// </summary>
    static readonly Dictionary<string, string> entry = new() { ["message"] = "one" };

    /// <summary>
    /// xUnit creates a new instance of the class for each test, so this list starts empty each
    /// time.
    /// </summary>
    readonly List<string> begun = [];

    /// <summary>
    /// Both begin events write to the same list, which keeps single and batch calls in the order in
    /// which they were made.
    /// </summary>
    LogService CreateService(Install install)
    {
        var service = new LogService(install.Client, install.Common.Settings, null);
        service.BeginLog += (_, args) => begun.Add(args.MethodName);
        service.BeginLogBatch += (_, args) => begun.Add(args.MethodName);
        return service;
    }

    string[] Reports(string kind) => [.. Server.Reports(kind).Select(static report => report.Text)];

    [Fact]
    public void Records_and_metrics_are_sent_immediately_one_by_one_or_together()
    {
        var service = CreateService(StartAsNewPlayer());
        var level = new PerformanceMetricLevelUp { LevelId = "7" };
        Await(service.Log("warn", entry)).AssertSuccess();
        // The second entry brings its own "level", but the level argument wins: "mine" is sent as
        // "error".
        Assert.True(Await(service.Log([new("info", entry), new("error", new Dictionary<string, string> { ["level"] = "mine" })])).EntryResults!.TrueForAll(static one => one.IsSuccessful));
        Await(service.LogPerformance(level)).AssertSuccess();
        Assert.Single(Await(service.LogPerformance([level])).EntryResults!);
        // An empty batch succeeds with no results, sends nothing and raises no begin event, which
        // is why five calls leave four names in the list below.
        Assert.Empty(Await(service.Log([])).EntryResults!);

        Assert.Equal(["""{"message":"one","level":"warn"}""", """{"message":"one","level":"info"}""", """{"level":"error"}"""], Reports("log"));
        Assert.Equal(Enumerable.Repeat("""{"levelId":"7","timestamp":null,"metric":"level_up"}""", 2), Reports("metric"));
        Assert.Equal(["LogService.Log(level, entry)", "LogService.Log(entries)", "LogService.LogPerformance(metric)", "LogService.LogPerformance(metrics)"], begun);
    }

    [Fact]
    public void Before_signing_in_a_limited_number_of_records_is_queued()
    {
        var install = Start();
        var service = CreateService(install);
        var results = new List<LogBatchResult>();
        // Before the login, success only means that a record was queued. The real outcome comes
        // through this event, so the handler must be attached before the player signs in.
        service.QueuedLogResultsReceived += (_, args) => results.Add(args.Result);

        // The queue holds 256 entries. After 250, a batch of 10 would make 260 and is refused as a
        // whole; none of it is kept, or the following batch of 6 would not fit. That batch fills
        // the queue exactly, and one more entry is refused.
        for (var i = 0; i < 250; i++) Await(service.Log("info", entry)).AssertSuccess();
        Assert.Equal("Too many log entries are queued", Await(service.Log(Enumerable.Repeat(new LogEntry("info", entry), 10))).ErrorInfo!.Message);
        Await(service.Log(Enumerable.Repeat(new LogEntry("info", entry), 6))).AssertSuccess();
        Assert.Equal("Too many log entries are queued", Await(service.Log("info", entry)).ErrorInfo!.Message);
        // Metrics are counted apart from log entries: 257 are too many at once, yet a single one
        // is accepted although the log queue is full.
        Assert.Equal("Too many performance metrics are queued", Await(service.LogPerformance(Enumerable.Repeat(new PerformanceMetricLobby(), 257))).ErrorInfo!.Message);
        Await(service.LogPerformance(new PerformanceMetricLobby()));
        Assert.Empty(Server.Reports());

        Await(install.Flow.Login(true));
        // The queues are sent as one batch for each kind, hence two results. They can arrive after
        // the login has finished, so the test waits for them.
        Until(() => results.Count == 2);
        Assert.Equal((256, 1), (Reports("log").Length, Reports("metric").Length));
    }

    [Fact]
    public void With_disabled_queues_records_are_sent_without_signing_in()
    {
        var service = CreateService(Start());
        // Without the queues, a record goes to the back end at once even though nobody has signed
        // in.
        service.QueuesDisabled = true;
        Await(service.Log("info", entry)).AssertSuccess();
        Await(service.LogPerformance(new PerformanceMetricLobby())).AssertSuccess();
        Assert.Equal(2, Server.Reports().Count);
    }

    [Theory]
    [InlineData("""{"error_data": {"category": "x", "code": 7}}""", "Error: [ Category = x, Code = 7, Details = <none>, Message = <none> ]", "Error: [ Category = <none>, Code = 0, Details = <none>, Message = <none> ]")]
    [InlineData("", "Internal error.", "Internal error occurred.")]
    public void A_refused_record_returns_the_reason(string answer, string one, string several)
    {
        var service = CreateService(StartAsNewPlayer());
        // The reply is planned four times, once for each of the two single and two batch calls
        // below. For the same JSON answer, a single call reports the category and code, whereas a
        // batch call reports only the defaults.
        Server.Faults.Plan(Fault.Reply(400, answer), "log/v1", times: 4);
        Assert.Equal((one, one), (Await(service.Log("info", entry)).ErrorInfo!.Message, Await(service.LogPerformance(new PerformanceMetricLobby())).ErrorInfo!.Message));
        Assert.Equal((several, several), (Await(service.Log([new("info", entry)])).ErrorInfo!.Message, Await(service.LogPerformance([new PerformanceMetricLobby()])).ErrorInfo!.Message));
    }

    [Fact]
    public void Each_of_several_records_sent_together_has_its_own_result()
    {
        var service = CreateService(StartAsNewPlayer());
        // Results are matched to entries by position. The reason may be an object, which is
        // formatted, or a string, which is used as it stands; the last entry fails without any
        // reason, so success has to be compared separately from the message.
        Server.Faults.Plan(Fault.Reply(200, """
            {"data": [{"status_code": 0}, {"status_code": 3, "error_data": {"category": "x", "code": 7}}, {"status_code": 3, "error_data": "no"}, {"status_code": 3}]}
            """), "levels");
        var results = Await(service.Log(Enumerable.Repeat(new LogEntry("info", entry), 4))).EntryResults!;
        Assert.Equal(["", "Error: [ Category = x, Code = 7, Details = <none>, Message = <none> ]", "no", ""], results.Select(static one => one.ErrorInfo?.Message ?? ""));
        Assert.Equal([true, false, false, false], results.Select(static one => one.IsSuccessful));

        // An answer without the list of results makes the call throw instead of returning a failed
        // result.
        Server.Faults.Plan(Fault.Reply(200, "{}"), "levels");
        Assert.ThrowsAny<Exception>(() => Await(service.Log([new("info", entry)])));
    }

    [Fact]
    public void Metrics_are_serialised_with_their_members_in_order()
    {
        // An empty ConfirmationMethod is left out altogether, while other members that are not set
        // are written as null. Once it has a value, it comes last.
        var funnel = new PerformanceMetricLoginFunnelFailure { Category = "c", ErrorMessage = "m", ConfirmationMethod = "" };
        Assert.Equal(["category", "loginType", "context", "funnelStep", "errorMessage"], funnel.ToJson().Keys);
        funnel.ConfirmationMethod = "code";
        Assert.Equal(["c", null, null, null, "m", "code"], funnel.ToJson().Values);

        // These members come first in each of the three metrics below, followed by the members of
        // the metric itself.
        string[] device =
        [
            "buildId", "deviceManufacturer", "deviceMemoryMB", "deviceModel", "deviceSKU", "deviceType", "networkCarrier", "errorCount", "warningCount", "sessionId",
        ];
        Assert.Equal([.. device, "defconId", "loadDataType", "loadTimeMS", "skillLevel"], new PerformanceMetricComplete().ToJson().Keys);
        Assert.Equal([.. device, "osVersion"], new PerformanceMetricDeviceInfo().ToJson().Keys);
        // LevelId is set here, but it is not among the expected members of this metric.
        Assert.Equal([.. device, "avgFrameTimeMS", "defcon", "maxFrameTimeMS", "memUsageMB"], new PerformanceMetricLast60Seconds { LevelId = "7" }.ToJson().Keys);
    }
}

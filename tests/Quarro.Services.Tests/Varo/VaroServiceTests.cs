/*
 * Tests how variants of experiments are requested and how events for them are logged. The
 * constructor starts the game as a new player and takes the service from a package built on that
 * game's common services; xUnit makes a new instance for each test case, so no player is shared.
 * Some tests use the answers of the test back end, which knows "candles" but not "owls". Others
 * plan a fault first, which replaces the answer to the next matching request, so Plan has to come
 * before the call.
 */
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Varo;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Varo;

public sealed class VaroServiceTests : SignInTest
{
    readonly VaroServiceBase varo;

    public VaroServiceTests() => varo = new VaroPackage(StartAsNewPlayer().Common).Service;

    /// <summary>
    /// Only for requests that succeed as a whole, as a failed one has no assignments to return. The
    /// single results can still be errors.
    /// </summary>
    Dictionary<string, VaroAssignmentResult> Assign(params string[] experiments) => Await(varo.Assignments(experiments, null)).Assignments!;

    [Fact]
    public void A_player_gets_a_variant_of_an_experiment_and_can_log_events_for_it()
    {
        var assigned = Assign("candles", "owls");
        Assert.Equal(("candles", "many"), (assigned["candles"].Experiment, assigned["candles"].Variant));
        Assert.Equal((AssignmentError.ExperimentDoesNotExist, "There is no such experiment."), (assigned["owls"].ErrorValue, assigned["owls"].ErrorInfo!.Message));

        VaroEvent Seen(string experiment, string payload) => new(experiment, VaroEventType.View, payload, new() { ["level"] = "3" });
        // The payload must be the one that came with the variant. The null event does not stop the
        // other two from being logged, and the unknown experiment is reported as such although its
        // payload is wrong too.
        var logged = Await(varo.LogEvents([Seen("candles", assigned["candles"].Payload!), Seen("owls", "any"), null!])).LoggedEvents!;
        logged["candles"].AssertSuccess();
        Assert.Equal(LogEventError.ExperimentDoesNotExist, logged["owls"].ErrorValue);
        Assert.Equal(LogEventError.InvalidEventPayload, Await(varo.LogEvents([Seen("candles", "any")])).LoggedEvents!["candles"].ErrorValue);
    }

    [Fact]
    public void A_request_for_variants_contains_all_parameters()
    {
        using var log = new CapturedLog();
        // The empty name is left out of the request, so only "a" is expected below. The log has to
        // be captured before this call, since the request is read from it.
        Await(varo.Assignments(["", "a"], new() { ["age"] = "7" }, null, VaroEnvironment.Staging, true, "10.0.0.1"));
        Assert.Contains(log.Messages, static line => line.Contains(
            """
            "assignments":[{"experiment":"a"}],"environment":"staging","includeGamewideExperiments":true,"attributes":{"age":"7"},"client-ip":"10.0.0.1"}
            """, StringComparison.Ordinal));
    }

    [Theory]
    [InlineData("""{"error": {"code": "VARIANT_NOT_FOUND", "message": "m"}}""", AssignmentError.VariantNotFound, "m")]
    [InlineData("""{"error": {"code": "-3", "message": "m"}}""", AssignmentError.Unknown, "Exception parsing error code.")]
    [InlineData("""{"variant": "v", "variables": {"n": 5}}""", null, "v n=5 ")]
    [InlineData("""{"variant": "v", "eventPayload": "p"}""", null, "v p")]
    [InlineData("""{"variant": "v", "eventPayload": ""}""", null, "")]
    public void Each_experiment_has_its_own_result(string element, AssignmentError? error, string expected)
    {
        // Cutting off the first brace merges the element into the object that names the
        // experiment: {"variant": "v"} becomes {"experiment": "a", "variant": "v"}. The 7 and the
        // null before it must be ignored, or Single would fail.
        Server.Faults.Plan(Fault.Reply(200, $$"""{"data": [7, null, {"experiment": "a", {{element[1..]}}]}"""), "assignments");
        var result = Assign("a").Single().Value;
        if (!result.IsSuccessful) Assert.Equal((error, expected), (result.ErrorValue, result.ErrorInfo.Message));
        else Assert.Equal(expected, result.Variant is null ? "" : $"{result.Variant} {string.Concat(result.Variables!.Select(static variable => $"{variable.Key}={variable.Value} "))}{result.Payload}");
    }

    /// <summary>
    /// An error inside one element belongs to that experiment, but an element with neither a
    /// variant nor an error makes the whole request fail, as the last row shows.
    /// </summary>
    public static TheoryData<string, Fault, VaroServiceError, string> Failures => new()
    {
        { "named in the headers", Fault.Refused("optimize.INVALID_PAYLOAD_ASSIGN_MULTI", "m"), VaroServiceError.InvalidPayloadAssignMulti, "m" },
        { "unknown", Fault.Refused("optimize.TOO_DARK", "m"), VaroServiceError.Unknown, "m" },
        { "named in the answer", Fault.Reply(200, """{"error": {"code": "QID_NOT_FOUND", "message": "m"}}"""), VaroServiceError.QidNotFound, "m" },
        { "without data", Fault.Reply(200, "{}"), VaroServiceError.Unknown, "Unexpected response." },
        { "without a variant", Fault.Reply(200, """{"data": [{"experiment": "a"}]}"""), VaroServiceError.Unknown, "Unexpected response." },
    };

    [Theory]
    [MemberData(nameof(Failures), DisableDiscoveryEnumeration = true)]
    public void A_failed_request_returns_the_reason(string how, Fault fault, VaroServiceError error, string message)
    {
        Server.Faults.Plan(fault, "assignments");
        var result = Await(varo.Assignments(["a"], null));
        // Compares inside Assert.True so that a failure names the row.
        Assert.True((error, message) == (result.ErrorValue, result.ErrorInfo!.Message), $"{how}: {result}");
    }

    [Fact]
    public void Requests_for_another_player_or_without_signing_in_are_refused()
    {
        // More failures are planned than there are calls below, so none of them can succeed
        // through an answer of the back end.
        Server.Faults.Plan(Fault.Status(500), "optimize", times: 9);
        ErrorInfo<VaroServiceError>?[] refused =
        [
            Await(varo.Assignments(["a"], null, new Qid(5))).ErrorInfo,
            Await(varo.LogEvents(null!)).ErrorInfo,
            Await(new VaroPackage(Start().Common).Service.Assignments(["a"], null)).ErrorInfo,
        ];
        // The three cases are another player's id, a missing list of events, and a game in which
        // nobody has signed in.
        Assert.All(refused, static error => Assert.Equal(VaroServiceError.InternalError, error!.Error));
        Assert.Contains("events", refused[1]!.Message);
    }
}

/*
 * Checks two readings of privacy data: the state of a player's data request, looked up through a
 * signed-in client, and the status for the sale of data, derived from experiment variants. The
 * request test plans a reply on the test server before it starts the lookup, so the JSON travels
 * through the client. The variant test needs no such reply: nested fakes hand the parser fixed
 * answers, and its status is compared before and after the fetch.
 */
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Varo;
using Tallowmere.Account.Privacy;
using Tallowmere.Backend;
using Tallowmere.Tests.App.Kit;
using static Tallowmere.Account.Privacy.VaroExperimentDetails;

namespace Tallowmere.Tests.Account;

/// <summary>Tests how the game reads the player's data requests and their choice about the sale of data.</summary>
public sealed class PrivacyTests : ServicesTest
{
    /// <summary>
    /// A date of 1000 is accepted as a string or as a number, while an empty status or date counts
    /// as missing and gives null.
    /// </summary>
    [Theory]
    [InlineData("""{"gdpr_request_status.status":"delete","gdpr_request_status.stat_date":"1000"}""", "delete")]
    [InlineData("""{"gdpr_request_status.status":"suspend","gdpr_request_status.stat_date":1000}""", "suspend")]
    [InlineData("""{"gdpr_request_status.status":"delete","gdpr_request_status.stat_date":""}""", null)]
    [InlineData("""{"gdpr_request_status.status":"","gdpr_request_status.stat_date":"1000"}""", null)]
    [InlineData("{}", null)]
    public void A_data_request_is_read_only_if_it_has_a_status_and_a_date(string known, string? status)
    {
        // Signing in comes first because the planned reply is keyed by the player id of the
        // session.
        var client = SignIn().SocialEngine!.ServicesCommon.Client;
        server.Faults.Plan(Fault.Reply(200, $$"""{"{{client.Session!.PlayerId}}":{"7":""" + known + "}}"), "getUserAttributesV2");
        var state = Await(ComplianceState.Get(client));
        Assert.Equal(status, state?.Status);
        // The date counts milliseconds, so 1000 becomes one second after the Unix epoch.
        if (state is not null) Assert.Equal(DateTime.UnixEpoch.AddSeconds(1), state.Timestamp);
    }

    [Fact]
    public void The_state_of_data_requests_is_not_available_before_sign_in()
    {
        // Nobody signs in on this provider. The failure must arrive in the returned task, as an
        // exception thrown by Get itself would fail the test.
        using var kit = new Tallowmere.App.Kit.PackageProvider(App, new(server.Address, "7"));
        Assert.True(ComplianceState.Get(kit.SocialEngine!.ServicesCommon.Client).IsFaulted);
    }

    [Theory]
    [InlineData(PlayerCCPAStatus.OptedIn, "InCaNoStatus")]
    [InlineData(PlayerCCPAStatus.OptedOut, null, "OptedOut")]   // the first variant that exists counts
    [InlineData(PlayerCCPAStatus.None, "holdout")]
    [InlineData(PlayerCCPAStatus.None, "a new variant")]
    [InlineData(PlayerCCPAStatus.None, null, null)]
    public void The_experiment_variant_decides_whether_data_may_be_sold(PlayerCCPAStatus status, params string?[] variants)
    {
        var parser = new VaroExperimentParser(new Variants(variants));
        // OptedIn is also the answer before any fetch, so the rows that expect another status
        // prove that the fetch replaced it.
        Assert.Equal(PlayerCCPAStatus.OptedIn, parser.PlayerCCPAStatus);
        parser.FetchAssignedExperimentVariants();
        Assert.Equal(status, parser.PlayerCCPAStatus);
    }

    sealed class Variants(string?[] variants) : VaroPackageBase
    {
        public override VaroServiceBase Service { get; } = new Answering(variants);

        sealed class Answering(string?[] variants) : VaroServiceBase
        {
            /// <summary>
            /// Results are keyed by position ("0", "1"), whatever experiments were asked for, and a
            /// null variant becomes a VariantNotFound error. The task is already completed, which
            /// lets the test read the status right after the fetch.
            /// </summary>
            public override Task<AssignmentsResult> Assignments(IEnumerable<string> experiments, Dictionary<string, string>? attributes, Qid? user, VaroEnvironment environment, bool includeGamewideExperiments, string? clientIp) =>
                Task.FromResult(new AssignmentsResult(variants.Index().ToDictionary(static item => $"{item.Index}", static item => item.Item is { } variant
                    ? new VaroAssignmentResult("ccpa_all_games", variant, [], null) : new(new ErrorInfo<AssignmentError>(AssignmentError.VariantNotFound)))));

            /// <summary>
            /// The remaining overloads throw, so a parser that switched to one of them would not
            /// get an answer unnoticed.
            /// </summary>
            public override Task<AssignmentsResult> Assignments(IEnumerable<string> experiments, Dictionary<string, string>? attributes, Qid? user, string? clientIp) => throw new NotSupportedException();
            public override Task<LogEventsResult> LogEvents(IEnumerable<VaroEvent> events, Qid? user, string? clientIp) => throw new NotSupportedException();
            public override Task<LogEventsResult> LogEvents(IEnumerable<VaroEvent> events, Qid? user, VaroEnvironment environment, string? clientIp) => throw new NotSupportedException();
        }
    }
}

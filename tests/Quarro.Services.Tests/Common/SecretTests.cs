/*
 * Sends requests through several services as a signed-in player and then searches the log for
 * secrets. The server's faults supply a known PIN, "sesame", and one failed request, so that both
 * good and bad answers are logged. At the end the session token, the install secret and the PIN
 * must be absent from messages and exceptions alike.
 */
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Compliance.Impl;
using Quarro.Qdk.Services.Leaderboard;
using Quarro.Qdk.Services.Log;
using Quarro.Qdk.Services.Varo;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Common;

public sealed class SecretTests : SignInTest
{
    [Fact]
    public void No_service_writes_a_secret_to_the_log()
    {
        using var log = new CapturedLog();
        var install = StartAsNewPlayer();
        // Planned twice, since the PIN is asked for once by the service and once by the cache.
        Server.Faults.Plan(Fault.Reply(200, """{"status_code": 0, "data": {"pin": "sesame"}}"""), "/pin", times: 2);
        Server.Faults.Plan(Fault.Status(500), "optimize/v3/events");

        var compliance = new CompliancePackage(install.Common, new InMemoryPreferences());
        Assert.Equal("sesame", Await(compliance.Service.PlayerGeneratePin()).Value().Pin);
        Assert.Equal("sesame", Await(compliance.PinCache.Get()).Value());
        Await(new LeaderboardV2Package(install.Common).Leaderboard.SetScore(new("board"), 5));
        Await(new VaroPackage(install.Common).Service.Assignments(["candles"], null));
        Await(new VaroPackage(install.Common).Service.LogEvents([]));
        Await(new LogService(install.Client, install.Common.Settings, null).LogPerformance(new PerformanceMetricLobby()));

        // Shows that the requests were logged at all; with an empty log the search below would
        // pass without proving anything.
        Assert.Contains(log.Messages, static line => line.Contains("perf/sn/47", StringComparison.Ordinal));
        foreach (var secret in new[] { install.Client.Session!.Token!, install.Flow.Account!.InstallCredentials!.Secret!, "sesame" })
            Assert.DoesNotContain(log.Lines, line => $"{line.Message}{line.Exception}".Contains(secret, StringComparison.Ordinal));
    }
}

/*
 * Runs the compliance package against a test back end and checks the pin that gives a player
 * access to the portal. The constructor signs in a new player and builds the package over
 * in-memory preferences, which the tests also read and damage directly to see what the pin cache
 * stores. Faults planned on the server for the path "/pin" replace its normal answers, and the
 * clock of TimeUtil is overridden to age a stored pin.
 */
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Compliance;
using Quarro.Qdk.Services.Compliance.Impl;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Compliance;

public sealed class ComplianceServiceTests : SignInTest
{
    readonly InMemoryPreferences preferences = new();
    readonly Pid player;
    readonly CompliancePackage compliance;

    public ComplianceServiceTests()
    {
        var install = StartAsNewPlayer();
        player = PlayerOf(install);
        compliance = new(install.Common, preferences);
    }

    /// <summary>
    /// The cache keeps one pin for each app and player, here app 7. The time of the request lies
    /// beside it, under the same key with "_timestamp" appended.
    /// </summary>
    string PinKey => $"compliance_pin_7_{player}";

    [Fact]
    public void A_pin_is_requested_once_a_week_and_cached()
    {
        var answer = Await(compliance.Service.PlayerGeneratePin()).Value();
        Assert.Equal((7, player), (answer.AppId, answer.PlayerId));

        var start = TimeUtil.CurrentDateTime();
        TimeUtil.OverrideDateTimeUtc = start;
        var first = Await(compliance.PinCache.Get()).Value();
        // Six days is less than a week, so the stored pin is returned.
        TimeUtil.OverrideDateTimeUtc = start.AddDays(6);
        Assert.Equal(first, Await(compliance.PinCache.Get()).Value());

        // Day 8 is past the week and brings a new pin, whose own week starts then. On day 14 that
        // pin is six days old and still valid.
        TimeUtil.OverrideDateTimeUtc = start.AddDays(8);
        var second = Await(compliance.PinCache.Get()).Value();
        TimeUtil.OverrideDateTimeUtc = start.AddDays(14);
        Assert.Equal(second, Await(compliance.PinCache.Get()).Value());
        Assert.NotEqual(first, second);

        // The stored timestamp, day 8, now lies in the future. Such a pin must not count as fresh,
        // or it could outlive its week by as much as the clock went back.
        TimeUtil.OverrideDateTimeUtc = start;   // somebody set the clock back
        Assert.NotEqual(second, Await(compliance.PinCache.Get()).Value());
    }

    [Fact]
    public void A_pin_is_stored_encrypted_and_masked_in_the_log()
    {
        using var log = new CapturedLog();
        // The reply is planned twice because the direct call and the cache's first request each
        // use one up.
        Server.Faults.Plan(Fault.Reply(200, """{"success": true, "status_code": 0, "data": {"app_id": 7, "player_id": 9, "pin": "sesame"}}"""), "/pin", times: 2);
        var answer = Await(compliance.Service.PlayerGeneratePin());
        Assert.Equal("""{"app_id":7,"player_id":9,"pin":"sesame"}""", answer.SuccessValue.ToJson().ToString());
        Assert.Equal("""Success: {"app_id":7,"player_id":9,"pin":"***"}""", answer.ToString());

        Assert.Equal("sesame", Await(compliance.PinCache.Get()).Value());
        Assert.StartsWith("sealed1:", preferences.GetString(PinKey));
        // This line shows that the log did capture the parsing of the answer, so the next check
        // does not pass merely on an empty log.
        Assert.Contains("Unknown key 'success' in parsing ParseComplianceResponse with value 'true'", log.Messages);
        Assert.DoesNotContain(log.Messages, static line => line.Contains("sesame", StringComparison.Ordinal));
    }

    [Fact]
    public void A_cached_pin_that_cannot_be_decrypted_is_requested_again()
    {
        Await(compliance.PinCache.Get());
        // The value keeps the prefix of a sealed pin but cannot be opened. The cache must fetch a
        // new six-digit pin instead of returning an error.
        preferences.SetString(PinKey, "sealed1:with another key");
        Assert.Matches("^[0-9]{6}$", Await(compliance.PinCache.Get()).Value());
        // Without its timestamp the stored pin is not used. The cache asks the server, whose
        // planned status 500 then surfaces as a failure; a success would mean that the old pin was
        // returned.
        preferences.DeleteKey(PinKey + "_timestamp");
        Server.Faults.Plan(Fault.Status(500), "/pin");
        Assert.False(Await(compliance.PinCache.Get()).IsSuccessful);
    }

    /// <summary>
    /// Each row holds a label for the assertion message, the planned answer and the expected error.
    /// An error code inside "error_data" is passed on; an answer with neither a usable error nor a
    /// pin becomes 4999.
    /// </summary>
    public static TheoryData<string, Fault, ComplianceErrorData> Failures => new()
    {
        { "refused", Fault.Reply(200, """{"status_code": 3, "error_data": {"code": 3, "category": "Compliance.Player.Deleted", "message": "m", "details": "d", "more": [1]}}"""),
            new(3, ComplianceServiceErrorCategory.PlayerDeleted, "m", "d") },
        { "without a status", Fault.Reply(200, """{"data": {"pin": "1"}, "error_data": {"code": 4, "category": "new"}}"""), new(4, ComplianceServiceErrorCategory.Unknown, null, null) },
        { "without an error", Fault.Reply(200, """{"status_code": 3}"""), Unusable },
        { "without data", Fault.Reply(200, """{"status_code": 0}"""), Unusable },
        { "without a pin", Fault.Reply(200, """{"status_code": 0, "data": {"app_id": 7, "pin": null}}"""), Unusable },
        { "null", Fault.Reply(200, "null"), Unusable },
        { "cut short", Fault.Reply(200, """{"status_code": 0, "data": {"pin": "1"""), Unusable },
        { "empty", Fault.Status(500), Unusable },
        { "no JSON", Fault.Garbage, Unusable },
    };

    static ComplianceErrorData Unusable => new(4999, ComplianceServiceErrorCategory.Unknown, null, null);

    [Theory]
    [MemberData(nameof(Failures), DisableDiscoveryEnumeration = true)]
    public void A_failed_request_for_a_pin_returns_the_reason(string how, Fault fault, ComplianceErrorData error)
    {
        Server.Faults.Plan(fault, "/pin");
        var found = Await(compliance.PinCache.Get()).ErrorValue;
        // The text for code 4999 depends on what went wrong, so it only has to be present. It is
        // then cleared so that the records can be compared as a whole.
        if (error.Code == 4999)
        {
            Assert.False(string.IsNullOrEmpty(found.Message), how);
            found = found with { Message = null };
        }
        Assert.True(error == found, $"{how}: {found}");
        Assert.False(preferences.HasKey(PinKey));
    }

    [Fact]
    public void A_pin_cannot_be_requested_for_another_player_or_without_signing_in()
    {
        // A request that reached the server would fail with 4999, so the expected 4998 shows that
        // the calls were refused before sending. Naming a player is refused even when it is the
        // signed-in one.
        Server.Faults.Plan(Fault.Status(500), "/pin", times: 9);
        ComplianceErrorData[] refused =
        [
            Await(compliance.Service.PlayerGeneratePin(player)).ErrorValue,
            Await(compliance.PinCache.Get(player)).ErrorValue,
            Await(new CompliancePackage(Start().Common, preferences).PinCache.Get()).ErrorValue,
        ];
        Assert.All(refused, static error => Assert.Equal((4998, ComplianceServiceErrorCategory.Precondition, "PreconditionFailure"), (error.Code, error.Category, error.Message)));
        Assert.Equal("""{"code":4998,"message":"m","details":null}""", new ComplianceErrorData(4998, ComplianceServiceErrorCategory.Precondition, "m", null).ToString());
    }

    [Fact]
    public void The_address_of_the_portal_contains_the_pin_and_its_page_names_the_data_folder()
    {
        Assert.EndsWith("/portal/#/app/5/player/9/ccpa?playerPin=123", ComplianceUtils.PortalUrlAutoLogin(5, new Pid(9), "123", "ccpa"));
        // Without a page name the path ends at the player.
        Assert.EndsWith("/portal/#/app/5/player/9?playerPin=123", ComplianceUtils.PortalUrlAutoLogin("5", "9", "123", null));

        using var browser = new HttpClient();
        using var page = Await(browser.GetAsync(new Uri(Server.Portal + "7/player/9?playerPin=123")));
        Assert.Equal("text/html", page.Content.Headers.ContentType!.MediaType);
        Assert.Contains(Folder.Path, Await(page.Content.ReadAsStringAsync()));
    }
}

/*
 * Runs the app against a test server and checks what a player sees for a privacy request, a
 * pending or finished deletion, a suspension or an unknown status. The constructor starts and
 * loads the app, so every test begins with a loaded player. Most tests then open the dialog
 * directly with a status, while the one with two players gets it from a faked server reply during
 * loading. Two helpers look up the dialog and build the portal address afresh at each use, so they
 * follow restarts and changes of player. Addresses the app opens are collected and compared, and
 * server faults have to be planned before the request they should hit.
 */
using Quarro.Authentication;
using Quarro.Core.Tests;
using Quarro.Qdk.Services.Common;
using Tallowmere.Account.Privacy;
using Tallowmere.Account.SignIn;
using Tallowmere.App.Kit;
using Tallowmere.Backend;
using Tallowmere.Progress.Save;
using Tallowmere.Tests.App;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;
using Vessel;

namespace Tallowmere.Tests.Account;

/// <summary>Tests the dialog about the player's personal data, also for suspended and deleted accounts.</summary>
public sealed class ComplianceTests : StartTest
{
    readonly OpenedAddresses opened = new();

    public ComplianceTests()
    {
        Begin();
        Load();
    }

    /// <summary>
    /// Null when no dialog exists, despite the exclamation mark, so waits for its closing search
    /// the scene themselves.
    /// </summary>
    ComplianceUIController Dialog => Scene.Find<ComplianceUIController>()!;

    string Portal => $"{Server.Portal}{BackendServer.LocalAppId}/player/{App.GetPlayerId()}";

    [Theory]
    [InlineData(null, "Request", "Open")]
    [InlineData("pending_delete", "PendingDelete", "Check")]
    [InlineData("suspend", "Suspended", null)]
    [InlineData("unheard of", "Landing", null)]
    public void Each_status_has_its_page_which_opens_the_portal_with_a_new_PIN(string? status, string page, string? button)
    {
        Open(status);
        // The dialog can be closed without a status or with an unknown one, but not while a
        // deletion is pending or the account is suspended.
        Assert.Equal((page, status is null or "unheard of"), (Dialog.CurrentPage!.Object.Name, Dialog._closeButton.IsActive));
        if (button is not null)
        {
            Dialog.CurrentPage.Press(button);
            Assert.StartsWith($"{Portal}?playerPin=", opened.Single());
        }
        Assert.Equal(page == "Landing", Dialog._landingPage._errorLabel!.Content.Contains("(unheard of)"));
        // The PIN is what follows the equals sign: "...?playerPin=123" gives 123, which the
        // request page must show inside a colour tag.
        if (status is null) Assert.Contains($">{opened[0].Split('=')[1]}</color>", Dialog._requestPage._idLabel.Content);
    }

    [Fact]
    public void Suspended_players_can_write_to_support_or_sign_in_to_another_account()
    {
        // Set before the dialog opens, since the page is expected to show this address.
        App.TuningData!.QuarroIncData!.SupportEmailAddress = "maud@wickandwax.example";
        Open("suspend");
        var page = (ComplianceSuspensionPageController)Dialog.CurrentPage!;
        Assert.Equal("maud@wickandwax.example", page._addressLabel.Content);
        Press("Write");
        Assert.StartsWith($"mailto:{page._addressLabel.Content}?", opened.Single());
        // Lower case makes the escapes %3A and %3a equal, and "PIN" is then put back for the
        // pattern: "PIN%3A%2012" becomes "PIN%3a%2012". The text has to end with the digits.
        Assert.Matches(@"PIN%3a%20\d+$", opened[0].ToLowerInvariant().Replace("pin", "PIN", StringComparison.Ordinal));
        Press("Other");
        Assert.True(Scene.Find<AuthFlowUIController>() is { IsOpen: true });

        void Press(string button) => page.Object.GetAllBelow<UIButton>().Single(found => found.Object.Name == button).Click();
    }

    [Theory]
    [InlineData(null)]
    [InlineData("suspend")]   // there is no game behind the dialog, so closing it restarts
    public void If_no_PIN_is_received_the_dialog_shows_the_error_and_can_be_closed(string? status)
    {
        // The HTTP status is 200, so the failure is told by the body alone. Its category and code
        // become "PlayerDeleted:3" in the message.
        Server.Faults.Plan(Fault.Reply(200, """{"status_code": 3, "error_data": {"code": 3, "category": "Compliance.Player.Deleted"}}"""), "/pin");
        Open(status);
        Assert.Equal("Failed to get PIN, please close and reopen this dialog (PlayerDeleted:3)", Dialog._landingPage._errorLabel!.Content);
        Assert.True(Dialog._closeButton.IsActive);
        Dialog._closeButton.Get<UIButton>()!.Click();
        Assert.Equal(status is not null, App.IsLoading);
        Until(() => !Scene.Find<ComplianceUIController>().Exists());
    }

    [Fact]
    public void Players_whose_data_was_deleted_can_start_a_new_game()
    {
        var before = App.GetPlayerId();
        // A marker on this computer, which must be gone once the new game has started.
        Preferences.Current.SetInt("sound_enabled", 1);
        Open("delete");
        Assert.Equal("Deleted", Dialog.CurrentPage!.Object.Name);
        Dialog.CurrentPage.Object.GetBelow<UIButton>()!.Click();
        Assert.Equal("play", Load());
        Assert.NotEqual(before, App.GetPlayerId());
        Assert.False(Preferences.Current.HasKey("sound_enabled"));
    }

    [Theory]
    [InlineData("the deleted player", false)]
    [InlineData("the other player", false)]   // the account is closed before the deleted player's game is loaded
    [InlineData("the deleted player", true)]
    public void Of_two_players_only_the_deleted_one_loses_the_game_on_this_computer(string last, bool isSignedOut)
    {
        var (deleted, deletedLogin) = Play(stars: 3);
        // Without a stored login the next start creates a second player, while the first one's
        // saved game stays on this computer.
        Preferences.Current.DeleteKey(LoginKey);
        Restart();
        var (other, otherLogin) = Play(stars: 5);
        // The next start signs in as the deleted player. Without the extra restart below, the
        // other player's game is still the one loaded last.
        Preferences.Current.SetString(LoginKey, deletedLogin);
        if (last is "the deleted player") Restart();
        // Planned after that restart, which still has to reach play. The placeholders ID and APP
        // are replaced because the JSON is full of braces.
        var closed = """{"ID":{"APP":{"gdpr_request_status.status":"delete","gdpr_request_status.stat_date":"1000"}}}""".Replace("ID", $"{deleted}").Replace("APP", BackendServer.LocalAppId);
        Server.Faults.Plan(Fault.Reply(200, closed), "getUserAttributesV2");
        App.Restart();
        Assert.Equal("nothing", Load());
        if (isSignedOut)   // by any answer of the services
        {
            // The refusal answers an unrelated request, yet it must sign the player out. No
            // message may cover the dialog, whose button has to work afterwards.
            Server.Faults.Plan(Fault.Refused("vesk.auth.Exception", "qis.account.accountNotFound"), "getUserAttributesV2");
            _ = UserAttributes.Get(App.SocialEngine!.ServicesCommon.Client, "any");
            Until(() => App.GetPlayerId() is null);
            Frame(3);
            Assert.False(Scene.Find<SimpleMessageModalController>().Exists());
        }
        Dialog.CurrentPage!.Object.GetBelow<UIButton>()!.Click();
        Assert.Equal("play", Load());
        Assert.Equal(0, App.Context.Player!.GetCounter("stars"));
        Assert.DoesNotContain(App.GetPlayerId(), new Pid?[] { deleted, other });
        Assert.False(Preferences.Current.HasKey($"{ContextManager.BlobKey}_{deleted}"));

        // The other player's 5 stars were never uploaded, so finding them again proves that the
        // local copy survived the deletion.
        Preferences.Current.SetString(LoginKey, otherLogin);
        Restart();
        Assert.Equal((other, 5), (App.GetPlayerId(), App.Context.Player!.GetCounter("stars")));

        (Pid? Player, string Login) Play(int stars)
        {
            App.Context.Player!.SetCounter("stars", stars);
            App.Context.SaveLocalBlob().AssertSuccess();   // without an upload, so that this is the only copy
            return (App.GetPlayerId(), Preferences.Current.GetString(LoginKey));
        }

        void Restart()
        {
            App.Restart();
            Assert.Equal("play", Load());
        }
    }

    static string LoginKey => $"{AccountStorePreferences.DefaultPreferencesKey}_{BackendServer.LocalAppId}";

    [Fact]
    public void The_PIN_for_the_CCPA_portal_is_reused_for_a_week_and_never_readable_in_preferences_or_logs()
    {
        // Capturing starts before the first request, so a PIN logged on arrival is caught too.
        using var log = new CapturedLog();
        var key = $"ccpa_{BackendServer.LocalAppId}_{App.GetPlayerId()}_compliance_pin";
        var first = GoToPortal();
        Assert.StartsWith($"{Portal}/ccpa?playerPin=", opened[0]);
        var stored = Preferences.Current.GetString(key);
        Assert.False(string.IsNullOrEmpty(stored) || stored.Contains(first));
        Assert.DoesNotContain(log.Messages, line => line.Contains(first));

        Assert.Equal(first, GoToPortal());
        Age(days: 6);
        Assert.Equal(first, GoToPortal());
        Age(days: 7);
        Assert.NotEqual(first, GoToPortal());

        // Returns the PIN from the address opened last, as earlier calls leave theirs in the list.
        string GoToPortal()
        {
            var asked = App.Compliance.HandleOpenCCPAPrivacyPortal();
            Until(() => asked.IsCompleted);
            return opened[^1].Split('=')[1];
        }

        void Age(int days)
        {
            // With the PIN in memory cleared, the next call depends on the stored one and its
            // timestamp.
            App.Compliance.Pin = null;   // as after a restart
            // For 7 days one more second is taken off, 604801 in all, so the PIN is just past the
            // week; 6 days give 518400, well within it.
            Preferences.Current.SetString(key + "_timestamp", $"{DateTimeOffset.UtcNow.AddDays(-days).ToUnixTimeSeconds() + (days < 7 ? 0 : -1)}");
        }
    }

    [Fact]
    public void Without_a_PIN_a_message_is_shown_and_the_portal_is_not_opened()
    {
        // Planned nine times, so that repeated requests fail as well.
        Server.Faults.Plan(Fault.Status(500), "/pin", times: 9);
        App.Compliance.OpenCCPAPrivacyPortal();
        Until(() => Scene.Find<SimpleMessageModalController>() is { IsOpen: true });
        Assert.Empty(opened);
        Until(() => !App.UIManager.IsLoadingOverlayOpen);
    }

    [Fact]
    public void A_failed_portal_request_from_before_a_restart_shows_no_popup()
    {
        using var time = new KitClock { Now = DateTime.UtcNow };
        Server.Faults.Plan(Fault.NoAnswer, "/pin");
        var asked = App.Compliance.HandleOpenCCPAPrivacyPortal();
        // The request must have met its fault before the restart, or it would not be a leftover
        // from the earlier run.
        Until(() => Server.Faults.IsOver);
        App.Restart();
        Load();
        // Moves the test clock by the whole timeout, so the unanswered request ends without a real
        // wait. The frame after it gives a popup the chance to appear.
        time.Pass(Address.Timeout.TotalSeconds);
        Until(() => asked.IsCompleted);
        Frame();
        Assert.False(App.UIManager.PopupsOpen);
    }

    void Open(string? status)
    {
        App.UIManager.OpenComplianceDialog(status is null ? null : new(status, default));
        Frame();
        Frame();
        Until(() => !App.UIManager.IsLoadingOverlayOpen);
        // The dialog gets five more frames of .2 after the overlay has gone, before a test looks
        // at its page and buttons.
        for (var i = 0; i < 5; i++) Frame(.2);
    }

    public override void Dispose()
    {
        opened.Dispose();
        base.Dispose();
    }
}

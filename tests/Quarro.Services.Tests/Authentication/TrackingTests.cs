/*
 * Checks which counts the two trackers of signing in and migrating send for each step. The
 * trackers write to a fake track service, which turns every count into one line of text, and the
 * tests compare all lines at the end, so both their content and their order matter. The number
 * after the counter's name is the value sent, which rises by one with each step of a tracker.
 */
using Quarro.Authentication;
using Quarro.Authentication.Impl;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Track;

namespace Quarro.Services.Tests.Authentication;

public sealed class TrackingTests
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so each starts with an empty list.
    /// </summary>
    readonly Counts counts = new();

    [Fact]
    public void Steps_of_signing_in_are_counted_in_order()
    {
        var tracking = new AuthenticationFlowTracking(counts);
        tracking.FlowStep(AuthenticationMethod.Facebook, TrackFlowState.Connect, TrackPromptAction.Success);
        tracking.FlowStep(TrackQisAccount.GameAccount, TrackFlowState.Refresh, TrackPromptAction.Submit, "x");
        tracking.SecurityChallengePrompt(TrackPromptAction.View, SecurityMethodChoice.Captcha, "x");
        // Without a chosen method the detail "x" moves up into the fourth level and the fifth
        // stays empty; with Captcha above, the method takes the fourth level and "x" the fifth.
        tracking.SecurityChallengePrompt(TrackPromptAction.View, null, "x");
        tracking.CaptchaChallengePrompt(TrackPromptAction.Fail, CaptchaChallengeFlowError.Network);
        tracking.AuthenticationPrompt(TrackAuthenticationPromptSource.SettingsPage, null);
        // This step goes to the counter "qis_update" but continues the same numbering, hence 7.
        tracking.EmailEditAction(TrackPromptAction.Cancel);
        // Values outside the enums must be counted under "unknown" names instead of throwing.
        tracking.FlowStep((AuthenticationMethod)77, (TrackFlowState)77, TrackPromptAction.View);
        Assert.Equal(
        [
            "qis_auth 1: facebook_auth/connect/success/-/5",
            "qis_auth 2: game_account/refresh/submit/x/1",
            "qis_auth 3: security_challenge/todo_reason/view/captcha/x",
            "qis_auth 4: security_challenge/todo_reason/view/x/-",
            "qis_auth 5: captcha/-/fail/-2/-2",
            "qis_auth 6: signup/guest_login/submit/settings_page/2",
            "qis_update 7: email_edit/update/cancel/-/2",
            "qis_auth 8: unknown_auth/unknown_state/view/-/-9",
        ], counts.Sent);
    }

    [Fact]
    public void Steps_of_a_migration_are_counted_separately()
    {
        // The migration has its own tracker and counter, so its numbering starts at 1.
        var tracking = new MigrationFlowTracking(counts);
        tracking.MigrationStep(TrackMigrateState.Login, TrackMigrateInfo.Qis, TrackMigrateSource.Fb);
        tracking.MigrationStep(TrackMigrateState.Migrate, TrackMigrateInfo.Draft5, TrackMigrateSource.Anon);
        tracking.MigrationStep(TrackMigrateAction.Click);
        Assert.Equal(
        [
            "qis_migration 1: login/qis/fb/-/",
            "qis_migration 2: migrate/draft_5/anon/-/-3",
            "qis_migration 3: facebook_auth/reconnect/click/-/2",
        ], counts.Sent);
    }

    sealed class Counts : TrackServiceNoOp
    {
        public List<string> Sent { get; } = [];

        public override Task<Result> LogCount(
            string? counter, long? value = null, Taxonomy? taxonomy = null, string? attribute = null, bool? sampleByUser = null, double? sampleRate = null,
            DateTime? overrideFromTime = null, string? overrideAppId = null)
        {
            string?[] levels = [taxonomy!.Kingdom, taxonomy.Phylum, taxonomy.Class, taxonomy.Family, taxonomy.Genus];
            // A missing level is written as "-", which keeps it apart from an empty string: the
            // first migration step ends in "-/" because its fourth level is null and its fifth is
            // empty.
            Sent.Add($"{counter} {value}: {string.Join('/', levels.Select(static level => level ?? "-"))}");
            return base.LogCount(counter, value, taxonomy);
        }
    }
}

/*
 * Drives a complete kit against the back end of KitTest and checks what crosses from one package
 * to another: analytics, logins and purchases to the attribution library, pausing to the analytics
 * hooks, and exceptions to the log files. The attribution tests start the kit through
 * StartWithLibrary, which plugs in a mock, and read the result through AttributionEvents. Other
 * tests leave out settings or switch off features, and expect the remaining kit to run. Kits made
 * by Start are disposed by the base class, even if a test has already done so; Dispose must
 * therefore bear a second call.
 */
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Metrics.Analytics;
using Quarro.Metrics.UserAcquisition;
using Quarro.Payments.IAP;
using Quarro.Qdk.Services.Identity;
using Quarro.SocialEngine.Core;
using Kit = Quarro.SocialEngine.Core.SocialEngine;
using Machine = Vessel.Device;

namespace Quarro.Services.Tests.SocialEngine;

/// <summary>Tests of the connections between the kit's packages, and of incomplete settings.</summary>
public sealed class KitTests : KitTest
{
    /// <summary>
    /// Belongs to the test and not to a kit, so it keeps the events from before and after a restart
    /// in one list.
    /// </summary>
    readonly MockAdjustWrapper library = new();

    Kit StartWithLibrary() => Start(settings =>
    {
        var tokens = Tokens();
        (tokens.AdjustWrapperOverride, tokens.LeveledUpToken) = (library, "level");
        // Maps the game action "found_word" to the token "word"; actions without such an entry
        // have no token of their own.
        tokens.AddCustomEvent("found_word", "word");
        (settings.AdjustSettings, settings.FacebookSettings) = (tokens.Build(), new("fb", null, null));
    });

    /// <summary>Returns the revenue and parameters of the events with a token that were sent to the attribution library.</summary>
    IEnumerable<string> AttributionEvents(string token) => library.AdjustEvents.Where(sent => sent.Token == token)
        .Select(static sent => FormattableString.Invariant($"{sent.Revenue?.Amount} {sent.Revenue?.Currency} {string.Join(' ', sent.CallbackParameters.Skip(1).Select(static parameter => $"{parameter.Key}={parameter.Value}"))}").Trim());

    [Fact]
    public void Milestones_and_new_logins_are_reported_to_the_attribution_library()
    {
        // Start also signs in, yet only one registration is expected below, so this first login
        // does not count as one.
        var kit = StartWithLibrary();
        var analytics = kit.Analytics!.AnalyticsService;
        analytics.OnLevelUp("12");
        analytics.OnFtueCompleted();
        analytics.OnGameAction("found_word", 1, "5", "hard");
        analytics.OnGameAction("another", 1);
        Await(kit.Authentication!.Flow.Attach(AuthenticationMethod.Facebook)).AssertSuccess();
        // Results are grouped by token, so the order of sending is not checked. The empty text
        // stands for the ftue event, which has neither revenue nor further parameters. For
        // "found_word", the two texts after the amount become key0 and key1.
        Assert.Equal(["newLevel=12", "", "key0=5 key1=hard", "registrar=Facebook"], new[] { "level", "ftue", "word", "registration" }.SelectMany(AttributionEvents));
    }

    [Fact]
    public void The_revenue_of_a_purchase_is_reported_once()
    {
        var kit = StartWithLibrary();
        CompletePurchase(kit, "t1", "EUR", 3.49m);
        // The same transaction again, which must add nothing.
        CompletePurchase(kit, "t1", "EUR", 3.49m);
        // With the unusable currency "xxx", the report falls back to the item's UsdAmount, 4.99
        // USD.
        CompletePurchase(kit, "t2", "xxx", 3.49m);
        // Without request information there is no item and so no price, and t3 is not reported.
        kit.HandlePurchaseCompleted(this, new("p", Option<PurchaseRequestInfo>.None(), "t3", null, null, null));
        // Kill loses unsaved preferences, so t1 is recognised below only if its id was saved at
        // once.
        Kill(kit);
        kit = StartWithLibrary();
        CompletePurchase(kit, "t1", "EUR", 3.49m);
        Assert.Equal(["3.49 EUR transaction_id=t1", "4.99 USD transaction_id=t2"], AttributionEvents("purchase"));

        // The 2 earlier reports and 200 new ones make 202. "more 0" is by then the oldest of the
        // 200 and must still be remembered, so its repeat adds none.
        for (var i = 0; i < 200; i++) CompletePurchase(kit, $"more {i}", "EUR", 1);
        CompletePurchase(kit, "more 0", "EUR", 1);
        Assert.Equal(202, AttributionEvents("purchase").Count());
    }

    /// <summary>
    /// Calls the kit's handler directly, without a store. The currency and price are the store's,
    /// while UsdAmount is always 4.99.
    /// </summary>
    static void CompletePurchase(Kit kit, string transaction, string currency, decimal price)
    {
        var item = new PurchasableItem(new() { ProductId = "p", UsdAmount = 4.99m }, new("p", null, null, null, currency, price));
        kit.HandlePurchaseCompleted(null, new("p", Option<PurchaseRequestInfo>.Some(new("r", null, item)), transaction, null, null, null));
    }

    [Fact]
    public void A_minimised_game_reports_neither_frame_times_nor_heartbeats()
    {
        var kit = Start();
        var (frames, beats) = (0, 0);
        // A report in any other phase adds 100, so a wrong phase cannot pass for a right count.
        kit.Analytics!.AnalyticsHooks.TrackFrameTime += (_, args) => frames += args.GamePhase is GamePhase.InStoreDialog ? 1 : 100;
        kit.Analytics.AnalyticsHooks.HeartBeat += (_, _) => beats++;
        kit.SetGamePhase(GamePhase.InStoreDialog);
        foreach (var paused in new[] { false, true, false })
        {
            // Skipped in the first round, when no frame has been reported and the kit has not been
            // paused. The rounds then run active, paused and active, which leaves two reports.
            if (frames > 0) kit.Pause(paused);
            kit.Update(1 / 60f);
            Frames(1);
        }
        Assert.Equal((2, 2), (frames, beats));
    }

    [Fact]
    public void Packages_that_are_switched_off_or_lack_settings_are_not_built_and_the_kit_still_works()
    {
        using var log = new CapturedLog();
        // This kit is not made by Start, so the base class does not know it and it needs its own
        // using.
        using (var none = new Kit(null)) Assert.Null(none.Preferences);
        Assert.EndsWith("settings", Assert.Single(log.Messages));

        // Only the version is missing. Analytics, tracking and notifications depend on it, but
        // authentication does not.
        var kit = Start(static settings => (settings.AppId, settings.AppVersion) = ("7", null), signIn: false);
        Assert.Equal((null, null, null), (kit.Analytics, kit.QTrack, kit.Notifications));
        Assert.NotNull(kit.Authentication);
        kit.Pause(true);
        kit.Update(1);
        kit.Dispose();

        // The switches are static; the base class saved their values and restores them in Dispose.
        FeaturesEnabledSwitch.DisableAll();
        kit = Start(signIn: false);
        Assert.Null(kit.ServicesCommon);
        Assert.Contains("Common disabled", log.Messages);
        kit.Dispose();
    }

    [Fact]
    public void An_unhandled_exception_is_written_to_the_file_of_unsent_log_records()
    {
        var kit = Start(signIn: false);
        kit.HandleUnhandledException(null, new(new InvalidOperationException("The roof is on fire."), isTerminating: true));
        // Checked without running a frame first, so the record must be on disk when the handler
        // returns, as a terminating program gets no further frame.
        Assert.Contains(Directory.GetFiles(Machine.DataPath, "LogCalls*", SearchOption.AllDirectories), static file => File.ReadAllText(file).Contains("The roof is on fire."));
    }

    [Fact]
    public void No_token_or_secret_appears_in_the_log()
    {
        // Captures from before the start, so that messages written while the kit is built are
        // searched too.
        using var log = new CapturedLog();
        var kit = Start(static settings =>
        {
            var tokens = new AdjustSettings.Builder("app", 1, 987654321001, 987654321002, 987654321003, 987654321004) { events = Tokens().events };
            settings.AdjustSettings = tokens.Build();
        });
        kit.Pause(true);
        kit.Pause(false);
        Frames(5);
        Flush(kit);
        var token = kit.ServicesCommon!.Client!.Session!.Token!;
        // Without this, an empty log would pass the next check for the wrong reason.
        Assert.NotEmpty(log.Lines);
        // The four long numbers share their first ten digits, so one search finds any of them.
        Assert.DoesNotContain(log.Lines, line => line.Message.Contains(token) || line.Message.Contains("9876543210") || line.Exception?.ToString().Contains(token) == true);
    }
}

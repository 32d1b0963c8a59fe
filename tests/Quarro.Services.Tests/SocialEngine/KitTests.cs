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

/// <summary>What the kit's packages tell one another, and what it makes of incomplete settings.</summary>
public sealed class KitTests : KitTest
{
    readonly MockAdjustWrapper library = new();

    Kit StartWithLibrary() => Start(settings =>
    {
        var tokens = Tokens();
        (tokens.AdjustWrapperOverride, tokens.LeveledUpToken) = (library, "level");
        tokens.AddCustomEvent("found_word", "word");
        (settings.AdjustSettings, settings.FacebookSettings) = (tokens.Build(), new("fb", null, null));
    });

    IEnumerable<string> Told(string token) => library.AdjustEvents.Where(sent => sent.Token == token)
        .Select(static sent => FormattableString.Invariant($"{sent.Revenue?.Amount} {sent.Revenue?.Currency} {string.Join(' ', sent.CallbackParameters.Skip(1).Select(static fact => $"{fact.Key}={fact.Value}"))}").Trim());

    [Fact]
    public void Milestones_and_new_logins_reach_those_who_brought_the_player()
    {
        var kit = StartWithLibrary();
        var analytics = kit.Analytics!.AnalyticsService;
        analytics.OnLevelUp("12");
        analytics.OnFtueCompleted();
        analytics.OnGameAction("found_word", 1, "5", "hard");
        analytics.OnGameAction("another", 1);
        Await(kit.Authentication!.Flow.Attach(AuthenticationMethod.Facebook)).AssertSuccess();
        Assert.Equal(["newLevel=12", "", "key0=5 key1=hard", "registrar=Facebook"], new[] { "level", "ftue", "word", "registration" }.SelectMany(Told));
    }

    [Fact]
    public void A_purchase_brings_its_money_in_once()
    {
        var kit = StartWithLibrary();
        Announce(kit, "t1", "EUR", 3.49m);
        Announce(kit, "t1", "EUR", 3.49m);
        Announce(kit, "t2", "xxx", 3.49m);
        kit.HandlePurchaseCompleted(this, new("p", Option<PurchaseRequestInfo>.None(), "t3", null, null, null));
        Kill(kit);
        kit = StartWithLibrary();
        Announce(kit, "t1", "EUR", 3.49m);
        Assert.Equal(["3.49 EUR transaction_id=t1", "4.99 USD transaction_id=t2"], Told("purchase"));

        for (var i = 0; i < 200; i++) Announce(kit, $"more {i}", "EUR", 1);
        Announce(kit, "more 0", "EUR", 1);
        Assert.Equal(202, Told("purchase").Count());
    }

    static void Announce(Kit kit, string transaction, string currency, decimal price)
    {
        var item = new PurchasableItem(new() { ProductId = "p", UsdAmount = 4.99m }, new("p", null, null, null, currency, price));
        kit.HandlePurchaseCompleted(null, new("p", Option<PurchaseRequestInfo>.Some(new("r", null, item)), transaction, null, null, null));
    }

    [Fact]
    public void A_minimised_game_tells_neither_frames_nor_heartbeats()
    {
        var kit = Start();
        var (frames, beats) = (0, 0);
        kit.Analytics!.AnalyticsHooks.TrackFrameTime += (_, args) => frames += args.GamePhase is GamePhase.InStoreDialog ? 1 : 100;
        kit.Analytics.AnalyticsHooks.HeartBeat += (_, _) => beats++;
        kit.SetGamePhase(GamePhase.InStoreDialog);
        foreach (var paused in new[] { false, true, false })
        {
            if (frames > 0) kit.Pause(paused);
            kit.Update(1 / 60f);
            Frames(1);
        }
        Assert.Equal((2, 2), (frames, beats));
    }

    [Fact]
    public void What_is_missing_or_switched_off_is_not_built_and_harms_nobody()
    {
        using var log = new CapturedLog();
        using (var none = new Kit(null)) Assert.Null(none.Preferences);
        Assert.EndsWith("settings", Assert.Single(log.Messages));

        var kit = Start(static settings => (settings.AppId, settings.AppVersion) = ("7", null), signIn: false);
        Assert.Equal((null, null, null), (kit.Analytics, kit.QTrack, kit.Notifications));
        Assert.NotNull(kit.Authentication);
        kit.Pause(true);
        kit.Update(1);
        kit.Dispose();

        FeaturesEnabledSwitch.DisableAll();
        kit = Start(signIn: false);
        Assert.Null(kit.ServicesCommon);
        Assert.Contains("Common disabled", log.Messages);
        kit.Dispose();
    }

    [Fact]
    public void The_last_words_of_a_process_are_in_their_file()
    {
        var kit = Start(signIn: false);
        kit.HandleUnhandledException(null, new(new InvalidOperationException("The roof is on fire."), isTerminating: true));
        Assert.Contains(Directory.GetFiles(Machine.DataPath, "LogCalls*", SearchOption.AllDirectories), static file => File.ReadAllText(file).Contains("The roof is on fire."));
    }

    [Fact]
    public void No_line_of_the_log_holds_a_token_or_a_secret()
    {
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
        Assert.NotEmpty(log.Lines);
        Assert.DoesNotContain(log.Lines, line => line.Message.Contains(token) || line.Message.Contains("9876543210") || line.Exception?.ToString().Contains(token) == true);
    }
}

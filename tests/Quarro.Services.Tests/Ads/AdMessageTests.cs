/*
 * Sends the text messages of a native ad library into a scene and checks which events the manager
 * raises. The constructor initialises one manager and subscribes handlers that turn each event's
 * arguments into a line in a shared list, which the tests compare with the expected text. Messages
 * name an ad by the hash of its handle, so a test creates the ad first and puts that hash into the
 * message. Malformed messages, credits, repeated initialisation and the weak map of handles are
 * checked against the same manager, with the captured log as second witness.
 */
using System.Text;
using Quarro.Ads.Engine;
using Quarro.Ads.Engine.Integration;
using Vessel;

namespace Quarro.Services.Tests.Ads;

/// <summary>Tests that messages of the native ad library raise the right events.</summary>
public sealed class AdMessageTests : EngineTest
{
    readonly QADEManager qade;
    readonly List<string> raised = [];
    readonly CapturedEngineLog log = new();

    public AdMessageTests()
    {
        VesselAds.Register();
        qade = Scene.Create("QADEManager").Add<QADEManager>();
        qade.InitializeSDK(3, "7");
        qade.OnInterstitialAdLoaded += (_, _) => raised.Add("loaded");
        qade.OnInterstitialAdDisplayed += (_, e) => raised.Add($"displayed at {e.SurfaceName ?? "nowhere"}");
        qade.OnInterstitialAdFailedMemoryThreshold += (_, e) => raised.Add($"no memory {e.Stage} at {e.SurfaceName}");
        qade.OnRewardedAdDismissedWithResult += (_, e) => raised.Add($"dismissed {e.DidReceiveCredit} at {e.SurfaceName ?? "nowhere"}");
        qade.OnBannerAdFailedMemoryThreshold += (_, e) => raised.Add($"no memory {e.Stage}");
        qade.OnPrestitialAdSkipped += (_, _) => raised.Add("skipped");
        qade.OnSDKInitialized += (sdk, text) => raised.Add($"{sdk} says {text}");
        qade.OnRequestIDFATrackingAuthorizationCompletion += status => raised.Add($"status {status}");
        qade.OnCustomContentLoaded += (_, e) => raised.Add($"{e.adSlotName}: {string.Join(", ", e.customContents!.Select(static item => $"{item.lineItemId} of {item.slotName} {item.JSONPayloadString}"))}");
        qade.OnCustomContentHandledClick += (_, e) => raised.Add($"clicked {e.lineItemId ?? "nothing"}");
        qade.OnCreditValidationSuccess += e => raised.Add($"credit for {e.SlotName} at {e.SurfaceName}");
        qade.OnCreditValidationFailure += e => raised.Add($"no credit for {e.SlotName}: '{e.ErrorCode}' {e.ErrorMessage}");
    }

    /// <summary>
    /// Creates the ad on the first call and finds the same one later, so the hash stays the same
    /// until the ad is destroyed. Kinds without an ad get 0, which goes unused because their
    /// messages contain no "#".
    /// </summary>
    int HashOf(string kind) => kind switch
    {
        "interstitial" => qade.CreateInterstitialAdIfNotExists("slot")!.Handle.hash,
        "rewarded" => qade.CreateRewardedAdIfNotExists("slot")!.Handle.hash,
        "banner" => qade.CreateBannerAdIfNotExists("slot")!.Handle.hash,
        "prestitial" => qade.CreatePrestitialAdIfNotExists("slot")!.Handle.hash,
        "loader" => qade.CreateCustomContentIfNotExists("slot")!.Handle.hash,
        _ => 0,
    };

    /// <summary>
    /// "#" stands for the hash of the ad. Fields after the expected ones are ignored, as in
    /// "#:shop:more", and an empty or absent surface becomes null, shown as "nowhere". A credit is
    /// received only for "1", not for "true", and an unknown mediator name falls back to qade.
    /// Loader messages separate their fields with "|" and the parts of an item with ":", so a list
    /// without items is still valid, while a click without its fourth field arrives without a line
    /// item.
    /// </summary>
    [Theory]
    [InlineData("interstitial", "OnInterstitialAdLoaded", "#", "loaded")]
    [InlineData("interstitial", "OnInterstitialAdDisplayed", "#:", "displayed at nowhere")]
    [InlineData("interstitial", "OnInterstitialAdDisplayed", "#:shop:more", "displayed at shop")]
    [InlineData("interstitial", "OnInterstitialAdFailedMemoryThreshold", "#:loading:shop", "no memory loading at shop")]
    [InlineData("rewarded", "OnRewardedAdDismissed", "#:1:shop", "dismissed True at shop")]
    [InlineData("rewarded", "OnRewardedAdDismissed", "#:true:", "dismissed False at nowhere")]
    [InlineData("banner", "OnBannerAdFailedMemoryThreshold", "#:loading", "no memory loading")]
    [InlineData("prestitial", "OnPrestitialAdSkipped", "#", "skipped")]
    [InlineData("", "OnMediatorSdkInitializationFinished", "mopub:ready:set", "mopub says ready")]
    [InlineData("", "OnMediatorSdkInitializationFinished", "who:ready", "qade says ready")]
    [InlineData("", "OnRequestIDFATrackingAuthorizationCompletion", "3", "status 3")]
    [InlineData("loader", "OnCustomContentLoaded", "#|a|1:b:eyJ4IjoiYcOkIn0=|2:c:e30=", "a: 1 of b {\"x\":\"aä\"}, 2 of c {}")]
    [InlineData("loader", "OnCustomContentLoaded", "#|a", "a: ")]
    [InlineData("loader", "OnHandledClick", "#|a|1|http://x", "clicked 1")]
    [InlineData("loader", "OnHandledClick", "#|a|1", "clicked nothing")]
    public void A_message_of_the_native_library_raises_the_event_of_its_ad(string kind, string message, string text, string expected)
    {
        Scene.Send("QuarroMobileAdsObject", message, text.Replace("#", $"{HashOf(kind)}", StringComparison.Ordinal));
        Assert.Equal([expected], raised);
    }

    /// <summary>
    /// A missing field, a hash that is not a number or an unknown status drops the message. One bad
    /// item also drops the good ones before it: in "1:b:e30=|2:c:not base" item 1 is readable, yet
    /// no event is raised.
    /// </summary>
    [Theory]
    [InlineData("interstitial", "OnInterstitialAdDisplayed", "#")]
    [InlineData("interstitial", "OnInterstitialAdDisplayed", "many:shop")]
    [InlineData("rewarded", "OnRewardedAdDismissed", "#:1")]
    [InlineData("", "OnMediatorSdkInitializationFinished", "mopub")]
    [InlineData("", "OnRequestIDFATrackingAuthorizationCompletion", "perhaps")]
    [InlineData("loader", "OnCustomContentLoaded", "#|a|1:b:e30=|2:c:not base")]
    [InlineData("loader", "OnCustomContentLoaded", "#|a|1:b")]
    public void A_malformed_message_is_dropped_with_a_warning(string kind, string message, string text)
    {
        text = text.Replace("#", $"{HashOf(kind)}", StringComparison.Ordinal);
        // Cleared only after HashOf has created the ad, so that the single line expected below
        // comes from the message itself.
        log.Clear();
        Scene.Send("QuarroMobileAdsObject", message, text);
        Assert.Empty(raised);
        Assert.StartsWith("Warning:", Assert.Single(log.Lines));
    }

    [Fact]
    public void Messages_about_a_destroyed_ad_raise_no_event()
    {
        var hash = HashOf("interstitial");
        qade.DestroyInterstitialAd("slot");
        Scene.Send("QuarroMobileAdsObject", "OnInterstitialAdLoaded", $"{hash}");
        Assert.Empty(raised);
        // The slot name is the same, but the ad created again has another hash, so a late message
        // about the old ad cannot be taken for one about the new ad.
        Assert.NotEqual(hash, HashOf("interstitial"));
    }

    [Fact]
    public void A_new_credit_is_validated_and_only_the_first_answer_to_a_validation_counts()
    {
        // Lets the event of the initialisation arrive first, so that it can be cleared and does
        // not mix with the credit events.
        Frames(2);
        raised.Clear();
        Credit? offered = null;
        void Keep(Credit credit) => offered = credit;
        // The event belongs to the type and not to this test's manager, so the handler is removed
        // again at the end; otherwise it would stay subscribed during later tests.
        Credit.CreditAvailable += Keep;
        Scene.Send("QuarroMobileAdsObject", "OnCreditAvailable", "1:2:3:4:5");
        // Five fields are one too few, so no credit is offered and only the error is logged.
        Assert.Null(offered);
        Assert.Contains("Error: QADE Error: Credit message length has too few parameters, expecting at least 6!", log.Lines);

        Scene.Find<Quarro.Ads.Engine.Desktop.SimulatedAdNetwork>()!.Credit("slot", "shop");
        Frames(4);
        // The manager validated the offered credit by itself; the test had not called Validate
        // yet.
        Assert.Equal(["credit for slot at shop"], raised);
        var answers = new List<string>();
        // This credit already had its answer, and the message below has no comma and error part,
        // so neither adds to the answers.
        offered!.Validate(static _ => { }, (code, text) => answers.Add($"{code} {text}"));
        Scene.Send("QuarroMobileAdsObject", "OnValidationFailure", "1");
        foreach (var error in new[] { "40962-late-really", "broken", "" })
        {
            Credit.NoCredit.Validate(static _ => { }, (code, text) => answers.Add($"{code} {text}"));
            Scene.Send("QuarroMobileAdsObject", "OnValidationFailure", $"0,{error}");
            // The same failure is sent twice per round, but three rounds give three answers and
            // not six. An error is split at "-" and its third part dropped, so "40962-late-really"
            // becomes "40962 late"; text without that form gives the unknown error.
            Scene.Send("QuarroMobileAdsObject", "OnValidationFailure", $"0,{error}");
        }
        Assert.Equal(["40962 late", "Unknown System error", "Unknown System error"], answers);
        Credit.CreditAvailable -= Keep;
    }

    [Fact]
    public void A_second_QADEManager_is_destroyed_and_a_second_initialisation_does_not_duplicate_events()
    {
        Frames(2);
        Assert.True(qade.IsInitialized);
        Scene.Create("Another").Add<QADEManager>();
        Assert.Contains("Warning: Another instance of QADEManager already exists. Destroying this object", log.Lines);
        Assert.Same(qade, QADEManager.Instance);
        qade.InitializeSDK(3, "7");
        raised.Clear();
        Frames(2);
        // Initialising again raises its event once more. Two entries here would mean that the
        // manager had subscribed twice.
        Assert.Single(raised);
        Assert.Equal("8.10.0", qade.GetSDKVersion());

        qade.CreateBannerAd("slot");
        qade.CreateBannerAd("slot");
        qade.SetBannerPosition("none", 0, 0, 1, 1);
        Assert.Contains("Error: Banner Ad for slot already available", log.Lines);
        Assert.Contains("Error: Banner Ad for none not available", log.Lines);
        qade.PrecacheRewardedAd("");
        // Precaching with an empty slot name must not create an ad as a side effect.
        Assert.False(qade.IsRewardedAdExists(""));
        qade.Object.DestroyNow();
        Assert.Null(QADEManager.Instance);
    }

    [Fact]
    public void WeakReferenceMap_finds_objects_by_their_hash_and_does_not_keep_them_alive()
    {
        var map = new WeakReferenceMap<StringBuilder>();
        var ad = qade.CreateInterstitialAdIfNotExists("slot")!.Handle;
        Forget();
        GC.Collect();
        // The text is gone but its key remains: an entry outlives its object, so a null from Get
        // does not mean that the key is unknown. A handle built from the hash in a message finds
        // the same entry as the ad's own handle.
        Assert.Equal((null, true), (map.Get(ad), map.ContainsKey(NativeInterface.NativeHandle.CreateWithNativeMessage($"{ad.hash}"))));
        // Adding under the default handle is ignored without an exception.
        map.Add(default, new());
        Assert.False(map.ContainsKey(default));
        Assert.True(NativeInterface.NativeHandle.CreateWithNativeMessage($"{ad.hash}") == default);

        // The map's text is created in a method of its own that is not inlined, so that no local
        // variable or register of the test still refers to it when the garbage is collected.
        [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
        void Forget()
        {
            map.Add(ad, new("x"));
            Assert.Equal("x", map.Get(ad)!.ToString());
            Assert.Throws<ArgumentException>(() => map.Add(ad, new()));
        }
    }

    public override void Dispose()
    {
        log.Dispose();
        base.Dispose();
    }
}

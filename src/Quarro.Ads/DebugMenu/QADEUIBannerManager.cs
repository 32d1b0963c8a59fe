/*
 * Tests one banner slot from the debug menu and works out where on the screen the banner goes.
 * Create replaces an existing banner, places the new one and starts a routine that places it again
 * after a change of the screen size; Show, Hide and Dispose then act on it through its slot name.
 * The banner stays with the library and is looked up at each use, so the panel keeps no reference
 * to it. The static members compute the sizes from the device's density and kind, and the chosen
 * position is static too.
 */
using System.Collections;
using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>
/// Bottom comes first, which makes it the default of the static bannerPosition field.
/// </summary>
public enum BannerPosition { Bottom, Top, Middle }

/// <summary>The panel that tests banners. It also calculates their position.</summary>
public sealed class QADEUIBannerManager : AdSlotPanel
{
    const int BANNER_WIDTH_PHONE = 320;
    const int BANNER_HEIGHT_PHONE = 50;
    const int BANNER_WIDTH_TABLET = 728;
    const int BANNER_HEIGHT_TABLET = 90;
    const int ANDROID_LAYOUT_LDPI = 120;
    const int ANDROID_LAYOUT_MDPI = 160;
    const int ANDROID_LAYOUT_HDPI = 240;
    const int ANDROID_LAYOUT_XHDPI = 320;
    const int ANDROID_LAYOUT_XXHDPI = 480;
    const float ANDROID_SCALE_FACTOR_LDPI = .75f;
    const float ANDROID_SCALE_FACTOR_MDPI = 1;
    const float ANDROID_SCALE_FACTOR_HDPI = 1.5f;
    const float ANDROID_SCALE_FACTOR_XHDPI = 2;
    const float ANDROID_SCALE_FACTOR_XXHDPI = 3;
    const float ANDROID_SCALE_FACTOR_XXXHDPI = 4;

    static readonly Wait pause = Wait.Seconds(.1f);

    /// <summary>The number of pixels in a point on Android, for screens up to each density (in dots per inch).</summary>
    static readonly (float Dpi, float Scale)[] densities =
    [
        (ANDROID_LAYOUT_LDPI, ANDROID_SCALE_FACTOR_LDPI), (ANDROID_LAYOUT_MDPI, ANDROID_SCALE_FACTOR_MDPI), (ANDROID_LAYOUT_HDPI, ANDROID_SCALE_FACTOR_HDPI),
        (ANDROID_LAYOUT_XHDPI, ANDROID_SCALE_FACTOR_XHDPI), (ANDROID_LAYOUT_XXHDPI, ANDROID_SCALE_FACTOR_XXHDPI), (float.PositiveInfinity, ANDROID_SCALE_FACTOR_XXXHDPI),
    ];

    /// <summary>The position for banners that are placed from now on.</summary>
    public static BannerPosition bannerPosition;

    public Button? hideButton;

    Routine? monitor;

    protected override Button?[] Buttons => [createButton, showButton, hideButton, disposeButton];

    BannerAd? banner => Ads.GetBannerAd(SlotName);

    bool Exists => banner is not null;

    public override void Create()
    {
        EngineLog.Info(Exists ? "banner exists, disposing" : "banner doesn't exists");
        // Dispose also stops the old routine; otherwise two of them would watch the screen. It
        // enables createButton too, which the last line of this method overrides.
        if (Exists) Dispose();
        Ads.CreateBannerAd(SlotName!);
        CalcuateAndSetBannerPosition();
        monitor = StartRoutine(MonitorScreenOrientationChange());
        SetButtons(showButton);
    }

    public override void Show()
    {
        if (!Exists) return;
        Ads.ShowBannerAd(SlotName);
        SetButtons(hideButton, disposeButton);
    }

    public override void Hide()
    {
        if (!Exists) return;
        Ads.HideBannerAd(SlotName);
        SetButtons(showButton, disposeButton);
    }

    public override void Dispose()
    {
        // OnDisabled calls this whether or not an ad was created, so a missing banner is a normal
        // case.
        if (!Exists) return;
        Ads.DestroyBannerAd(SlotName);
        StopRoutine(monitor);
        ReclaimMemory();
        SetButtons(createButton);
    }

    // ---- Position ----

    public void SetBannerPosition() => CalcuateAndSetBannerPosition();

    public static bool IsTablet => Device.IsTablet;

    /// <summary>
    /// Takes the first entry whose density is not below the screen's, so the table must stay in
    /// ascending order. For example, 420 dpi passes over 120, 160, 240 and 320 and stops at 480,
    /// which gives 3; exactly 160 gives 1. The infinite last entry catches screens above 480.
    /// </summary>
    public static float AndroidScreenScaleFactor => Array.Find(densities, static density => Device.ScreenDpi <= density.Dpi).Scale;

    public static int GetBannerWidth() => (int)(AndroidScreenScaleFactor * (IsTablet ? BANNER_WIDTH_TABLET : BANNER_WIDTH_PHONE));

    /// <summary>
    /// The cast cuts off the fraction: at a scale of .75 a phone's banner is 37.5 high, which
    /// becomes 37.
    /// </summary>
    public static int GetBannerHeight() => (int)(AndroidScreenScaleFactor * (IsTablet ? BANNER_HEIGHT_TABLET : BANNER_HEIGHT_PHONE));

    public static int GetScreenWidthPoints() => Device.ScreenWidth;

    public static int GetScreenHeightPoints() => Device.ScreenHeight;

    /// <summary>The height that the device reserves at the lower edge of the screen: 0, because windows reserve nothing.</summary>
    public static int GetSafeAreaOffset() => 0;

    void CalcuateAndSetBannerPosition()
    {
        // Example for a phone at 96 dpi with a screen of 1920 x 1080: the scale is .75, so the
        // banner is 240 x 37 and x is 960 - 120 = 840. Bottom gives y = 1080 - 37 - 0 = 1043, and
        // the middle gives 540 - 18 = 522.
        var (screenWidth, screenHeight, width, height) = (GetScreenWidthPoints(), GetScreenHeightPoints(), GetBannerWidth(), GetBannerHeight());
        var x = screenWidth / 2 - width / 2;
        // y is the distance of the banner's upper edge from the top of the screen, so it grows
        // downwards.
        var y = bannerPosition switch
        {
            BannerPosition.Bottom => screenHeight - height - GetSafeAreaOffset(),
            BannerPosition.Top => 0,
            _ => screenHeight / 2 - height / 2,
        };
        const string me = nameof(QADEUIBannerManager);
        EngineLog.Info(FormattableString.Invariant($"{me}: Screen DPI {Device.ScreenDpi}"));
        EngineLog.Info(FormattableString.Invariant($"{me}: banner (w = {width}, h = {height})"));
        EngineLog.Info(FormattableString.Invariant($"{me}: screen size: (w = {screenWidth}, h = {screenHeight})"));
        EngineLog.Info(FormattableString.Invariant($"{me}: banner frame: (x = {x}, y = {y}, w = {width}, h = {height})"));
        Ads.SetBannerPosition(SlotName, x, y, width, height);
    }

    /// <summary>Places the banner again whenever the window changes its size, which corresponds to rotating a phone.</summary>
    IEnumerator MonitorScreenOrientationChange()
    {
        // Create has just placed the banner for the current size, so that size is the reference.
        // The loop has no end of its own; it runs until Dispose stops the routine.
        for (var before = ScreenSize;;)
        {
            yield return pause;
            if (ScreenSize == before) continue;
            // Remembered so that one change leads to one placement and not to one in each pass.
            before = ScreenSize;
            CalcuateAndSetBannerPosition();
        }
    }

    static (int, int) ScreenSize => (GetScreenWidthPoints(), GetScreenHeightPoints());

    // ---- Events of the ad library ----

    protected override void Subscribe(QADEManager ads)
    {
        // Each handler added here needs its counterpart in Unsubscribe, or it would stay attached
        // after the panel is disabled and run twice after the panel is enabled again.
        ads.OnBannerAdClicked += HandleAdClicked;
        ads.OnBannerAdDisplayed += HandleAdDisplayed;
        ads.OnBannerAdFailedToDisplay += HandleAdFailedToDisplay;
        ads.OnBannerAdFailedMemoryThreshold += HandleAdFailedMemoryThreshold;
    }

    protected override void Unsubscribe(QADEManager ads)
    {
        ads.OnBannerAdClicked -= HandleAdClicked;
        ads.OnBannerAdDisplayed -= HandleAdDisplayed;
        ads.OnBannerAdFailedToDisplay -= HandleAdFailedToDisplay;
        ads.OnBannerAdFailedMemoryThreshold -= HandleAdFailedMemoryThreshold;
    }

    void HandleAdClicked(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdClicked", "Ad clicked.");
    void HandleAdDisplayed(object? sender, EventArgs e) => HandleEvent(sender, "HandleOnAdDisplayed", "Ad displayed.");
    void HandleAdFailedToDisplay(object? sender, EventArgs e) => HandleEvent(sender, "HandleAdFailedToDisplay", "Ad failed to display.");
    void HandleAdFailedMemoryThreshold(object? sender, AdEventArgs e) => HandleEvent(sender, "HandleAdFailedMemoryThreshold", $"Ad failed to display: low memory at '{e.Stage}'");
}

/*
 * Shows ad records from "Entities/Ads" one at a time, each in a fresh clone of an AdView template.
 * Show does this for all three scenes and keeps the current view in `shown`, which the steps about
 * the remaining time use. The derived scenes only replace the steps: one widens the window first,
 * the other uses the banner template.
 */
using Quarro.Ads.Engine.Desktop;
using Tallowmere.App;
using Vessel;
using Vessel.Drawing;

namespace VisualTests.Ads;

/// <summary>The full-screen ads of all shops, and the candle that shows the remaining time.</summary>
public class ShopAds : VisualScene
{
    AdView? shown;

    protected override void Furnish()
    {
        GameScene.Enter(Scene);
        Screen = Scene.Add(Canvas.Make("Ads shown").Object);
    }

    protected override void Build()
    {
        Step("an ad opens", () => Show(AdView.FullScreen, Content.Text("Entities/Ads/e_ad_the_last_page")!, 15, pays: true), .15);
        // The 6 skips "/e_ad_", so "Entities/Ads/e_ad_the_last_page" gives a step named
        // "the_last_page".
        foreach (var (path, record) in Content.TextsBelow("Entities/Ads")) Step(path[(path.LastIndexOf('/') + 6)..], () => Show(AdView.FullScreen, record, 15, pays: true), .8);
        // Works on the ad that the last step of the loop has opened, so it cannot run first.
        Step("nine seconds left", () => shown!.ShowSecondsLeft(9), 3);
        Step("time is over", () => shown!.ShowSecondsLeft(0), .6);
        Step("an ad without a reward", () => Show(AdView.FullScreen, Content.Text("Entities/Ads/e_ad_crumb_and_ember")!, 5, pays: false), .8);
    }

    protected void Show(string template, string record, float seconds, bool pays)
    {
        // The previous ad goes at once, so that two never overlap; on the first call there is
        // none.
        shown?.Object.DestroyNow();
        shown = Content.Template(template)!.Clone(Screen).Get<AdView>()!;
        shown.Present(record, seconds, pays);
    }
}

/// <summary>The full-screen ads in a window that is wider than high.</summary>
public sealed class WideShopAds : ShopAds
{
    protected override void Build()
    {
        // Set before the inherited steps are added, so that all of them run in the wide window.
        Scene.ScreenSize = new(1600, 900);
        base.Build();
    }
}

/// <summary>The banners below the game.</summary>
public sealed class ShopBanners : ShopAds
{
    protected override void Build()
    {
        foreach (var (path, record) in Content.TextsBelow("Entities/Ads")) Step(path[(path.LastIndexOf('/') + 6)..], () => Show(AdView.Banner, record, 0, pays: false), .2);
        Step("in a wide window", () => Scene.ScreenSize = new(1600, 900), .2);
    }
}

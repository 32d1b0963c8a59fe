/*
 * Takes a full-screen ad from loading to closing, and reports its progress to the game. Load and
 * Show act after the slot's delay. PutUp then claims house.Shown, which lets one such ad be up at
 * a time, and Burn counts down with the house's time. Close answers according to the time left,
 * while Destroy takes the ad down without an answer. An attempt to display uses up the load, even
 * if it fails.
 */
using Vessel;
using Vessel.Input;
using static Quarro.Ads.Engine.Desktop.DesktopAdLibrary;

namespace Quarro.Ads.Engine.Desktop;

/// <summary>An ad over the whole screen: loading, waiting to be shown, shown.</summary>
sealed class FullScreenSpot(AdHouse house, string kind, string slot) : Numbered
{
    public const string Rewarded = nameof(Rewarded);

    /// <summary>How long the candle burns, for those who are paid and for others.</summary>
    const float rewardedSeconds = 15, usualSeconds = 5;

    bool isLoading, isWanted, isOver;
    string? surface;
    AdView? view;
    float left;

    public bool HasLoaded { get; private set; }

    bool Pays => kind == Rewarded;

    public void Load()
    {
        if (isLoading || isOver) return;
        isLoading = true;
        house.After(slot, () =>
        {
            isLoading = false;
            if (isOver) return;
            HasLoaded = !AdHouse.Is(slot, "_nofill") && house.Records.Count > 0;
            Tell(HasLoaded ? "Loaded" : "FailedToLoad", "");
            if (HasLoaded && isWanted) PutUp();
            // Cleared after a failed load too, so that a later load does not put up an ad unasked.
            isWanted = false;
        });
    }

    /// <summary>Whoever is paid for it waits until it has loaded. Others have gone on by then.</summary>
    public void Show(string? surfaceName)
    {
        surface = surfaceName;
        if (isOver || view.Exists() || AdHouse.Is(slot, "_silent")) return;
        if (HasLoaded) house.After(slot, PutUp);
        else if (Pays)
        {
            // If a load is already running, Load returns at once, and the running one finds this
            // flag when it ends.
            isWanted = true;
            Load();
        }
        else house.After(slot, () => Tell("FailedToDisplay"));
    }

    public void Destroy()
    {
        isOver = true;
        TakeDown();
    }

    void PutUp()
    {
        if (isOver || view.Exists()) return;
        HasLoaded = false;
        left = Pays ? rewardedSeconds : usualSeconds;
        view = AdHouse.Is(slot, "_fails") || house.Shown is not null ? null : house.PutUp(AdView.FullScreen, left, Pays);
        if (view is null)
        {
            Tell("FailedToDisplay");
            return;
        }
        house.Shown = this;
        view.Pressed += () => Tell("Clicked");
        view.Closed += Close;
        view.Object.Add<InputCover>(cover => (cover.Order, cover.Escaped) = (InputCover.OverMenus, Close));
        house.Passed += Burn;
        Tell("Displayed");
    }

    void Burn(float seconds)
    {
        // An ad that has ended stays up, and must not be credited again in each following frame.
        if (left <= 0 || view is null) return;
        left = Math.Max(0, left - seconds);
        view.Burn(left);
        // Comparing with exactly 0 works because of Math.Max: with 0.01 seconds left, a frame of
        // 0.016 gives 0, not -0.006.
        if (left == 0 && Pays) house.Credit(slot, surface);
    }

    void Close()
    {
        if (!view.Exists()) return;
        // Leaves the remaining time as it is, because the answers below depend on it.
        TakeDown();
        if (!Pays && left > 0) house.Answer($"On{kind}AdSkipped", FormattableString.Invariant($"{hashCode()}"));
        if (Pays) house.Answer("OnRewardedAdDismissed", FormattableString.Invariant($"{hashCode()}:{(left == 0 ? 1 : 0)}:{surface}"));
        else Tell("Dismissed");
    }

    void TakeDown()
    {
        // Destroy also comes here when no ad is up. Removing a handler that was not added does
        // nothing, and Shown is cleared only if it is this ad, as another may be on the screen.
        house.Passed -= Burn;
        if (house.Shown == this) house.Shown = null;
        view.OrNull()?.Leave();
        view = null;
    }

    void Tell(string what) => Tell(what, surface ?? "");

    void Tell(string what, string field) => house.Answer($"On{kind}Ad{what}", FormattableString.Invariant($"{hashCode()}:{field}"));
}

/*
 * Simulates one full-screen ad by queueing the messages a real one would send. Load and Show start
 * their work through network.After; Display then opens the view, claims network.Shown so that one
 * full-screen ad is visible at a time, and lets CountDown follow the network's clock. Close and
 * Destroy both end in RemoveView, which releases that claim and the clock.
 */
using Vessel;
using Vessel.Input;
using static Quarro.Ads.Engine.Desktop.DesktopAdLibrary;

namespace Quarro.Ads.Engine.Desktop;

/// <summary>A full-screen ad, from loading to closing.</summary>
sealed class SimulatedFullScreenAd(SimulatedAdNetwork network, string kind, string slot) : Numbered
{
    public const string Rewarded = nameof(Rewarded);

    /// <summary>The duration of a rewarded ad.</summary>
    const float rewardedSeconds = 15;

    /// <summary>The duration of any other ad.</summary>
    const float usualSeconds = 5;

    bool isLoading;
    bool showWhenLoaded;
    bool isDestroyed;
    string? surface;
    AdView? view;
    float secondsLeft;

    /// <summary>
    /// True from a successful load until Display starts, so each load serves one display attempt.
    /// </summary>
    public bool HasLoaded { get; private set; }

    bool Pays => kind == Rewarded;

    public void Load()
    {
        if (isLoading || isDestroyed) return;
        isLoading = true;
        network.After(slot, () =>
        {
            isLoading = false;
            if (isDestroyed) return;
            HasLoaded = !SimulatedAdNetwork.Simulates(slot, "_nofill") && network.Records.Count > 0;
            SendEvent(HasLoaded ? "Loaded" : "FailedToLoad", "");
            if (HasLoaded && showWhenLoaded) Display();
            // Cleared after a failed load too, or a later plain Load would display the ad unasked.
            showWhenLoaded = false;
        });
    }

    /// <summary>Displays the ad. If it has not loaded yet, a rewarded ad is loaded and then displayed; other ads report a failure.</summary>
    public void Show(string? surfaceName)
    {
        surface = surfaceName;
        if (isDestroyed || view.Exists() || SimulatedAdNetwork.Simulates(slot, "_silent")) return;
        if (HasLoaded) network.After(slot, Display);
        else if (Pays)
        {
            showWhenLoaded = true;
            Load();
        }
        else network.After(slot, () => SendEvent("FailedToDisplay"));
    }

    public void Destroy()
    {
        isDestroyed = true;
        RemoveView();
    }

    void Display()
    {
        if (isDestroyed || view.Exists()) return;
        // Used up even when the display then fails, so the next attempt needs a new Load.
        HasLoaded = false;
        secondsLeft = Pays ? rewardedSeconds : usualSeconds;
        view = SimulatedAdNetwork.Simulates(slot, "_fails") || network.Shown is not null ? null : network.Display(AdView.FullScreen, secondsLeft, Pays);
        if (view is null)
        {
            SendEvent("FailedToDisplay");
            return;
        }
        network.Shown = this;
        view.Pressed += () => SendEvent("Clicked");
        view.Closed += Close;
        view.Object.Add<InputCover>(cover => (cover.Order, cover.Escaped) = (InputCover.OverMenus, Close));
        network.TimePassed += CountDown;
        SendEvent("Displayed");
    }

    void CountDown(float seconds)
    {
        if (secondsLeft <= 0 || view is null) return;
        // Clamping to exactly 0 makes the equality tests here and in Close reliable. The guard
        // above then stops further ticks, so a display is credited once.
        secondsLeft = Math.Max(0, secondsLeft - seconds);
        view.ShowSecondsLeft(secondsLeft);
        if (secondsLeft == 0 && Pays) network.Credit(slot, surface);
    }

    void Close()
    {
        if (!view.Exists()) return;
        RemoveView();
        // RemoveView leaves secondsLeft alone, so it still tells how the ad ended. A usual ad
        // closed after 2 of 5 seconds sends Skipped and then Dismissed; a rewarded ad closed after
        // 10 of 15 sends one message with 0.
        if (!Pays && secondsLeft > 0) network.QueueMessage($"On{kind}AdSkipped", FormattableString.Invariant($"{hashCode()}"));
        if (Pays) network.QueueMessage("OnRewardedAdDismissed", FormattableString.Invariant($"{hashCode()}:{(secondsLeft == 0 ? 1 : 0)}:{surface}"));
        else SendEvent("Dismissed");
    }

    void RemoveView()
    {
        network.TimePassed -= CountDown;
        if (network.Shown == this) network.Shown = null;
        view.OrNull()?.Close();
        view = null;
    }

    void SendEvent(string what) => SendEvent(what, surface ?? "");

    void SendEvent(string what, string field) => network.QueueMessage($"On{kind}Ad{what}", FormattableString.Invariant($"{hashCode()}:{field}"));
}

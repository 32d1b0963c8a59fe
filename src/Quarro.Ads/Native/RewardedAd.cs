namespace Quarro.Ads.Engine;

/// <summary>A full-screen ad that rewards the player for watching it.</summary>
public sealed class RewardedAd : AdBase
{
    public enum NativeMessageType { AdLoaded, AdDisplayed, AdClicked, AdDismissed, AdFailedToDisplay, AdFailedToLoad, AdFailedMemoryThreshold }

    static readonly WeakReferenceMap<RewardedAd> existingRewardeds = new();

    public RewardedAd(string? slotName) : base(slotName, NativeInterface.CreateRewardedAd(slotName)) => existingRewardeds.Add(Handle, this);

    public event EventHandler<RewardedAdEventArgs>? AdDisplayed;
    public event EventHandler<RewardedAdEventArgs>? AdClicked;
    public event EventHandler<RewardedAdEventArgs>? AdFailedToDisplay;
    public event EventHandler<RewardedAdEventArgs>? AdFailedMemoryThreshold;
    public event EventHandler<RewardedAdEventArgs>? AdDismissedWithResult;

    public bool Available => NativeInterface.RewardedAdIsAvailable(Handle);

    /// <summary>The reward for watching the ad; null when the library does not name one.</summary>
    public Reward? Reward => NativeInterface.RewardedAdReward(Handle) is var reward && reward == default ? null : Reward.FindOrCreateReward(reward);

    /// <inheritdoc cref="InterstitialAd.OfferImageUrl"/>
    public string? OfferImageUrl => NativeInterface.RewardedAdOfferImageUrl(Handle);

    public void Precache() => NativeInterface.PrecacheRewardedAd(Handle);

    public void Show() => NativeInterface.ShowRewardedAd(Handle);

    public void Show(string? surfaceName) => NativeInterface.ShowRewardedAd(Handle, surfaceName);

    // ---- Reports on how players respond to the offer of the ad ----

    public void DidPrompt(string? surfaceName = null) => NativeInterface.DidPrompt(Handle, surfaceName);
    public void DidPromptAccept(string? surfaceName = null) => NativeInterface.DidPromptAccept(Handle, surfaceName);
    public void DidSurface(string? surfaceName = null) => NativeInterface.DidSurface(Handle, surfaceName);
    public void DidSurfaceClick(string? surfaceName = null) => NativeInterface.DidSurfaceClick(Handle, surfaceName);
    public void DidNotOfferAd() => NativeInterface.DidNotOfferRewardedAd(Handle);

    protected override void Release()
    {
        NativeInterface.DestroyRewardedAd(Handle);
        existingRewardeds.Remove(Handle);
    }

    protected override void OnAdDisplayed(string? surfaceName) => raiseEvent(AdDisplayed, new(surfaceName));
    protected override void OnAdClicked(string? surfaceName) => raiseEvent(AdClicked, new(surfaceName));
    protected override void OnAdFailedToDisplay(string? surfaceName) => raiseEvent(AdFailedToDisplay, new(surfaceName));
    void OnAdDismissedWithResult(bool didReceiveCredit, string? surfaceName) => raiseEvent(AdDismissedWithResult, new(surfaceName, didReceiveCredit));
    void OnAdFailedMemoryThreshold(string? stage, string? surfaceName) => raiseEvent(AdFailedMemoryThreshold, new(surfaceName, stage));

    public static void RaiseEventForNativeMessage(string message, NativeMessageType type)
    {
        var fields = new NativeMessage(message);
        if (fields.Receiver(existingRewardeds, "RewardedAd") is not { } ad) return;
        switch (type)
        {
            case NativeMessageType.AdLoaded: ad.OnAdLoaded(); break;
            case NativeMessageType.AdDisplayed: ad.OnAdDisplayed(fields[1]); break;
            case NativeMessageType.AdClicked: ad.OnAdClicked(fields[1]); break;
            case NativeMessageType.AdDismissed: ad.OnAdDismissedWithResult(fields[1] == "1", fields[2]); break;
            case NativeMessageType.AdFailedToDisplay: ad.OnAdFailedToDisplay(fields[1]); break;
            case NativeMessageType.AdFailedToLoad: ad.OnAdFailedToLoad(); break;
            case NativeMessageType.AdFailedMemoryThreshold: ad.OnAdFailedMemoryThreshold(fields[1], fields[2]); break;
        }
    }
}

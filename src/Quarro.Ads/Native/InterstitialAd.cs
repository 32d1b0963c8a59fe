/*
 * Wraps one full-screen ad of the native library. The constructor creates the library's object and
 * registers the ad under its handle; the game can then call Precache, and Show once Available is
 * true. The outcome comes back as a message, for which RaiseEventForNativeMessage finds the ad in
 * existingInterstitials and calls the handler that raises the event.
 */
namespace Quarro.Ads.Engine;

/// <summary>A full-screen ad that is shown between two levels.</summary>
public sealed class InterstitialAd : AdBase
{
    public enum NativeMessageType { AdLoaded, AdDisplayed, AdClicked, AdDismissed, AdSkipped, AdFailedToDisplay, AdFailedToLoad, AdFailedMemoryThreshold }

    static readonly WeakReferenceMap<InterstitialAd> existingInterstitials = new();

    /// <summary>
    /// A null slot name, or a library that has not been started, gives an empty handle. Then
    /// Available is false, OfferImageUrl is null, and Precache and Show do nothing.
    /// </summary>
    public InterstitialAd(string? slotName) : base(slotName, NativeInterface.CreateInterstitialAd(slotName)) => existingInterstitials.Add(Handle, this);

    public event EventHandler? AdSkipped;
    public event EventHandler<InterstitialAdEventArgs>? AdDisplayed;
    public event EventHandler<InterstitialAdEventArgs>? AdClicked;
    public event EventHandler<InterstitialAdEventArgs>? AdFailedToDisplay;
    public event EventHandler<InterstitialAdEventArgs>? AdFailedMemoryThreshold;
    public event EventHandler<InterstitialAdEventArgs>? AdDismissed;

    public bool Available => NativeInterface.InterstitialAdIsAvailable(Handle);

    /// <summary>The URL of an image with which the game can offer the ad; null when there is none.</summary>
    public string? OfferImageUrl => NativeInterface.InterstitialAdOfferImageUrl(Handle);

    public void Precache() => NativeInterface.PrecacheInterstitialAd(Handle);

    public void Show() => NativeInterface.ShowInterstitialAd(Handle);

    public void Show(string? surfaceName) => NativeInterface.ShowInterstitialAd(Handle, surfaceName);

    protected override void Release()
    {
        NativeInterface.DestroyInterstitialAd(Handle);
        // Messages find the ad through this map, so the entry has to go together with the
        // library's object.
        existingInterstitials.Remove(Handle);
    }

    protected override void OnAdDisplayed(string? surfaceName) => raiseEvent(AdDisplayed, new(surfaceName));
    protected override void OnAdClicked(string? surfaceName) => raiseEvent(AdClicked, new(surfaceName));
    protected override void OnAdFailedToDisplay(string? surfaceName) => raiseEvent(AdFailedToDisplay, new(surfaceName));
    void OnAdDismissed(string? surfaceName) => raiseEvent(AdDismissed, new(surfaceName));
    void OnAdSkipped() => raiseEvent(AdSkipped);
    /// <summary>
    /// The message gives the stage before the surface name, but the event arguments take the
    /// surface name first, so the two change places here.
    /// </summary>
    void OnAdFailedMemoryThreshold(string? stage, string? surfaceName) => raiseEvent(AdFailedMemoryThreshold, new(surfaceName, stage));

    public static void RaiseEventForNativeMessage(string message, NativeMessageType type)
    {
        var fields = new NativeMessage(message);
        // A message for which no registered ad is found is dropped.
        if (fields.Receiver(existingInterstitials, "InterstitialAd") is not { } ad) return;
        switch (type)
        {
            // Loading is not tied to a place in the game, so OnAdLoaded and OnAdFailedToLoad, both
            // inherited, get no surface name.
            case NativeMessageType.AdLoaded: ad.OnAdLoaded(); break;
            case NativeMessageType.AdDisplayed: ad.OnAdDisplayed(fields[1]); break;
            case NativeMessageType.AdClicked: ad.OnAdClicked(fields[1]); break;
            case NativeMessageType.AdDismissed: ad.OnAdDismissed(fields[1]); break;
            case NativeMessageType.AdSkipped: ad.OnAdSkipped(); break;
            case NativeMessageType.AdFailedToDisplay: ad.OnAdFailedToDisplay(fields[1]); break;
            case NativeMessageType.AdFailedToLoad: ad.OnAdFailedToLoad(); break;
            case NativeMessageType.AdFailedMemoryThreshold: ad.OnAdFailedMemoryThreshold(fields[1], fields[2]); break;
        }
    }
}

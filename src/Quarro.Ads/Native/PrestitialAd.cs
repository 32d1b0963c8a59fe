namespace Quarro.Ads.Engine;

/// <summary>A full-screen ad that is shown before the game starts.</summary>
public sealed class PrestitialAd : AdEventBase
{
    public enum NativeMessageType { AdLoaded, AdDisplayed, AdClicked, AdDismissed, AdSkipped, AdFailedToDisplay, AdFailedToLoad, AdFailedMemoryThreshold }

    static readonly WeakReferenceMap<PrestitialAd> existingPrestitials = new();

    public PrestitialAd(string? slotName) : base(slotName, NativeInterface.CreatePrestitialAd(slotName)) => existingPrestitials.Add(Handle, this);

    public event EventHandler? AdLoaded;
    public event EventHandler? AdDismissed;
    public event EventHandler? AdSkipped;
    public event EventHandler? AdFailedToLoad;

    public bool Available => NativeInterface.PrestitialAdIsAvailable(Handle);

    public void Precache() => NativeInterface.PrecachePrestitialAd(Handle);

    /// <summary>Shows the ad if it has loaded; otherwise does nothing.</summary>
    public void Show() => NativeInterface.ShowPrestitialAdIfAvailable(Handle);

    protected override void Release()
    {
        NativeInterface.DestroyPrestitialAd(Handle);
        existingPrestitials.Remove(Handle);
    }

    public static void RaiseEventForNativeMessage(string message, NativeMessageType type)
    {
        var fields = new NativeMessage(message);
        if (fields.Receiver(existingPrestitials, "PrestitialAd") is not { } ad) return;
        switch (type)
        {
            case NativeMessageType.AdLoaded: ad.raiseEvent(ad.AdLoaded); break;
            case NativeMessageType.AdDisplayed: ad.OnAdDisplayed(); break;
            case NativeMessageType.AdClicked: ad.OnAdClicked(); break;
            case NativeMessageType.AdDismissed: ad.raiseEvent(ad.AdDismissed); break;
            case NativeMessageType.AdSkipped: ad.raiseEvent(ad.AdSkipped); break;
            case NativeMessageType.AdFailedToDisplay: ad.OnAdFailedToDisplay(); break;
            case NativeMessageType.AdFailedToLoad: ad.raiseEvent(ad.AdFailedToLoad); break;
            case NativeMessageType.AdFailedMemoryThreshold: ad.OnAdFailedMemoryThreshold(fields[1]); break;
        }
    }
}

namespace Quarro.Ads.Engine;

/// <summary>An ad on a strip of the screen, beside the game.</summary>
public sealed class BannerAd : AdEventBase
{
    public enum NativeMessageType { AdDisplayed, AdClicked, AdFailedToDisplay, AdFailedMemoryThreshold }

    /// <summary>Passed in place of a width to let the library choose it.</summary>
    public const int DefaultMaxAdWidth = -1;

    /// <summary>Passed in place of a height to let the library choose it.</summary>
    public const int DefaultMaxAdHeight = -1;

    static readonly WeakReferenceMap<BannerAd> existingBanners = new();

    public BannerAd(string? slotName) : this(slotName, DefaultMaxAdWidth, DefaultMaxAdHeight) { }

    public BannerAd(string? slotName, int maxAdWidth, int maxAdHeight) : base(slotName, NativeInterface.CreateBannerAd(slotName, maxAdWidth, maxAdHeight)) =>
        existingBanners.Add(Handle, this);

    /// <summary>Sets the position and size in pixels, from the upper left corner of the screen.</summary>
    public void SetPosition(int x, int y, int width, int height) => NativeInterface.SetBannerAdPosition(Handle, x, y, width, height);

    public void Show() => NativeInterface.ShowBannerAd(Handle);

    public void Hide() => NativeInterface.HideBannerAd(Handle);

    protected override void Release()
    {
        NativeInterface.DestroyBannerAd(Handle);
        existingBanners.Remove(Handle);
    }

    public static void RaiseEventForNativeMessage(string message, NativeMessageType type)
    {
        var fields = new NativeMessage(message);
        if (fields.Receiver(existingBanners, "bannerAd") is not { } ad) return;
        switch (type)
        {
            case NativeMessageType.AdDisplayed: ad.OnAdDisplayed(); break;
            case NativeMessageType.AdClicked: ad.OnAdClicked(); break;
            case NativeMessageType.AdFailedToDisplay: ad.OnAdFailedToDisplay(); break;
            case NativeMessageType.AdFailedMemoryThreshold: ad.OnAdFailedMemoryThreshold(fields[1]); break;
        }
    }
}

using static Quarro.Ads.Engine.NativeInterface;

namespace Quarro.Ads.Engine;

/// <summary>An ad for one slot, with its native object. Dispose it after use; it then raises no more events.</summary>
public abstract class SlotAd(string? slotName, NativeHandle handle) : IDisposable
{
    public string? SlotName => slotName;

    public bool IsDisposed { get; private set; }

    /// <summary>The native object. Empty when the library did not create one: the ad's operations then do nothing.</summary>
    public NativeHandle Handle => handle;

    public void Dispose()
    {
        if (IsDisposed) return;
        IsDisposed = true;
        Release();
        GC.SuppressFinalize(this);
    }

    /// <summary>Destroys the native object, and removes this ad from the map in which messages find it.</summary>
    protected abstract void Release();

    ~SlotAd() => Logger.LogWarning($"Dispose() has not been called.  This {GetType().Name} object is leaking.");

    protected void raiseEvent(EventHandler? handler)
    {
        if (!IsDisposed) handler?.Invoke(this, EventArgs.Empty);
    }

    protected void raiseEvent<T>(EventHandler<T>? handler, T told) where T : EventArgs
    {
        if (!IsDisposed) handler?.Invoke(this, told);
    }
}

/// <summary>The common base of banners and prestitials, whose events do not contain the place in the game from which the ad is shown.</summary>
public abstract class AdEventBase(string? slotName, NativeHandle handle) : SlotAd(slotName, handle)
{
    public event EventHandler? AdDisplayed;
    public event EventHandler? AdClicked;
    public event EventHandler? AdFailedToDisplay;
    public event EventHandler<AdEventArgs>? AdFailedMemoryThreshold;

    protected virtual void OnAdDisplayed() => raiseEvent(AdDisplayed);
    protected virtual void OnAdClicked() => raiseEvent(AdClicked);
    protected virtual void OnAdFailedToDisplay() => raiseEvent(AdFailedToDisplay);
    protected virtual void OnAdFailedMemoryThreshold(string stage) => raiseEvent(AdFailedMemoryThreshold, new() { Stage = stage });
}

/// <summary>The common base of interstitials and rewarded ads, whose events contain the place in the game (the surface) from which the ad is shown.</summary>
public abstract class AdBase(string? slotName, NativeHandle handle) : SlotAd(slotName, handle)
{
    public event EventHandler? AdLoaded;
    public event EventHandler? AdFailedToLoad;

    protected virtual void OnAdLoaded() => raiseEvent(AdLoaded);
    protected virtual void OnAdFailedToLoad() => raiseEvent(AdFailedToLoad);
    protected abstract void OnAdDisplayed(string? surfaceName);
    protected abstract void OnAdClicked(string? surfaceName);
    protected abstract void OnAdFailedToDisplay(string? surfaceName);
}

public class AdEventArgs : EventArgs
{
    /// <summary>What the library was doing when it ran out of memory.</summary>
    public string? Stage { get; init; }
}

public class InterstitialAdEventArgs(string? surfaceName) : AdEventArgs
{
    public InterstitialAdEventArgs(string? surfaceName, string? stage) : this(surfaceName) => Stage = stage;

    /// <summary>The place in the game from which the ad was shown; null when none was given.</summary>
    public string? SurfaceName { get; } = surfaceName is "" ? null : surfaceName;
}

public class RewardedAdEventArgs(string? surfaceName) : InterstitialAdEventArgs(surfaceName)
{
    public RewardedAdEventArgs(string? surfaceName, string? stage) : this(surfaceName) => Stage = stage;
    public RewardedAdEventArgs(string? surfaceName, bool didReceiveCredit) : this(surfaceName) => DidReceiveCredit = didReceiveCredit;

    /// <summary>Whether the player has watched the ad long enough for a reward.</summary>
    public bool DidReceiveCredit { get; }
}

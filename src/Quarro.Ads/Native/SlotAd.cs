using static Quarro.Ads.Engine.NativeInterface;

namespace Quarro.Ads.Engine;

/// <summary>An ad of one slot, with the native object that does the work. It is used until it is disposed; then nobody hears of it any more.</summary>
public abstract class SlotAd(string? slotName, NativeHandle handle) : IDisposable
{
    public string? SlotName => slotName;

    public bool IsDisposed { get; private set; }

    /// <summary>Empty when the library has given no object: then nothing that is asked of the ad does anything.</summary>
    public NativeHandle Handle => handle;

    public void Dispose()
    {
        if (IsDisposed) return;
        IsDisposed = true;
        Release();
        GC.SuppressFinalize(this);
    }

    /// <summary>Ends the native object, and leaves the map by which messages find this one.</summary>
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

/// <summary>What banners and prestitials have in common: they know nothing of the place in the game from which they are shown.</summary>
public abstract class AdEventBase(string? slotName, NativeHandle handle) : SlotAd(slotName, handle)
{
    public event EventHandler? AdDisplayed, AdClicked, AdFailedToDisplay;
    public event EventHandler<AdEventArgs>? AdFailedMemoryThreshold;

    protected virtual void OnAdDisplayed() => raiseEvent(AdDisplayed);
    protected virtual void OnAdClicked() => raiseEvent(AdClicked);
    protected virtual void OnAdFailedToDisplay() => raiseEvent(AdFailedToDisplay);
    protected virtual void OnAdFailedMemoryThreshold(string stage) => raiseEvent(AdFailedMemoryThreshold, new() { Stage = stage });
}

/// <summary>What interstitials and rewarded ads have in common: they are told the place in the game, its surface, from which they are shown.</summary>
public abstract class AdBase(string? slotName, NativeHandle handle) : SlotAd(slotName, handle)
{
    public event EventHandler? AdLoaded, AdFailedToLoad;

    protected virtual void OnAdLoaded() => raiseEvent(AdLoaded);
    protected virtual void OnAdFailedToLoad() => raiseEvent(AdFailedToLoad);
    protected abstract void OnAdDisplayed(string? surfaceName);
    protected abstract void OnAdClicked(string? surfaceName);
    protected abstract void OnAdFailedToDisplay(string? surfaceName);
}

public class AdEventArgs : EventArgs
{
    /// <summary>What the library was doing when the memory ran out.</summary>
    public string? Stage { get; init; }
}

public class InterstitialAdEventArgs(string? surfaceName) : AdEventArgs
{
    public InterstitialAdEventArgs(string? surfaceName, string? stage) : this(surfaceName) => Stage = stage;

    /// <summary>Null when the ad was shown from nowhere in particular.</summary>
    public string? SurfaceName { get; } = surfaceName is "" ? null : surfaceName;
}

public class RewardedAdEventArgs(string? surfaceName) : InterstitialAdEventArgs(surfaceName)
{
    public RewardedAdEventArgs(string? surfaceName, string? stage) : this(surfaceName) => Stage = stage;
    public RewardedAdEventArgs(string? surfaceName, bool didReceiveCredit) : this(surfaceName) => DidReceiveCredit = didReceiveCredit;

    /// <summary>Whether it was watched for as long as it takes.</summary>
    public bool DidReceiveCredit { get; }
}

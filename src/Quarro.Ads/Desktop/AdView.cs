using Vessel;

namespace Quarro.Ads.Engine.Desktop;

/// <summary>How an ad looks. The game has a template with one for each of the two paths: it knows how its town looks.</summary>
public abstract class AdView : Component
{
    public const string FullScreen = "Prefabs/Ads/FullScreenAd", Banner = "Prefabs/Ads/BannerAd";

    /// <summary>The player has pressed the ad itself, or what closes it.</summary>
    public event Action? Pressed, Closed;

    /// <param name="record">Who advertises, and how.</param>
    /// <param name="seconds">How long the ad lasts; 0 for as long as one likes.</param>
    /// <param name="pays">Whether something waits at its end.</param>
    public abstract void Present(string record, float seconds, bool pays);

    /// <summary>Shows how much of its time is left. At 0 it is over, and stays until the player closes it.</summary>
    public virtual void Burn(float secondsLeft) { }

    /// <summary>Goes, and takes its time for it. Nobody hears of it any more.</summary>
    public virtual void Leave() => Object.Destroy();

    public void OnPressed() => Pressed?.Invoke();

    public void OnClosed() => Closed?.Invoke();
}

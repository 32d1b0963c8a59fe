using Vessel;

namespace Quarro.Ads.Engine.Desktop;

/// <summary>Displays an ad. The game has two templates with such a component: <see cref="FullScreen"/> and <see cref="Banner"/>.</summary>
public abstract class AdView : Component
{
    public const string FullScreen = "Prefabs/Ads/FullScreenAd";
    public const string Banner = "Prefabs/Ads/BannerAd";

    /// <summary>Raised when the player clicks the ad.</summary>
    public event Action? Pressed;

    /// <summary>Raised when the player closes the ad.</summary>
    public event Action? Closed;

    /// <param name="record">The ad's record in the content.</param>
    /// <param name="seconds">The duration of the ad; 0 for no limit.</param>
    /// <param name="pays">Whether the player gets a reward at the end.</param>
    public abstract void Present(string record, float seconds, bool pays);

    /// <summary>Displays the remaining time. At 0 the ad has ended, but stays until the player closes it.</summary>
    public virtual void ShowSecondsLeft(float secondsLeft) { }

    /// <summary>Removes the ad, possibly after an animation.</summary>
    public virtual void Close() => Object.Destroy();

    public void OnPressed() => Pressed?.Invoke();

    public void OnClosed() => Closed?.Invoke();
}

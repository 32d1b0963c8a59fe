using Vessel;

namespace Quarro.Ads.Engine.Integration;

/// <summary>The one way to the ad engine: an object in the scene, where there is one.</summary>
public abstract class QADEManager : Component
{
    /// <summary>Null without an ad engine.</summary>
    public static QADEManager? Instance { get; protected set; }

    /// <summary>Raised when a library has started, with whatever it says.</summary>
    public abstract event Action<AdsRunner.SDK, string?>? OnSDKInitialized;

    public abstract bool IsInitialized { get; }

    /// <param name="clientID">The kind of device.</param>
    public abstract void InitializeSDK(int clientID, string? appID);

    public abstract void Pause();
    public abstract void Resume();
    public abstract void SetDevelopmentModeEnabled(bool enabled);
    public abstract void SetUserPlayerId(string playerId);
    public abstract void SetUserAuthInfo(string snId, string snQId, string? snAuthToken);
}

/*
 * On start, gets the ad manager, sets its targeting parameter and settings, and initialises it
 * with the client ID for a tablet or a phone. An exception in any of these steps is logged and
 * ends the sequence there.
 */
using Quarro.Ads.Engine;
using Quarro.Ads.Engine.DebugMenu;
using Quarro.Ads.Engine.Integration;
using Quarro.Core.Platform;
using Vessel;

namespace Tallowmere.Util.TestScenes;

/// <summary>Starts the ad engine without the rest of the game, and logs when it is initialised.</summary>
public sealed class TestDemo : Component
{
    QADEManager? qadeInstance;

    protected override void OnStarted()
    {
        try
        {
            qadeInstance = QADEManager.Instance ?? throw new InvalidOperationException("There is no ad engine in the scene.");
            qadeInstance.AddTargetingParameter("client.mediator", "mopub");
            QADEUISettingsManager.SetSettingsFromPrefs();
            // Subscribed before initialisation starts, so that an event raised during that call is
            // not missed.
            qadeInstance.OnSDKInitialized += OnSDKInitialized;
            qadeInstance.InitializeSDK((int)(Device.IsTablet ? ClientId.AndroidTablet : ClientId.AndroidPhone));
        }
        catch (Exception failure) { EngineLog.Error($"{failure}"); }
    }

    /// <summary>
    /// The field is still null if no manager was found; then there is nothing to unsubscribe.
    /// </summary>
    protected override void OnDestroyed() => qadeInstance?.OnSDKInitialized -= OnSDKInitialized;

    void OnSDKInitialized(AdsRunner.SDK sdk, string? message) =>
        EngineLog.Info($"{sdk} Initialized. Message: {message} and IsInitialized: {qadeInstance!.IsInitialized}");
}

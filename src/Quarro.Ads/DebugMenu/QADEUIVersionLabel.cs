using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.Drawing;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>Displays the versions of the ad engine and the game engine on the label of the same object.</summary>
public sealed class QADEUIVersionLabel : Component
{
    protected override void OnStarted()
    {
        var text = $"QADE {QADEManager.Instance?.GetSDKVersion()} Built with Vessel {Device.EngineVersion}";
        Object.Get<Text>()!.Content = text;
        EngineLog.Info(text);
    }
}

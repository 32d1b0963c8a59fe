using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.Drawing;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>Says on the label beside it which versions work together.</summary>
public sealed class QADEUIVersionLabel : Component
{
    protected override void OnStarted()
    {
        var text = $"QADE {QADEManager.Instance?.GetSDKVersion()} Built with Vessel {Device.EngineVersion}";
        Object.Get<Text>()!.Content = text;
        EngineLog.Info(text);
    }
}

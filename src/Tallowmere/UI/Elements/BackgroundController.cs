using Tallowmere.App.Assets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>Shows the background picture of a screen.</summary>
public class BackgroundController : AbstractController
{
    public int priority;

    /// <summary>The content path of the picture.</summary>
    public string image = "";

    public override void FinalizeSetup()
    {
        if (Content.Sprite(image) is { } sprite) Object.Get<Picture>()!.Sprite = sprite;
        else EngineLog.Error("Sprite was null");
    }
}

using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.App;

/// <summary>Slides screens in and out, and ends all animations.</summary>
public partial class AppManager
{
    /// <summary>Slides a screen from one side to another.</summary>
    public static Tween TransitionSceneObject(SceneObject go, UIManager.AnchorPositions from, UIManager.AnchorPositions to)
    {
        var ui = Ready.UIManager;
        go.Transform.Position = ui.GetAnchor(from);
        return ui.Slide(go.Get<UIElement>()!, to);
    }

    public static Tween TransitionSceneObject(SceneObject go, UIManager.AnchorPositions pos) => Ready.UIManager.Slide(go.Get<UIElement>()!, pos);

    static AppManager Ready => singleton ?? throw new ApplicationException("Trying to access singleton AppManager before AppManager is ready");

    /// <summary>
    /// Stops all tweens where they are. Screens and music first jump to their final state, since nothing would continue their transitions. The
    /// parameter has no effect.
    /// </summary>
    public void flip(bool removePage)
    {
        UIManager.CompleteTransitions();
        AudioManager.CompleteFades();
        Scene.Tweens.KillAll();
        UniqueTask.Reset();   // the tweens that would have ended a running task are stopped
    }

    /// <inheritdoc cref="flip"/>
    public void flipBack(bool removePage) => flip(removePage);
}

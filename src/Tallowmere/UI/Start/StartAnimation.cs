using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.UI.Start;

/// <summary>
/// Animates the start screen. The progress bar is a fuse whose flame follows the progress of loading, while the windows of the town
/// light up. When loading is complete, the bar shrinks to a spark, the play button grows from it, and the cat opens its eyes.
/// </summary>
sealed class StartAnimation : Component
{
    /// <summary>How fast the flame approaches the real progress: it covers this share of the distance per second at first.</summary>
    const float FollowSpeed = 5;

    /// <summary>The time in which the screen changes when loading is complete.</summary>
    const float WakingSeconds = .6f;

    /// <summary>The bar whose fill the controller sets to the real progress.</summary>
    [Cloned] internal Picture _progress = null!;
    [Cloned] internal Transform _burnt = null!, _flame = null!;

    [Cloned] internal SceneObject _bar = null!, _play = null!;
    [Cloned] internal TownWindows _windows = null!;

    /// <summary>The objects that are visible while the game loads.</summary>
    [Cloned] internal CanvasGroup _dark = null!;

    /// <summary>The objects that replace them when loading is complete.</summary>
    [Cloned] internal CanvasGroup _bright = null!;

    /// <summary>The town behind the screen. It is disabled while the game loads, so that it does not delay the first frame.</summary>
    internal SceneObject? _behind;

    float shown;       // the progress that the flame shows, from 0 to 1
    float readiness;   // the progress of the change when loading is complete, from 0 to 1
    bool isReady;

    protected override void OnEnabled()
    {
        isReady = false;
        ShowProgress(0);
        ShowReady(0);
    }

    protected override void OnDisabled() => _behind?.SetActive(true);

    protected override void OnUpdate()
    {
        isReady = _play.IsActiveSelf;
        _behind?.SetActive(isReady);

        var seconds = Scene.Clock.UnscaledDelta;
        var goal = isReady ? 1 : _progress.FillAmount;
        if (shown != goal) ShowProgress(Math.Abs(goal - shown) < .002f ? goal : float.Lerp(shown, goal, 1 - MathF.Exp(-FollowSpeed * seconds)));
        if (isReady && readiness < 1) ShowReady(Math.Min(readiness + seconds / WakingSeconds, 1));
    }

    void ShowProgress(float share)
    {
        shown = share;
        var length = _burnt.Size.X;
        _burnt.AnchoredPosition = new((share - 1) * length, 0);
        _flame.AnchoredPosition = _flame.AnchoredPosition with { X = (share - .5f) * length - 6 };
        _windows.Light(share);
    }

    void ShowReady(float share) => (readiness, _dark.Alpha, _bright.Alpha) = (share, 1 - share, share);

    /// <summary>Lets the play button grow from the bar, which has just been deactivated. Called in the same frame, so that neither of them flashes.</summary>
    internal void GrowButton()
    {
        var spark = _bar.Clone(_bar.Parent);
        spark.SetActive(true);
        spark.Transform.ScaleTo(new(.02f, .2f, 1), .22f).Ease(Ease.InQuad);
        spark.Destroy(.22f);   // not a callback of the tween, which a restart would stop
        _play.Transform.LocalScale = new(.1f);
        _play.Transform.ScaleTo(new(1), .45f).Ease(Ease.OutBack).After(.16f);
    }
}

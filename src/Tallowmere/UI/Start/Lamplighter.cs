using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.UI.Start;

/// <summary>
/// Lets the start screen show how far loading is. The bar is a fuse: its flame runs after the progress, and with it the
/// windows of the town light up. When all is ready, the bar shrinks to a spark from which the button grows, and the cat wakes.
/// </summary>
sealed class Lamplighter : Component
{
    const float Haste = 5, WakingSeconds = .6f;

    /// <summary>What the controller fills at once, and what runs after it, which is as long.</summary>
    [Cloned] internal Picture _progress = null!;
    [Cloned] internal Transform _burnt = null!, _flame = null!;

    [Cloned] internal SceneObject _bar = null!, _play = null!;
    [Cloned] internal TownWindows _windows = null!;

    /// <summary>What is only there while the game loads, and what takes its place.</summary>
    [Cloned] internal CanvasGroup _dark = null!, _bright = null!;

    /// <summary>What lies behind the screen. The first picture need not wait for it; when the game can begin, it has to be there.</summary>
    internal SceneObject? _behind;

    float shown, awake;
    bool isReady;

    protected override void OnEnabled()
    {
        isReady = false;
        Burn(0);
        Wake(0);
    }

    protected override void OnDisabled() => _behind?.SetActive(true);

    protected override void OnUpdate()
    {
        if (_play.IsActiveSelf && !isReady) GrowButton();
        isReady = _play.IsActiveSelf;
        _behind?.SetActive(isReady);

        var seconds = Scene.Clock.UnscaledDelta;
        var goal = isReady ? 1 : _progress.FillAmount;
        if (shown != goal) Burn(Math.Abs(goal - shown) < .002f ? goal : float.Lerp(shown, goal, 1 - MathF.Exp(-Haste * seconds)));
        if (isReady && awake < 1) Wake(Math.Min(awake + seconds / WakingSeconds, 1));
    }

    void Burn(float share)
    {
        shown = share;
        var length = _burnt.Size.X;
        _burnt.AnchoredPosition = new((share - 1) * length, 0);
        _flame.AnchoredPosition = _flame.AnchoredPosition with { X = (share - .5f) * length - 6 };
        _windows.Light(share);
    }

    void Wake(float share) => (awake, _dark.Alpha, _bright.Alpha) = (share, 1 - share, share);

    void GrowButton()
    {
        var spark = _bar.Clone(_bar.Parent);
        spark.SetActive(true);
        spark.Transform.ScaleTo(new(.02f, .2f, 1), .22f).Ease(Ease.InQuad);
        spark.Destroy(.22f);   // also when the game begins anew meanwhile
        _play.Transform.LocalScale = new(.1f);
        _play.Transform.ScaleTo(new(1), .45f).Ease(Ease.OutBack).After(.16f);
    }
}

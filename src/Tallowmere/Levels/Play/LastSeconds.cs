using Tallowmere.Rules.Runtime;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>Shows how many seconds the player still has for using bombs after the last word. Replaces the number of words that are left.</summary>
public sealed class LastSeconds : Component
{
    [Cloned] internal SceneObject _words = null!, _seconds = null!;
    [Cloned] internal GameScreenController _screen = null!;

    /// <summary>The object that swells with each second.</summary>
    [Cloned] internal Transform _number = null!;

    int shown;

    protected override void OnUpdate()
    {
        var left = GameState.GetGameState().getCounter("level.secondsLeft");
        if (left == shown) return;
        _words.SetActive(false);
        _seconds.SetActive(true);
        if (left > shown) _screen.RemindOfBombs();   // the countdown has started, or started again after a bomb
        if (left > 0) _screen.SwellBombs();
        if (!Scene.Tweens.IsRunning(_number)) _number.PunchScale(new(.25f), .4f, vibrato: 0);
        shown = left;
    }
}

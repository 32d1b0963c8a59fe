using Tallowmere.Rules.Runtime;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>Briefly enlarges its object in each of the last seconds, and shakes it when the time is up. Does nothing in a level without a time limit.</summary>
public sealed class TimerPuncher : Component
{
    const int LastSeconds = 10;
    int oldTime;

    protected override void OnUpdate()
    {
        var state = GameState.GetGameState();
        var time = state.getCounter("level.time_remaining");
        if (time <= LastSeconds && time != oldTime && state.getCounter("level.maxTime") > 0 && !Scene.Tweens.IsRunning(Transform))
        {
            if (time < 1) Transform.ShakeRotation(1, 10);
            else Transform.PunchScale(new(.4f), .5f, vibrato: 0);
        }
        oldTime = time;
    }
}

/// <summary>Briefly enlarges its object whenever the score rises.</summary>
public sealed class ScorePuncher : Component
{
    int oldScore;

    protected override void OnUpdate()
    {
        var score = GameState.GetGameState().getCounter("level.levelScore");
        if (score > oldScore && !Scene.Tweens.IsRunning(Transform)) Transform.PunchScale(new(.2f), .5f, vibrato: 0);
        oldScore = score;
    }
}

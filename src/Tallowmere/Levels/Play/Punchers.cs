using Tallowmere.Rules.Runtime;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>Lets its object swell with each of the last seconds, and shake when they are over. Without a clock it rests.</summary>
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

/// <summary>Lets its object swell whenever the score grows.</summary>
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

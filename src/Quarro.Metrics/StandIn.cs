using Quarro.Core.Tasks;
using Vessel;

namespace Quarro.Metrics;

/// <summary>How something of the platform answers, which a stand-in takes the place of.</summary>
public enum PlatformAnswer { Given, Refused, Failed, Late, Never }

/// <summary>What the stand-ins have in common: like the real things, they never answer at once.</summary>
static class StandIn
{
    /// <summary>By the kit's clock.</summary>
    public static readonly TimeSpan Lateness = TimeSpan.FromSeconds(30);

    /// <summary>Runs the answer on the main thread, in a later frame.</summary>
    public static void Answer(PlatformAnswer how, Action answer)
    {
        if (how is PlatformAnswer.Never) return;
        if (how is PlatformAnswer.Late) TaskUtil.Delay(Lateness).Callback(_ => answer());
        else NextFrame(answer);
    }

    static void NextFrame(Action answer)
    {
        var asked = Scene.Current.Clock.Frame;
        var frames = TaskUtil.DefaultDispatcher.GenerateHeartBeat()!;
        frames.HeartBeat += Beat;

        void Beat()
        {
            if (Scene.Current.Clock.Frame == asked) return;
            frames.HeartBeat -= Beat;
            answer();
        }
    }
}

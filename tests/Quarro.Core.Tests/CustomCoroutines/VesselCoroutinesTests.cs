/*
 * Tests routines of Coroutines that run on the frames of a Vessel scene, and Vessel routines that
 * wait for them. The tests advance the scene with Frames, and Steps counts how often its routine
 * was resumed, so the count tells how far the routine got.
 */
using System.Collections;
using Quarro.Core.CustomCoroutines;
using Quarro.Core.VesselUtil;
using Vessel.Tests;
using EngineWait = Vessel.Wait;

namespace Quarro.Core.Tests.CustomCoroutines;

public sealed class VesselCoroutinesTests : SceneTest
{
    const string RunnerName = "Vessel Coroutine Runner";

    readonly Coroutines coroutines;
    int steps;

    public VesselCoroutinesTests() => coroutines = new(new VesselThreadDispatcher(), VesselCoroutines.CreateAdapter());

    IEnumerator Steps(params object?[] yielded)
    {
        foreach (var value in yielded)
        {
            yield return value;
            steps++;
        }
    }

    [Fact]
    public void Routines_of_the_kit_can_yield_frames_and_waits_of_the_engine()
    {
        var routine = coroutines.Begin(Steps(null, null, EngineWait.Seconds(1), null))!;
        Frames(1);
        Assert.Equal(1, steps);
        Frames(1);
        Assert.Equal(2, steps);
        // The frames of 0.5 and 0.6 seconds add up to 1.1, so the wait of one second ends only in
        // the second of them.
        Frames(1, seconds: 0.5);
        Assert.Equal(2, steps);
        Frames(1, seconds: 0.6);
        Assert.Equal(3, steps);
        routine.Stop(null);
        Frames(2);
        Assert.Equal(3, steps);
    }

    [Fact]
    public void Routines_of_the_engine_can_wait_for_routines_of_the_kit()
    {
        Assert.False(VesselCoroutines.ToVessel(coroutines, Steps()).MoveNext());
        // The brackets matter: Steps(null) would pass a null array instead of an array with one
        // null.
        var waiting = VesselCoroutines.ToVessel(coroutines, Steps([null]));
        Assert.True(waiting.MoveNext());
        Frames(1);
        Assert.False(waiting.MoveNext());
        Assert.Equal(1, steps);
    }

    [Fact]
    public void Disposing_the_coroutines_removes_their_runner_from_the_scene()
    {
        coroutines.Begin(Steps(null, null));
        Assert.NotNull(Scene.FindByName(RunnerName));
        coroutines.Dispose();
        Frames(2);
        Assert.Null(Scene.FindByName(RunnerName));
        // The two frames would have resumed the routine twice if it were still running.
        Assert.Equal(0, steps);
    }
}

using System.Runtime.CompilerServices;
using Quarro.Authentication.Facebook;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Vessel.Tests;

namespace Quarro.Services.Tests;

/// <summary>Base class of tests that need the engine and the kit's dispatcher. The test runs on the main thread.</summary>
public abstract class EngineTest : SceneTest
{
    protected EngineTest() => Dispatcher = new VesselThreadDispatcher();   // no initializer, which would run before there is a scene

    protected ThreadDispatcherBase Dispatcher { get; }

    public override void Dispose()
    {
        TimeUtil.OverrideDateTimeUtc = null;
        FB.LogOut();   // FB is static and would keep its state for the next test
        FB.SimulatedLogin = null;
        Dispatcher.Dispose();
        base.Dispose();
    }

    /// <summary>Runs frames until the task has ended. Returns its result or throws its exception.</summary>
    protected T Await<T>(Task<T> task, [CallerArgumentExpression(nameof(task))] string what = "") => Polling.Await(task, () => Frames(1, seconds: .001), what);

    /// <summary>Runs frames until a condition is met.</summary>
    protected void Until(Func<bool> reached, [CallerArgumentExpression(nameof(reached))] string what = "") => Polling.Until(reached, () => Frames(1, seconds: 0.001), what);

    /// <summary>Advances the kit's clock, which the test must have set before, and runs two frames so that the kit reacts.</summary>
    protected void Pass(double seconds)
    {
        TimeUtil.OverrideDateTimeUtc += TimeSpan.FromSeconds(seconds);
        Frames(2);
    }
}

using System.Runtime.CompilerServices;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Vessel.Tests;

namespace Quarro.Services.Tests;

/// <summary>A running engine with the kit's parts, the test being its main thread.</summary>
public abstract class EngineTest : SceneTest
{
    protected EngineTest() => Dispatcher = new VesselThreadDispatcher();   // no initializer, which would run before there is a scene

    protected ThreadDispatcherBase Dispatcher { get; }

    public override void Dispose()
    {
        TimeUtil.OverrideDateTimeUtc = null;
        Dispatcher.Dispose();
        base.Dispose();
    }

    /// <summary>Lets frames pass until the task has ended.</summary>
    protected T Await<T>(Task<T> task, [CallerArgumentExpression(nameof(task))] string what = "") => Patience.Await(task, () => Frames(1, seconds: .001), what);

    protected void Until(Func<bool> reached, [CallerArgumentExpression(nameof(reached))] string what = "") => Patience.Until(reached, () => Frames(1, seconds: 0.001), what);

    /// <summary>Moves the kit's clock on, once a test has set it, and lets the kit see that.</summary>
    protected void Pass(double seconds)
    {
        TimeUtil.OverrideDateTimeUtc += TimeSpan.FromSeconds(seconds);
        Frames(2);
    }
}

using System.Diagnostics;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Common;
using Vessel.Tests;

namespace Quarro.Services.Tests;

/// <summary>A running engine with the kit's parts, the test being its main thread.</summary>
public abstract class EngineTest : SceneTest
{
    static readonly TimeSpan patience = TimeSpan.FromSeconds(60);

    protected EngineTest()
    {
        VesselCore.Register();
        VesselServices.Register();
        Dispatcher = new VesselThreadDispatcher();
    }

    protected ThreadDispatcherBase Dispatcher { get; }

    public override void Dispose()
    {
        TimeUtil.OverrideDateTimeUtc = null;
        Dispatcher.Dispose();
        base.Dispose();
    }

    /// <summary>Lets frames pass until the task has ended.</summary>
    protected T Await<T>(Task<T> task)
    {
        Until(() => task.IsCompleted);
        return task.GetAwaiter().GetResult();
    }

    protected void Until(Func<bool> reached)
    {
        var start = Stopwatch.GetTimestamp();
        while (!reached())
        {
            if (Stopwatch.GetElapsedTime(start) > patience) throw new TimeoutException("What the test waits for does not come.");
            Frames(1, seconds: 0.001);
            Thread.Yield();
        }
    }
}

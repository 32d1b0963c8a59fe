using Quarro.Core.Tests;
using Quarro.Core.VesselUtil;
using Tallowmere.App.Kit;
using Tallowmere.Backend;
using Vessel;

namespace Tallowmere.Tests.App.Kit;

/// <summary>A game with services of its own, in a folder that the test leaves empty.</summary>
public abstract class ServicesTest : GameTest
{
    protected readonly string folder = Directory.CreateTempSubdirectory("services").FullName;
    protected readonly BackendServer server;

    protected ServicesTest()
    {
        VesselCore.Start();
        Preferences.Current = new();
        server = BackendServer.Start(new() { Folder = Path.Combine(folder, "backend") }).GetAwaiter().GetResult();
    }

    public override void Dispose()
    {
        base.Dispose();
        server.Dispose();
        CapturedLog.Route();
        Directory.Delete(folder, recursive: true);
    }

    protected OnlineServices Start()
    {
        var services = Scene.Create("Services").Add<OnlineServices>(services => (services.Address, services.Pause) = (new(server.Address, "7"), default));
        Until(() => services.Save is not null);
        return services;
    }

    protected T Await<T>(Task<T> task)
    {
        Until(() => task.IsCompleted);
        return task.GetAwaiter().GetResult();
    }

    protected void Until(Func<bool> reached)
    {
        while (!reached())
        {
            Scene.Step(TimeSpan.FromMilliseconds(1));
            Thread.Yield();
        }
    }
}

using System.Runtime.CompilerServices;
using Quarro.Core.Platform;
using Quarro.Core.Tests;
using Quarro.Core.VesselUtil;
using Tallowmere.App.Kit;
using Tallowmere.Backend;
using Vessel;

namespace Tallowmere.Tests.App.Kit;

/// <summary>Base for tests of the game that need services, which it starts in a temporary folder.</summary>
public abstract class ServicesTest : GameTest
{
    readonly string dataPath = Device.DataPath;
    protected readonly string folder = Directory.CreateTempSubdirectory("services").FullName;
    protected readonly BackendServer server;
    readonly List<PackageProvider> kits = [];

    protected ServicesTest()
    {
        VesselCore.Start();
        Preferences.Current = new();
        Device.DataPath = folder;
        DeviceInfo.ClearCache();
        server = BackendServer.Start(new() { Folder = Path.Combine(folder, "backend") }).GetAwaiter().GetResult();
    }

    public override void Dispose()
    {
        kits.ForEach(static kit => kit.Dispose());
        base.Dispose();
        server.Dispose();
        CapturedLog.Route();
        Device.DataPath = dataPath;
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Creates a kit and signs in. Each call signs in the same player, as long as the preferences are the same.</summary>
    protected PackageProvider SignIn(ServicesAddress? address = null)
    {
        var kit = new PackageProvider(App, address ?? new(server.Address, "7") { Channel = ServicesAddress.ReadChannel($"{server.Channel}") });
        kits.Add(kit);
        Await(kit.AutoLogin()).AssertSuccess();
        return kit;
    }

    protected T Await<T>(Task<T> task, [CallerArgumentExpression(nameof(task))] string what = "") => Polling.Await(task, () => Frames(1, seconds: .001), what);
}

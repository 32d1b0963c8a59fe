using System.Runtime.CompilerServices;
using Quarro.Core.Platform;
using Quarro.Core.Tests;
using Quarro.Core.VesselUtil;
using Tallowmere.App.Kit;
using Tallowmere.Backend;
using Vessel;

namespace Tallowmere.Tests.App.Kit;

/// <summary>A game with services of its own, in a folder that the test leaves empty.</summary>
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

    /// <summary>Signs a player in, on this computer the same one each time.</summary>
    protected PackageProvider SignIn(ServicesAddress? address = null)
    {
        var kit = new PackageProvider(App, address ?? new(server.Address, "7") { Channel = ServicesAddress.ReadChannel($"{server.Channel}") });
        kits.Add(kit);
        Await(kit.AutoLogin()).AssertSuccess();
        return kit;
    }

    protected T Await<T>(Task<T> task, [CallerArgumentExpression(nameof(task))] string what = "") => Patience.Await(task, () => Frames(1, seconds: .001), what);
}

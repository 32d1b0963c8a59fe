using System.Runtime.CompilerServices;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Common;
using Machine = Vessel.Device;

namespace Quarro.Services.Tests;

/// <summary>Registers the device with the kit, and gives it a temporary data folder, so that tests do not change the player's files.</summary>
static class TestDevice
{
    [ModuleInitializer]
    internal static void Prepare()
    {
        _ = TimeUtil.CurrentTime;   // counts from its first use. If that were in a test whose clock is set back by months, all others would get seconds without fractions
        VesselCore.Register();
        VesselServices.Register();   // before any test uses DeviceInfo, which chooses its provider once
        Machine.DataPath = Directory.CreateTempSubdirectory("device").FullName;
        AppDomain.CurrentDomain.ProcessExit += static (_, _) => Directory.Delete(Machine.DataPath, recursive: true);
    }
}

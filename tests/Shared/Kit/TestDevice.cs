using System.Runtime.CompilerServices;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Common;
using Machine = Vessel.Device;

namespace Quarro.Services.Tests;

/// <summary>Registers the device with the kit, with a folder of its own: the tests leave the player's files alone.</summary>
static class TestDevice
{
    [ModuleInitializer]
    internal static void Prepare()
    {
        _ = TimeUtil.CurrentTime;   // counts from the first question. If a test asked it under a clock set back by months, seconds would lose their fractions in all others
        VesselCore.Register();
        VesselServices.Register();   // before any test uses DeviceInfo, which chooses its provider once
        Machine.DataPath = Directory.CreateTempSubdirectory("device").FullName;
        AppDomain.CurrentDomain.ProcessExit += static (_, _) => Directory.Delete(Machine.DataPath, recursive: true);
    }
}

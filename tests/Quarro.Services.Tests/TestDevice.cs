using System.Globalization;
using System.Runtime.CompilerServices;
using Quarro.Core.Util;
using Machine = Vessel.Device;

namespace Quarro.Services.Tests;

/// <summary>
/// Keeps the tests out of the player's own files, and has them run as in a country with a decimal mark, a minus sign and a calendar of its
/// own: nothing that is sent or read back may depend on them.
/// </summary>
static class TestDevice
{
    [ModuleInitializer]
    internal static void Prepare()
    {
        CultureInfo.CurrentCulture = CultureInfo.DefaultThreadCurrentCulture = new("fa-IR");
        _ = TimeUtil.CurrentTime;   // counts from the first question. If a test asked it under a clock set back by months, seconds would lose their fractions in all others
        Machine.DataPath = Directory.CreateTempSubdirectory("device").FullName;
        AppDomain.CurrentDomain.ProcessExit += static (_, _) => Directory.Delete(Machine.DataPath, recursive: true);
    }
}

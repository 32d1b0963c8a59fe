using System.Runtime.CompilerServices;
using Machine = Vessel.Device;

namespace Quarro.Services.Tests;

/// <summary>Keeps the tests out of the player's own files.</summary>
static class TestDevice
{
    [ModuleInitializer]
    internal static void Prepare()
    {
        Machine.DataPath = Directory.CreateTempSubdirectory("device").FullName;
        AppDomain.CurrentDomain.ProcessExit += static (_, _) => Directory.Delete(Machine.DataPath, recursive: true);
    }
}

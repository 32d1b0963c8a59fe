using System.Globalization;
using System.Runtime.CompilerServices;

/// <summary>
/// Runs the tests in Persian, which has its own minus sign, decimal separator and calendar. Text for files, requests and logs
/// that is written in the player's language then differs from what the tests expect.
/// </summary>
static class PersianNumbers
{
    [ModuleInitializer]
    internal static void Use() => CultureInfo.CurrentCulture = CultureInfo.DefaultThreadCurrentCulture = CultureInfo.GetCultureInfo("fa-IR");
}

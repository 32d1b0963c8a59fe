/*
 * Checks in the whole running game that logged errors open mails through the device's address
 * opener. The opener is replaced by one that records each address and logs an error itself, which
 * puts an error inside the opening of a mail.
 */
using Tallowmere.DebugMenu;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.DebugMenu;

public sealed class DebugUIControllerTests : MenuTest
{
    [Fact]
    public void Each_error_opens_a_mail_except_errors_caused_by_opening_a_mail()
    {
        var opened = new List<string>();
        Device.AddressOpener = address =>
        {
            opened.Add(address);
            EngineLog.Error("There is no mail program.");
            return true;
        };
        var label = Scene.Create("Status");
        label.Add<Text>();
        var controller = label.Add<DebugUIController>();
        Frames();
        EngineLog.Warning("only a warning");
        EngineLog.Error("flour + water");
        EngineLog.Error("another");
        Frames(5);
        // Only "flour + water" and "another" count: the warning opens nothing, and neither do the
        // two errors that the opener logged itself.
        Assert.Equal(2, opened.Count);
        Assert.StartsWith($"mailto:{AppConfig.CrashReportAddress}?subject=INKVALE%20STACKTRACE%20-%20flour%20%2B%20water&body=", opened[0]);
        Assert.EndsWith("Log:\tThere is no mail program.", controller.devDebug(""));
        Assert.Contains("PlayerID:\t\t", controller.stableDebug(""));

        label.Destroy();
        Frames();
        EngineLog.Error("after the controller was destroyed");
        Frames(2);
        Assert.Equal(2, opened.Count);
    }
}

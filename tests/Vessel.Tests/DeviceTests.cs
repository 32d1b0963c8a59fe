namespace Vessel.Tests;

public class DeviceTests
{
    [Theory]
    [InlineData("https://tallowmere.example/terms?lang=de", true)]
    [InlineData("HTTP://tallowmere.example", true)]
    [InlineData("mailto:help@tallowmere.example?subject=A%20star", true)]
    [InlineData("file:///bin/editor", false)]
    [InlineData("/bin/editor", false)]
    [InlineData("program:run?now", false)]
    [InlineData("tallowmere.example", false)]
    [InlineData("", false)]
    public void Only_web_pages_and_mails_are_opened(string address, bool opens)
    {
        var opened = new List<string>();
        Device.AddressOpener = a => { opened.Add(a); return true; };
        try { Assert.Equal(opens, Device.OpenAddress(address)); }
        finally { Device.AddressOpener = null; }
        Assert.Equal(opens ? 1 : 0, opened.Count);
    }
}

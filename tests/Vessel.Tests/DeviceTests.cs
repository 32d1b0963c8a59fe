using System.Net;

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

    [Theory]
    [InlineData("?subject=A%20star&attach=/etc/passwd&body=b", "?subject=A%20star&body=b")]
    [InlineData("?Body=a=b&cc=eve@tallowmere.example", "?Body=a=b")]
    [InlineData("?to=eve@tallowmere.example", "?")]
    [InlineData("", "")]
    public void A_mail_keeps_its_subject_and_body_and_no_other_header(string headers, string kept) =>
        Assert.Equal("mailto:help@tallowmere.example" + kept, Opened(() => Device.OpenAddress("mailto:help@tallowmere.example" + headers)));

    [Fact]
    public async Task A_secret_address_is_opened_through_a_local_one_that_redirects_to_it_once()
    {
        const string Secret = "https://tallowmere.example/portal?pin=1234";
        var opened = new Uri(Opened(() => Device.OpenSecretAddress(Secret)));
        Assert.True(opened.IsLoopback);
        Assert.DoesNotContain("1234", opened.AbsoluteUri);

        using var browser = new HttpClient(new SocketsHttpHandler { AllowAutoRedirect = false, UseProxy = false });
        var stop = TestContext.Current.CancellationToken;
        using var guessed = await browser.GetAsync(new Uri(opened, "/guessed"), stop);
        Assert.Equal(HttpStatusCode.NotFound, guessed.StatusCode);
        using var redirected = await browser.GetAsync(opened, stop);
        Assert.Equal((HttpStatusCode.Found, new Uri(Secret)), (redirected.StatusCode, redirected.Headers.Location));
        await Assert.ThrowsAsync<HttpRequestException>(() => browser.GetAsync(opened, stop));
    }

    static string Opened(Func<bool> open)
    {
        var opened = new List<string>();
        Device.AddressOpener = address =>
        {
            opened.Add(address);
            return true;
        };
        try { Assert.True(open()); }
        finally { Device.AddressOpener = null; }
        return Assert.Single(opened);
    }
}

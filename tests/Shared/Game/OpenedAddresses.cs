using System.Net;
using Vessel;

namespace Tallowmere.Tests;

/// <summary>Records the addresses of the pages and mails that the game opens, instead of opening them, until it is disposed. Follows redirects of local services, as a browser does.</summary>
sealed class OpenedAddresses : List<string>, IDisposable
{
    readonly Func<string, bool>? device = Device.AddressOpener;
    readonly HttpClient browser = new(new SocketsHttpHandler { AllowAutoRedirect = false, UseProxy = false });

    public OpenedAddresses() => Device.AddressOpener = address =>
    {
        Add(Follow(address));
        return true;
    };

    public void Dispose()
    {
        Device.AddressOpener = device;
        browser.Dispose();
    }

    string Follow(string address)
    {
        if (!new Uri(address).IsLoopback || address.StartsWith("mailto:", StringComparison.Ordinal)) return address;
        using var answer = browser.Send(new(HttpMethod.Get, address));
        return answer is { StatusCode: HttpStatusCode.Found, Headers.Location: { } target } ? target.AbsoluteUri : address;
    }
}

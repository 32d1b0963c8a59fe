using Vessel;

namespace Tallowmere.Tests;

/// <summary>Notes the pages and mails that the game opens, as long as it lives, in place of the device.</summary>
sealed class OpenedAddresses : List<string>, IDisposable
{
    readonly Func<string, bool>? device = Device.AddressOpener;

    public OpenedAddresses() => Device.AddressOpener = address =>
    {
        Add(address);
        return true;
    };

    public void Dispose() => Device.AddressOpener = device;
}

/*
 * Chooses the address family for connecting to a host from the addresses that the active network
 * interfaces hold. The public check lists the interfaces, leaves out those that are down, tunnels,
 * loopback or named with "utun", and passes the rest as plain tuples to the internal overload,
 * which decides. Nothing is cached, so a change of network shows at the next call.
 */
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using Quarro.Core.QLogger;

namespace Quarro.Core.Net;

/// <summary>Determines whether the device can use IPv4 addresses.</summary>
public static class NetUtils
{
    static readonly Logger log = new(typeof(NetUtils));

    public static bool IsIPv4Address(string text) => IPAddress.TryParse(text, out _);

    /// <summary>Whether any network has an IPv4 address, and no Ethernet network has only IPv6 addresses.</summary>
    public static bool IsIPv4Available() => IsIPv4Available(NetworkInterface.GetAllNetworkInterfaces()
        .Where(static network => network is { OperationalStatus: OperationalStatus.Up, NetworkInterfaceType: not (NetworkInterfaceType.Tunnel or NetworkInterfaceType.Loopback) }
            && !network.Name.Contains("utun", StringComparison.Ordinal))
        .Select(static network => (
            network.NetworkInterfaceType is NetworkInterfaceType.Ethernet,
            network.GetIPProperties().UnicastAddresses.Select(static unicast => unicast.Address).ToArray())));

    /// <summary>Like <see cref="IsIPv4Available()"/>, but returns true if the system cannot list its networks.</summary>
    public static bool IsIPv4AvailableForAndroid()
    {
        try { return IsIPv4Available(); }
        catch (Exception e)
        {
            log.Error(e, "Error detecting IPV4.");
            return true;
        }
    }

    /// <summary>
    /// The interfaces are listed only if the two cheaper tests before have not settled the answer.
    /// If listing fails, the result is IPv4.
    /// </summary>
    public static AddressFamily GetAddressFamilyFromHost(string host) =>
        !Socket.OSSupportsIPv6 || IsIPv4Address(host) || IsIPv4AvailableForAndroid() ? AddressFamily.InterNetwork : AddressFamily.InterNetworkV6;

    /// <summary>
    /// The order of the networks does not matter, since an Ethernet network with only routable IPv6
    /// addresses overrides an IPv4 address found elsewhere. Wi-Fi with IPv4 plus such an Ethernet
    /// network gives false; if the Ethernet network has only link-local addresses, it is ignored
    /// and the result is true. No networks give false.
    /// </summary>
    internal static bool IsIPv4Available(IEnumerable<(bool IsEthernet, IPAddress[] Addresses)> networks)
    {
        var isAvailable = false;
        foreach (var (isEthernet, addresses) in networks)
        {
            if (addresses.Any(static address => address.AddressFamily is AddressFamily.InterNetwork)) isAvailable = true;
            else if (isEthernet && addresses.Any(static address => !address.IsIPv6LinkLocal)) return false;
        }
        return isAvailable;
    }
}

/*
 * Checks NetUtils.IsIPv4Available against networks written as text: "; " separates the networks,
 * the first word tells whether one is ethernet, and the other words are parsed as its addresses.
 * An IPv4 address on wifi does not count while ethernet has 2001:db8::1.
 */
using System.Net;
using Quarro.Core.Net;

namespace Quarro.Services.Tests.Net;

public class NetUtilsTests
{
    [Theory]
    [InlineData("", false)]
    [InlineData("wifi 10.0.0.1", true)]
    [InlineData("ethernet fe80::1 10.0.0.1", true)]
    [InlineData("ethernet fe80::1; wifi 10.0.0.1", true)]           // ethernet is connected, but has only a link-local address
    [InlineData("wifi 10.0.0.1; ethernet 2001:db8::1", false)]
    [InlineData("wifi 2001:db8::1", false)]
    public void IPv4_is_unavailable_if_an_ethernet_network_has_only_IPv6(string networks, bool isAvailable) =>
        Assert.Equal(isAvailable, NetUtils.IsIPv4Available(networks.Split("; ", StringSplitOptions.RemoveEmptyEntries)
            .Select(static network => network.Split(' '))
            .Select(static words => (words[0] == "ethernet", words[1..].Select(IPAddress.Parse).ToArray()))));
}

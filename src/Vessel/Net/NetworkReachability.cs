using System.Net.NetworkInformation;

namespace Vessel.Net;

/// <summary>What kind of network the device has, whether or not anybody answers there.</summary>
public enum NetworkReachability { NotReachable, CarrierData, LocalAreaNetwork }

public static class Network
{
    public static NetworkReachability Reachability =>
        NetworkInterface.GetIsNetworkAvailable() ? NetworkReachability.LocalAreaNetwork : NetworkReachability.NotReachable;
}

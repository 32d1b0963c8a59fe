using System.Net.NetworkInformation;

namespace Vessel.Net;

/// <summary>The kind of network to which the device is connected. This does not say whether any server can be reached.</summary>
public enum NetworkReachability { NotReachable, CarrierData, LocalAreaNetwork }

public static class Network
{
    public static NetworkReachability Reachability =>
        NetworkInterface.GetIsNetworkAvailable() ? NetworkReachability.LocalAreaNetwork : NetworkReachability.NotReachable;
}

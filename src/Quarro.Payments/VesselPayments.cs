using Quarro.Payments.IAP.Impl;
using Vessel;

namespace Quarro.Payments.IAP;

/// <summary>Ties selling to the engine.</summary>
public static class VesselPayments
{
    /// <summary>Makes the stores known. To be called before the purchase package is built.</summary>
    public static void Register()
    {
        Java.Register(GooglePlayStore.BridgeClass, typeof(DesktopStore.Google));
        Java.Register(AmazonStore.BridgeClass, typeof(DesktopStore.Amazon));
    }
}

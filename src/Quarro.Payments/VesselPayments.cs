using Quarro.Payments.IAP.Impl;
using Vessel;

namespace Quarro.Payments.IAP;

/// <summary>Connects the payments package to the engine.</summary>
public static class VesselPayments
{
    /// <summary>Registers the desktop versions of the stores' Java classes. Call it before the purchase package is created.</summary>
    public static void Register()
    {
        Java.Register(GooglePlayStore.BridgeClass, typeof(DesktopStore.Google));
        Java.Register(AmazonStore.BridgeClass, typeof(DesktopStore.Amazon));
    }
}

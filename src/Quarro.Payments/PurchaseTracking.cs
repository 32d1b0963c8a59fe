using Quarro.Qdk.Services.Track;

namespace Quarro.Payments.IAP.Impl;

/// <summary>Sends the analytics events for the steps of a purchase.</summary>
static class PurchaseTracking
{
    /// <param name="attribute">The id of the purchase request or session to which the step belongs.</param>
    public static void Count(
        this TrackServiceBase? trackService, string? attribute,
        string kingdom, string phylum, string? clazz = null, string? family = null, string? genus = null, long? value = 1) =>
        trackService?.LogCount("inAppPurchase", value, new(kingdom, phylum, clazz, family, genus), attribute);
}

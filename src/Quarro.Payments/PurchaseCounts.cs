using Quarro.Qdk.Services.Track;

namespace Quarro.Payments.IAP.Impl;

/// <summary>Every step of a purchase is counted. Nobody waits for the reports.</summary>
static class PurchaseCounts
{
    /// <param name="attribute">The request or the run of the game to which the step belongs.</param>
    public static void Count(
        this TrackServiceBase? trackService, string? attribute,
        string kingdom, string phylum, string? clazz = null, string? family = null, string? genus = null, long? value = 1) =>
        trackService?.LogCount("inAppPurchase", value, new(kingdom, phylum, clazz, family, genus), attribute);
}

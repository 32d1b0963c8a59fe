using Quarro.Core.Util;

namespace Quarro.Payments.IAP.Impl;

/// <summary>The data that the store gets in addition to the purchase request.</summary>
/// <param name="userHash">A hash of the player's id; null when the store does not get one.</param>
/// <param name="prePurchaseParams">The payments service's response from before the purchase.</param>
public class AdditionalPurchaseParams(string? userHash, Dictionary<string, object?>? prePurchaseParams)
{
    public string? UserHash { get; } = userHash;
    public Option<StripeDisplayParameters> StripeDisplayParams { get; } = StripeDisplayParameters.FromDictionary(prePurchaseParams);
}

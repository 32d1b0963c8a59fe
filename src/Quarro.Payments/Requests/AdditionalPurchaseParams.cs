using Quarro.Core.Util;

namespace Quarro.Payments.IAP.Impl;

/// <summary>What the store gets besides the request.</summary>
/// <param name="userHash">Who buys, as nobody can read it.</param>
/// <param name="prePurchaseParams">What the payments service said before the purchase.</param>
public class AdditionalPurchaseParams(string? userHash, Dictionary<string, object?>? prePurchaseParams)
{
    public string? UserHash { get; } = userHash;
    public Option<StripeDisplayParameters> StripeDisplayParams { get; } = StripeDisplayParameters.FromDictionary(prePurchaseParams);
}

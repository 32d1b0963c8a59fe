namespace Quarro.Payments.IAP.Impl;

/// <summary>Calls the native code of the store on iOS, which responds through plug-in callbacks.</summary>
public interface IAppleStoreAdapter
{
    /// <param name="callbackObjectName">The name of the scene object that receives the callbacks.</param>
    /// <param name="callbacks">The ids of the callbacks, separated by "|".</param>
    void Initialize(string callbackObjectName, string callbacks);

    void PostInitialize();

    /// <param name="productIds">The product ids, separated by commas.</param>
    void GetProducts(string productIds);

    void Purchase(string productId, string? userHash);

    /// <summary>Requests the receipt that lists the player's subscriptions.</summary>
    void RefreshReceipt(bool isUserInitiated);

    void FinishPurchase(string transactionIdentifier);

    /// <summary>Returns the ids of the products whose purchases are not finished, as JSON; null where there is no such store.</summary>
    string? GetInflightPurchases();
}

/// <summary>Does nothing, for systems without Apple's store.</summary>
public sealed class AppleStoreAdapter : IAppleStoreAdapter
{
    public void Initialize(string callbackObjectName, string callbacks) { }
    public void PostInitialize() { }
    public void GetProducts(string productIds) { }
    public void Purchase(string productId, string? userHash) { }
    public void RefreshReceipt(bool isUserInitiated) { }
    public void FinishPurchase(string transactionIdentifier) { }
    public string? GetInflightPurchases() => null;
}

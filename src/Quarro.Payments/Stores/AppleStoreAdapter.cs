namespace Quarro.Payments.IAP.Impl;

/// <summary>The way to the native side of the store on iOS, which answers through the plug-in callbacks.</summary>
public interface IAppleStoreAdapter
{
    /// <param name="callbackObjectName">The scene object that takes the answers.</param>
    /// <param name="callbacks">The ids for them.</param>
    void Initialize(string callbackObjectName, string callbacks);

    void PostInitialize();

    /// <param name="productIds">With commas between them.</param>
    void GetProducts(string productIds);

    void Purchase(string productId, string? userHash);

    /// <summary>Asks for the receipt in which the device lists the player's subscriptions.</summary>
    void RefreshReceipt(bool isUserInitiated);

    void FinishPurchase(string transactionIdentifier);

    /// <summary>The products whose purchases are not finished, as JSON.</summary>
    string? GetInflightPurchases();
}

/// <summary>For systems on which there is no such store.</summary>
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

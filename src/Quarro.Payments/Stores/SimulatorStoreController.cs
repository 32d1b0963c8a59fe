namespace Quarro.Payments.IAP.Impl;

/// <summary>Decides the results of purchases in the simulated store.</summary>
public interface ISimulatorStoreController
{
    Task<SimulatorPurchaseConfig> OnPurchase(PurchaseRequest request, AdditionalPurchaseParams? prePurchaseParams);
}

public enum SimulatorPurchaseStatus { Success, Failed, Cancelled }

/// <param name="dropMetadata">Whether the transaction is saved without the purchase request.</param>
/// <param name="delayDuration">How long the payments service reports the purchase as pending; it then succeeds, whatever the status.</param>
public class SimulatorPurchaseConfig(SimulatorPurchaseStatus status, bool dropMetadata, TimeSpan? delayDuration)
{
    public SimulatorPurchaseStatus Status { get; set; } = status;
    public bool DropMetadata { get; set; } = dropMetadata;
    public TimeSpan? DelayDuration { get; set; } = delayDuration;
}

/// <summary>Lets every purchase succeed at once.</summary>
public sealed class SimulatorStoreControllerDefault : ISimulatorStoreController
{
    public Task<SimulatorPurchaseConfig> OnPurchase(PurchaseRequest request, AdditionalPurchaseParams? prePurchaseParams) =>
        Task.FromResult(new SimulatorPurchaseConfig(SimulatorPurchaseStatus.Success, false, null));
}

namespace Quarro.Payments.IAP.Impl;

/// <summary>Decides how purchases end where no store is behind them.</summary>
public interface ISimulatorStoreController
{
    Task<SimulatorPurchaseConfig> OnPurchase(PurchaseRequest request, AdditionalPurchaseParams? prePurchaseParams);
}

public enum SimulatorPurchaseStatus { Success, Failed, Cancelled }

/// <param name="dropMetadata">Loses the game's request on the way.</param>
/// <param name="delayDuration">How long the payments service lets the purchase wait. One that waits always succeeds.</param>
public class SimulatorPurchaseConfig(SimulatorPurchaseStatus status, bool dropMetadata, TimeSpan? delayDuration)
{
    public SimulatorPurchaseStatus Status { get; set; } = status;
    public bool DropMetadata { get; set; } = dropMetadata;
    public TimeSpan? DelayDuration { get; set; } = delayDuration;
}

/// <summary>Lets everybody buy at once.</summary>
public sealed class SimulatorStoreControllerDefault : ISimulatorStoreController
{
    public Task<SimulatorPurchaseConfig> OnPurchase(PurchaseRequest request, AdditionalPurchaseParams? prePurchaseParams) =>
        Task.FromResult(new SimulatorPurchaseConfig(SimulatorPurchaseStatus.Success, false, null));
}

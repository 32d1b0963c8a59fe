namespace Quarro.Payments.IAP;

/// <summary>The state of the in-app purchase system, for customer support.</summary>
/// <param name="PendingSave">The number of purchases that the payments service has not validated yet.</param>
/// <param name="PendingComplete">The number of validated purchases that the game has not finished yet.</param>
public readonly record struct DiagnosticInfo(string ActiveStoreName, bool IsActiveStoreMobile, bool IsStoreInitialized, int PendingSave, int PendingComplete)
{
    public override string ToString() => FormattableString.Invariant(
        $"ActiveStoreName: {ActiveStoreName}, IsActiveStoreMobile: {IsActiveStoreMobile}, IsStoreInitialized: {IsStoreInitialized}, PendingSave: {PendingSave}, PendingComplete: {PendingComplete}");
}

namespace Quarro.Payments.IAP;

/// <summary>How selling is going, for people who help players.</summary>
/// <param name="PendingSave">The purchases that the payments service has not validated yet.</param>
/// <param name="PendingComplete">Those that the game has not granted yet.</param>
public readonly record struct DiagnosticInfo(string ActiveStoreName, bool IsActiveStoreMobile, bool IsStoreInitialized, int PendingSave, int PendingComplete)
{
    public override string ToString() => FormattableString.Invariant(
        $"ActiveStoreName: {ActiveStoreName}, IsActiveStoreMobile: {IsActiveStoreMobile}, IsStoreInitialized: {IsStoreInitialized}, PendingSave: {PendingSave}, PendingComplete: {PendingComplete}");
}

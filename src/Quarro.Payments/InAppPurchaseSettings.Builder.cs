using System.Reflection;
using Quarro.Core.Util;
using Quarro.Payments.IAP.Impl;

namespace Quarro.Payments.IAP;

public partial class InAppPurchaseSettings
{
    /// <summary>The mutable values from which the settings are created. Each field starts with its default.</summary>
    public sealed class Builder
    {
        // ---- The payments service and the catalogue ----

        public Environment Environment;
        public string? LocalEnvironmentIp = "127.0.0.1";   // the address of the services when Environment is Local, with or without a scheme
        public string? ClientSharedKey;   // the key with which the catalogue is signed
        public string? GameVersion;
        public string? GooglePublicKey;   // the key for checking Google Play's signatures
        public string? DeveloperNamespace;
        public string? FacebookAppId;
        public string? QuarroAppId;   // the game's id in the maker's services
        public AndroidStore? AndroidStoreOverride;   // null to use the store that fits the device
        public WebStore? WebStoreOverride;
        public bool DetectIrregularActivity = true;   // whether the store gets a hash of the player's id, with which it can detect fraud
        public string? GameSkuLabel;   // a suffix of GameSku, for games with several catalogues in one store
        public bool IsMultiSku;
        public bool UseUniversalCatalog;

        // ---- Local storage ----

        public string? CachedCatalogFilePath = GetCachedCatalogDefaultPath();
        public string? CachedCatalogPreferencesKey = "IAPCatalogCache";
        public string? PurchaseRequestsPreferencesKey = "IAPPurchaseRequestsCache";
        public string PurchaseRequestsFileName = "purchase_requests.json";   // the file in which older versions saved purchase requests
        public string PassthroughDataRepositoryFileKey = "passthrough_data_repository";   // the name (without extension) of the file with open purchase requests

        // ---- Timeouts and retries ----

        public TimeSpan StoreInitTimeout = TimeSpan.FromSeconds(15);   // how long other calls wait for the store's initialisation
        public TimeSpan StoreFetchProductsTimeout = TimeSpan.FromSeconds(10);
        public TimeSpan CatalogRetryInitialDelay = TimeSpan.FromSeconds(1);
        public double CatalogRetryIntervalMultiplier = 1;
        public int CatalogMaxRetries = 3;
        public TimeSpan CatalogMaxRetryDelay = TimeSpan.FromSeconds(1);
        public TimeSpan CatalogTimeout = TimeSpan.FromSeconds(10);
        public TimeSpan StoreCatalogRetryInitialDelay = TimeSpan.FromSeconds(5);
        public double StoreCatalogRetryIntervalMultiplier = 2;
        public int StoreCatalogMaxRetries = 3;
        public TimeSpan StoreCatalogMaxRetryDelay = TimeSpan.FromMinutes(1);
        public TimeSpan StoreCatalogTimeout = TimeSpan.FromSeconds(10);
        public int StoreInitMaxRetries = int.MaxValue;
        public int MakeWebPurchaseMaxRetries = 3;
        public TimeSpan StoreInitRetryInitialDelay = TimeSpan.FromSeconds(1);
        public double StoreInitRetryIntervalMultiplier = 2;
        public TimeSpan StoreInitMaxRetryDelay = TimeSpan.FromMinutes(5);
        public TimeSpan RefreshCatalogDelay = TimeSpan.FromMinutes(5);
        public double SubscriptionIntroPricingEligibilityIntervalMultiplier = 2;
        public TimeSpan SubscriptionIntroPricingEligibilityInitialDelay = TimeSpan.FromSeconds(5);
        public TimeSpan SubscriptionIntroPricingEligibilityMaxRetryDelay = TimeSpan.FromSeconds(10);
        public int SubscriptionIntroPricingEligibilityMaxRetry = 2;
        public int CompleteTransactionMaxRetries = 10;   // how often PurchaseCompleted is tried again while it has no handlers
        public TimeSpan CompleteTransactionRetryInitialDelay = TimeSpan.FromMilliseconds(60);
        public double CompleteTransactionRetryIntervalMultiplier = 2;
        public TimeSpan CompleteTransactionMaxRetryDelay = TimeSpan.FromSeconds(1);
        public int TransactionMaxRetries = 100;   // how often the validation of a purchase is tried again
        public TimeSpan TransactionRetryInitialDelay = TimeSpan.FromMinutes(1);
        public double TransactionRetryIntervalMultiplier = 2;
        public TimeSpan TransactionMaxRetryDelay = TimeSpan.FromMinutes(5);
        public int FetchUnconsumedInitMaxRetries = int.MaxValue;
        public TimeSpan FetchUnconsumedRetryInitialDelay = TimeSpan.FromSeconds(1);
        public double FetchUnconsumedRetryIntervalMultiplier = 2;
        public TimeSpan FetchUnconsumedMaxRetryDelay = TimeSpan.FromMinutes(5);
        public int ConsumeInitMaxRetries = int.MaxValue;
        public TimeSpan ConsumeRetryInitialDelay = TimeSpan.FromSeconds(1);
        public double ConsumeRetryIntervalMultiplier = 2;
        public TimeSpan ConsumeMaxRetryDelay = TimeSpan.FromMinutes(5);
        public ThreadDispatcherBase? ThreadDispatcher;   // runs the continuations of delays and timeouts, usually on the main thread

        // ---- Web stores ----

        public string InitialWebCurrency = "USD";
        public string InitialWebLocale = "en_US";
        public string StaticFilesRootUrl = "";
        public bool IsEmailRequired;
        public bool IsZipRequired;
        public string DirectPayIconUrl = "";

        // ---- Simulated store ----

        public ISimulatorStoreController SimulatorStoreController = new SimulatorStoreControllerDefault();   // decides the result of each purchase

        static readonly HashSet<string> notCopied =
        [
            nameof(LocalEnvironmentIp), nameof(IsMultiSku), nameof(StoreInitMaxRetries),
            nameof(FetchUnconsumedInitMaxRetries), nameof(FetchUnconsumedRetryInitialDelay), nameof(FetchUnconsumedRetryIntervalMultiplier), nameof(FetchUnconsumedMaxRetryDelay),
            nameof(ConsumeInitMaxRetries), nameof(ConsumeRetryInitialDelay), nameof(ConsumeRetryIntervalMultiplier), nameof(ConsumeMaxRetryDelay),
        ];

        public Builder() { }

        /// <summary>Copies the values of other settings, except those in <see cref="notCopied"/>, which start with their defaults.</summary>
        public Builder(InAppPurchaseSettings initialSettings)
        {
            foreach (var setting in typeof(Builder).GetFields(BindingFlags.Public | BindingFlags.Instance))
                if (!notCopied.Contains(setting.Name)) setting.SetValue(this, setting.GetValue(initialSettings.values));
        }

        /// <summary>Creates the settings without validating them: the code that uses a setting checks it.</summary>
        public InAppPurchaseSettings Build() => new(this);

        internal Builder Copy() => (Builder)MemberwiseClone();
    }
}

using System.Reflection;
using Quarro.Core.Util;
using Quarro.Payments.IAP.Impl;

namespace Quarro.Payments.IAP;

public partial class InAppPurchaseSettings
{
    /// <summary>The settings before they are used, each with its default.</summary>
    public sealed class Builder
    {
        // ---- The payments service and the catalogue ----

        public Environment Environment;
        public string? LocalEnvironmentIp = "127.0.0.1";   // for Environment.Local: where the services are, as a bare address or with its scheme
        public string? ClientSharedKey;   // what the catalogue is signed with
        public string? GameVersion;
        public string? GooglePublicKey;   // with which the store's signatures are checked
        public string? DeveloperNamespace;
        public string? FacebookAppId;
        public string? QuarroAppId;   // the game's id at the maker's services
        public AndroidStore? AndroidStoreOverride;   // instead of the store that fits the device
        public WebStore? WebStoreOverride;
        public bool DetectIrregularActivity = true;   // whether the store learns, as a hash, who buys
        public string? GameSkuLabel;   // tells apart several catalogues for one store
        public bool IsMultiSku;
        public bool UseUniversalCatalog;

        // ---- What is kept on this machine ----

        public string? CachedCatalogFilePath = GetCachedCatalogDefaultPath();
        public string? CachedCatalogPreferencesKey = "IAPCatalogCache";
        public string? PurchaseRequestsPreferencesKey = "IAPPurchaseRequestsCache";
        public string PurchaseRequestsFileName = "purchase_requests.json";   // the requests as older versions kept them
        public string PassthroughDataRepositoryFileKey = "passthrough_data_repository";   // the requests that the store has not answered for good

        // ---- How long to wait, and how often to try ----

        public TimeSpan StoreInitTimeout = TimeSpan.FromSeconds(15);   // how long anything waits for the store to be ready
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
        public int CompleteTransactionMaxRetries = 10;   // how often a paid purchase is announced anew while nobody listens
        public TimeSpan CompleteTransactionRetryInitialDelay = TimeSpan.FromMilliseconds(60);
        public double CompleteTransactionRetryIntervalMultiplier = 2;
        public TimeSpan CompleteTransactionMaxRetryDelay = TimeSpan.FromSeconds(1);
        public int TransactionMaxRetries = 100;   // how often the payments service is asked anew to validate a purchase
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
        public ThreadDispatcherBase? ThreadDispatcher;   // where waits end: the main thread

        // ---- Selling on the web ----

        public string InitialWebCurrency = "USD";
        public string InitialWebLocale = "en_US";
        public string StaticFilesRootUrl = "";
        public bool IsEmailRequired;
        public bool IsZipRequired;
        public string DirectPayIconUrl = "";

        // ---- Selling without a store ----

        public ISimulatorStoreController SimulatorStoreController = new SimulatorStoreControllerDefault();   // decides how purchases end

        static readonly HashSet<string> notCopied =
        [
            nameof(LocalEnvironmentIp), nameof(IsMultiSku), nameof(StoreInitMaxRetries),
            nameof(FetchUnconsumedInitMaxRetries), nameof(FetchUnconsumedRetryInitialDelay), nameof(FetchUnconsumedRetryIntervalMultiplier), nameof(FetchUnconsumedMaxRetryDelay),
            nameof(ConsumeInitMaxRetries), nameof(ConsumeRetryInitialDelay), nameof(ConsumeRetryIntervalMultiplier), nameof(ConsumeMaxRetryDelay),
        ];

        public Builder() { }

        /// <summary>Starts from other settings, but for a few that begin with their defaults again.</summary>
        public Builder(InAppPurchaseSettings initialSettings)
        {
            foreach (var setting in typeof(Builder).GetFields(BindingFlags.Public | BindingFlags.Instance))
                if (!notCopied.Contains(setting.Name)) setting.SetValue(this, setting.GetValue(initialSettings.values));
        }

        /// <summary>Checks nothing: whoever reads a setting says what is wrong with it.</summary>
        public InAppPurchaseSettings Build() => new(this);

        internal Builder Copy() => (Builder)MemberwiseClone();
    }
}

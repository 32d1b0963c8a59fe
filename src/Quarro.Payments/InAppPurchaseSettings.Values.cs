/*
 * Gives access to the in-app purchase settings, whose data lives in the Builder object held in
 * values. Every property except StripeAppId reads a field of that object. Many setters pass the
 * field by reference to SetDirectly, and the others assign it themselves, so keep a property's
 * form when editing it. Four properties have no setter and take their value from the Builder. A
 * new setting needs a member in Builder and a property here, and that member must be a field,
 * because ref and the reflection in Builder's copying constructor both work on fields.
 */
using Quarro.Core.Util;
using Quarro.Payments.IAP.Impl;

namespace Quarro.Payments.IAP;

// The properties of the settings. The fields of the Builder have comments on them.
public partial class InAppPurchaseSettings
{
    // ---- The payments service and the catalogue ----

    public Environment Environment { get => values.Environment; set => SetDirectly(ref values.Environment, value); }
    /// <summary>
    /// Builder's copying constructor skips this one, so a Builder made from these settings starts
    /// with the default address and not with the value set here.
    /// </summary>
    public string? LocalEnvironmentIp { get => values.LocalEnvironmentIp; set => values.LocalEnvironmentIp = value; }
    /// <summary>
    /// CatalogService needs this key to check a catalogue's digest; while it is null, a readable
    /// download ends with InvalidDigest. InAppPurchasePackage reads it for that service in its
    /// constructor, so set it before then.
    /// </summary>
    public string? ClientSharedKey { get => values.ClientSharedKey; set => SetDirectly(ref values.ClientSharedKey, value); }
    public string? GameVersion { get => values.GameVersion; set => SetDirectly(ref values.GameVersion, value); }
    public string? GooglePublicKey { get => values.GooglePublicKey; set => SetDirectly(ref values.GooglePublicKey, value); }
    public string? DeveloperNamespace { get => values.DeveloperNamespace; set => SetDirectly(ref values.DeveloperNamespace, value); }
    public string? FacebookAppId { get => values.FacebookAppId; set => SetDirectly(ref values.FacebookAppId, value); }
    /// <summary>
    /// Stored in the settings object itself, not in values. Builder has no field for it, so a
    /// Builder made from these settings does not carry it, and it must be set again on the new
    /// settings.
    /// </summary>
    public string? StripeAppId { get; set; }
    public string? QuarroAppId { get => values.QuarroAppId; set => SetDirectly(ref values.QuarroAppId, value); }
    public AndroidStore? AndroidStoreOverride { get => values.AndroidStoreOverride; set => values.AndroidStoreOverride = value; }
    public WebStore? WebStoreOverride { get => values.WebStoreOverride; set => values.WebStoreOverride = value; }
    public bool DetectIrregularActivity { get => values.DetectIrregularActivity; set => values.DetectIrregularActivity = value; }
    public string? GameSkuLabel => values.GameSkuLabel;
    /// <summary>
    /// Has no setter and is not copied: a Builder made from settings with true starts with false
    /// again.
    /// </summary>
    public bool IsMultiSku => values.IsMultiSku;
    public bool UseUniversalCatalog { get => values.UseUniversalCatalog; set => SetDirectly(ref values.UseUniversalCatalog, value); }

    // ---- Local storage ----

    public string? CachedCatalogFilePath { get => values.CachedCatalogFilePath; set => SetDirectly(ref values.CachedCatalogFilePath, value); }
    public string? CachedCatalogPreferencesKey { get => values.CachedCatalogPreferencesKey; set => SetDirectly(ref values.CachedCatalogPreferencesKey, value); }
    public string? PurchaseRequestsPreferencesKey { get => values.PurchaseRequestsPreferencesKey; set => values.PurchaseRequestsPreferencesKey = value; }
    public string PurchaseRequestsFileName { get => values.PurchaseRequestsFileName; set => values.PurchaseRequestsFileName = value; }
    public string PassthroughDataRepositoryFileKey { get => values.PassthroughDataRepositoryFileKey; set => values.PassthroughDataRepositoryFileKey = value; }

    // ---- Timeouts and retries ----

    public TimeSpan StoreInitTimeout => values.StoreInitTimeout;
    public TimeSpan StoreFetchProductsTimeout => values.StoreFetchProductsTimeout;
    /// <summary>
    /// CatalogService passes this and the next three values to its RetryHelper at each fetch. By
    /// default the delay starts at 1 s with multiplier 1, so it does not grow.
    /// </summary>
    public TimeSpan CatalogRetryInitialDelay { get => values.CatalogRetryInitialDelay; set => values.CatalogRetryInitialDelay = value; }
    public double CatalogRetryIntervalMultiplier { get => values.CatalogRetryIntervalMultiplier; set => values.CatalogRetryIntervalMultiplier = value; }
    public int CatalogMaxRetries { get => values.CatalogMaxRetries; set => values.CatalogMaxRetries = value; }
    public TimeSpan CatalogMaxRetryDelay { get => values.CatalogMaxRetryDelay; set => values.CatalogMaxRetryDelay = value; }
    /// <summary>
    /// Unlike the retry values above, this is read when InAppPurchasePackage is built. It then
    /// limits each single request, not the whole series of tries.
    /// </summary>
    public TimeSpan CatalogTimeout { get => values.CatalogTimeout; set => values.CatalogTimeout = value; }
    /// <summary>
    /// With the defaults, doubling from 5 s gives 5, 10 and 20 s for three retries, all below the
    /// maximum of one minute.
    /// </summary>
    public TimeSpan StoreCatalogRetryInitialDelay { get => values.StoreCatalogRetryInitialDelay; set => SetDirectly(ref values.StoreCatalogRetryInitialDelay, value); }
    public double StoreCatalogRetryIntervalMultiplier { get => values.StoreCatalogRetryIntervalMultiplier; set => SetDirectly(ref values.StoreCatalogRetryIntervalMultiplier, value); }
    public int StoreCatalogMaxRetries { get => values.StoreCatalogMaxRetries; set => SetDirectly(ref values.StoreCatalogMaxRetries, value); }
    public TimeSpan StoreCatalogMaxRetryDelay { get => values.StoreCatalogMaxRetryDelay; set => SetDirectly(ref values.StoreCatalogMaxRetryDelay, value); }
    public TimeSpan StoreCatalogTimeout { get => values.StoreCatalogTimeout; set => SetDirectly(ref values.StoreCatalogTimeout, value); }
    /// <summary>
    /// The default is int.MaxValue, in effect no limit. Builder's copying constructor skips this
    /// value, though it copies the delays that go with it.
    /// </summary>
    public int StoreInitMaxRetries { get => values.StoreInitMaxRetries; set => values.StoreInitMaxRetries = value; }
    public int MakeWebPurchaseMaxRetries { get => values.MakeWebPurchaseMaxRetries; set => values.MakeWebPurchaseMaxRetries = value; }
    /// <summary>
    /// With the defaults, doubling from 1 s gives 256 s at the ninth delay; the tenth would be 512
    /// s, above the maximum of five minutes (300 s).
    /// </summary>
    public TimeSpan StoreInitRetryInitialDelay { get => values.StoreInitRetryInitialDelay; set => SetDirectly(ref values.StoreInitRetryInitialDelay, value); }
    public double StoreInitRetryIntervalMultiplier { get => values.StoreInitRetryIntervalMultiplier; set => SetDirectly(ref values.StoreInitRetryIntervalMultiplier, value); }
    public TimeSpan StoreInitMaxRetryDelay { get => values.StoreInitMaxRetryDelay; set => SetDirectly(ref values.StoreInitMaxRetryDelay, value); }
    public TimeSpan RefreshCatalogDelay { get => values.RefreshCatalogDelay; set => SetDirectly(ref values.RefreshCatalogDelay, value); }
    public double SubscriptionIntroPricingEligibilityIntervalMultiplier { get => values.SubscriptionIntroPricingEligibilityIntervalMultiplier; set => values.SubscriptionIntroPricingEligibilityIntervalMultiplier = value; }
    /// <summary>
    /// By default the two retries wait 5 s and 10 s, so the second is exactly at the maximum.
    /// </summary>
    public TimeSpan SubscriptionIntroPricingEligibilityInitialDelay { get => values.SubscriptionIntroPricingEligibilityInitialDelay; set => values.SubscriptionIntroPricingEligibilityInitialDelay = value; }
    public TimeSpan SubscriptionIntroPricingEligibilityMaxRetryDelay { get => values.SubscriptionIntroPricingEligibilityMaxRetryDelay; set => values.SubscriptionIntroPricingEligibilityMaxRetryDelay = value; }
    public int SubscriptionIntroPricingEligibilityMaxRetry { get => values.SubscriptionIntroPricingEligibilityMaxRetry; set => values.SubscriptionIntroPricingEligibilityMaxRetry = value; }
    /// <summary>
    /// With the defaults, the delays are 60, 120, 240, 480 and 960 ms and then five times the
    /// maximum of 1 s, about 6.9 s in all. A handler added to PurchaseCompleted later than that
    /// misses these retries.
    /// </summary>
    public int CompleteTransactionMaxRetries { get => values.CompleteTransactionMaxRetries; set => values.CompleteTransactionMaxRetries = value; }
    public TimeSpan CompleteTransactionRetryInitialDelay { get => values.CompleteTransactionRetryInitialDelay; set => values.CompleteTransactionRetryInitialDelay = value; }
    public double CompleteTransactionRetryIntervalMultiplier { get => values.CompleteTransactionRetryIntervalMultiplier; set => values.CompleteTransactionRetryIntervalMultiplier = value; }
    public TimeSpan CompleteTransactionMaxRetryDelay { get => values.CompleteTransactionMaxRetryDelay; set => values.CompleteTransactionMaxRetryDelay = value; }
    /// <summary>
    /// With the defaults, the delays are 1, 2 and 4 minutes, then 5 minutes each: 100 retries
    /// spread over 7 + 97 × 5 = 492 minutes, a little over 8 hours.
    /// </summary>
    public int TransactionMaxRetries { get => values.TransactionMaxRetries; set => values.TransactionMaxRetries = value; }
    public TimeSpan TransactionRetryInitialDelay { get => values.TransactionRetryInitialDelay; set => values.TransactionRetryInitialDelay = value; }
    public double TransactionRetryIntervalMultiplier { get => values.TransactionRetryIntervalMultiplier; set => values.TransactionRetryIntervalMultiplier = value; }
    public TimeSpan TransactionMaxRetryDelay { get => values.TransactionMaxRetryDelay; set => values.TransactionMaxRetryDelay = value; }
    /// <summary>
    /// Builder's copying constructor skips these four values and the four Consume ones below, so
    /// changes to them must be repeated on each new Builder.
    /// </summary>
    public int FetchUnconsumedInitMaxRetries { get => values.FetchUnconsumedInitMaxRetries; set => values.FetchUnconsumedInitMaxRetries = value; }
    public TimeSpan FetchUnconsumedRetryInitialDelay { get => values.FetchUnconsumedRetryInitialDelay; set => values.FetchUnconsumedRetryInitialDelay = value; }
    public double FetchUnconsumedRetryIntervalMultiplier { get => values.FetchUnconsumedRetryIntervalMultiplier; set => values.FetchUnconsumedRetryIntervalMultiplier = value; }
    public TimeSpan FetchUnconsumedMaxRetryDelay { get => values.FetchUnconsumedMaxRetryDelay; set => values.FetchUnconsumedMaxRetryDelay = value; }
    public int ConsumeInitMaxRetries { get => values.ConsumeInitMaxRetries; set => values.ConsumeInitMaxRetries = value; }
    public TimeSpan ConsumeRetryInitialDelay { get => values.ConsumeRetryInitialDelay; set => values.ConsumeRetryInitialDelay = value; }
    public double ConsumeRetryIntervalMultiplier { get => values.ConsumeRetryIntervalMultiplier; set => values.ConsumeRetryIntervalMultiplier = value; }
    public TimeSpan ConsumeMaxRetryDelay { get => values.ConsumeMaxRetryDelay; set => values.ConsumeMaxRetryDelay = value; }
    /// <summary>
    /// CatalogService reads this at each fetch and hands it to RetryHelper. A copied Builder refers
    /// to the same dispatcher object, not to a new one.
    /// </summary>
    public ThreadDispatcherBase? ThreadDispatcher { get => values.ThreadDispatcher; set => values.ThreadDispatcher = value; }

    // ---- Web stores ----

    public string InitialWebCurrency { get => values.InitialWebCurrency; set => values.InitialWebCurrency = value; }
    public string InitialWebLocale { get => values.InitialWebLocale; set => values.InitialWebLocale = value; }
    public string StaticFilesRootUrl { get => values.StaticFilesRootUrl; set => values.StaticFilesRootUrl = value; }
    public bool IsEmailRequired { get => values.IsEmailRequired; set => values.IsEmailRequired = value; }
    public bool IsZipRequired { get => values.IsZipRequired; set => values.IsZipRequired = value; }
    public string DirectPayIconUrl { get => values.DirectPayIconUrl; set => values.DirectPayIconUrl = value; }

    // ---- Simulated store ----

    public ISimulatorStoreController SimulatorStoreController { get => values.SimulatorStoreController; set => values.SimulatorStoreController = value; }
}

/*
 * Builds the list of products on sale by joining the catalogue with the store's product
 * information. FetchProducts starts ListProducts, which reads the catalogue, asks the store
 * through StoreFetchProducts and has PopulateCatalog replace the public lists, save them and raise
 * the update event. Afterwards KickOffCatalogRefresh waits for the set delay and calls
 * FetchProducts again, so the cycle keeps itself going until disposal. If the catalogue or the
 * store fails, the data known so far is used where possible.
 */
using System.Collections.ObjectModel;
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP.Impl;

// The products on sale: those of the catalogue, with the store's texts and prices, reloaded every few minutes.
public partial class InAppPurchaser
{
    /// <summary>
    /// Shared by all instances and used only to number the refreshes in the log, starting at 0.
    /// </summary>
    static int refreshCount;

    /// <summary>
    /// The latest fetch, running or ended. While it runs, further callers are given the same task.
    /// </summary>
    Task<FetchProductsResult>? fetchProductsTask;
    CancellationTokenSource? refreshCancelSource;   // cancels the scheduled refresh; null when none is scheduled

    public override ReadOnlyCollection<PurchasableItem>? PurchasableItems { get; protected set; }
    /// <summary>
    /// Looks up by product code, despite its name; for the product id use
    /// PurchasableItemsByProductId.
    /// </summary>
    public override ReadOnlyDictionary<string, PurchasableItem>? PurchasableItemsById => PurchasableItemsByProductCode;
    public override ReadOnlyDictionary<string, PurchasableItem>? PurchasableItemsByProductCode { get; protected set; }
    public override ReadOnlyDictionary<string, PurchasableItem>? PurchasableItemsByProductId { get; protected set; }

    /// <summary>
    /// Runs one fetch at a time: if two callers ask together, the second gets the first one's task
    /// and no second request is made.
    /// </summary>
    public override Task<FetchProductsResult> FetchProducts()
    {
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.FetchProducts()");
        if (isDisposed) return Task.FromResult(Disposed);
        if (fetchProductsTask is { IsCompleted: false }) return fetchProductsTask;

        if (refreshCancelSource is { } planned)
        {
            Log<InAppPurchaser>.Info("Canceling future request to refresh the catalog -- we are updating now.");
            // Cleared before Cancel, because cancelling can run the waiting code of
            // KickOffCatalogRefresh at once, and that code compares this field with its own
            // source.
            refreshCancelSource = null;
            planned.Cancel();
        }
        trackService.Count(SessionId, "get_products", "started");
        return fetchProductsTask = ListProducts();
    }

    static FetchProductsResult Disposed => new(FetchProductsError.NotInitialized, "Unable to Fetch Products. IAP SDK was Disposed.");

    /// <summary>
    /// Problems with the catalogue or the store become results or fallbacks here. The return on
    /// disposal comes before the try block, so it schedules no refresh.
    /// </summary>
    async Task<FetchProductsResult> ListProducts()
    {
        var fetch = catalogService.FetchProducts();
        await Ended(fetch);
        if (isDisposed) return Disposed;
        try
        {
            // Without a new catalogue, the products already on sale are used again. OfType drops
            // items that have no catalogue information.
            var products = CatalogOf(fetch) ?? [.. PurchasableItems!.Select(static item => item.CatalogInfo).OfType<CatalogProduct>()];
            // The await is needed: without it, the catch would miss exceptions from the store
            // step, and the next refresh would be scheduled before this one has ended.
            return await StoreFetchProducts(products.FindAll(static product => product.IsValid()));   // products from the cache may be damaged
        }
        catch (Exception e)
        {
            Log<InAppPurchaser>.Error(e, "Exception in S3 catalog initialization callback");
            return new(FetchProductsError.FetchCatalogFailed, null, null, e);
        }
        finally { KickOffCatalogRefresh(); }   // also after a failure, or prices would never be updated again
    }

    /// <summary>Returns the products of the fetched catalogue; null when fetching failed, and the known products stay on sale.</summary>
    List<CatalogProduct>? CatalogOf(Task<FetchCatalogProductsResult> fetch)
    {
        // Faulted and cancelled tasks are handled first, because reading their Result below would
        // throw.
        if (fetch.IsFaulted)
        {
            trackService.Count(SessionId, "get_products", "failed", "catalog_products_exception", fetch.Exception.InnerException?.Message);
            Log<InAppPurchaser>.Warn(fetch.Exception.InnerException, "Error occurred fetching catalog products. code=catalog_products_failed");
            return null;
        }
        if (fetch.IsCanceled)
        {
            trackService.Count(SessionId, "get_products", "failed", "catalog_products_canceled");
            Log<InAppPurchaser>.Warn("Fetch products from the catalog service canceled, code=catalog_products_canceled.");
            return null;
        }
        var result = fetch.Result;
        if (result.IsSuccessful) return result.CatalogProducts;

        trackService.Count(SessionId, "get_products", "failed", "catalog_products_not_found", result.ErrorValue.ToString());
        // A failed request is only a warning, as a bad connection can cause it; other errors are
        // logged as errors.
        Log<InAppPurchaser>.LogLevel(
            result.ErrorValue is FetchCatalogProductsError.RequestFailed ? LogLevel.Warn : LogLevel.Error, "[RefreshCatlaog]" + result.ErrorInfo.Message);
        return null;
    }

    /// <summary>
    /// A store that is not ready or gives no products does not make the fetch fail: the catalogue's
    /// products are still listed, with whatever store information is known from before.
    /// </summary>
    async Task<FetchProductsResult> StoreFetchProducts(List<CatalogProduct> catalogProducts)
    {
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.StoreFetchProducts() catalogProducts = {0}", catalogProducts.Count);
        var readiness = await WaitForStore();
        if (isDisposed) return Disposed;

        Dictionary<string, StoreProduct> storeProducts = [];
        if (readiness is StoreReadiness.Ready)
        {
            var productIds = catalogProducts.ConvertAll(InAppPurchaserUtil.ProductToId);
            // Disposal is tested inside the lambda, so it is seen before each attempt and not just
            // before the first.
            var fetch = new RetryHelper<FetchStoreProductsResult>(
                () => isDisposed ? Task.FromCanceled<FetchStoreProductsResult>(new(canceled: true)) : Store.FetchProducts(productIds),
                settings.StoreCatalogMaxRetries, settings.StoreCatalogRetryInitialDelay, settings.StoreCatalogRetryIntervalMultiplier, settings.StoreCatalogMaxRetryDelay,
                Log<InAppPurchaser>.Instance, settings.ThreadDispatcher).RunTask();
            await Ended(fetch);
            if (isDisposed) return Disposed;

            storeProducts = StoreProductsOf(fetch);
        }
        else ReportUnavailableStore(readiness, catalogProducts.Count);

        // Must run before the return, which reads the PurchasableItems that this call sets.
        PopulateCatalogFromProducts(catalogProducts, storeProducts);
        return new(PurchasableItems);
    }

    /// <summary>
    /// The same reason goes to the log and to the tracking, so that the two can be matched. The
    /// count also carries the number of catalogue products affected.
    /// </summary>
    void ReportUnavailableStore(StoreReadiness readiness, int products)
    {
        var reason = readiness is StoreReadiness.TimedOut ? "store_init_timed_out" : "store_init_failed";
        if (readiness is StoreReadiness.TimedOut)
            Log<InAppPurchaser>.Warn(
                $"Timed out after {{0}}s waiting for store to initialize.  Using catalog listing without store information. code={reason}", settings.StoreInitTimeout.TotalSeconds);
        else Log<InAppPurchaser>.Warn($"Store failed to initialize. Using catalog listing without store information. code={reason}");
        trackService.Count(SessionId, "get_products", "failed", reason, products.ToString(CultureInfo.InvariantCulture));
    }

    /// <summary>Returns the store's products by their ids; empty when fetching failed.</summary>
    Dictionary<string, StoreProduct> StoreProductsOf(Task<FetchStoreProductsResult> fetch)
    {
        // Stays empty in all the failure cases below. If the store returns one id twice, the first
        // product wins and a warning is logged.
        var products = new Dictionary<string, StoreProduct>();
        if (fetch.IsFaulted)
        {
            trackService.Count(SessionId, "get_products", "failed", "store_products_exception", fetch.Exception.InnerException?.Message);
            Log<InAppPurchaser>.Warn(fetch.Exception.InnerException, "Error occurred fetching store products. code=store_products_failed");
        }
        else if (fetch.IsCanceled)
        {
            trackService.Count(SessionId, "get_products", "failed", "store_products_canceled");
            Log<InAppPurchaser>.Warn("Fetching store products canceled. code=store_products_failed");
        }
        else if (fetch.Result is { IsSuccessful: false } failure)
        {
            trackService.Count(SessionId, "get_products", "failed", "store_products_not_found", failure.ErrorValue.ToString());
            // An unreachable store is only a warning; other reasons are logged as errors.
            Log<InAppPurchaser>.LogLevel(failure.ErrorValue is FetchStoreProductsError.CouldNotReachStore ? LogLevel.Warn : LogLevel.Error, failure.ErrorInfo.Message);
        }
        else
            foreach (var product in fetch.Result.StoreProducts!)
                if (!products.TryAdd(product.ProductId!, product))
                    Log<InAppPurchaser>.Warn(
                        "Items should not have the same product_id. Your game is incorrectly configured with the item {0}. code=duplicate_store_products", product.ProductId);
        return products;
    }

    /// <summary>
    /// Combines the catalogue with the store's products. A product that the store does not return now keeps the store information from before.
    /// </summary>
    void PopulateCatalogFromProducts(List<CatalogProduct> catalogProducts, Dictionary<string, StoreProduct> storeProductMap)
    {
        var items = new List<PurchasableItem>(catalogProducts.Count);
        // Counts the products that the store returned now, and those with store information from
        // now or before. With 10 products in the catalogue, 7 returned by the store and 2 others
        // known from before, the counts sent are 10, 7 and 9.
        var (found, described) = (0, 0);
        foreach (var product in catalogProducts)
        {
            // The lookup for older information needs the previous lists, so it has to happen
            // before PopulateCatalog replaces them.
            if (storeProductMap.TryGetValue(product.ProductId!, out var info)) found++;
            else info = PurchasableItemsByProductId!.GetValueOrDefault(product.ProductId)?.StoreInfo;
            if (info is not null) described++;
            items.Add(new(product, info));
        }
        var counts = Array.ConvertAll([catalogProducts.Count, found, described], static count => count.ToString(CultureInfo.InvariantCulture));
        trackService.Count(SessionId, "get_products", "succeed", counts[0], counts[1], counts[2]);
        // The time given here becomes the CatalogTimestamp.
        PopulateCatalog(new(items, TimeUtil.CurrentDateTime()));
    }

    /// <summary>
    /// Replaces the lists of products, saves the catalogue and raises <see cref="InAppPurchaserBase.CatalogUpdated"/>. The old lists stay unchanged.
    /// </summary>
    void PopulateCatalog(CachedCatalog catalog)
    {
        // New collections are filled and then swapped in, so code that still holds an old list can
        // go on reading it.
        var items = new List<PurchasableItem>();
        Dictionary<string, PurchasableItem> byCode = [], byId = [];
        // An item is kept only if both its code and its id are new. Given (a, 1), (a, 2) and (b,
        // 1), just the first is kept: the second repeats the code, the third the id. The code is
        // added last, so an item rejected for its id leaves no trace in byCode, and all three
        // collections hold the same items.
        foreach (var item in catalog.Items!)
        {
            if (item is null) Log<InAppPurchaser>.Warn("Initial catalog contains Null item! Skipping.");
            else if (byCode.ContainsKey(item.ProductCode!))
                Log<InAppPurchaser>.Warn("Initial catalog contains multiple items with the same product code: {0}.  Skipping all but the first.", item.ProductCode);
            else if (!byId.TryAdd(item.ProductId!, item))
                Log<InAppPurchaser>.Warn("Initial catalog contains multiple items with the same product ID: {0}.  Skipping all but the first.", item.ProductId);
            else
            {
                byCode.Add(item.ProductCode!, item);
                items.Add(item);
            }
        }
        // Kept for the event below, which gives handlers both the old and the new list.
        var old = PurchasableItems;
        (PurchasableItems, PurchasableItemsByProductCode, PurchasableItemsByProductId) = (items.AsReadOnly(), byCode.AsReadOnly(), byId.AsReadOnly());
        CatalogTimestamp = catalog.CatalogTimestamp;

        // A failed save is only logged; the new lists are already in use in memory.
        var save = catalogSerializer.Save(catalog);
        trackService.Count(SessionId, "catalog_cache", "save", save.IsSuccessful.ToString(), save.ErrorInfo?.ToString() ?? "");
        if (!save.IsSuccessful) Log<InAppPurchaser>.Warn("Could not save cached catalog.  {0}", save.ErrorInfo);

        // Raised last, so handlers that read the properties see the new lists. An exception from a
        // handler is caught, because otherwise it would turn a successful fetch into a failed one.
        try { RaiseCatalogUpdated(new(old, PurchasableItems)); }
        catch (Exception e) { Log<InAppPurchaser>.Error(e, "Exception in catalog updated event listener."); }
    }

    /// <summary>
    /// Waits without holding up its caller: ListProducts returns its result while the delay is
    /// still running.
    /// </summary>
    async void KickOffCatalogRefresh()
    {
        if (isDisposed) return;   // a handler of CatalogUpdated may have disposed the purchaser

        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.KickOffCatalogRefresh()");
        // The local copy lets the code after the wait tell whether the field still belongs to this
        // refresh.
        var source = refreshCancelSource = new();
        var number = refreshCount++;
        Log<InAppPurchaser>.Info("Starting delay for refresh catalog, #{0}", number);
        var delay = TaskUtil.Delay(settings.RefreshCatalogDelay, source.Token, settings.ThreadDispatcher);
        await Ended(delay);
        // A newer refresh may have put its own source here, which must stay cancellable. Clearing
        // also has to come before the FetchProducts call below, which would otherwise cancel a
        // delay that is already over.
        if (refreshCancelSource == source) refreshCancelSource = null;
        Log<InAppPurchaser>.Info("Delay ended for refresh catalog #{0}, canceled: {1}", number, delay.IsCanceled);
        if (isDisposed) return;

        // After a cancellation nothing more is needed, because the fetch that cancelled the delay
        // schedules the next refresh when it ends.
        if (delay.IsCanceled) Log<InAppPurchaser>.Info("Delay Task is cancelled");
        else if (delay.IsFaulted) Log<InAppPurchaser>.Error(delay.Exception.InnerException, "Exception while delaying the refresh catalog task.");
        else
        {
            Log<InAppPurchaser>.Info("Refreshing catalog after {0}ms.", settings.RefreshCatalogDelay.TotalMilliseconds);
            _ = FetchProducts().LogIfAnyErrors(Log<InAppPurchaser>.Instance, "RefreshCatalog");
        }
    }

    // ---- Web stores ----

    public override Task<FetchProductsResult> UpdateWebCurrency(string currency) => UpdateWeb(
        currency, () => WebCurrency = currency, "Unable to update the Web Store's Currency. code=iap_update_web_currency_null_or_empty",
        "Unable to update the Locale for Mobile Stores. code=iap_update_web_currency_unsupported");

    /// <summary>
    /// The lambda lets UpdateWeb set the property only once its checks have passed.
    /// </summary>
    public override Task<FetchProductsResult> UpdateWebLocale(string locale) => UpdateWeb(
        locale, () => WebLocale = locale, "Unable to update the Web Store's Locale. code=iap_update_web_locale_null_or_empty",
        "Unable to update the Locale for Mobile Stores. code=iap_update_web_locale_unsupported");

    /// <summary>
    /// Changes a setting of a web store and reloads the products. On a store that the settings
    /// class as mobile, such as Google Play, it returns a failure and changes nothing; Stripe and
    /// Facebook are accepted.
    /// </summary>
    Task<FetchProductsResult> UpdateWeb(string value, Action update, string isEmpty, string isMobile)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(value, isEmpty);
        // IsActiveStoreMobile is also true for a store that the settings do not know, so such a
        // store is refused too.
        checks.False(settings.IsActiveStoreMobile, isMobile);
        if (!checks.IsSuccessful) return Task.FromResult(new FetchProductsResult(FetchProductsError.FetchCatalogFailed, checks.ErrorMessage));

        // Set before the fetch starts, so that the new value is in place when the products are
        // requested.
        update();
        Log<InAppPurchaser>.Info("IAP SDK - Locale or Currency has changed. Refreshing the catalog.");
        return FetchProducts().LogIfAnyErrors(Log<InAppPurchaser>.Instance, "OnLocaleOrCurrencyChanged");
    }
}

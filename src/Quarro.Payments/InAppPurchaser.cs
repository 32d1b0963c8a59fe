/*
 * Builds the purchaser, brings its store up and holds the state that purchasing relies on. The
 * constructor chooses a catalogue, creates the store named in the settings, and then starts store
 * initialisation and product loading without waiting for them to finish. InitializeStoreWhenReady
 * waits for sign-in, BeginStoreInitialization runs InitializeStore with retries, and the outcome
 * goes into storeInitTaskCompletionSource, which WaitForStore and OnResume consult. Disposal does
 * not stop a method that is waiting, so these methods check isDisposed when they continue.
 */
using System.Globalization;
using System.Runtime.CompilerServices;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;
using Vessel;
using StoreKind = Quarro.Payments.IAP.Store;

namespace Quarro.Payments.IAP.Impl;

/// <inheritdoc/>
/// <remarks>
/// After disposal, it raises no events and calls neither the store nor the payments service. Unfinished purchases are reported again at the next start.
/// </remarks>
public partial class InAppPurchaser : InAppPurchaserBase
{
    public const string DefaultCatalogDirectory = "IAP";

    const string SessionIDPrefex = "s-";
    const string UserHashingDisabled = "UserHashingDisabled";

    /// <summary>
    /// This purchaser's own store, chosen by the settings. Operations go through Store instead,
    /// which may be an override; this field supplies the transaction factory and must be disposed
    /// even when it is overridden.
    /// </summary>
    readonly StoreBase store;
    readonly TrackServiceBase trackService;
    readonly InAppPurchaseServiceBase inAppPurchaseService;
    readonly CatalogServiceBase catalogService;
    readonly TransactionFactoryBase transactionFactory;
    readonly IPassthroughDataRepository passthroughDataRepository;
    readonly InAppPurchaseSettings settings;
    readonly CatalogSerializerBase catalogSerializer;
    readonly ServiceClientBase? serviceClient;
    /// <summary>
    /// Ends with a Result, not an exception, whether initialisation succeeded or ran out of
    /// retries. While the player is not signed in it stays open, and waiting purchases time out.
    /// SetResult throws when called twice, so BeginStoreInitialization must run only once per
    /// purchaser.
    /// </summary>
    readonly TaskCompletionSource<Result> storeInitTaskCompletionSource = new();
    readonly RetryHelper<Result> storeInitRetryer;
    readonly RetryHelper<Result> transactionCompleteRetryer;
    /// <summary>
    /// Set once and never cleared. Code that has waited must read it again before it touches the
    /// store, the services or the events.
    /// </summary>
    bool isDisposed;

    /// <param name="prefs">Unused; kept for existing callers.</param>
    /// <param name="initialCatalog">The catalogue that comes with the game, or null. A newer one in the cache is preferred.</param>
    /// <param name="serviceClient">The client with which the player is signed in. When null, the store is initialised at once.</param>
    public InAppPurchaser(
        CatalogServiceBase catalogService, InAppPurchaseServiceBase inAppPurchaseService, TrackServiceBase trackService, InAppPurchaseSettings settings,
        CatalogSerializerBase catalogSerializer, PreferencesBase prefs, CachedCatalog? initialCatalog, ServiceClientBase? serviceClient)
    {
        this.catalogService = catalogService;
        this.inAppPurchaseService = inAppPurchaseService;
        this.trackService = trackService;
        this.settings = settings;
        this.catalogSerializer = catalogSerializer;
        this.serviceClient = serviceClient;
        // The session id must exist before the next two calls, which send it to analytics.
        SessionId = SessionIDPrefex + Guid.NewGuid();
        CountInitialize("started", settings.GameVersion);
        PopulateCatalog(ChooseCatalog(initialCatalog));

        var files = new FileIOService("");
        passthroughDataRepository = new PassthroughDataRepository(
            files, settings.PassthroughDataRepositoryFileKey, new PurchaseRequestLegacySerializer(files, settings.PurchaseRequestsFileName));
        // The store receives the repository, so the repository has to be created first. The
        // store's factory is kept for transactions that the purchaser creates itself, such as
        // refusals.
        store = CreateStore();
        transactionFactory = store.TransactionFactory;
        transactionCompleteRetryer = new(
            CompleteTransaction, settings.CompleteTransactionMaxRetries, settings.CompleteTransactionRetryInitialDelay, settings.CompleteTransactionRetryIntervalMultiplier,
            settings.CompleteTransactionMaxRetryDelay, Log<InAppPurchaser>.Instance, settings.ThreadDispatcher);
        storeInitRetryer = new(
            InitializeStore, settings.StoreInitMaxRetries, settings.StoreInitRetryInitialDelay, settings.StoreInitRetryIntervalMultiplier,
            settings.StoreInitMaxRetryDelay, Log<InAppPurchaser>.Instance, settings.ThreadDispatcher);

        // Needs both the store and storeInitRetryer: without a service client it begins the
        // initialisation before the constructor returns. Otherwise it comes back as soon as it has
        // to wait for the client, and the store starts later.
        InitializeStoreWhenReady();
        (WebCurrency, WebLocale) = (settings.InitialWebCurrency, settings.InitialWebLocale);
        FetchProducts().LogIfAnyErrors(Log<InAppPurchaser>.Instance, "FetchProducts");
    }

    /// <summary>When set, all purchasers use this store instead of their own. Their own stores still create the transactions.</summary>
    public static StoreBase? OverrideStore { get; set; }

    /// <summary>
    /// Looked up on each use, so setting or clearing the override also redirects purchasers that
    /// already exist.
    /// </summary>
    public StoreBase Store => OverrideStore ?? store;

    public override string SessionId { get; protected set; }

    Task<Result> storeInitTask => storeInitTaskCompletionSource.Task;

    // ---- Construction ----

    /// <summary>Creates a purchaser with the catalogue file that comes with the game.</summary>
    /// <param name="findResource">Returns the text of the file at a path; null to read the game's own content.</param>
    public static InAppPurchaser CreateWithCatalogFromFile(
        CatalogServiceBase catalogService, InAppPurchaseServiceBase inAppPurchaseService, TrackServiceBase trackService, InAppPurchaseSettings settings,
        CatalogSerializerBase catalogSerializer, PreferencesBase prefs, string? directory, ServiceClientBase? serviceClient, Func<string, string?>? findResource)
    {
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.CreateWithCatalogFromFile() directory = {0}", directory);
        // The extension is dropped: a null directory and a file named products.json give
        // IAP/products.
        var path = $"{directory ?? DefaultCatalogDirectory}/{Path.GetFileNameWithoutExtension(settings.CatalogFile)}";
        // Null and empty text are treated alike: the purchaser is still created, with only the
        // cache to take a catalogue from.
        if ((findResource ?? FindResource)(path) is { Length: > 0 } text)
        {
            Log<InAppPurchaser>.Info("Loaded catalog at {0} with contents: {1}", path, text);
            return CreateWithCatalogJSON(catalogService, inAppPurchaseService, trackService, settings, catalogSerializer, prefs, text, serviceClient);
        }
        Log<InAppPurchaser>.Warn(
            "Could not load catalog at {0} - file present, but empty.  Make sure this file exists or your build process downloads the catalog here.  Continuing initialization with no catalog", path);
        return new(catalogService, inAppPurchaseService, trackService, settings, catalogSerializer, prefs, null, serviceClient);
    }

    /// <summary>Creates a purchaser with a signed catalogue in JSON. A catalogue that cannot be verified is ignored.</summary>
    public static InAppPurchaser CreateWithCatalogJSON(
        CatalogServiceBase catalogService, InAppPurchaseServiceBase inAppPurchaseService, TrackServiceBase trackService, InAppPurchaseSettings settings,
        CatalogSerializerBase catalogSerializer, PreferencesBase prefs, string? catalogJson, ServiceClientBase? serviceClient)
    {
        CachedCatalog? initial = null;
        var parsed = catalogService.ParseProducts(catalogJson, null);
        if (parsed.IsSuccessful)
        {
            Log<InAppPurchaser>.Info("Found {0} items in the initial catalog JSON.", parsed.CatalogProducts!.Count);
            // The timestamp is kept because ChooseCatalog compares it with that of the cache.
            initial = new([.. parsed.CatalogProducts.Select(static product => new PurchasableItem(product, null))], parsed.CatalogTimestamp);
        }
        else Log<InAppPurchaser>.Warn("[CreateWithCatalogJSON]" + parsed.ErrorInfo.Message);
        return new(catalogService, inAppPurchaseService, trackService, settings, catalogSerializer, prefs, initial, serviceClient);
    }

    public static string? FindResource(string path) => Content.Text(path);

    /// <summary>Returns the cached catalogue, or the initial one if that is newer or nothing usable is cached; an empty one if there is neither.</summary>
    CachedCatalog ChooseCatalog(CachedCatalog? initial)
    {
        const string unusable = "Could not load catalog from the cache, using the initial catalog instead.  Error: {0}";

        var load = catalogSerializer.Load();
        var cached = load.GetValueOrDefaultOnError();
        if (cached is { HasItems: true })
        {
            Log<InAppPurchaser>.Trace("Cached catalog loaded successfully.");
            // The initial catalogue must be strictly newer to win; with equal timestamps the
            // cached one stays. A game update that brings a newer file thus replaces an older
            // cache.
            if (initial is not null && initial.CatalogTimestamp > cached.CatalogTimestamp)
            {
                Log<InAppPurchaser>.Trace(
                    "Initial catalog is newer ({0}) than the cached catalog ({1}).  Populating the catalog with the initial catalog.", initial.CatalogTimestamp, cached.CatalogTimestamp);
                CountChoice("default_selected", TextOf(initial), TextOf(cached));
                return initial;
            }
            Log<InAppPurchaser>.Trace("Populating the catalog with the cached catalog.");
            CountChoice("cached_selected", initial is null ? "<none>" : TextOf(initial), TextOf(cached));
            return cached;
        }

        // A cache that loaded but has no items also ends up here. Having no cache at all is normal
        // at a first start, so that case is logged as information only.
        if (cached is not null) Log<InAppPurchaser>.Warn(unusable, cached);
        else if (load.ErrorValue is CatalogSerializerError.NoCacheFound) Log<InAppPurchaser>.Info(unusable, load.ErrorInfo);
        else Log<InAppPurchaser>.Warn(unusable, load.ErrorInfo);
        if (initial is { HasItems: true })
        {
            CountChoice("default_only", TextOf(initial));
            return initial;
        }

        Log<InAppPurchaser>.Warn(
            "Starting IAP with no initial catalog.  It is strongly advised that you provide an initial catalog.  This avoids errors when granting items when the catalog has not yet been loaded.");
        CountChoice("no_catalog");
        // MinValue is the earliest possible timestamp, so this empty catalogue cannot pass for a
        // newer one.
        return new([], DateTime.MinValue);

        void CountChoice(string choice, string? initialTime = null, string? cachedTime = null) =>
            trackService.Count(SessionId, "initial_catalog", "load", choice, initialTime, cachedTime);
        static string TextOf(CachedCatalog catalog) => catalog.CatalogTimestamp.ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>
    /// Falls back to a SimulationStore, with an error in the log, when the store is unknown or
    /// cannot be created by name. The new store gets this purchaser while its constructor is still
    /// running, so it must not use members that are set later, such as transactionFactory.
    /// </summary>
    StoreBase CreateStore()
    {
        switch (settings.Store)
        {
            case StoreKind.Apple:
                return new IOSStore(this, inAppPurchaseService, settings, passthroughDataRepository, trackService, new AppleStoreAdapter());
            case StoreKind.GooglePlay:
                return new GooglePlayStore(this, inAppPurchaseService, settings, passthroughDataRepository, trackService);
            case StoreKind.Amazon:
                return new AmazonStore(this, inAppPurchaseService, settings, passthroughDataRepository, trackService);
            case StoreKind.Microsoft or StoreKind.Simulator:
                return Simulation();
            case StoreKind.Facebook:
                return CreateByName("FacebookStore");
            case StoreKind.Stripe:
                Log<InAppPurchaser>.Trace("IAP - STRIPE STORE IS ENABLED");
                return CreateByName("StripeStore");
            case var unknown:
                Log<InAppPurchaser>.Error("Unsupported store {0}, returning SimulationStore", unknown);
                return Simulation();
        }

        SimulationStore Simulation() => new(this, inAppPurchaseService, settings, passthroughDataRepository, trackService);

        StoreBase CreateByName(string name)
        {
            // The class is found by name at run time, so the compiler checks neither its name nor
            // the order of the constructor arguments. If the lookup fails after a rename, the game
            // gets a SimulationStore.
            if (ReflectionHelper.TryResolve<StoreBase>(
                "Quarro.Payments.IAP.Impl." + name, out var found, settings, inAppPurchaseService, trackService, null, this, passthroughDataRepository, null)) return found;

            Log<InAppPurchaser>.Error($"Unable to reflect {name}, returning SimulationStore");
            return Simulation();
        }
    }

    // ---- Starting the store ----

    /// <summary>Initialises the store after the player has signed in, because the store then reports open purchases, which belong to a player.</summary>
    async void InitializeStoreWhenReady()
    {
        if (serviceClient is null)
        {
            Log<InAppPurchaser>.Warn("serviceClient is null. InAppPurchaser might initialize incorrectly.");
            BeginStoreInitialization();
            return;
        }

        // A client that returns no task is treated like one that was disposed: the faulted task
        // takes the same path as a real failure and is logged below.
        var ready = serviceClient.WaitForReady() ?? Task.FromException<bool>(new ObjectDisposedException(nameof(serviceClient)));
        await Ended(ready);
        if (isDisposed) return;

        Log<InAppPurchaser>.Trace("Entered InAppPurchaser serviceClient.WaitForReady() callback");
        // Initialisation starts only with a signed-in player. In the other two cases storeInitTask
        // stays open, and a purchase is refused with "Store init timed out." once the timeout has
        // passed.
        if (ready.IsFaulted) Log<InAppPurchaser>.Error(ready.Exception.InnerException, "Faulted while waiting for services to become available.");
        else if (serviceClient.HasUserAuth) BeginStoreInitialization();
        else Log<InAppPurchaser>.Error("Services became available but the user has not been authenticated.");
    }

    async void BeginStoreInitialization()
    {
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.BeginStoreInitialization()");
        CountInitialize("store_started", settings.GameVersion);
        var initialization = storeInitRetryer.RunTask();
        await Ended(initialization);
        if (isDisposed) return;
        if (initialization is { IsCompletedSuccessfully: true, Result.IsSuccessful: true })
        {
            storeInitTaskCompletionSource.SetResult(Result.Success());
            return;
        }

        CountInitialize("failed", settings.GameVersion, "Max retries");
        Log<InAppPurchaser>.Error(
            "Begin store initialization failed, result={0} code=initialization_failed category=native_plugin_failed", OutcomeOf(initialization, initialization.Exception?.ToString()));
        // The failure is final for this purchaser: from here on WaitForStore returns Failed, and
        // purchases are refused.
        storeInitTaskCompletionSource.SetResult(Result.Error(null, "store initization failed"));
    }

    /// <summary>
    /// Makes one attempt, on behalf of storeInitRetryer. It counts and logs how the attempt ended,
    /// then passes the outcome on unchanged, so that the retryer can act on it.
    /// </summary>
    async Task<Result> InitializeStore()
    {
        ThrowIfDisposed();
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.InitializeStore()");
        var initialization = Store.Initialize();
        await Ended(initialization);
        // The purchaser may have been disposed while the store was starting. Without this second
        // check the code below would go on to use a disposed store.
        ThrowIfDisposed();

        if (!initialization.IsCompletedSuccessfully)
        {
            var cause = initialization.Exception?.InnerException;
            CountInitialize("failed", settings.GameVersion, initialization.IsCanceled ? "cancelled" : cause?.Message);
            Log<InAppPurchaser>.Warn(cause, $"InitializeStore {(initialization.IsCanceled ? "canceled" : "faulted")}, code=initialization_failed");
        }
        else if (initialization.Result.IsSuccessful)
        {
            CountInitialize("succeed", settings.GameVersion);
            // Saved requests are pruned only after a successful start, because the store must
            // first be able to say which purchases are in flight.
            if (Store.CanAccessInflightPurchases) Store.PruneNonInflightPassthroughData();
            Store.PostInitialize();
        }
        else
        {
            CountInitialize("failed", settings.GameVersion, initialization.Result.ErrorInfo.Message);
            Log<InAppPurchaser>.Warn("InitializeStore unsuccessful, result={0} code=initialization_failed category=native_plugin_failed", initialization.Result);
        }
        // Rethrows the fault or cancellation that Ended suppressed, or returns the result.
        return await initialization;
    }

    /// <summary>
    /// TimedOut also covers a wait that ended badly in another way; Failed means that the
    /// initialisation itself reported an error.
    /// </summary>
    enum StoreReadiness { Ready, Failed, TimedOut }

    /// <summary>Waits for the store's initialisation, at most for the time in the settings.</summary>
    async Task<StoreReadiness> WaitForStore()
    {
        // The limit applies to this wait alone. The initialisation goes on, so a later purchase
        // may find the store ready.
        var wait = storeInitTask.Timeout(settings.StoreInitTimeout, settings.ThreadDispatcher);
        await Ended(wait);
        // Result does not block here, because the wait succeeds only once storeInitTask has ended.
        return !wait.IsCompletedSuccessfully ? StoreReadiness.TimedOut : storeInitTask.Result.IsSuccessful ? StoreReadiness.Ready : StoreReadiness.Failed;
    }

    /// <summary>Runs an operation of the store. Returns null when it succeeds, or else the message of its error or exception.</summary>
    static async Task<string?> TryAtStore(Func<Task<Result>> work)
    {
        try
        {
            // The call is made inside the try block, so an exception thrown before there is a task
            // is caught as well.
            var result = await work();
            return result.IsSuccessful ? null : result.ErrorInfo.Message;
        }
        catch (Exception e)
        {
            Log<InAppPurchaser>.Error(e, "An operation of the store threw an exception.");
            return e.Message;
        }
    }

    // ---- Resuming and disposal ----

    public override void OnResume()
    {
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.OnResume()");
        if (!isDisposed && IsStoreInitialized) Store.OnResume();
    }

    /// <summary>
    /// The first test guards the second: Result would block on a task that is still running.
    /// </summary>
    bool IsStoreInitialized => storeInitTask is { IsCompletedSuccessfully: true, Result.IsSuccessful: true };

    public override void Dispose()
    {
        if (isDisposed) return;
        // Set before anything is cancelled or disposed, so that code which continues as a result
        // already sees it.
        isDisposed = true;
        refreshCancelSource?.Cancel();
        transactionFactory.Dispose();
        Store.Dispose();
        // With an override, Store is another object and the purchaser's own store still has to be
        // disposed; without one, the test prevents a second Dispose.
        if (Store != store) store.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Throws an <see cref="OperationCanceledException"/> after disposal, which cancels the current attempt and all retries.</summary>
    void ThrowIfDisposed()
    {
        if (isDisposed) throw new OperationCanceledException();
    }

    void CountInitialize(string step, string? gameVersion, string? detail = null) =>
        trackService.Count(SessionId, "initialize", step, PackageInfo.PackageVersion, gameVersion, detail);

    /// <summary>Waits for a task without throwing its exception. The caller checks how the task ended.</summary>
    static ConfiguredTaskAwaitable Ended(Task task) =>
        task.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);

    /// <summary>
    /// The task must have ended, since Result is read last and would block otherwise. A fault
    /// without text gives an empty string.
    /// </summary>
    static string OutcomeOf(Task<Result> task, string? fault) => task.IsFaulted ? fault ?? "" : task.IsCanceled ? "Canceled" : task.Result.ToString();
}

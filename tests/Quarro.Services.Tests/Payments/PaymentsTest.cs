using System.Text;
using Quarro.Core.JsonUtil;
using Quarro.Core.Util;
using Quarro.Payments.IAP;
using Quarro.Payments.IAP.Impl;
using Quarro.Qdk.Services.Track;
using Quarro.Services.Tests.Authentication;
using Quarro.Services.Tests.Track;
using Tallowmere.Backend;
using Vessel;
using Machine = Vessel.Device;

namespace Quarro.Services.Tests.Payments;

/// <summary>The products that are sold in tests: gems, and a monthly subscription to a club.</summary>
static class Stock
{
    public const string SharedKey = "the key that catalogues are signed with", Gems = "game.gems", Club = "game.club";

    /// <summary>The signed catalogues, by their file names.</summary>
    public static IReadOnlyDictionary<string, string> Catalogs
    {
        get
        {
            var catalog = Json.DeserializeList("""
                [{"product_code": "gems", "name": "Gems", "usd_amount": 4.99, "product_id": "game.gems"},
                 {"product_code": "club", "name": "Club", "usd_amount": 9.99, "product_id": "game.club", "subscription": true, "billing_period": {"unit_of_time": "Month", "duration": 1}}]
                """, out _);
            var digest = Convert.ToHexString(CryptoUtil.ComputeHMACSHA256Hash(Encoding.UTF8.GetBytes(SharedKey), Encoding.UTF8.GetBytes(Json.Serialize(catalog))));
            var document = Json.Serialize(new Dictionary<string, object?> { ["digest"] = digest, ["generatedTimestamp"] = 1, ["catalog"] = catalog });
            return new[] { "GOOGLE_PLAY", "AMAZON", "APPLE", "SIMULATOR", "STRIPE" }.ToDictionary(static store => store + ".json", _ => document);
        }
    }

    /// <summary>Adds the catalogues and the desktop store's key to the options of a back end.</summary>
    public static BackendOptions Configure(BackendOptions options) => options with { Catalogs = Catalogs, GooglePublicKey = DesktopStore.GooglePublicKey };

    /// <summary>Adds the products to the desktop store, and writes the catalogues for the game to a content folder.</summary>
    public static void Fill(string content)
    {
        DesktopStore.Products = [new(Gems, "Edelsteine", "Ein Beutel", "4,90 €", "EUR", 4.90m), new(Club, "Klub", "Ein Monat", "9 €", "EUR", 9)];
        (DesktopStore.Answer, DesktopStore.LateAnswerDelay) = (DesktopAnswer.Bought, TimeSpan.FromMilliseconds(1));
        Content.Folder = content;
        Directory.CreateDirectory(Path.Combine(content, "IAP"));
        foreach (var (file, catalog) in Catalogs) File.WriteAllText(Path.Combine(content, "IAP", file), catalog);
    }

    /// <summary>Payment settings with short delays between retries.</summary>
    public static InAppPurchaseSettings.Builder Settings(Uri services, ThreadDispatcherBase dispatcher) => new()
    {
        Environment = Quarro.Payments.IAP.Environment.Local,
        LocalEnvironmentIp = services.ToString(),
        QuarroAppId = "7",
        ClientSharedKey = SharedKey,
        GameVersion = "1.4",
        GooglePublicKey = DesktopStore.GooglePublicKey,
        ThreadDispatcher = dispatcher,
        TransactionRetryInitialDelay = TimeSpan.FromMilliseconds(1),
        StoreInitRetryInitialDelay = TimeSpan.FromMilliseconds(1),
    };
}

/// <summary>Base class of payment tests, with the desktop store and a data folder for each test.</summary>
public abstract class PaymentsTest : SignInTest
{
    protected const string SharedKey = Stock.SharedKey, Gems = Stock.Gems, Club = Stock.Club;

    readonly string dataPath = Machine.DataPath, content = Content.Folder;

    protected PaymentsTest() : base(Stock.Configure)
    {
        VesselPayments.Register();
        Machine.DataPath = NewFolder("computer");
        Stock.Fill(NewFolder("content"));
    }

    public override void Dispose()
    {
        base.Dispose();
        (Machine.DataPath, Content.Folder) = (dataPath, content);
    }

    string NewFolder(string name) => Directory.CreateDirectory(Path.Combine(Folder.Path, name + Guid.NewGuid())).FullName;

    /// <summary>Starts the payments package for an install.</summary>
    private protected Shop Open(Install install, Action<InAppPurchaseSettings.Builder>? change = null, Store? store = null)
    {
        var builder = Stock.Settings(Server.Address, Dispatcher);
        change?.Invoke(builder);
        return Keep(new Shop(install, new ChosenStore(builder, store)));
    }

    private protected Shop Open(Action<InAppPurchaseSettings.Builder>? change = null, Store? store = null) => Open(StartAsNewPlayer(), change, store);

    /// <summary>Continues with a copy of the current files, as if the game had been killed at this moment.</summary>
    protected void Crash()
    {
        var copy = NewFolder("after a crash");
        foreach (var file in Directory.GetFiles(Machine.DataPath, "*", SearchOption.AllDirectories))
        {
            var place = Path.Combine(copy, Path.GetRelativePath(Machine.DataPath, file));
            Directory.CreateDirectory(Path.GetDirectoryName(place)!);
            File.Copy(file, place);
        }
        Machine.DataPath = copy;
    }

    /// <summary>Waits until a shop has received everything that the store sends at the start.</summary>
    private protected void Settle(Shop shop)
    {
        Until(() => shop.Purchaser.GetDiagnosticInfo().IsStoreInitialized && shop.Purchaser.PurchasableItems!.Any(static item => item.StoreInfo is not null));
        Frames(3);
        Until(() => shop.Purchaser.GetDiagnosticInfo().PendingSave == 0);
    }

    /// <summary>Waits for the next event of a shop, and returns it.</summary>
    private protected string Next(Shop shop)
    {
        Until(() => shop.Events.Count > 0);
        return shop.Events.Dequeue();
    }

    sealed class ChosenStore(InAppPurchaseSettings.Builder builder, Store? store) : InAppPurchaseSettings(builder)
    {
        public override Store DetermineStore() => store ?? base.DetermineStore();
    }
}

/// <summary>The payments package, and the events that the game receives from it.</summary>
sealed class Shop : IDisposable
{
    readonly InAppPurchasePackage package;

    public Shop(Install install, InAppPurchaseSettings settings)
    {
        package = new(install.Net, install.Common, new CountedPackage(Counts), settings, install.Preferences);
        Purchaser = package.InAppPurchaser;
        Purchaser.PurchaseCompleted += (_, args) =>
        {
            LastTransaction = args.TransactionId!;
            Record("completed", args);
        };
        Purchaser.PurchaseFailed += (_, args) => Record($"failed {args.Error} {args.ErrorMessage}", args);
        Purchaser.PurchaseCancelled += (_, args) => Record("cancelled", args);
        Purchaser.PurchasePending += (_, args) => Record("pending", args);
        Purchaser.PurchasePendingApprovalOccurred += (_, args) => Record("to be approved", args);
        Purchaser.PurchaseWarningOccurred += (_, args) => Record("warning", args);
        Purchaser.PurchaseRestored += (_, args) => Events.Enqueue($"restored {args.Restored}");
    }

    public InAppPurchaserBase Purchaser { get; }
    public InAppPurchaseSettings Settings => package.Settings;
    /// <summary>The events that the test has not read yet, for example "completed: game.gems for ada".</summary>
    public Queue<string> Events { get; } = [];
    /// <summary>The taxonomy levels of the counts that the package has tracked, separated by slashes.</summary>
    public List<string> Counts { get; } = [];
    public string LastTransaction { get; private set; } = "";

    /// <summary>Starts a purchase, with the buyer's name in its metadata.</summary>
    public Task Buy(string product = "game.gems", string by = "ada") => Purchaser.Purchase(new(product, new() { ["for"] = by }));

    public void Dispose() => package.Dispose();

    void Record(string what, PurchaseEventArgs args) => Events.Enqueue($"{what}: {args.ProductId} for {args.PurchaseRequestInfo.Value?.Metadata!["for"] ?? "nobody"}");

    sealed class CountedPackage(List<string> counts) : TrackPackageBase
    {
        public override TrackServiceBase Service { get; } = new CountedService(counts);
        public override BatchedTrackServiceBase BatchedService => null!;
        public override TrackHooksBase TrackHooks => null!;
    }

    sealed class CountedService(List<string> counts) : TrackServiceNoOp
    {
        public override Task<Result> LogCount(
            string? counter, long? value = null, Taxonomy? taxonomy = null, string? attribute = null, bool? sampleByUser = null, double? sampleRate = null,
            DateTime? overrideFromTime = null, string? overrideAppId = null)
        {
            counts.Add($"{taxonomy!.Kingdom}/{taxonomy.Phylum}/{taxonomy.Class}/{taxonomy.Family}/{taxonomy.Genus}");
            return base.LogCount(counter, value, taxonomy, attribute);
        }
    }
}

#:project ../../src/Quarro.SocialEngine/Quarro.SocialEngine.csproj
#:project ../../src/Tallowmere.Backend/Tallowmere.Backend.csproj
#:property PublishAot=false

// Simulates purchases on the command line, without a window or money. It uses what a game would use: the kit, the local services,
// and a simulated store (DesktopStore).
//   dotnet run tools/Buy/Buy.cs
// Kill it after a purchase and before "finish", and start it again: the purchase is reported again.

using System.Collections.Concurrent;
using System.Globalization;
using System.Text;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Payments.IAP;
using Quarro.Payments.IAP.Impl;
using Quarro.Qdk.Services.Common;
using Quarro.SocialEngine.Core;
using Tallowmere.Backend;
using Vessel;

const string help = """
    list           lists the products
    buy CODE       buys a product: gems, owl or club
    finish [ID]    confirms that a purchase was granted: the last one, or the one with this transaction id
    restore        restores subscriptions
    store ANSWER   sets the answer of the store to all following purchases: bought, cancelled, refused, ownedalready, late or never
    quit
    """;
const string sharedKey = "for this computer alone";

DesktopStore.Products =
[
    new("buy.gems", "A pouch of gems", "Enough for a week", "4.90 €", "EUR", 4.90m),
    new("buy.owl", "An owl", "It reads to you", "12.00 €", "EUR", 12),
    new("buy.club", "The candle club", "A month of light", "9.00 €", "EUR", 9),
];
var catalog = Sign("""
    [{"product_code": "gems", "name": "Gems", "usd_amount": 4.99, "product_id": "buy.gems"},
     {"product_code": "owl", "name": "Owl", "usd_amount": 12.99, "product_id": "buy.owl"},
     {"product_code": "club", "name": "Club", "usd_amount": 9.99, "product_id": "buy.club", "subscription": true, "billing_period": {"unit_of_time": "Month", "duration": 1}}]
    """);
Content.Folder = Path.Combine(Device.DataPath, "content");
var shipped = Directory.CreateDirectory(Path.Combine(Content.Folder, InAppPurchaser.DefaultCatalogDirectory)).FullName;
File.WriteAllText(Path.Combine(shipped, "GOOGLE_PLAY.json"), catalog);

using var services = BackendServer.Start(new()
{
    Folder = Path.Combine(Device.DataPath, "backend"),
    Catalogs = new Dictionary<string, string> { ["GOOGLE_PLAY.json"] = catalog },
    GooglePublicKey = DesktopStore.GooglePublicKey,
    OnError = Console.Error.WriteLine,
}).GetAwaiter().GetResult();   // with await, the rest would run on another thread than the main one
Run();
return;

void Run()
{
    using var scene = new Scene();
    var dispatcher = VesselCore.Start();
    Preferences.Current = new(Path.Combine(Device.DataPath, "preferences.json"));
    Config.Current = new([new(true, LogLevel.Error, "Quarro.Payments.*", ["console"], null, safeMode: true)]);
    using var kit = new SocialEngine(new SocialEngineSettings.Builder(BackendServer.LocalAppId, "1.0")
    {
        CommonSettings = new CommonSettings.Builder
        {
            ConsoleLoggingMatchPattern = null,
            ServicesSettings = new ServicesSettings.Builder { QuarroAppId = BackendServer.LocalAppId, QuarroServiceUrl = services.Address.ToString() }.Build(),
        }.Build(),
        ParleySettings = null,
        InAppPurchaseSettings = new InAppPurchaseSettings.Builder
        {
            Environment = Quarro.Payments.IAP.Environment.Local,
            LocalEnvironmentIp = services.Address.ToString(),
            QuarroAppId = BackendServer.LocalAppId,
            GameVersion = "1.0",
            ClientSharedKey = sharedKey,
            GooglePublicKey = DesktopStore.GooglePublicKey,
            ThreadDispatcher = dispatcher,
        }.Build(),
    }.Build());
    var shop = kit.Payments!.InAppPurchaser;

    var last = "";
    shop.PurchaseCompleted += (_, args) =>
    {
        last = args.TransactionId!;
        PrintEvent("completed", args, args.TransactionId);
    };
    shop.PurchaseFailed += (_, args) => PrintEvent("failed", args, args.ErrorMessage);
    shop.PurchaseCancelled += (_, args) => PrintEvent("cancelled", args);
    shop.PurchasePending += (_, args) => PrintEvent("pending", args);
    shop.PurchasePendingApprovalOccurred += (_, args) => PrintEvent("waiting for approval", args);
    shop.PurchaseWarningOccurred += (_, args) => PrintEvent("warning", args);
    shop.PurchaseRestored += (_, args) => Console.WriteLine($"> restored: {args.Restored}");
    shop.CatalogUpdated += (_, _) => PrintProducts();

    Console.WriteLine(help);
    kit.OnAppStarted();
    kit.Authentication!.Flow.Login(true);
    var commands = new ConcurrentQueue<string?>();
    new Thread(() =>
    {
        string? line;
        do commands.Enqueue(line = Console.ReadLine()); while (line is not null);
    }) { IsBackground = true }.Start();

    var frame = TimeSpan.FromSeconds(1 / 60d);
    for (var isOpen = true; isOpen; Thread.Sleep(frame))
    {
        scene.Step(frame);
        kit.Update((float)frame.TotalSeconds);
        while (isOpen && commands.TryDequeue(out var command)) isOpen = RunCommand(command?.Split(' ', StringSplitOptions.RemoveEmptyEntries));
    }

    bool RunCommand(string[]? words)
    {
        switch (words)
        {
            case null or ["quit"]: return false;
            case ["list"]: PrintProducts(); break;
            case ["buy", var code] when shop.PurchasableItemsById!.TryGetValue(code, out var item): shop.Purchase(new(item, new() { ["asked"] = DateTime.Now.ToString("T", CultureInfo.InvariantCulture) })); break;
            case ["finish"]: shop.FinishTransaction(last); break;
            case ["finish", var id]: shop.FinishTransaction(id); break;
            case ["restore"]: shop.SubscriptionManualReclaim(); break;
            case ["store", var answer] when Enum.TryParse<DesktopAnswer>(answer, ignoreCase: true, out var chosen): DesktopStore.Answer = chosen; break;
            default: Console.WriteLine(help); break;
        }
        return true;
    }

    void PrintProducts()
    {
        foreach (var item in shop.PurchasableItems!) Console.WriteLine($"{item.ProductCode,-6}{item.DisplayPrice,10}  {item.Name}");
    }
}

static void PrintEvent(string what, PurchaseEventArgs args, string? details = null) =>
    Console.WriteLine($"> {what}: {args.ProductId}, requested at {args.PurchaseRequestInfo.Value?.Metadata!["asked"] ?? "an unknown time"}  {details}");

// Returns a catalogue file: the products with their signature, which the kit checks.
static string Sign(string products)
{
    var list = Json.DeserializeList(products, out _);
    var digest = CryptoUtil.ComputeHMACSHA256Hash(Encoding.UTF8.GetBytes(sharedKey), Encoding.UTF8.GetBytes(Json.Serialize(list)));
    return Json.Serialize(new Dictionary<string, object?>
    {
        ["digest"] = Convert.ToHexString(digest), ["generatedTimestamp"] = TimeUtil.CurrentTimestamp(), ["catalog"] = list,
    });
}

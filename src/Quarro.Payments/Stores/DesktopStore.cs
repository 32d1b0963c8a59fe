using System.Security.Cryptography;
using System.Text;
using Quarro.Core.JsonUtil;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Vessel;

namespace Quarro.Payments.IAP.Impl;

/// <summary>How the simulated desktop store responds to a purchase.</summary>
public enum DesktopAnswer
{
    Bought,
    Cancelled,

    /// <summary>The store rejects the purchase.</summary>
    Refused,

    OwnedAlready,

    /// <summary>The purchase succeeds, but the response is delayed by <see cref="DesktopStore.LateAnswerDelay"/>.</summary>
    Late,

    /// <summary>The purchase succeeds, but is not reported until the game asks for open purchases.</summary>
    Never,
}

/// <summary>
/// A simulated store for desktop computers, which behaves like the stores of phones and takes no money. It saves paid purchases in a file until they are
/// finished, so that they are reported again after a crash.
/// </summary>
public static class DesktopStore
{
    static readonly Lazy<RSA> key = new(static () => RSA.Create(2048));

    /// <summary>The products on sale. Purchases of other products are rejected.</summary>
    public static IReadOnlyList<StoreProduct> Products { get; set; } = [];

    /// <summary>How the store responds to purchases from now on.</summary>
    public static DesktopAnswer Answer { get; set; }

    public static TimeSpan LateAnswerDelay { get; set; } = TimeSpan.FromSeconds(5);

    /// <summary>The key for checking the signatures of the simulated Google Play, in Base64.</summary>
    public static string GooglePublicKey => Convert.ToBase64String(key.Value.ExportSubjectPublicKeyInfo());

    static string FilePath => Path.Combine(Device.DataPath, "desktop_store.json");

    /// <summary>A paid purchase.</summary>
    /// <param name="Token">A secret that is needed to finish the purchase in Google Play.</param>
    /// <param name="IsOpen">Whether the purchase still has to be finished. False for a running subscription that was granted.</param>
    sealed record Paid(string Id, string Token, string Product, long Time, bool IsSubscription, bool IsOpen);

    static List<Paid> ReadPaid() => File.Exists(FilePath) && Json.DeserializeList(File.ReadAllText(FilePath), out _) is { } list
        ? list.OfType<Dictionary<string, object?>>().Select(static paid => new Paid(
            CollectionsUtil.GetString(paid, "id", ""), CollectionsUtil.GetString(paid, "token", ""), CollectionsUtil.GetString(paid, "product", ""),
            CollectionsUtil.GetLong(paid, "time", 0), CollectionsUtil.GetBool(paid, "subscription", false), CollectionsUtil.GetBool(paid, "open", false))).ToList()
        : [];

    static void Write(IEnumerable<Paid> all) => WholeFile.Replace(FilePath, Json.Serialize(all.Select(static paid => new Dictionary<string, object?>
    {
        ["id"] = paid.Id, ["token"] = paid.Token, ["product"] = paid.Product, ["time"] = paid.Time, ["subscription"] = paid.IsSubscription, ["open"] = paid.IsOpen,
    })));

    static Paid Pay(string product, bool isSubscription)
    {
        var now = (long)TimeUtil.DateTimeToMillisecondsTimestamp(TimeUtil.CurrentDateTime());
        var paid = new Paid(Guid.NewGuid().ToString(), Guid.NewGuid().ToString(), product, now, isSubscription, IsOpen: true);
        Write(ReadPaid().Append(paid));
        return paid;
    }

    /// <summary>Closes a purchase that was granted, and deletes it unless it is a subscription. Returns false when there is no such purchase.</summary>
    static bool Finish(Predicate<Paid> matcher)
    {
        var all = ReadPaid();
        var index = all.FindIndex(matcher);
        if (index < 0) return false;

        if (all[index].IsSubscription) all[index] = all[index] with { IsOpen = false };
        else all.RemoveAt(index);
        Write(all);
        return true;
    }

    /// <summary>The kinds of callbacks, in the order in which a store lists their ids.</summary>
    internal enum Kind { Initialization, Products, Purchase, Restore, Finish }

    /// <summary>The common base of the simulated Java classes.</summary>
    public abstract class Bridge
    {
        readonly string target;

        private protected Bridge(string target) => this.target = target;

        private protected string[] Callbacks { get; set; } = [];

        /// <summary>Calls a callback in the next frame, because a real store never responds within the call.</summary>
        private protected void Send(Kind kind, params (string Key, object? Value)[] members)
        {
            if (Callbacks.Length == 0) return;   // the store is disposed

            var text = Json.Serialize(new Dictionary<string, object?>
            {
                ["callbackId"] = Callbacks[(int)kind],
                ["data"] = Json.Serialize(members.ToDictionary(static member => member.Key, static member => member.Value)),
            });
            Scene.Current.Post(() => Scene.Current.Send(target, nameof(PluginCallbackBridge.InvokeCallback), text));
        }

        private protected void SendProducts(string productIds, Func<StoreProduct, Dictionary<string, object?>> describe)
        {
            var asked = Json.DeserializeList(productIds, out _) ?? [];
            Send(Kind.Products, ("status", true), ("products", Products.Where(product => asked.Contains(product.ProductId)).Select(describe)));
        }

        /// <summary>Completes or rejects a purchase, depending on <see cref="Answer"/>.</summary>
        private protected void Sell(string product, bool isSubscription)
        {
            var isKnown = Products.Any(known => known.ProductId == product);
            if (!isKnown || Answer is not (DesktopAnswer.Bought or DesktopAnswer.Late or DesktopAnswer.Never))
            {
                SendRefusal(product, isKnown ? Answer : DesktopAnswer.Refused);
                return;
            }
            var paid = Pay(product, isSubscription);
            if (Answer is DesktopAnswer.Bought) SendPaid(paid.Id);
            else if (Answer is DesktopAnswer.Late) TaskUtil.Delay(LateAnswerDelay).Callback(_ => SendPaid(paid.Id));
        }

        private protected void SendOpen()
        {
            foreach (var paid in ReadPaid())
                if (paid.IsOpen) SendPaid(paid.Id);
        }

        private protected abstract void SendPaid(string id);
        private protected abstract void SendRefusal(string product, DesktopAnswer reason);
    }

    /// <summary>Simulates the Java class for Google Play, with the methods that the kit calls.</summary>
    public sealed class Google : Bridge
    {
        public Google(string target, string? publicKey, string callbacks) : base(target) => Callbacks = callbacks.Split('|');

        public void startServiceConnection() => Send(Kind.Initialization, ("status", true));

        public void destroy() => Callbacks = [];

        public void getItemSkus(string productIds) => SendProducts(productIds, static product => new()
        {
            ["productId"] = product.ProductId, ["title"] = product.Name, ["description"] = product.Description,
            ["price"] = product.DisplayPrice, ["price_currency_code"] = product.Currency, ["price_amount_micros"] = (long)(product.PriceAmount * 1_000_000),
        });

        public void getPurchases() => SendOpen();

        public void purchase(string request, string itemType, string extra) =>
            Sell(CollectionsUtil.GetString(Json.DeserializeObject(request, out _)!, "product_id", ""), itemType == "subs");

        public void consumeAsync(string request)
        {
            var token = CollectionsUtil.GetString(Json.DeserializeObject(request, out _)!, "token", "");
            var isDone = Finish(paid => paid.Token == token);
            Send(Kind.Finish, ("status", isDone), ("token", token), ("errorCode", isDone ? 0 : PurchaseGoogleCallbackResponse.BillingResponseResultItemNotOwned));
        }

        public void reclaim() => Send(Kind.Restore, ("status", true), ("receipts", ReadPaid().Where(static paid => paid.IsSubscription).Select(DataOf).ToDictionary(Sign)));

        private protected override void SendPaid(string id)
        {
            if (ReadPaid().Find(paid => paid.Id == id) is not { } paid) return;

            var data = DataOf(paid);
            Send(Kind.Purchase, ("status", true),
                ("RESULT_CODE", PurchaseGoogleCallbackResponse.ResultOk), ("RESPONSE_CODE", PurchaseGoogleCallbackResponse.BillingResponseResultOk),
                ("INAPP_PURCHASE_DATA", data), ("INAPP_DATA_SIGNATURE", Sign(data)));
        }

        // Like the real store, it does not name the product of an unsuccessful purchase.
        private protected override void SendRefusal(string product, DesktopAnswer reason) => Send(
            Kind.Purchase, ("status", false), ("RESULT_CODE", PurchaseGoogleCallbackResponse.ResultCancelled), ("RESPONSE_CODE", reason switch
            {
                DesktopAnswer.Cancelled => PurchaseGoogleCallbackResponse.BillingResponseResultUserCanceled,
                DesktopAnswer.OwnedAlready => PurchaseGoogleCallbackResponse.BillingResponseResultItemAlreadyOwned,
                _ => PurchaseGoogleCallbackResponse.BillingResponseResultItemUnavailable,
            }), ("errorMessage", reason.ToString()));

        static string DataOf(Paid paid) => Json.Serialize(new Dictionary<string, object?>
        {
            ["orderId"] = paid.Id, ["packageName"] = "desktop", ["productId"] = paid.Product, ["purchaseTime"] = paid.Time, ["purchaseToken"] = paid.Token,
        });

        static string Sign(string data) => Convert.ToBase64String(key.Value.SignData(Encoding.UTF8.GetBytes(data), HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1));
    }

    /// <summary>Simulates the Java class for Amazon's store, with the methods that the kit calls.</summary>
    public sealed class Amazon(string target) : Bridge(target)
    {
        const int purchaseFailed = 10008;

        public void setCallback(string callbacks) => Callbacks = callbacks.Split('|');

        public bool bindService()
        {
            Send(Kind.Initialization, ("status", true), ("sandbox_mode", true));
            return true;
        }

        public void unbindService() => Callbacks = [];

        public void getItemSkus(string productIds) => SendProducts(productIds, static product => new()
        {
            ["product_id"] = product.ProductId, ["title"] = product.Name, ["description"] = product.Description, ["price"] = product.DisplayPrice,
        });

        public void getPurchases(string options) => SendOpen();

        public void purchase(string request) => Sell(CollectionsUtil.GetString(Json.DeserializeObject(request, out _)!, "product_id", ""), isSubscription: false);

        public void consume(string request)
        {
            var receipt = CollectionsUtil.GetString(Json.DeserializeObject(request, out _)!, "receipt_id", "");
            Send(Kind.Finish, ("status", Finish(paid => paid.Id == receipt)), ("receipt_id", receipt));
        }

        private protected override void SendPaid(string id)
        {
            if (ReadPaid().Find(paid => paid.Id == id) is { } paid)
                Send(Kind.Purchase, ("status", true), ("product_id", paid.Product), ("user_id", "desktop"), ("receipt_id", paid.Id),
                    ("purchase_date", InAppPurchaseServiceBase.FormatDateTime(TimeUtil.MillisecondsTimestampToDateTime(paid.Time))));
        }

        private protected override void SendRefusal(string product, DesktopAnswer reason) => Send(
            Kind.Purchase, ("status", false), ("product_id", product),
            ("errorCode", reason is DesktopAnswer.Cancelled ? 0 : purchaseFailed), ("errorMessage", reason.ToString()));
    }
}

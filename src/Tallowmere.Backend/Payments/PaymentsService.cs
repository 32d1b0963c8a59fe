/*
 * Keeps purchases, subscription periods and saved cards per player, and answers the client's shop
 * requests from these tables. Each handler except the catalogue's begins with the session, whose
 * player limits what is read or changed. Record and ReclaimFromGoogle both store purchases and
 * then call Subscribe, which turns a product that lasts some days into a period. The same purchase
 * may arrive repeatedly: inserts leave a known id alone, and a query for id and player then shows
 * whether it belongs to the caller. Handlers reject a request by throwing a Refusal.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Payments;

/// <summary>Validates purchases and stores them. No money is transferred: cards are only names, and only receipts from Google Play are verified.</summary>
sealed class PaymentsService : Service
{
    /// <summary>
    /// The status of refusals made by Invalid, which only Record uses. Refused receipts, cards and
    /// consumption answer 422 instead.
    /// </summary>
    const int InvalidTransaction = 428;

    /// <summary>
    /// A purchase's id is unique across all players, so it has one owner, and the ownership checks
    /// rely on that. A player has one row per subscribed product, which a renewal overwrites. The
    /// columns recorded, started and expires hold Unix seconds. Existing tables are left as they
    /// are, so a column added here does not reach a database that already has the table.
    /// </summary>
    public override string Tables => """
        CREATE TABLE IF NOT EXISTS purchases(
            id TEXT PRIMARY KEY,
            player INTEGER NOT NULL REFERENCES players,
            product TEXT NOT NULL,
            store TEXT NOT NULL,
            os TEXT NOT NULL,
            date TEXT NOT NULL,
            recorded INTEGER NOT NULL,
            request TEXT NOT NULL,
            metadata TEXT NOT NULL,
            consumed INTEGER NOT NULL DEFAULT 0) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS subscriptions(
            player INTEGER NOT NULL REFERENCES players,
            product TEXT NOT NULL,
            purchase TEXT NOT NULL,
            started INTEGER NOT NULL,
            expires INTEGER NOT NULL,
            PRIMARY KEY(player, product)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS cards(
            id TEXT PRIMARY KEY,
            player INTEGER NOT NULL REFERENCES players) WITHOUT ROWID;
        """;

    public override Route[] Routes =>
    [
        new("GET", "iap/catalog/{app}/{file}", Catalog),
        new("POST", "iap/v3/products", Products),
        new("POST", "iap/v3/transactions/initialize", Screen),
        new("POST", "iap/v3/transactions", Record),
        new("POST", "iap/v3/failed_transactions", StoreFailure),
        new("GET", "iap/v3/transactions", History),
        new("GET", "iap/v3/transactions/unconsumed", Unconsumed),
        new("POST", "iap/v3/transactions/unconsumed/{id}/consume", Consume),
        new("POST", "iap/v3/subscriptions/google_play/reclaim", ReclaimFromGoogle),
        new("POST", "iap/v3/subscriptions/ios/reclaim", ReclaimFromApple),
        new("GET", "iap/v3/subscriptions/{sku}/getSubscriptionIntroPriceEligible", FirstPrices),
        new("GET", "iap/v3/subscriptions/getUserSubscriptions", Subscriptions),
        new("POST", "iap/v3/purchases", PayByCard),
        new("GET", "iap/v3/config", CardPage),
        new("POST", "iap/v3/cards", DeleteCards),
    ];

    // ---- Catalogues and products ----

    static Answer Catalog(Call call) => call.Options.Catalogs.TryGetValue(call["file"], out var catalog)
        ? new Answer(200, catalog)
        : throw new Refusal(404, "iap.catalog", "There is no such catalogue.");

    static Answer Products(Call call)
    {
        // Called only for its check; the answer is the same for each player.
        Session.Of(call);
        // Ids without a product are dropped by OfType, so the answer can be shorter than the
        // request. The price is given twice: as text with two decimals, such as $0.50, and as a
        // number.
        return Answer.Json(new JsonObject
        {
            ["products"] = new JsonArray([.. call.Json.List("product_ids").Select(id => Product.Find(call, id.Text() ?? "")).OfType<Product>().Select(product => new JsonObject
            {
                ["product_id"] = product.Id,
                ["name"] = product.Name,
                ["description"] = product.Name,
                ["display_price"] = product.Dollars.ToString("$0.00", CultureInfo.InvariantCulture),
                ["currency"] = "USD",
                ["price_amount"] = product.Dollars,
            })]),
        });
    }

    // ---- Purchases ----

    /// <summary>Checks a purchase before the player pays. All checks succeed here.</summary>
    static Answer Screen(Call call)
    {
        Session.Of(call);
        // Each check gets its own JsonObject, because a JSON node can have only one parent.
        return Answer.Json(new JsonObject(new[] { "location_result", "custom_attributes_result", "screen_result", "auth_result" }
            .Select(check => KeyValuePair.Create(check, (JsonNode?)new JsonObject { ["success"] = true }))));
    }

    /// <summary>Stores a purchase. The same player may send it again, because the answer to the first request may have been lost.</summary>
    static Answer Record(Call call)
    {
        var player = Session.Of(call).Player;
        var json = call.Json;
        var (id, product, device) = (json.RequireText("transaction_identifier"), json.RequireText("product_id"), json.Object("device") ?? []);
        // The signed receipt must name the same order and product as the request. Otherwise a
        // genuine receipt for one product could be used to record another.
        if (device.Text("store") == "google_play"
            && (Receipt.Read(call, json.Text("receipt_data"), json.Text("receipt_signature")) is not { } receipt || receipt.Order != id || receipt.Product != product))
            throw Invalid("The store has not signed this.");

        // A payment that is still pending is answered with 202 and not stored, so the client has
        // to send it again later. A time without an offset counts as UTC: at 12:00 UTC, 12:30 is
        // pending, but 12:30+02:00 is 10:30 UTC and is stored. Without a readable time, the
        // purchase counts as complete.
        if (DateTimeOffset.TryParse(json.Text("delayed_until"), CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal, out var due)
            && due > call.Options.Clock.GetUtcNow())
            return Answer.Json(new JsonObject(), 202);

        // For a known id the first row stays, with its time and its consumed flag. Missing texts
        // become empty, because the columns are NOT NULL and OR IGNORE would silently skip a row
        // with a null.
        call.Data.Run($"""
            INSERT OR IGNORE INTO purchases(id, player, product, store, os, date, recorded, request, metadata)
            VALUES ({id}, {player}, {product}, {device.Text("store") ?? ""}, {device.Text("os") ?? ""}, {json.Text("transaction_date") ?? ""}, {call.Now},
                {json.Text("request_id") ?? ""}, {(json.Object("metadata") ?? []).ToJsonString(Json.Plain)})
            """);
        // The id certainly has a row by now, so finding none for this player means that someone
        // else owns it.
        if (call.Data.Number($"SELECT recorded FROM purchases WHERE id = {id} AND player = {player}") is not { } recorded)
            throw Invalid("This belongs to another player.");

        // Passes the stored time and not the current one, so sending a purchase again does not
        // extend the subscription.
        Subscribe(call, player, product, id, recorded);
        return Answer.Json(new JsonObject());
    }

    static Refusal Invalid(string message) => new(InvalidTransaction, "iap.transaction", message);

    static Answer StoreFailure(Call call)
    {
        Session.Of(call);
        var json = call.Json;
        // Only the product is required. The failure becomes a report, and the purchases table is
        // not touched.
        Reports.Add(call.Data, "failed purchase", new JsonObject
        {
            ["product_id"] = json.RequireText("product_id"),
            ["request_id"] = json.Text("request_id"),
            ["error_code"] = json.Text("error_code"),
            ["error_message"] = json.Text("error_message"),
        });
        return Answer.Json(new JsonObject());
    }

    static Answer History(Call call)
    {
        var player = Session.Of(call).Player;
        // Pages count from 1: page 3 with 20 per page skips 40 rows. The defaults are the first
        // page and 100 rows.
        var (page, length) = (JsonValue.Create(call.Query("page")).Number() ?? 1, JsonValue.Create(call.Query("per_page")).Number() ?? 100);
        // The id decides the order of purchases from the same second, so that they do not change
        // places between pages.
        return Answer.Json(new JsonObject
        {
            ["transaction_history"] = new JsonArray([.. call.Data.All(
                $"SELECT id, os, product, recorded FROM purchases WHERE player = {player} ORDER BY recorded DESC, id LIMIT {length} OFFSET {(page - 1) * length}",
                row => new JsonObject
                {
                    ["transaction_identifier"] = row.GetString(0),
                    ["os"] = row.GetString(1),
                    ["product_id"] = row.GetString(2),
                    ["occurred_at"] = Date(row.GetInt64(3)),
                })]),
        });
    }

    static Answer Unconsumed(Call call)
    {
        var player = Session.Of(call).Player;
        // Oldest purchases come first. Subscriptions inserted by ReclaimFromGoogle are missing
        // here because they are stored as consumed. The metadata column has to hold valid JSON, or
        // parsing it would fail the whole list.
        return Answer.Json(new JsonObject
        {
            ["transactions"] = new JsonArray([.. call.Data.All(
                $"""
                SELECT id, date, request, recorded, product, metadata FROM purchases
                WHERE player = {player} AND store = {call.Query("store")} AND consumed = 0 ORDER BY recorded, id
                """,
                row => new JsonObject
                {
                    ["transaction_id"] = row.GetString(0),
                    ["transaction_date"] = row.GetString(1),
                    ["purchase_request_id"] = row.GetString(2),
                    ["purchase_request_date"] = Date(row.GetInt64(3)),
                    ["product_id"] = row.GetString(4),
                    ["custom_attributes"] = JsonNode.Parse(row.GetString(5)),
                })]),
        });
    }

    /// <summary>
    /// The update does not test the old flag, so consuming a purchase twice succeeds both times. An
    /// unknown id or another player's purchase changes no row and is refused.
    /// </summary>
    static Answer Consume(Call call) => call.Data.Run($"UPDATE purchases SET consumed = 1 WHERE id = {call["id"]} AND player = {Session.Of(call).Player}") == 1
        ? Answer.Json(new JsonObject())
        : throw new Refusal(422, "iap.transaction", "There is no such purchase.");

    // ---- Subscriptions ----

    /// <summary>Stores the period of a subscription. Does nothing for other kinds of products.</summary>
    static void Subscribe(Call call, long player, string product, string purchase, long started)
    {
        // A period only ever moves to a later end, so an old receipt that arrives after a renewal
        // cannot shorten it. With 30 days, a start at 1,000,000 expires at 3,592,000; a receipt
        // that started at 900,000 would end at 3,492,000 and changes nothing. The factor 24L makes
        // the multiplication use long, so that many days cannot overflow an int.
        if (Product.Find(call, product) is { Days: > 0 } subscription)
            call.Data.Run($"""
                INSERT INTO subscriptions(player, product, purchase, started, expires)
                VALUES ({player}, {product}, {purchase}, {started}, {started + subscription.Days * 24L * 60 * 60})
                ON CONFLICT DO UPDATE SET purchase = excluded.purchase, started = excluded.started, expires = excluded.expires WHERE excluded.expires > expires
                """);
    }

    /// <summary>
    /// Restores the player's subscriptions. Ignores those of other players, but refuses the request if it contains no others. A subscription whose
    /// purchase is not stored yet belongs to the player from now on.
    /// </summary>
    static Answer ReclaimFromGoogle(Call call)
    {
        var player = Session.Of(call).Player;
        // ToList checks all receipts at once, so a single bad signature refuses the request before
        // anything is stored. Signed receipts for products that are not subscriptions are skipped.
        var subscriptions = call.Json.List("receipts").OfType<JsonObject>()
            .Select(json => Receipt.Read(call, json.Text("receipt_data"), json.Text("receipt_signature")) ?? throw InvalidReceipt("The store has not signed this."))
            .Where(receipt => Product.Find(call, receipt.Product) is { Days: > 0 })
            .ToList();
        // Claims purchases that have no row yet; a known id keeps its owner. The receipt's time is
        // divided by 1000 to get seconds, so 5,000,999 becomes 5,000. The braces are passed as a
        // value, because bare ones would be an empty placeholder in this string.
        foreach (var receipt in subscriptions)
            call.Data.Run($"""
                INSERT OR IGNORE INTO purchases(id, player, product, store, os, date, recorded, request, metadata, consumed)
                VALUES ({receipt.Order}, {player}, {receipt.Product}, 'google_play', '', '', {receipt.Time / 1000}, '', {"{}"}, 1)
                """);

        // Has to follow the inserts, so that newly claimed purchases count as the player's own.
        var own = subscriptions.FindAll(receipt => call.Data.Number($"SELECT 1 FROM purchases WHERE id = {receipt.Order} AND player = {player}") != null);
        // With one own and one foreign receipt, the own one is restored. A request without any
        // subscription receipts succeeds and changes nothing.
        if (own.Count == 0 && subscriptions.Count > 0)
            throw InvalidReceipt("This belongs to another player.");

        // The period starts at the receipt's time, whereas Record starts it when the server stored
        // the purchase. If both were used for one purchase, Subscribe keeps the later end.
        foreach (var receipt in own)
            Subscribe(call, player, receipt.Product, receipt.Order, receipt.Time / 1000);

        return Answer.Json(new JsonObject());
    }

    static Refusal InvalidReceipt(string message) => new(422, "iap.receipt", message);

    /// <summary>Does nothing, because only Apple can read its receipts.</summary>
    static Answer ReclaimFromApple(Call call)
    {
        Session.Of(call);
        // The receipt has to be present, although its content is not used.
        call.Json.RequireText("receipt");
        return Answer.Json(new JsonObject());
    }

    static Answer FirstPrices(Call call)
    {
        var player = Session.Of(call).Player;
        // Any subscription the player has had rules this out, even an expired one or one for a
        // different product than the route names.
        return Answer.Json(new JsonObject { ["eligible"] = call.Data.Number($"SELECT 1 FROM subscriptions WHERE player = {player}") == null });
    }

    static Answer Subscriptions(Call call)
    {
        var session = Session.Of(call);
        // Only the exact text "True" limits the list to periods that end after now. Otherwise the
        // limit is 0, and expired subscriptions are listed too.
        var end = call.Query("active") == "True" ? call.Now : 0;
        return Answer.Json(new JsonObject
        {
            ["subscriptions"] = new JsonArray([.. call.Data.All(
                $"SELECT product, purchase, started, expires FROM subscriptions WHERE player = {session.Player} AND expires > {end} ORDER BY product",
                row => new JsonObject
                {
                    ["appId"] = session.App,
                    ["playerId"] = session.Player,
                    ["product_id"] = row.GetString(0),
                    ["original_transaction_id"] = row.GetString(1),
                    ["started_at"] = Date(row.GetInt64(2)),
                    ["expires_at"] = Date(row.GetInt64(3)),
                    ["cancelled_at"] = null,
                })]),
        });
    }

    // ---- Cards ----

    static Answer PayByCard(Call call)
    {
        var player = Session.Of(call).Player;
        var json = call.Json;
        // The player pays either with a saved card, which must be their own, or with a new payment
        // source, which only has to be named.
        if (json.Text("card_to_charge") is { } saved)
        {
            if (call.Data.Number($"SELECT 1 FROM cards WHERE id = {saved} AND player = {player}") == null)
                throw new Refusal(422, "iap.card", "There is no such card.");
        }
        else
        {
            json.RequireText("payment_source_id");
        }

        // The card gets a new random token as its id; the payment source is not stored.
        if (json.Flag("save_card") == true)
            call.Data.Run($"INSERT INTO cards(id, player) VALUES ({Secrets.NewToken()}, {player})");

        // Returns the client's own ids and stores no purchase.
        return Answer.Json(new JsonObject { ["request_id"] = json.RequireText("request_id"), ["product_id"] = json.RequireText("product_id") });
    }

    static Answer CardPage(Call call)
    {
        Session.Of(call);
        return Answer.Json(new JsonObject { ["stripe"] = new JsonObject { ["pub_key"] = "local" } });
    }

    static Answer DeleteCards(Call call)
    {
        var player = Session.Of(call).Player;
        // Ids that are unknown or belong to another player match no row and are passed over
        // without an error.
        foreach (var card in call.Json.List("cards_to_delete"))
            call.Data.Run($"DELETE FROM cards WHERE id = {card.Text()} AND player = {player}");

        // Lists the cards that remain after deletion. The brand and number are constants, because
        // the table holds only the id and the owner.
        return Answer.Json(new JsonObject
        {
            ["active_cards"] = new JsonArray([.. call.Data.All(
                $"SELECT id FROM cards WHERE player = {player} ORDER BY id",
                row => new JsonObject { ["id"] = row.GetString(0), ["brand"] = "local", ["card_number"] = "" })]),
        });
    }

    /// <summary>
    /// Formats Unix seconds as UTC: 90061 gives 1970-01-02T01:01:01Z. The invariant culture
    /// matters, because others may use a different calendar or time separator.
    /// </summary>
    static string Date(long seconds) => DateTimeOffset.FromUnixTimeSeconds(seconds).ToString("yyyy-MM-dd'T'HH:mm:ss'Z'", CultureInfo.InvariantCulture);
}

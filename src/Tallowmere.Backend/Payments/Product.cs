using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Payments;

/// <summary>A product in a catalogue.</summary>
/// <param name="Days">The length of a subscription until the next payment; 0 for a single purchase.</param>
sealed record Product(string Id, string Name, decimal Dollars, int Days)
{
    static readonly Dictionary<string, int> daysOfUnit = new(StringComparer.OrdinalIgnoreCase) { ["Day"] = 1, ["Week"] = 7, ["Month"] = 30, ["Year"] = 365 };

    /// <summary>Finds a product in the catalogues by its id in the store; null if there is none.</summary>
    public static Product? Find(Call call, string id) => call.Options.Catalogs.Values
        .SelectMany(text => ((JsonObject)JsonNode.Parse(text)!).List("catalog").OfType<JsonObject>())
        .Where(json => json.Text("product_id") == id)
        .Select(json => new Product(id, json.Text("name") ?? id, decimal.Parse(json.Text("usd_amount") ?? "0", CultureInfo.InvariantCulture), DaysOf(json)))
        .FirstOrDefault();

    static int DaysOf(JsonObject json) => json.Flag("subscription") == true && json.Object("billing_period") is { } period
        ? daysOfUnit.GetValueOrDefault(period.Text("unit_of_time") ?? "") * (int)(period.Number("duration") ?? 1)
        : 0;
}

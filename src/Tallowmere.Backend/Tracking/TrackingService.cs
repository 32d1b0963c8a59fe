using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Tracking;

/// <summary>Takes in whatever the game counts. In local play it goes no further than the data file.</summary>
sealed class TrackingService : Service
{
    const string Event = "event", Name = "qtrackEvent", Player = "playerId";

    public override Route[] Routes =>
    [
        new("POST", "track/logMulti", call => TakeAll(call, "data", null)),
        new("POST", "track/logMultiCount", call => TakeAll(call, "logs", "count")),
        new("POST", "track/logBatch", TakeBatches),
        new("POST", "track/events", TakeBatches),
        new("POST", "track/getAnalyticsFlow", Flow),
        new("POST", "track/getSandboxAndAnalyticsFlow", Flow),
        new("POST", "track/buildSendKey", SendKey),
        new("POST", "track/rebuildSendKey", SendKey),
        new("POST", "track/{call}", TakeOne),
    ];

    /// <summary>The answer lists only the records that were refused. What came before is answered like the first time.</summary>
    static Answer TakeBatches(Call call)
    {
        var player = Sender(call);
        var batches = call.Json.List("batches");
        var results = new JsonArray();
        foreach (var batch in batches.OfType<JsonObject>())
        {
            var id = batch.Need("batchUuid");
            var refused = new SortedDictionary<long, string>();   // clients refuse an answer that names a record twice
            foreach (var (position, item) in batch.List("records").Index())
            {
                var index = (long)position;
                try
                {
                    var record = item as JsonObject ?? throw Refusal.Malformed("A record is not an object.");
                    index = record.Number("index") ?? throw Refusal.Malformed("\"index\" is missing.");
                    Take(call, record, record.Need(Name), player, $"{id}/{index}");
                }
                catch (Refusal refusal)
                {
                    refused[index] = refusal.Message;
                }
            }

            if (refused.Count > 0)
                results.Add(new JsonObject
                {
                    ["batchUuid"] = id,
                    ["httpCode"] = 200,
                    ["records"] = new JsonArray([.. refused.Select(record => new JsonObject
                    {
                        ["index"] = record.Key, ["httpCode"] = 400, ["errorCode"] = 400, ["errorMsg"] = record.Value,
                    })]),
                });
        }

        return Answer.Json(new JsonObject { ["batches"] = batches.Count, ["batchResults"] = results });
    }

    /// <param name="name">What all of them are; null where each says so itself.</param>
    static Answer TakeAll(Call call, string list, string? name)
    {
        var player = Sender(call);
        return Answer.Json(new JsonArray([.. call.Json.List(list).Select(item => JsonValue.Create(IsTaken(item)))]));

        bool IsTaken(JsonNode? item)
        {
            if (item is not JsonObject record || (name ?? record.Text(Name)) is not { } known)
                return false;

            Take(call, record, known, player);
            return true;
        }
    }

    /// <summary>The path says what it is: "logCount" brings a "count".</summary>
    static Answer TakeOne(Call call)
    {
        if (call["call"] is not ['l', 'o', 'g', var first, .. var rest])
            throw new Refusal(404, "request.path", "Nothing answers here.");

        Take(call, call.Json, char.ToLowerInvariant(first) + rest, Sender(call));
        return new Answer(200, "true");
    }

    static Answer SendKey(Call call)
    {
        Sender(call);
        return new Answer(200, Guid.NewGuid().ToString("N"));
    }

    static Answer Flow(Call call)
    {
        Sender(call);
        return Answer.Data(new JsonObject { ["isSandbox"] = true });
    }

    /// <summary>The player who sends a request. Nobody reports in another's name.</summary>
    static long Sender(Call call)
    {
        var session = Session.Of(call);
        session.Require(call.Json.Number(Player) ?? session.Player);
        return session.Player;
    }

    /// <summary>An event may have waited since somebody else played here, and then says so itself.</summary>
    static void Take(Call call, JsonObject record, string name, long player, string? id = null)
    {
        record.Remove(Name);
        record.Insert(0, Name, name);   // the first thing that a reader looks for
        record.TryAdd(Player, player.ToString(CultureInfo.InvariantCulture));
        Reports.Add(call.Data, Event, record, id);
    }
}

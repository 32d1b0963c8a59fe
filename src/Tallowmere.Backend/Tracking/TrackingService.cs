using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Tracking;

/// <summary>Stores the game's analytics events. In local play, they stay in the data file.</summary>
sealed class TrackingService : Service
{
    const string Event = "event";
    const string Name = "qtrackEvent";
    const string Player = "playerId";

    public override Route[] Routes =>
    [
        new("POST", "track/logMulti", call => StoreEvents(call, "data", null)),
        new("POST", "track/logMultiCount", call => StoreEvents(call, "logs", "count")),
        new("POST", "track/logBatch", StoreBatches),
        new("POST", "track/events", StoreBatches),
        new("POST", "track/getAnalyticsFlow", Flow),
        new("POST", "track/getSandboxAndAnalyticsFlow", Flow),
        new("POST", "track/buildSendKey", SendKey),
        new("POST", "track/rebuildSendKey", SendKey),
        new("POST", "track/{call}", StoreEvent),
    ];

    /// <summary>
    /// Stores batches of events. The answer lists only refused records. Records that were sent before are accepted again, but not stored twice.
    /// </summary>
    static Answer StoreBatches(Call call)
    {
        var player = Sender(call);
        var batches = call.Json.List("batches");
        var results = new JsonArray();
        foreach (var batch in batches.OfType<JsonObject>())
        {
            var id = batch.RequireText("batchUuid");
            var refused = new SortedDictionary<long, string>();   // clients refuse an answer that names a record twice
            foreach (var (position, item) in batch.List("records").Index())
            {
                var index = (long)position;
                try
                {
                    var record = item as JsonObject ?? throw Refusal.Malformed("A record is not an object.");
                    index = record.Number("index") ?? throw Refusal.Malformed("\"index\" is missing.");
                    Take(call, record, record.RequireText(Name), player, $"{id}/{index}");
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

    /// <param name="name">The name of all events in the list; null if each has its own.</param>
    static Answer StoreEvents(Call call, string list, string? name)
    {
        var player = Sender(call);
        return Answer.Json(new JsonArray([.. call.Json.List(list).Select(item => JsonValue.Create(TryStore(item)))]));

        bool TryStore(JsonNode? item)
        {
            if (item is not JsonObject record || (name ?? record.Text(Name)) is not { } known)
                return false;

            Take(call, record, known, player);
            return true;
        }
    }

    /// <summary>Stores one event. Its name is in the path: "logCount" stores a "count".</summary>
    static Answer StoreEvent(Call call)
    {
        if (call["call"] is not ['l', 'o', 'g', var first, .. var rest])
            throw new Refusal(404, "request.path", "There is no such path.");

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

    /// <summary>Returns the player who sends a request. Refuses reports in the name of another player.</summary>
    static long Sender(Call call)
    {
        var session = Session.Of(call);
        session.Require(call.Json.Number(Player) ?? session.Player);
        return session.Player;
    }

    /// <summary>Stores an event. It may belong to another player, if the game has queued it while that player was signed in.</summary>
    static void Take(Call call, JsonObject record, string name, long player, string? id = null)
    {
        record.Remove(Name);
        record.Insert(0, Name, name);   // moved to the front, so that people who read the reports see it first
        record.TryAdd(Player, player.ToString(CultureInfo.InvariantCulture));
        Reports.Add(call.Data, Event, record, id);
    }
}

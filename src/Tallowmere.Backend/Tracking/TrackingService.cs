using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Tracking;

/// <summary>Takes in whatever the game counts, and keeps none of it: local play is nobody else's business.</summary>
sealed class TrackingService : Service
{
    public override Route[] Routes =>
    [
        new("POST", "track/logMulti", call => AllTrue(call, "data")),
        new("POST", "track/logMultiCount", call => AllTrue(call, "logs")),
        new("POST", "track/logBatch", TakeBatches),
        new("POST", "track/events", TakeBatches),
        new("POST", "track/getAnalyticsFlow", Flow),
        new("POST", "track/getSandboxAndAnalyticsFlow", Flow),
        new("POST", "track/buildSendKey", SendKey),
        new("POST", "track/rebuildSendKey", SendKey),
        new("POST", "track/{call}", _ => new Answer(200, "true")),
    ];

    static Answer AllTrue(Call call, string list) =>
        Answer.Json(new JsonArray([.. call.Json.List(list).Select(_ => JsonValue.Create(true))]));

    /// <summary>Only failures are listed, by batch, and there are none.</summary>
    static Answer TakeBatches(Call call) =>
        Answer.Json(new JsonObject { ["batches"] = call.Json.List("batches").Count, ["batchResults"] = new JsonArray() });

    /// <summary>Names a message, so that it is known again when somebody opens it.</summary>
    static Answer SendKey(Call call) => new(200, Guid.NewGuid().ToString("N"));

    static Answer Flow(Call call) => Answer.Data(new JsonObject { ["isSandbox"] = true });
}

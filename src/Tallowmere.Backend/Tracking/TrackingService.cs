using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Tracking;

/// <summary>Takes in whatever the game counts and logs, and keeps none of it: local play is nobody else's business.</summary>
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
        new("POST", "track/{call}", _ => new Answer(200, "true")),
        new("POST", "log/v1/app/{app}/level/{level}", _ => Answer.Data(null)),
        new("POST", "log/v1/app/{app}/levels", TakeEach),
        new("POST", "log/v1/app/{app}/perf/sn/{network}/client/{client}/metric/{metric}", _ => Answer.Data(null)),
        new("POST", "log/v1/app/{app}/perf/sn/{network}/client/{client}/metrics", TakeEach),
    ];

    static Answer AllTrue(Call call, string list) =>
        Answer.Json(new JsonArray([.. call.Json.List(list).Select(_ => JsonValue.Create(true))]));

    /// <summary>Only failures are listed, by batch, and there are none.</summary>
    static Answer TakeBatches(Call call) =>
        Answer.Json(new JsonObject { ["batches"] = call.Json.List("batches").Count, ["batchResults"] = new JsonArray() });

    static Answer TakeEach(Call call) =>
        Answer.Data(new JsonArray([.. call.Json.List("data").Select(_ => new JsonObject { ["status_code"] = 0 })]));

    static Answer Flow(Call call) => Answer.Data(new JsonObject { ["isSandbox"] = true });
}

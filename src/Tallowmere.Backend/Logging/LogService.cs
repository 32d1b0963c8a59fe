using System.Text.Json.Nodes;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Logging;

/// <summary>Stores log records and measurements. Games may send them before a player is signed in.</summary>
sealed class LogService : Service
{
    const string Log = "log";
    const string Metric = "metric";

    public override Route[] Routes =>
    [
        new("POST", "log/v1/app/{app}/level/{level}", call => StoreReport(call, Log, "level")),
        new("POST", "log/v1/app/{app}/levels", call => StoreReports(call, Log)),
        new("POST", "log/v1/app/{app}/perf/sn/{network}/client/{client}/metric/{metric}", call => StoreReport(call, Metric, "metric")),
        new("POST", "log/v1/app/{app}/perf/sn/{network}/client/{client}/metrics", call => StoreReports(call, Metric)),
    ];

    /// <param name="name">The part of the path that is added to the report. In lists, each report contains it itself.</param>
    static Answer StoreReport(Call call, string kind, string name)
    {
        CheckSession(call);
        var report = call.Json;
        report[name] = call[name];
        Reports.Add(call.Data, kind, report);
        return Answer.Data(null);
    }

    static Answer StoreReports(Call call, string kind)
    {
        CheckSession(call);
        var modifiers = call.Json.Object("modifiers") ?? [];
        var answers = new JsonArray();
        foreach (var item in call.Json.List("data"))
        {
            var report = item as JsonObject ?? new JsonObject { ["report"] = item?.DeepClone() };   // the game would send a refused report again at every start
            foreach (var (name, value) in modifiers)
                report.TryAdd(name, value?.DeepClone());

            Reports.Add(call.Data, kind, report);
            answers.Add(new JsonObject { ["status_code"] = 0 });
        }

        return Answer.Data(answers);
    }

    static void CheckSession(Call call)
    {
        if (call.Header("Authorization") != null)
            Session.In(call);
    }
}

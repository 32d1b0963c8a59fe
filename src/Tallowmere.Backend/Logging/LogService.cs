using System.Text.Json.Nodes;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Identity;

namespace Tallowmere.Backend.Logging;

/// <summary>Takes in log records and measurements. They may come from a game in which nobody is signed in yet.</summary>
sealed class LogService : Service
{
    const string Log = "log", Metric = "metric";

    public override Route[] Routes =>
    [
        new("POST", "log/v1/app/{app}/level/{level}", call => TakeOne(call, Log, "level")),
        new("POST", "log/v1/app/{app}/levels", call => TakeEach(call, Log)),
        new("POST", "log/v1/app/{app}/perf/sn/{network}/client/{client}/metric/{metric}", call => TakeOne(call, Metric, "metric")),
        new("POST", "log/v1/app/{app}/perf/sn/{network}/client/{client}/metrics", call => TakeEach(call, Metric)),
    ];

    /// <param name="name">The member that the path holds, and that a report among others has itself.</param>
    static Answer TakeOne(Call call, string kind, string name)
    {
        CheckSession(call);
        var report = call.Json;
        report[name] = call[name];
        Reports.Add(call.Data, kind, report);
        return Answer.Data(null);
    }

    static Answer TakeEach(Call call, string kind)
    {
        CheckSession(call);
        var modifiers = call.Json.Object("modifiers") ?? [];
        var answers = new JsonArray();
        foreach (var item in call.Json.List("data"))
        {
            var report = item as JsonObject ?? new JsonObject { ["report"] = item?.DeepClone() };   // a refused one would come again at every start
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

using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Experiments;

/// <summary>Says which variant of an experiment a player gets: the one from the options, the same for all.</summary>
sealed class ExperimentService : Service
{
    const string Unknown = "EXPERIMENT_DOES_NOT_EXIST";

    public override Route[] Routes =>
    [
        new("POST", "optimize/v3/assignments", Assign),
        new("POST", "optimize/v3/events", TakeEvents),
    ];

    static Answer Assign(Call call) => Each(call, "assignments", (name, variant) => variant != null
        ? new JsonObject { ["experiment"] = name, ["variant"] = variant, ["variables"] = new JsonObject() }
        : new JsonObject { ["experiment"] = name, ["error"] = new JsonObject { ["code"] = Unknown, ["message"] = "There is no such experiment." } });

    static Answer TakeEvents(Call call) => Each(call, "events", (name, variant) => variant != null
        ? new JsonObject { ["experiment"] = name, ["success"] = true }
        : new JsonObject { ["experiment"] = name, ["success"] = false, ["error"] = Unknown });

    static Answer Each(Call call, string list, Func<string, string?, JsonObject> answer) => Answer.Json(new JsonObject
    {
        ["data"] = new JsonArray(
        [
            .. call.Json.List(list).OfType<JsonObject>().Select(item => item.Need("experiment"))
                .Select(name => answer(name, call.Options.Experiments.GetValueOrDefault(name))),
        ]),
    });
}

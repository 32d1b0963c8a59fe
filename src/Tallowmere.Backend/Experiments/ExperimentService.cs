/*
 * Answers two routes, one that assigns variants and one that checks events, from the options alone
 * and without storing anything. Both hand their list to Each, which looks up the variants and lets
 * the route's function build each entry. Payload ties the two together: an assignment gives it
 * out, and an event must return the same text.
 */
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Experiments;

/// <summary>Assigns the variants of experiments. They are set in the options, and are the same for all players.</summary>
sealed class ExperimentService : Service
{
    const string Unknown = "EXPERIMENT_DOES_NOT_EXIST";

    public override Route[] Routes =>
    [
        new("POST", "optimize/v3/assignments", Assign),
        new("POST", "optimize/v3/events", TakeEvents),
    ];

    static Answer Assign(Call call) => Each(call, "assignments", (name, variant, _) => variant != null
        ? new JsonObject { ["experiment"] = name, ["variant"] = variant, ["variables"] = new JsonObject(), ["eventPayload"] = Payload(name, variant) }
        : new JsonObject { ["experiment"] = name, ["error"] = new JsonObject { ["code"] = Unknown, ["message"] = "There is no such experiment." } });

    static Answer TakeEvents(Call call) => Each(call, "events", (name, variant, item) =>
    {
        var payload = item.Text("eventPayload");
        // The first failing check decides the error. For variant "b" of experiment "a", only "a/b"
        // passes; once the options say "c", it is invalid.
        var error = variant == null ? Unknown
            : string.IsNullOrEmpty(payload) ? "MISSING_EVENT_PAYLOAD"
            : payload != Payload(name, variant) ? "INVALID_EVENT_PAYLOAD"
            : null;
        return error == null
            ? new JsonObject { ["experiment"] = name, ["success"] = true }
            : new JsonObject { ["experiment"] = name, ["success"] = false, ["error"] = error };
    });

    /// <summary>The payload that events have to return. It identifies the variant that the player saw.</summary>
    static string Payload(string experiment, string variant) => $"{experiment}/{variant}";

    /// <summary>
    /// Entries that are not objects are dropped, so the answer can be shorter than the request.
    /// </summary>
    static Answer Each(Call call, string list, Func<string, string?, JsonObject, JsonObject> answer) => Answer.Json(new JsonObject
    {
        ["data"] = new JsonArray(
        [
            .. call.Json.List(list).OfType<JsonObject>().Select(item => (Item: item, Name: item.RequireText("experiment")))
                .Select(named => answer(named.Name, call.Options.Experiments.GetValueOrDefault(named.Name), named.Item)),
        ]),
    });
}

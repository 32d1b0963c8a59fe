using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Builds;

/// <summary>Tells a game whether its build may still play.</summary>
sealed class BuildService : Service
{
    public override Route[] Routes =>
    [
        new("GET", "builds", call => Answer.Json(new JsonArray([.. call.Options.Builds.Select(build => JsonValue.Create(build))]))),
    ];
}

using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Builds;

/// <summary>Returns the numbers of the game versions that are still supported.</summary>
sealed class BuildService : Service
{
    public override Route[] Routes =>
    [
        new("GET", "builds", call => Answer.Json(new JsonArray([.. call.Options.Builds.Select(build => JsonValue.Create(build))]))),
    ];
}

using System.Collections;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Tallowmere.Progress;
using Tallowmere.Util;
using Vessel;
using Vessel.Net;

namespace Tallowmere.App;

/// <summary>Asks the game server which builds may still be played, and informs the application if this one may not.</summary>
public static class BuildBlocker
{
    static List<string?> validBuilds = [];

    /// <summary>Starts the check and returns its routine; null except in release builds. If the request fails, nothing happens.</summary>
    public static Routine? CheckBuild() => EnvironmentSettings.isStable
        ? AppManager.singleton.StartRoutine(Download($"{AppManager.singleton.protocol}://{AppManager.singleton.host}:{AppManager.singleton.port}/builds"))
        : null;

    public static void checkValid()
    {
        if (!validBuilds.Contains(EnvironmentSettings.build_number)) AppManager.singleton.DoInvalidBuild();
    }

    static IEnumerator Download(string address)
    {
        using var request = new HttpRequest(address, "GET") { Download = new() };
        request.Send();
        while (!request.IsDone) yield return null;

        if (request.Error is not null || request.ResponseCode >= 400)
        {
            EngineLog.Error(request.Error ?? $"{address} answered {request.ResponseCode}");
            yield break;
        }
        if (ReadBuilds(request.Download.Text) is not { } builds) yield break;
        validBuilds = builds;
        checkValid();
    }

    /// <summary>Parses a JSON array of strings; returns null for anything else.</summary>
    static List<string?>? ReadBuilds(string json)
    {
        try
        {
            return JsonUtils.DeserializeAsObject(json) is JArray list && list.All(static build => build.Type is JTokenType.String or JTokenType.Null)
                ? [.. list.Select(static build => (string?)build)]
                : null;
        }
        catch (JsonException) { return null; }
    }
}

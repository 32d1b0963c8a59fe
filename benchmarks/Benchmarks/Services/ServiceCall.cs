using System.Net.Http.Headers;
using System.Text;
using System.Text.Json.Nodes;
using BenchmarkDotNet.Attributes;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Common;
using Tallowmere.Backend;
using Vessel;

namespace Benchmarks.Services;

/// <summary>
/// A request through the service client, which adds headers, the session, time-outs, results and the polling by the engine. The baseline sends the same
/// request to the same local back end with a plain <see cref="HttpClient"/>. The service client may take at most a quarter longer.
/// </summary>
public class ServiceCall
{
    const string App = "7";

    readonly string folder = Directory.CreateTempSubdirectory("backend").FullName;
    readonly HttpClient http = new();
    BackendServer server = null!;
    Scene scene = null!;
    ServiceClient client = null!;
    string path = "", token = "", body = "";

    [GlobalSetup]
    public void Setup()
    {
        Config.Current = new([new(true, LogLevel.Warn, ".*", ["console"], null, safeMode: false)]);
        server = BackendServer.Start(new BackendOptions { Folder = folder }).GetAwaiter().GetResult();
        scene = new();
        VesselCore.Register();
        VesselServices.Register();
        var dispatcher = new VesselThreadDispatcher();
        client = new(new VesselWebClient(new NetSettings.Builder().Build(), dispatcher), new ServicesSettings.Builder
        {
            QuarroAppId = App,
            QuarroServiceUrl = server.Address.ToString(),
            ThreadDispatcher = dispatcher,
            MinimumCompressionLength = null,
        }.Build());

        var account = JsonNode.Parse(Wait(client.SimpleRequestString($"qis/v2/app/{App}/account/create", WebMethod.Post, "{}", null, null)).ResponseValue)!["data"]!;
        var player = new Pid((string)account["game_account"]!["player_id"]!);
        token = (string)account["qis_token"]!["token"]!;
        var session = new ServiceSession(null, player.ToQid(), Snid.QisGameAccount, new(player.ToString()), null);
        session.SetToken(token, DateTime.UtcNow.AddDays(1));
        client.SetSession(session);

        path = $"storage/v1/app/{App}/blob/Player/user/{player}";
        body = new JsonObject { ["payload"] = new JsonObject { ["create-on-null"] = "true", ["value"] = new string('a', 2000) } }.ToJsonString();
        if (!Bare().Contains("\"1.0\"") || !Wait(client.RequestString(path, WebMethod.Get)).IsSuccessful) throw new InvalidOperationException("The back end has refused a request.");
    }

    [Benchmark(Baseline = true)]
    public string Bare() => Wait(Send());

    [Benchmark]
    public string Kit() => Wait(client.RequestString(path, WebMethod.Put, body)).ResponseValue;

    [GlobalCleanup]
    public void Clean()
    {
        client.Dispose();
        scene.Dispose();
        server.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    async Task<string> Send()
    {
        using var request = new HttpRequestMessage(HttpMethod.Put, server.Address + path);
        request.Headers.Add("app-id", App);
        request.Headers.TryAddWithoutValidation("Authorization", "token " + token);
        request.Content = new ByteArrayContent(Encoding.UTF8.GetBytes(body));
        request.Content.Headers.ContentType = new MediaTypeHeaderValue("application/json");
        using var response = await http.SendAsync(request).ConfigureAwait(false);
        return await response.Content.ReadAsStringAsync().ConfigureAwait(false);
    }

    /// <summary>Runs frames until a task has ended, and returns its result. There is no pause between the frames, so that only the client is measured.</summary>
    T Wait<T>(Task<T> task)
    {
        while (!task.IsCompleted) scene.Step(TimeSpan.FromTicks(1));
        return task.GetAwaiter().GetResult();
    }
}

using System.Text.Json.Nodes;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Log;
using Quarro.Services.Tests.Authentication;

namespace Quarro.Services.Tests.Log;

/// <summary>The log package of a game that is started again and again, over one folder and one back end.</summary>
public abstract class LogTest : SignInTest
{
    readonly string folder = Directory.CreateTempSubdirectory("log").FullName;
    readonly InMemoryPreferences preferences = new();
    readonly List<Task> sent = [];
    LogPackage? package;

    private protected Install Install { get; private set; } = null!;

    private protected BatchedLogService Service => (BatchedLogService)package!.Service;

    public override void Dispose()
    {
        package?.Dispose();
        base.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Ends the game if it runs, and starts it.</summary>
    private protected void Restart(bool signIn = true, BatcherSettings? settings = null)
    {
        package?.Dispose();
        sent.Clear();
        Install = Start(preferences);
        package = new(Install.Common, new ManualHeartBeat(), Dispatcher, preferences, folder, settings, settings);
        Service.BeginLogBatch += (_, args) => sent.Add(args.LogTask);
        if (signIn) SignIn();
    }

    private protected void SignIn() => SignIn(Install);

    private protected void Say(params string[] words) =>
        Service.Log([.. words.Select(static word => new LogEntry("info", new Dictionary<string, string> { ["message"] = word }))]);

    /// <summary>Sends what waits until the back end has so many records, and gives what they say.</summary>
    private protected List<string> Arrived(int count)
    {
        Until(() =>
        {
            Service.Flush();
            return Records("log").Count >= count;
        });
        Settle();
        return [.. Records("log").Select(static record => (string)record["message"]!)];
    }

    /// <summary>Sends what waits, once, and lets the answers come.</summary>
    private protected void Flush()
    {
        Service.Flush();
        Settle();
    }

    void Settle() => Until(() => sent.TrueForAll(static batch => batch.IsCompleted));

    private protected List<JsonObject> Records(string kind) => [.. Server.Reports(kind).Select(static report => JsonNode.Parse(report.Text)!.AsObject())];
}

using System.Text.Json.Nodes;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Log;
using Quarro.Services.Tests.Authentication;

namespace Quarro.Services.Tests.Log;

/// <summary>Base class of tests of the log package. The game can be restarted with the same folder and back end.</summary>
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

    /// <summary>Ends the game if it is running, and starts it again.</summary>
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

    /// <summary>Logs one record for each text.</summary>
    private protected void LogTexts(params string[] texts) =>
        Service.Log([.. texts.Select(static text => new LogEntry("info", new Dictionary<string, string> { ["message"] = text }))]);

    /// <summary>Sends waiting records until the back end has received a number of them, and returns the texts of all.</summary>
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

    /// <summary>Sends the waiting records once, and waits for the answers.</summary>
    private protected void Flush()
    {
        Service.Flush();
        Settle();
    }

    void Settle() => Until(() => sent.TrueForAll(static batch => batch.IsCompleted));

    private protected List<JsonObject> Records(string kind) => [.. Server.Reports(kind).Select(static report => JsonNode.Parse(report.Text)!.AsObject())];
}

/*
 * Posts log records and performance metrics through the service client, or holds them in two lists
 * until a user is signed in. Each public method checks its arguments, then either sends or queues
 * and answers with a completed task. The first queued entry subscribes to the client's Ready
 * event; once that event finds a user, both lists are emptied and sent as batches. Send and
 * SendAll announce each request before posting it, and Read and ReadAll turn the response into
 * results. The lists and the listening flag are shared by these steps without a lock.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.Platform;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Log;

/// <summary>
/// Sends log records and performance metrics at once. While nobody is signed in, it queues a limited number of them and sends them after
/// the sign-in. Use it only on the main thread.
/// </summary>
public sealed class LogService : LogServiceBase
{
    const int maxQueuedLogEntries = 256;
    const int maxQueuedPerformanceMetrics = 256;

    /// <summary>
    /// Null only if the constructor's checks failed. The object is then disposed, and ProblemWith
    /// refuses each call before these fields are read.
    /// </summary>
    readonly ServiceClientBase serviceClient = null!;
    readonly ServicesSettings settings = null!;
    readonly IBatchedJobStorage<LogEntry>? fileQueueStorage;
    List<LogEntry> queuedLogEntries = [];
    List<IPerformanceMetric> queuedPerformanceMetrics = [];
    /// <summary>
    /// True while OnSessionIsSet is subscribed, so that many queued entries lead to one
    /// subscription and Dispose knows whether to remove it.
    /// </summary>
    bool isListening;

    /// <param name="fileQueueStorage">Stores the queued records, so that they survive a restart. The caller has to initialise it. Null for none.</param>
    public LogService(ServiceClientBase serviceClient, ServicesSettings settings, IBatchedJobStorage<LogEntry>? fileQueueStorage)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(serviceClient, "serviceClient");
        checks.NotNull(settings, "settings");
        if (checks.IsSuccessful) (this.serviceClient, this.settings, this.fileQueueStorage) = (serviceClient, settings, fileQueueStorage);
        else Dispose();   // all later calls are refused
    }

    /// <summary>Raised when queued records or metrics have been sent.</summary>
    public event EventHandler<QueuedLogResultEventArgs>? QueuedLogResultsReceived;

    /// <summary>Whether to send also while nobody is signed in, instead of queueing.</summary>
    public bool QueuesDisabled { get; set; }

    /// <summary>
    /// The problem check has to come first, since CanSend reads the client. The level is escaped
    /// because it becomes part of the path: "a b" gives "level/a%20b". A queued record is answered
    /// with a success that means only "queued"; the result of sending it comes later through
    /// QueuedLogResultsReceived.
    /// </summary>
    public override Task<Result> Log(string level, Dictionary<string, string> entry) =>
        ProblemWith(level, entry) is { } problem ? Answer(problem)
        : CanSend ? Send($"level/{Uri.EscapeDataString(level)}", Fields(entry), "LogService.Log(level, entry)")
        : Answer(Enqueue([new LogEntry(level, entry)]));

    public override Task<LogBatchResult> Log(IEnumerable<LogEntry> entries, IDictionary<string, string>? batchModifiers = null)
    {
        if (ProblemWith(entries, "entries") is { } problem) return Answer(0, problem);

        // Enumerates the caller's sequence once, so that the count in the answer matches the
        // entries that are queued or sent.
        var all = entries.ToList();
        return CanSend ? InternalLog(all, batchModifiers) : Answer(all.Count, Enqueue(all));
    }

    public override Task<Result> LogPerformance(IPerformanceMetric metric) =>
        ProblemWith(metric, "metric") is { } problem ? Answer(problem)
        : CanSend ? Send($"{PerformancePath}/metric/{Uri.EscapeDataString(metric.Metric)}", metric.ToJson(), "LogService.LogPerformance(metric)")
        : Answer(Enqueue([metric]));

    public override Task<LogBatchResult> LogPerformance(IEnumerable<IPerformanceMetric> metrics)
    {
        if (ProblemWith(metrics, "metrics") is { } problem) return Answer(0, problem);

        var all = metrics.ToList();
        return CanSend ? InternalLogPerformance(all) : Answer(all.Count, Enqueue(all));
    }

    protected override void Dispose(bool disposing)
    {
        // The flag also protects the call from a constructor whose checks failed, where the client
        // may be null: nothing is subscribed then.
        if (disposing && isListening) serviceClient.Ready -= OnSessionIsSet;
    }

    // ---- Queueing while nobody is signed in ----

    bool CanSend => serviceClient.HasUserAuth || QueuesDisabled;

    /// <summary>
    /// Returns null on success, otherwise the message that Answer turns into an error. A batch is
    /// queued whole or not at all: with 250 entries waiting, 6 more are accepted (256 is not above
    /// the limit), but 10 are refused and the list stays as it was.
    /// </summary>
    string? Enqueue(List<LogEntry> entries)
    {
        if (queuedLogEntries.Count + entries.Count > maxQueuedLogEntries) return "Too many log entries are queued";

        queuedLogEntries.AddRange(entries);
        foreach (var entry in entries) fileQueueStorage?.Store(entry);
        ListenToSessionIsSet();
        return null;
    }

    /// <summary>
    /// Same all-or-nothing rule with a separate limit. Metrics are kept in memory only, so unlike
    /// records they do not survive a restart.
    /// </summary>
    string? Enqueue(List<IPerformanceMetric> metrics)
    {
        if (queuedPerformanceMetrics.Count + metrics.Count > maxQueuedPerformanceMetrics) return "Too many performance metrics are queued";

        queuedPerformanceMetrics.AddRange(metrics);
        ListenToSessionIsSet();
        return null;
    }

    void ListenToSessionIsSet()
    {
        if (isListening) return;
        serviceClient.Ready += OnSessionIsSet;
        isListening = true;
    }

    void OnSessionIsSet(object? sender, EventArgs e)
    {
        // Ready can be raised without a user. The subscription and the queues then stay as they
        // are until it is raised again.
        if (!serviceClient.HasUserAuth) return;

        // Unsubscribes and swaps both lists before anything is sent. Handlers of BeginLogBatch may
        // call Log again; what they queue goes to the new lists and subscribes anew, instead of
        // changing a list that is being written.
        serviceClient.Ready -= OnSessionIsSet;
        isListening = false;
        (var entries, queuedLogEntries) = (queuedLogEntries, []);
        (var metrics, queuedPerformanceMetrics) = (queuedPerformanceMetrics, []);

        if (entries.Count > 0)
        {
            // The callback needs this number to end the same batch. The 0 is never used, because
            // without a storage EndBatch is not called.
            var batch = fileQueueStorage?.BeginBatch() ?? 0;
            InternalLog(entries, null).Callback(ended =>
            {
                if (fileQueueStorage is not null && !IsDisposed)
                {
                    // Result may be read only after a successful completion. A failed or cancelled
                    // task passes null, which stores all entries for the next start; if the
                    // service refused just the second of three, only that one is stored.
                    fileQueueStorage.StoreRefused(entries, ended.IsCompletedSuccessfully ? ended.Result : null);
                    fileQueueStorage.EndBatch(batch);
                }
                RaiseQueuedLogResults(ended);
            });
        }
        if (metrics.Count > 0) InternalLogPerformance(metrics).Callback(RaiseQueuedLogResults);
    }

    void RaiseQueuedLogResults(Task<LogBatchResult> ended)
    {
        // A faulted or cancelled task has no result to hand out, so no event is raised for it. The
        // result is marked as checked first, since there may be no handler that looks at it.
        if (!ended.IsCompletedSuccessfully) return;
        ended.Result.PreventUncheckedError();
        QueuedLogResultsReceived?.Invoke(this, new(ended.Result));
    }

    // ---- Requests ----

    string PerformancePath => FormattableString.Invariant($"perf/sn/{(int?)serviceClient.Session?.Snid ?? 0}/client/{(int)DeviceInfo.ClientId}");

    /// <summary>
    /// One request can hold records of different levels, so each level travels inside its item
    /// rather than in the path.
    /// </summary>
    Task<LogBatchResult> InternalLog(List<LogEntry> entries, IDictionary<string, string>? batchModifiers) =>
        SendAll("levels", entries, static entry => With(Fields(entry.Entry), "level", entry.Level), batchModifiers, "LogService.Log(entries)");

    Task<LogBatchResult> InternalLogPerformance(List<IPerformanceMetric> metrics) =>
        SendAll($"{PerformancePath}/metrics", metrics, static metric => With(metric.ToJson(), "metric", metric.Metric), null, "LogService.LogPerformance(metrics)");

    /// <summary>
    /// Builds a new dictionary, so that With can add a key without changing the record, which
    /// StoreRefused may still have to store.
    /// </summary>
    static Dictionary<string, object?> Fields(IDictionary<string, string> texts) => texts.ToDictionary(static text => text.Key, static text => (object?)text.Value);

    /// <summary>
    /// Changes and returns the dictionary it is given. An existing key of that name is overwritten.
    /// </summary>
    static Dictionary<string, object?> With(Dictionary<string, object?> json, string name, string value)
    {
        json[name] = value;
        return json;
    }

    Task<Result> Send(string path, Dictionary<string, object?> body, string methodName)
    {
        // The task source exists before the request does, so that handlers of BeginLog receive the
        // task before Post is called.
        var answer = new TaskCompletionSource<Result>();
        RaiseBeginLog(this, new(answer.Task, methodName));
        return Post(path, body).CallbackOrForwardErrors(answer, static answered => Read(answered.Result));
    }

    Task<LogBatchResult> SendAll<T>(
        string path, List<T> items, Func<T, Dictionary<string, object?>> write, IDictionary<string, string>? batchModifiers, string methodName)
    {
        // An empty batch succeeds with no entry results, without a request or an event.
        if (items.Count == 0) return Answer(0, null);

        // The items keep the order of the list. StoreRefused matches results to records by
        // position and depends on it.
        var body = new Dictionary<string, object?> { ["data"] = items.Select(item => (object?)write(item)).ToList() };
        if (batchModifiers is { Count: > 0 }) body["modifiers"] = Fields(batchModifiers);

        var answer = new TaskCompletionSource<LogBatchResult>();
        RaiseBeginLogBatch(this, new(answer.Task, methodName));
        return Post(path, body).CallbackOrForwardErrors(answer, static answered => ReadAll(answered.Result));
    }

    /// <summary>
    /// "levels" becomes "log/v1/app/", the app id and "/levels". LogServiceAppender recognises
    /// lines about its own requests by the text "log/v1", so a change of this prefix has to be made
    /// there too.
    /// </summary>
    Task<ServiceClientResult<Dictionary<string, object?>>> Post(string path, Dictionary<string, object?> body) =>
        serviceClient.RequestJson($"log/v1/app/{settings.QuarroAppId}/{path}", WebMethod.Post, body);

    // ---- Responses ----

    static Result Read(ServiceClientResult<Dictionary<string, object?>> answer)
    {
        if (answer.IsSuccessful) return Result.Success();

        // For a single entry the error details are nested under "error_data", whereas ReadAll
        // finds those of a failed batch at the top of the reply.
        var message = ReplyOf(answer) is { } reply ? FormatError(CollectionsUtil.GetDictionaryOrThrow(reply, "error_data")) : "Internal error.";
        return Result.Error(null, message, answer.ErrorInfo);
    }

    /// <summary>
    /// A failed request gives a result without EntryResults. An accepted one can still contain
    /// refused entries: status codes 0 and 5 give a success followed by an error.
    /// </summary>
    static LogBatchResult ReadAll(ServiceClientResult<Dictionary<string, object?>> answer) => answer.IsSuccessful
        ? new([.. CollectionsUtil.GetObjectOrThrow<List<object?>>(answer.ResponseValue, "data").Select(static item => ReadItem((Dictionary<string, object?>)item!))])
        : new(ReplyOf(answer) is { } reply ? FormatError(reply) : "Internal error occurred.", answer.ErrorInfo);

    static Result ReadItem(Dictionary<string, object?> item)
    {
        if (CollectionsUtil.GetIntOrThrow(item, "status_code") == 0) return Result.Success();

        // The details of an entry may be an object or a plain text. If no object with fields is
        // found, the value is read as text, empty if it is missing.
        var error = CollectionsUtil.GetDictionaryOrDefault(item, "error_data");
        return Result.Error(null, error.Count > 0 ? FormatError(error) : CollectionsUtil.GetString(item, "error_data", ""));
    }

    /// <summary>
    /// Reads the body of a failed response, which may explain the failure. Null if there was no
    /// response or no object could be read from it.
    /// </summary>
    static Dictionary<string, object?>? ReplyOf(ServiceClientResult<Dictionary<string, object?>> failure) => Json.DeserializeObject(failure.Response?.Text, out _);

    /// <summary>
    /// Missing parts do not fail: a reply with only code 7 and a message shows code 7, that message
    /// and a placeholder for category and details.
    /// </summary>
    static string FormatError(Dictionary<string, object?> error)
    {
        return FormattableString.Invariant(
            $"Error: [ Category = {Text("category")}, Code = {CollectionsUtil.GetInt(error, "code", 0)}, Details = {Text("details")}, Message = {Text("message")} ]");

        string Text(string key) => CollectionsUtil.GetString(error, key, "<none>");
    }
}

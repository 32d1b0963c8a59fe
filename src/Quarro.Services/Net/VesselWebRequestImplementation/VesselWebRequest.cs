using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Core.Net.VesselWebRequestImplementation;

/// <summary>A web request that is sent through the engine, and repeated automatically if that can do no harm. Use it only on the main thread.</summary>
public sealed partial class VesselWebRequest(
    Action<WebRequestBase>? rewriteHook, NetSettings settings, ThreadDispatcherBase threadDispatcher, Func<IVesselWebRequestProxy>? createProxy) : WebRequestBase
{
    readonly int maxRetries = settings.MaxInternalErrorRetries;
    VesselWebRequestWrapper? attempt;   // null before the first attempt, between attempts and after disposal
    float sentTime;
    bool sent;
    bool disposed;
    bool holdCompletion;

    /// <summary>Raised when an attempt failed with a network error after which the request may be repeated.</summary>
    public event EventHandler<InternalWebErrorEventArgs>? OnInternalWebError;

    public override string? Url { get; set; }
    public override WebMethod Method { get; set; }
    public override Dictionary<string, string> Headers { get; } = [];
    public override byte[]? Bytes { get; set; }
    public override TimeSpan TimeoutTimeSpan { get; set; } = settings.DefaultTimeoutTimeSpan;
    public override TimeSpan ProgressTimeoutTimeSpan { get; set; } = settings.DefaultProgressTimeoutTimeSpan;
    public override TimeSpan AgeTimeSpan => TimeSpan.FromSeconds(TimeUtil.CurrentTime - sentTime);
    public override float Progress => attempt?.DownloadProgress ?? 0;
    public override float UploadProgress => attempt?.UploadProgress ?? 0;

    public override string? Text
    {
        get => disposed || Bytes is null ? null : Encoding.UTF8.GetString(Bytes);
        set
        {
            if (!disposed) Bytes = value is null ? null : Encoding.UTF8.GetBytes(value);
        }
    }

    public override bool HoldCompletion
    {
        get => !disposed && holdCompletion;
        set
        {
            if (disposed) return;
            holdCompletion = value;
            if (attempt is not null) attempt.HoldCompletion = value;
        }
    }

    public override bool HasSent() => sent && !disposed;

    public override Task<WebResult> Send()
    {
        var checks = new MultiPreconditions();
        checks.False(disposed, "disposed");
        checks.False(sent, "sent");
        checks.NotNullOrEmpty(Url, "No URL specified for web request.");
        if (!checks.IsSuccessful) return Task.FromResult(Failure(WebError.UnknownError, checks.ErrorMessage));

        Log<VesselWebRequest>.Trace("Sending HTTP request.");
        sent = true;
        rewriteHook?.Invoke(this);
        sentTime = TimeUtil.CurrentTime;

        string address;
        try { address = new Uri(Url).AbsoluteUri; }
        catch (Exception e) { return Task.FromResult(Failure(WebError.UnknownError, $"The URL given was not valid: {LogText.Address(Url)}.  Exception: {e}")); }

        RaiseRequestStarted();
        var result = new TaskCompletionSource<WebResult>();
        StartAttempt(address, maxRetries, result);
        return result.Task;
    }

    public override string ToString()
    {
        var text = new StringBuilder($"{Method} {LogText.Address(Url)}");
        if (Bytes is not null)
            text.Append(Headers.ContainsKey("Content-Encoding")
                ? $"  Encoded Payload: {LogText.Body(Bytes, isCompressed: true)}"
                : $"  Payload: {LogText.Body(Text)}");
        text.Append('\n');
        foreach (var (name, value) in Headers) text.Append(CultureInfo.InvariantCulture, $"request.header: {name} = {LogText.Header(name, value)}\n");
        return text.ToString();
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed || !disposing) return;
        disposed = true;
        attempt?.Dispose();
        attempt = null;
        DropHandlers();
        OnInternalWebError = null;
    }

    /// <summary>Starts an attempt. All attempts share one timeout, which begins with the first.</summary>
    void StartAttempt(string address, int retries, TaskCompletionSource<WebResult> result)
    {
        var isLimited = TimeoutTimeSpan != TimeSpan.Zero;
        var remaining = isLimited ? TimeoutTimeSpan - AgeTimeSpan : TimeSpan.Zero;
        if (isLimited && remaining <= TimeSpan.Zero)
        {
            Log<VesselWebRequest>.Info("Request timed out before it could be sent: {0}", LogText.Address(Url));
            result.SetResult(TimedOut());
            return;
        }

        var current = attempt = new(address, Method, Headers, Bytes, createProxy)
        {
            HoldCompletion = HoldCompletion,
            RequestTimeout = (int)Math.Ceiling(remaining.TotalSeconds),
            ProgressTimeout = ProgressTimeoutTimeSpan.TotalSeconds,
        };
        current.Run().Callback(run => Finish(run, current, address, retries, result));
    }

    void Finish(Task<bool> run, VesselWebRequestWrapper current, string address, int retries, TaskCompletionSource<WebResult> result)
    {
        try
        {
            if (OutcomeOf(run, current, address, retries, result) is { } outcome) Complete(result, outcome);   // if null, the request is being repeated
        }
        catch (Exception e)
        {
            if (!result.TrySetException(e)) Log<VesselWebRequest>.Error(e, "A handler of a finished request failed.");
        }
    }

    WebResult? OutcomeOf(Task<bool> run, VesselWebRequestWrapper current, string address, int retries, TaskCompletionSource<WebResult> result)
    {
        if (current.IsWebRequestTimedOut)
        {
            Log<VesselWebRequest>.Info("Request timed out: {0}", LogText.Address(Url));
            return TimedOut();
        }
        if (run.IsCanceled || current.IsDisposed)
        {
            Log<VesselWebRequest>.Info("Request canceled for: {0}", LogText.Address(Url));
            return Failure(WebError.Canceled, "Request canceled.");
        }
        if (!run.GetAwaiter().GetResult())
        {
            var seconds = NumberText.Of(ProgressTimeoutTimeSpan.TotalSeconds);
            Log<VesselWebRequest>.Info("Request made no progress for {0} seconds and timed out: {1}", seconds, LogText.Address(Url));
            return Failure(WebError.ProgressTimeout, $"Request made no progress for {seconds} seconds and timed out.");
        }
        if (NetworkErrors.IsRepeatable(current.Error, Method)) return TryAgain(current, address, retries, result);

        var answer = AnswerOf(current);
        Log<VesselWebRequest>.Trace("Request to {0} finished, result: {1}", LogText.Address(Url), answer);
        return answer;
    }

    WebResult? TryAgain(VesselWebRequestWrapper current, string address, int retries, TaskCompletionSource<WebResult> result)
    {
        Log<VesselWebRequest>.Info("Detected low-level network error, retries left: {0}", retries);
        OnInternalWebError?.Invoke(this, new(this, current.Error, retries > 0));
        if (retries <= 0)
        {
            Log<VesselWebRequest>.Warn("Not retrying after low-level network error.");
            return Failure(NetworkErrors.Classify(current.Error), "Gave up retrying after low-level network error: " + current.Error);
        }

        current.Dispose();
        attempt = null;
        threadDispatcher.Invoke(() => StartAttempt(address, retries - 1, result));
        return null;
    }

    WebResult AnswerOf(VesselWebRequestWrapper current)
    {
        var status = StatusOf(current);
        var isWhole = status >= 400 || string.IsNullOrEmpty(current.Error);
        var response = new BasicWebResponse(status, isWhole ? current.DownloadedText : null, isWhole ? current.DownloadedBytes : null, current.ResponseHeaders);

        var error = NetworkErrors.Classify(current.Error);
        if (status >= 400 || status is not (0 or 200) && error is WebError.UnknownError) error = WebError.Status;
        if (error is WebError.None) return new(this, response);

        var isRetryable = status is 502 or 503 or 504
            || error is WebError.NetworkingError or WebError.ProgressTimeout or WebError.Timeout or WebError.NoDns or WebError.NoInternet;
        return new(this, response, isRetryable, error, current.Error ?? $"HTTP status {status}");
    }

    /// <summary>Returns the HTTP status from the response code, the header "STATUS" or the error text; 0 if there is none.</summary>
    static int StatusOf(VesselWebRequestWrapper current)
    {
        if (current.ResponseCode > 0) return (int)current.ResponseCode;

        var text = current.ResponseHeaders?.GetValueOrDefault("STATUS") is { } line
            ? StatusRegex.Match(line) is { Success: true } match ? match.Groups[1].Value : line
            : current.Error is [_, _, _, ':', _, ..] error ? error[..3] : null;
        return int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var status) ? Math.Max(0, status) : 0;
    }

    WebResult TimedOut() => Failure(WebError.Timeout, $"Request timed out after {NumberText.Of(TimeoutTimeSpan.TotalSeconds)} seconds.");

    WebResult Failure(WebError error, string message) => new(this, null, isRetryable: true, error, message);

    [GeneratedRegex("HTTP.* ([0-9]+)")]
    private static partial Regex StatusRegex { get; }
}

public class InternalWebErrorEventArgs(WebRequestBase request, string? error, bool willRetry) : EventArgs
{
    public WebRequestBase Request { get; } = request;

    /// <summary>The engine's description of the error.</summary>
    public string? Error { get; } = error;
    public bool WillRetry { get; } = willRetry;
}

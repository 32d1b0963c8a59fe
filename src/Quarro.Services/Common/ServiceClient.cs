/*
 * Turns service calls into web requests, and their outcomes into results. DoRequest collects the
 * headers for app, client and session and passes them to DoSimpleRequest, which compresses the
 * body if that pays off and sends it; Complete then settles the returned task. Back in DoRequest,
 * a 403 goes to HandleRefusal, which may raise the event for an expired session or a deleted
 * account. The refused token and its time are kept between calls, so that a renewed token that is
 * refused as well does not raise the event again at once.
 */
using System.Globalization;
using System.Text;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>Sends service calls through the web client, with the headers that the services require, and with a timeout.</summary>
public sealed class ServiceClient : ServiceClientCommon
{
    /// <summary>If a renewed token is refused as well: the time after which <see cref="ServiceClientBase.SessionExpired"/> is raised again.</summary>
    static readonly TimeSpan renewalPause = TimeSpan.FromMinutes(1);

    /// <summary>
    /// This and the settings stay null if the constructor's checks fail; DoSimpleRequest then
    /// returns a refusal instead of sending.
    /// </summary>
    readonly WebClientBase? webClient;
    readonly ServicesSettings? settings;
    string? refusedToken;   // null once a token has been accepted
    DateTime refusedAt;     // when SessionExpired was raised for that token
    int currentRequestId;

    public ServiceClient(WebClientBase webClient, ServicesSettings settings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(webClient, "webClient");
        checks.NotNull(settings, "settings");
        if (checks.IsSuccessful) (this.webClient, this.settings) = (webClient, settings);
    }

    public override ServicesSettings? Settings => IsAlive ? settings : null;

    protected override Task<ServiceClientResult<string>> DoRequest(
        string uri, WebMethod method, string? jsonStr, ServiceSession? overrideSession, ServicesSettings? overrideSettings)
    {
        var headers = new Dictionary<string, string>
        {
            ["app-id"] = (overrideSettings ?? settings)?.QuarroAppId ?? "",
            ["client-id"] = ((int)DeviceInfo.ClientId).ToString(CultureInfo.InvariantCulture),
        };
        if (HasInternalAuth) headers["auth-type"] = "app";
        if (QkAppLoadId is { } loadId) headers["Qk-App-Load-Id"] = loadId.ToString(CultureInfo.InvariantCulture);

        // These may replace the headers set above, but not the session's headers, which are
        // written later. They are cleared afterwards, so they apply to one request.
        foreach (var (name, value) in AdditionalHeaders ?? []) headers[name] = value;
        AdditionalHeaders = null;

        var session = overrideSession ?? Session;
        // Remembered from the time of sending, because the session may have another token when the
        // response arrives.
        var token = session?.Token;
        if (session is { HasToken: true } && !HasInternalAuth)
        {
            headers["Authorization"] = "token " + token;
            headers["network-id"] = ((int)session.Snid).ToString(CultureInfo.InvariantCulture);
        }

        return DoSimpleRequest(uri, method, jsonStr, headers, overrideSettings).CallbackOrForwardErrors(call =>
        {
            // An accepted token ends the pause, so the next refusal raises SessionExpired without
            // delay.
            if (call.Result.PeekSuccessful() && token is not null) refusedToken = null;
            else if (call.Result.Response is { Status: 403 } refusal) HandleRefusal(refusal, token, isOwn: overrideSession is null);
            return call.Result;
        });
    }

    protected override Task<ServiceClientResult<string>> DoSimpleRequest(
        string uri, WebMethod method, string? jsonStr, Dictionary<string, string>? headers, ServicesSettings? overrideSettings)
    {
        if (webClient is null || (overrideSettings ?? settings) is not { } wanted) return Refused<string>("Service Client has no web client or settings");

        // Removes one leading slash, so "/a/b" becomes "a/b". The path is appended directly, so
        // the service URL has to end with the slash.
        var path = uri.StartsWith('/') ? uri[1..] : uri;
        var body = jsonStr is null ? null : Encoding.UTF8.GetBytes(jsonStr);
        // Must run before the request is created, since it may replace the body with the
        // compressed bytes.
        var isCompressed = TryCompress(ref body, wanted.MinimumCompressionLength);
        if (webClient.CreateRequest(method, wanted.QuarroServiceUrl + path, body) is not { } request) return Refused<string>("The web client is disposed");

        if (body is not null) request.Headers["Content-Type"] = "application/json";
        // Written after the content type, so a caller can replace that header.
        foreach (var (name, value) in headers ?? []) request.Headers[name] = value;
        if (isCompressed)
        {
            if (request.Headers.ContainsKey("Content-Encoding"))
                Log<ServiceClient>.Warn("Overwriting the provided Content-Encoding headers with gzip.");
            // Set after the caller's headers, because the body is now gzip whatever they say.
            request.Headers["Content-Encoding"] = "gzip";
        }
        // Callers may pass no headers or none for the app; an id that is already set, such as one
        // from DoRequest, is kept.
        request.Headers.TryAdd("app-id", wanted.QuarroAppId ?? "");

        // Serves to match the log lines of a request with those of its response.
        var id = currentRequestId++;
        Log<ServiceClient>.Trace("Request #{2} - Service Call to {0}: {1}", path, request, id);
        Log<ServiceClient>.Trace("{0}", new CurlCall(request, jsonStr));

        var answer = new TaskCompletionSource<ServiceClientResult<string>>();
        // Complete must run once per request, since setting the outcome of a finished task source
        // throws.
        request.Send().CallbackWithTimeout((sent, timedOut) => Complete(answer, sent, timedOut, request, path, id), wanted.ServiceTimeoutTimeSpan, wanted.ThreadDispatcher);
        return answer.Task;
    }

    static void Complete(TaskCompletionSource<ServiceClientResult<string>> answer, Task<WebResult> sent, bool timedOut, WebRequestBase request, string path, int id)
    {
        // The order of the cases matters. After a timeout the task may still be running, and
        // reading its Result would block, so that case comes before the last one. An exception
        // takes precedence over a timeout.
        if (sent.IsFaulted)
        {
            Log<ServiceClient>.Info(sent.Exception.InnerException, "Response #{1} - Service Call to {0} resulted in an exception.", path, id);
            // Passes on the inner exception, so that the caller gets the actual error without the
            // AggregateException around it.
            answer.SetException(sent.Exception.InnerException!);
        }
        else if (timedOut)
        {
            Log<ServiceClient>.Info("Response #{1} - Service Call to {0} timed out.", path, id);
            answer.SetResult(new(TransportError.Timeout, request, null, null, null, isRetryable: true));
        }
        else if (sent.IsCanceled)
        {
            Log<ServiceClient>.Info("Response #{1} - Service Call to {0} was canceled.", path, id);
            answer.SetResult(new(TransportError.Unknown, request, null, "Web request canceled.", null, isRetryable: false));
        }
        else
        {
            var result = sent.Result;
            Log<ServiceClient>.Trace("Response #{2} - Service Call to {0} completed: {1}", path, result.Response, id);
            Log<ServiceClient>.Trace(result.IsSuccessful ? "Response succeeded!" : "Response failed!");
            answer.SetResult(result.IsSuccessful
                ? new(result.Response?.Text ?? "", request, result.Response)
                : new(TransportError.InternalError, request, result.Response, "Web request error.", result.ErrorInfo, result.IsRetryable));
        }
    }

    void HandleRefusal(IWebResponse refusal, string? token, bool isOwn)
    {
        if (ServiceUtils.IsTokenRefused(refusal))
        {
            // A request sent with an older token says nothing about the session's new one. With an
            // override session, the comparison would mix two sessions and is left out.
            var wasReplaced = isOwn && token != Session?.Token;
            var now = TimeUtil.CurrentDateTime();
            // Example: token A is refused and the event is raised. If its successor B is refused
            // 20 seconds later, nothing is raised; after 60 seconds or more, the event is raised
            // again, and B is remembered. A itself, refused again while still in use, raises it
            // each time. Duration makes the difference positive, so a clock set back by an hour
            // does not prolong the pause.
            var wasJustRenewed = refusedToken is not null && refusedToken != token && (now - refusedAt).Duration() < renewalPause;
            if (wasReplaced || wasJustRenewed) return;   // the session already has a new token, or renewing the token did not help

            (refusedToken, refusedAt) = (token, now);
            RaiseSessionExpired();
        }
        else if (HasHeader("ERROR-CATEGORY", "vesk.auth.Exception") && HasHeader("ERROR-MESSAGE", "qis.account.accountNotFound")) RaiseAccountDeleted();

        bool HasHeader(string header, string value) => string.Equals(refusal.GetHeader(header), value, StringComparison.OrdinalIgnoreCase);
    }

    /// <summary>Compresses a body of at least this length in bytes, if that makes it shorter. Returns whether it did.</summary>
    static bool TryCompress(ref byte[]? body, uint? minimumLength)
    {
        // Without a minimum nothing is compressed. With a minimum of 1000, a body of 999 bytes is
        // left alone and one of 1000 is tried.
        if (body is null || minimumLength is null || body.Length < minimumLength) return false;

        using var memory = new MemoryStream();
        // The gzip stream must be disposed before the length is read, since it writes its last
        // bytes then. It has to leave the memory stream open, or reading Length would throw.
        using (var gzip = ServiceUtils.CreateGzipCompressionStream(memory)) gzip.Write(body);
        // An equal length counts as no gain, and the body stays as it was.
        if (memory.Length >= body.Length) return false;

        body = memory.ToArray();
        return true;
    }

    /// <summary>A request as a curl command for the log, to repeat it by hand. Secrets are masked.</summary>
    readonly struct CurlCall(WebRequestBase request, string? jsonStr)
    {
        /// <summary>
        /// Uses the JSON text and not the request's body, which may be compressed. The command is
        /// put together only when this is called.
        /// </summary>
        public override string ToString()
        {
            var text = new StringBuilder("curl -i -X ", (jsonStr?.Length ?? 0) + 300).Append(request.Method.ToString().ToUpperInvariant());
            foreach (var (name, value) in request.Headers) text.Append(CultureInfo.InvariantCulture, $" -H '{name}:{LogText.Header(name, value)}'");
            // Quotes are escaped because the body stands in double quotes: {"a":1} becomes
            // {\"a\":1}.
            if (jsonStr is not null) text.Append(CultureInfo.InvariantCulture, $" -d \"{LogText.Body(jsonStr).Replace("\"", "\\\"")}\"");
            return text.Append(' ').Append(LogText.Address(request.Url)).ToString();
        }
    }
}

using System.Net;
using System.Net.Http.Headers;

namespace Vessel.Net;

/// <summary>
/// One HTTP request. It runs by itself from <see cref="Send"/> on; look at <see cref="IsDone"/> once a frame, and at the rest
/// after that. Nothing here throws for what goes wrong on the way: that is told by <see cref="Error"/>.
/// </summary>
public sealed class HttpRequest : IDisposable
{
    /// <summary>What <see cref="Error"/> says when <see cref="Timeout"/> ran out.</summary>
    public const string TimeoutError = "Request timeout";

    static readonly HttpClient http = new(new SocketsHttpHandler
    {
        Proxy = new ProxyForOthers(),
        UseCookies = false,
        AllowAutoRedirect = false,                                   // it would send secrets to any server; see Ask
        PooledConnectionIdleTimeout = TimeSpan.FromSeconds(30),      // sooner than servers tire of them
        PooledConnectionLifetime = TimeSpan.FromMinutes(5),          // notices when a name gets a new address
    }) { Timeout = System.Threading.Timeout.InfiniteTimeSpan };

    const int MaxRedirects = 10;

    readonly string url, method;
    readonly List<(string Name, string Value)> headers = [];
    readonly CancellationTokenSource ending = new();
    CancellationTokenSource? timeout;
    volatile bool isDone;

    /// <param name="method">In upper case, as it is sent.</param>
    public HttpRequest(string url, string method) => (this.url, this.method) = (url, method);

    /// <summary>Whole seconds that the request may take; 0 for as long as it likes.</summary>
    public int Timeout { get; set; }

    public UploadHandler? Upload { get; set; }

    /// <summary>Takes the answer. Without one, only status and headers are kept.</summary>
    public DownloadHandler? Download { get; set; }

    public bool IsDone => isDone;

    /// <summary>
    /// Null once an answer has arrived, whatever its status. Otherwise a code and a description: -1000 bad address, -1003 no such
    /// host, -1004 no connection, -1005 connection lost, -1009 no network, -1011 not HTTP, too long, or a redirect that is not
    /// followed, -1200 no secure connection; or <see cref="TimeoutError"/>.
    /// </summary>
    public string? Error { get; private set; }

    /// <summary>The status of the answer; 0 when there is none.</summary>
    public int ResponseCode { get; private set; }

    /// <summary>Names are found in any letter case. Null when there is no answer.</summary>
    public Dictionary<string, string>? ResponseHeaders { get; private set; }

    /// <summary>What the time-out is measured by.</summary>
    internal TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Sends the value as it is, whatever the usual form of such a header. Only line breaks become spaces, or they would begin another one.</summary>
    public void SetHeader(string name, string value)
    {
        ArgumentException.ThrowIfNullOrEmpty(name);
        ArgumentNullException.ThrowIfNull(value);
        headers.Add((name, value.ReplaceLineEndings(" ")));
    }

    public void Send() => _ = Task.Run(Run);

    /// <summary>Breaks off what still runs.</summary>
    public void Dispose() => ending.Cancel();

    async Task Run()
    {
        if (Timeout > 0) timeout = new(TimeSpan.FromSeconds(Timeout), Clock);
        using var stop = CancellationTokenSource.CreateLinkedTokenSource(ending.Token, timeout?.Token ?? default);
        try
        {
            using var response = await Ask(stop.Token).ConfigureAwait(false);
            if (Download is not null) await Download.Take(response.Content, stop.Token).ConfigureAwait(false);
            ResponseHeaders = HeadersOf(response);
            ResponseCode = (int)response.StatusCode;
        }
        catch (Exception failure)
        {
            Error = timeout is { IsCancellationRequested: true } ? TimeoutError : HttpErrors.Describe(failure);
        }
        timeout?.Dispose();
        isDone = true;
    }

    /// <summary>
    /// Sends the request, and follows redirects within the same origin. Those to another one fail, since its server must not receive the
    /// headers and the body.
    /// </summary>
    async Task<HttpResponseMessage> Ask(CancellationToken stop)
    {
        if (!Uri.TryCreate(url, UriKind.Absolute, out var address)) throw new UriFormatException($"'{url}' is no address.");

        var (currentMethod, hasBody) = (method, true);
        for (var redirects = 0; ; redirects++)
        {
            using var request = Compose(address, currentMethod, hasBody);
            var response = await http.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, stop).ConfigureAwait(false);
            if ((int)response.StatusCode is not (301 or 302 or 303 or 307 or 308) || response.Headers.Location is not { } location) return response;

            response.Dispose();
            var next = new Uri(address, location);
            if (Uri.Compare(address, next, UriComponents.SchemeAndServer, UriFormat.SafeUnescaped, StringComparison.OrdinalIgnoreCase) != 0)
                throw new HttpRequestException(HttpRequestError.InvalidResponse, $"The redirect to {next.Host} is not followed.");
            if (redirects == MaxRedirects) throw new HttpRequestException(HttpRequestError.InvalidResponse, "There are too many redirects.");

            address = next;
            if ((int)response.StatusCode is 303 && currentMethod is not "HEAD" || (int)response.StatusCode is 301 or 302 && currentMethod is "POST")
                (currentMethod, hasBody) = ("GET", false);
        }
    }

    /// <param name="hasBody">False leaves out the body, with the headers that describe it.</param>
    HttpRequestMessage Compose(Uri address, string method, bool hasBody)
    {
        // Also a request without a body gets a content: .NET's client would repeat one without by itself.
        var request = new HttpRequestMessage(new HttpMethod(method), address) { Content = (hasBody ? Upload?.Content : null) ?? new ByteArrayContent([]) };
        foreach (var (name, value) in headers)
            if (!request.Headers.TryAddWithoutValidation(name, value) && hasBody)
                request.Content.Headers.TryAddWithoutValidation(name, value);
        return request;
    }

    static Dictionary<string, string> HeadersOf(HttpResponseMessage response)
    {
        var all = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
        Add(response.Headers);
        Add(response.Content.Headers);
        return all;

        void Add(HttpHeaders some)
        {
            foreach (var (name, values) in some.NonValidated) all[name] = string.Join(", ", values);
        }
    }

    /// <summary>The system's proxy for all but this machine.</summary>
    sealed class ProxyForOthers : IWebProxy
    {
        public ICredentials? Credentials
        {
            get => HttpClient.DefaultProxy.Credentials;
            set => HttpClient.DefaultProxy.Credentials = value;
        }

        public Uri? GetProxy(Uri destination) => HttpClient.DefaultProxy.GetProxy(destination);

        public bool IsBypassed(Uri host) => host.IsLoopback || HttpClient.DefaultProxy.IsBypassed(host);
    }
}

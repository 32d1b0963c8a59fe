using System.Net;
using System.Net.Http.Headers;

namespace Vessel.Net;

/// <summary>
/// An HTTP request. <see cref="Send"/> starts it in the background; check <see cref="IsDone"/> once per frame, and read the other properties after
/// that. Network failures are not thrown, but stored in <see cref="Error"/>.
/// </summary>
public sealed class HttpRequest : IDisposable
{
    /// <summary>The value of <see cref="Error"/> after a time-out.</summary>
    public const string TimeoutError = "Request timeout";

    static readonly HttpClient http = new(new SocketsHttpHandler
    {
        Proxy = new ProxyForOthers(),
        UseCookies = false,
        AllowAutoRedirect = false,                                   // it would send secrets to any server; see GetResponse
        PooledConnectionIdleTimeout = TimeSpan.FromSeconds(30),      // sooner than servers close idle connections themselves
        PooledConnectionLifetime = TimeSpan.FromMinutes(5),          // so that changed addresses of a host are noticed
    }) { Timeout = System.Threading.Timeout.InfiniteTimeSpan };

    const int MaxRedirects = 10;

    readonly string url, method;
    readonly List<(string Name, string Value)> headers = [];
    readonly CancellationTokenSource ending = new();
    CancellationTokenSource? timeout;
    volatile bool isDone;

    /// <param name="method">The HTTP method in upper case.</param>
    public HttpRequest(string url, string method) => (this.url, this.method) = (url, method);

    /// <summary>The time-out in seconds; 0 for none.</summary>
    public int Timeout { get; set; }

    /// <summary>The body of the request; null for none.</summary>
    public UploadHandler? Upload { get; set; }

    /// <summary>Receives the body of the response. If null, only the status and the headers are stored.</summary>
    public DownloadHandler? Download { get; set; }

    public bool IsDone => isDone;

    /// <summary>
    /// Null if a response has arrived, whatever its status. After a time-out <see cref="TimeoutError"/>, otherwise a code and a description: -999
    /// cancelled, -1000 bad address, -1003 no such host, -1004 no connection, -1005 connection lost, -1009 no network, -1011 no valid HTTP, a body that is
    /// too long or a redirect that is not followed, -1200 no secure connection, -1 any other failure.
    /// </summary>
    public string? Error { get; private set; }

    /// <summary>The HTTP status of the response; 0 if there is none.</summary>
    public int ResponseCode { get; private set; }

    /// <summary>The headers of the response by name, in any letter case. Null if there is no response.</summary>
    public Dictionary<string, string>? ResponseHeaders { get; private set; }

    /// <summary>The clock by which the time-out is measured.</summary>
    internal TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Adds a header without checking its value. Only line breaks are replaced by spaces, since they would begin another header.</summary>
    public void SetHeader(string name, string value)
    {
        ArgumentException.ThrowIfNullOrEmpty(name);
        ArgumentNullException.ThrowIfNull(value);
        headers.Add((name, value.ReplaceLineEndings(" ")));
    }

    public void Send() => _ = Task.Run(Run);

    /// <summary>Cancels the request if it is still running.</summary>
    public void Dispose() => ending.Cancel();

    async Task Run()
    {
        if (Timeout > 0) timeout = new(TimeSpan.FromSeconds(Timeout), Clock);
        using var stop = CancellationTokenSource.CreateLinkedTokenSource(ending.Token, timeout?.Token ?? default);
        try
        {
            using var response = await GetResponse(stop.Token).ConfigureAwait(false);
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
    /// Sends the request, and follows redirects within the same origin. Redirects to another origin fail, since its server must not receive the
    /// headers and the body.
    /// </summary>
    async Task<HttpResponseMessage> GetResponse(CancellationToken stop)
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

    /// <summary>Creates the request that is sent to an address.</summary>
    /// <param name="hasBody">False to leave out the body, and the headers that describe it.</param>
    HttpRequestMessage Compose(Uri address, string method, bool hasBody)
    {
        // A request without a body gets empty content: without any, .NET's client would send it again by itself after some failures.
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

    /// <summary>The system's proxy. Requests to this computer bypass it.</summary>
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

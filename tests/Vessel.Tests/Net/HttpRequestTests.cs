/*
 * Sends requests, mostly to a small server within the test, and checks what arrives there and what
 * the request reports. FakeServer answers with prepared raw text and records what it was sent.
 * Send starts a request and waits through Done until IsDone is true, and then the test reads
 * Error, ResponseCode and Download. Errors are compared by the number at the start of their text.
 * Disposing of the server also ends its loop that accepts connections.
 */
using System.Globalization;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Vessel.Net;

namespace Vessel.Tests.Net;

public class HttpRequestTests
{
    const string Yes = "HTTP/1.1 200 OK\r\nX-Word: candle\r\nContent-Length: 2\r\n\r\nok";

    [Theory]
    [InlineData("GET", null)]
    [InlineData("POST", null)]
    [InlineData("DELETE", "{}")]
    [InlineData("PATCH", "{}")]
    public async Task Method_headers_and_body_are_sent_and_the_response_is_read(string method, string? body)
    {
        await using var server = new FakeServer(Yes);
        using var request = new HttpRequest(server.Address, method);
        request.SetHeader("Authorization", "token a:b,c");
        // The line break in the value would begin a header of its own. It is sent as a space
        // instead, so "X-Other" stays part of the value.
        request.SetHeader("X-Name", "a\r\nX-Other: b");
        if (body is not null)
        {
            request.SetHeader("Content-Type", "application/json");
            request.Upload = new(Encoding.UTF8.GetBytes(body));
        }
        request.Download = new();

        await Send(request);

        Assert.Null(request.Error);
        Assert.Equal((200, "ok", "candle"), (request.ResponseCode, request.Download.Text, request.ResponseHeaders!["x-word"]));
        var sent = Assert.Single(server.Requests);
        Assert.StartsWith(method + " / HTTP/1.1\r\n", sent);
        Assert.Contains("Authorization: token a:b,c\r\n", sent);
        Assert.Contains("X-Name: a X-Other: b\r\n", sent);
        // Without a body, null adds nothing here, and the request has to end with the empty line
        // after its headers.
        Assert.EndsWith("\r\n\r\n" + body, sent);
    }

    /// <summary>
    /// Names under .invalid are reserved and do not resolve, and port 1 of the own machine normally
    /// has no listener, so the last two rows fail without a server.
    /// </summary>
    [Theory]
    [InlineData("nonsense", "-1000,")]
    [InlineData("gopher://localhost/", "-1000,")]
    [InlineData("http://no-such-host.invalid/", "-1003,")]
    [InlineData("http://127.0.0.1:1/", "-1004,")]
    public async Task An_error_begins_with_its_code(string url, string code)
    {
        CultureInfo.CurrentCulture = new("sv-SE");   // its minus sign is another character
        using var request = new HttpRequest(url, "GET");
        await Send(request);
        Assert.StartsWith(code, request.Error);
        Assert.Equal(0, request.ResponseCode);
    }

    /// <summary>
    /// The connection closes without a word, the body ends after 4 of 200 announced bytes, or the
    /// text has no HTTP status line. Requests must hold one entry in each case, since a second
    /// attempt could carry out a POST twice.
    /// </summary>
    [Theory]
    [InlineData("", "-1005,")]
    [InlineData("HTTP/1.1 200 OK\r\nContent-Length: 200\r\n\r\nhalf", "-1005,")]
    [InlineData("This is a post office.\r\n\r\n", "-1011,")]
    public async Task A_request_without_a_valid_response_is_not_repeated(string answer, string code)
    {
        foreach (var method in new[] { "GET", "POST" })
        {
            await using var server = new FakeServer(answer);
            using var request = new HttpRequest(server.Address, method) { Download = new() };
            await Send(request);
            Assert.StartsWith(code, request.Error);
            Assert.Single(server.Requests);
        }
    }

    /// <summary>
    /// The first row is refused for its announced length alone, as no body follows. The second
    /// shows its excess only while it is read, and what has been read until then is not kept in
    /// Data.
    /// </summary>
    [Theory]
    [InlineData("Content-Length: 40000000\r\n\r\n", 0)]
    [InlineData("\r\n", 40_000_000)]   // without a header for its length
    public async Task A_response_that_is_too_long_is_refused(string rest, int length)
    {
        await using var server = new FakeServer("HTTP/1.1 200 OK\r\n" + rest + new string('a', length));
        using var request = new HttpRequest(server.Address, "GET") { Download = new() };
        await Send(request);
        Assert.StartsWith("-1011,", request.Error);
        Assert.Empty(request.Download.Data);
    }

    /// <summary>
    /// A 302 after POST and a 303 after PUT lead to a GET without a body, and the header that
    /// describes the body goes with it. The other rows repeat method and body.
    /// </summary>
    [Theory]
    [InlineData("POST", 302, "GET", "")]
    [InlineData("PUT", 303, "GET", "")]
    [InlineData("PUT", 302, "PUT", "{}")]
    [InlineData("POST", 307, "POST", "{}")]
    public async Task A_redirect_to_the_same_server_is_followed(string method, int status, string nextMethod, string nextBody)
    {
        // The server closes each connection after its answer. The redirect announces this, so that
        // the client opens a new one for the next request.
        await using var server = new FakeServer($"HTTP/1.1 {status} Moved\r\nConnection: close\r\nLocation: /next\r\nContent-Length: 0\r\n\r\n", Yes);
        using var request = new HttpRequest(server.Address, method) { Download = new(), Upload = new("{}"u8.ToArray()) };
        request.SetHeader("Authorization", "token a");
        request.SetHeader("Content-Encoding", "identity");
        await Send(request);
        Assert.Equal((null, 200, "ok"), (request.Error, request.ResponseCode, request.Download.Text));
        var next = server.Requests[1];
        Assert.StartsWith(nextMethod + " /next HTTP/1.1\r\n", next);
        Assert.Contains("Authorization: token a\r\n", next);
        Assert.Equal(nextBody.Length > 0, next.Contains("Content-Encoding"));
        Assert.EndsWith("\r\n\r\n" + nextBody, next);
    }

    [Theory]
    [InlineData(301)]
    [InlineData(307)]
    public async Task A_redirect_to_another_server_is_refused(int status)
    {
        // Listens on the same machine, but another port is enough to make it another server.
        await using var other = new FakeServer(Yes);
        await using var server = new FakeServer($"HTTP/1.1 {status} Moved\r\nConnection: close\r\nLocation: {other.Address}\r\nContent-Length: 0\r\n\r\n");
        using var request = new HttpRequest(server.Address, "POST") { Download = new(), Upload = new("{}"u8.ToArray()) };
        await Send(request);
        Assert.StartsWith("-1011,", request.Error);
        Assert.Empty(other.Requests);
    }

    [Fact]
    public async Task An_endless_chain_of_redirects_fails()
    {
        await using var server = new FakeServer("HTTP/1.1 302 Moved\r\nConnection: close\r\nLocation: /\r\nContent-Length: 0\r\n\r\n");
        using var request = new HttpRequest(server.Address, "GET");
        await Send(request);
        Assert.StartsWith("-1011,", request.Error);
        Assert.InRange(server.Requests.Count, 2, 50);
    }

    [Fact]
    public async Task A_secure_request_to_a_server_without_TLS_fails()
    {
        // The server reads the beginning of the TLS connection and answers with plain text, on
        // which the handshake fails.
        await using var server = new FakeServer(Yes);
        using var request = new HttpRequest(server.Address.Replace("http:", "https:"), "GET");
        await Send(request);
        Assert.StartsWith("-1200,", request.Error);
    }

    [Fact]
    public async Task A_timeout_has_its_own_error_text()
    {
        // The brackets make an array with one null in it. A bare null would be taken for the array
        // itself.
        await using var server = new FakeServer([null]);
        var clock = new ManualClock();
        using var request = new HttpRequest(server.Address, "GET") { Clock = clock, Timeout = 3 };
        request.Send();
        // Makes sure that the request is waiting for its answer, and not still connecting, when
        // the timer runs out. No real three seconds pass.
        await server.FirstRequest;
        Assert.False(request.IsDone);

        Assert.Equal(TimeSpan.FromSeconds(3), clock.Delay);
        clock.Ring();
        await Done(request);
        Assert.Equal(HttpRequest.TimeoutError, request.Error);
    }

    static Task Send(HttpRequest request)
    {
        request.Send();
        return Done(request);
    }

    static async Task Done(HttpRequest request)
    {
        while (!request.IsDone) await Task.Yield();
    }

    /// <summary>A server that answers each request with the next of the given texts, and all further ones with the last. Null stands for no answer. Records the requests.</summary>
    sealed class FakeServer : IAsyncDisposable
    {
        /// <summary>
        /// Port 0 lets the system choose a free one, which Address can name only after Start.
        /// </summary>
        readonly TcpListener listener = new(IPAddress.Loopback, 0);
        /// <summary>
        /// Without this option, TrySetResult could run the rest of the waiting test inside the
        /// server's loop.
        /// </summary>
        readonly TaskCompletionSource firstRequest = new(TaskCreationOptions.RunContinuationsAsynchronously);
        readonly Task work;

        public FakeServer(params string?[] answers)
        {
            listener.Start();
            // Accepts at once, so the listener must have been started: otherwise
            // AcceptTcpClientAsync throws an InvalidOperationException, which Serve takes for the
            // end.
            work = Serve(answers);
        }

        public string Address => $"http://{listener.LocalEndpoint}/";
        public List<string> Requests { get; } = [];
        public Task FirstRequest => firstRequest.Task;

        public async ValueTask DisposeAsync()
        {
            // Makes the waiting accept throw, which ends the loop. In the other order, the wait
            // for work would not end.
            listener.Stop();
            await work;
        }

        async Task Serve(string?[] answers)
        {
            var kept = new List<TcpClient>();
            try
            {
                while (true)
                {
                    var client = await listener.AcceptTcpClientAsync();
                    // Keeps a connection without an answer open and referenced until the server
                    // stops.
                    kept.Add(client);
                    // A request has to fit into these bytes, since the buffer does not grow.
                    var buffer = new byte[4096];
                    var length = await client.GetStream().ReadAsync(buffer);
                    while (!IsWhole(buffer, length)) length += await client.GetStream().ReadAsync(buffer.AsMemory(length));
                    // Recorded before the answer is sent, so that a test finds the request here as
                    // soon as it has the response.
                    Requests.Add(Encoding.ASCII.GetString(buffer, 0, length));
                    firstRequest.TrySetResult();
                    // With two answers, the requests 1, 2 and 3 get those at the indexes 0, 1 and
                    // 1. On null, the connection stays open.
                    if (answers[Math.Min(Requests.Count, answers.Length) - 1] is not { } answer) continue;
                    await client.GetStream().WriteAsync(Encoding.ASCII.GetBytes(answer));
                    client.Close();
                }
            }
            catch (Exception e) when (e is SocketException or InvalidOperationException or IOException) { }   // the server has been stopped
            kept.ForEach(static client => client.Close());
        }

        /// <summary>Whether the request has arrived completely, since its body may come after the headers. The beginning of a TLS connection has neither, and counts as complete.</summary>
        static bool IsWhole(byte[] buffer, int length)
        {
            var text = Encoding.ASCII.GetString(buffer, 0, length);
            // Only a body of two bytes is waited for, and it has to be "{}". A test that sends
            // another body needs a change here.
            return !text.Contains("HTTP/") || !text.Contains("Content-Length: 2\r\n") || text.EndsWith("{}", StringComparison.Ordinal);
        }
    }

    /// <summary>A clock whose timer runs out when the test calls <see cref="Ring"/>.</summary>
    sealed class ManualClock : TimeProvider
    {
        Action? ring;

        public TimeSpan Delay { get; private set; }

        /// <summary>
        /// Works only after CreateTimer has been called, and runs the callback on the caller's
        /// thread. Disposing of the timer does not prevent it.
        /// </summary>
        public void Ring() => ring!();

        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
        {
            (ring, Delay) = (() => callback(state), dueTime);
            return new Timer();
        }

        sealed class Timer : ITimer
        {
            public bool Change(TimeSpan dueTime, TimeSpan period) => true;
            public void Dispose() { }
            public ValueTask DisposeAsync() => default;
        }
    }
}

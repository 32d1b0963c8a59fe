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
    public async Task What_is_asked_is_sent_as_it_is(string method, string? body)
    {
        await using var server = new OneLineServer(Yes);
        using var request = new HttpRequest(server.Address, method);
        request.SetHeader("Authorization", "token a:b,c");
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
        var heard = Assert.Single(server.Heard);
        Assert.StartsWith(method + " / HTTP/1.1\r\n", heard);
        Assert.Contains("Authorization: token a:b,c\r\n", heard);
        Assert.Contains("X-Name: a X-Other: b\r\n", heard);
        Assert.EndsWith("\r\n\r\n" + body, heard);
    }

    [Theory]
    [InlineData("nonsense", "-1000,")]
    [InlineData("gopher://localhost/", "-1000,")]
    [InlineData("http://no-such-host.invalid/", "-1003,")]
    [InlineData("http://127.0.0.1:1/", "-1004,")]
    public async Task A_failure_begins_with_its_code(string url, string code)
    {
        CultureInfo.CurrentCulture = new("sv-SE");   // has a minus sign of its own
        using var request = new HttpRequest(url, "GET");
        await Send(request);
        Assert.StartsWith(code, request.Error);
        Assert.Equal(0, request.ResponseCode);
    }

    [Theory]
    [InlineData("", "-1005,")]
    [InlineData("HTTP/1.1 200 OK\r\nContent-Length: 200\r\n\r\nhalf", "-1005,")]
    [InlineData("This is a post office.\r\n\r\n", "-1011,")]
    public async Task A_lost_request_is_sent_once(string answer, string code)
    {
        foreach (var method in new[] { "GET", "POST" })
        {
            await using var server = new OneLineServer(answer);
            using var request = new HttpRequest(server.Address, method) { Download = new() };
            await Send(request);
            Assert.StartsWith(code, request.Error);
            Assert.Single(server.Heard);
        }
    }

    [Theory]
    [InlineData("Content-Length: 40000000\r\n\r\n", 0)]
    [InlineData("\r\n", 40_000_000)]   // says nothing about its length
    public async Task An_answer_that_is_too_long_is_refused(string rest, int length)
    {
        await using var server = new OneLineServer("HTTP/1.1 200 OK\r\n" + rest + new string('a', length));
        using var request = new HttpRequest(server.Address, "GET") { Download = new() };
        await Send(request);
        Assert.StartsWith("-1011,", request.Error);
        Assert.Empty(request.Download.Data);
    }

    [Theory]
    [InlineData("POST", 302, "GET", "")]
    [InlineData("PUT", 303, "GET", "")]
    [InlineData("PUT", 302, "PUT", "{}")]
    [InlineData("POST", 307, "POST", "{}")]
    public async Task A_redirect_to_the_same_server_is_followed(string method, int status, string nextMethod, string nextBody)
    {
        await using var server = new OneLineServer($"HTTP/1.1 {status} Moved\r\nConnection: close\r\nLocation: /next\r\nContent-Length: 0\r\n\r\n", Yes);
        using var request = new HttpRequest(server.Address, method) { Download = new(), Upload = new("{}"u8.ToArray()) };
        request.SetHeader("Authorization", "token a");
        request.SetHeader("Content-Encoding", "identity");
        await Send(request);
        Assert.Equal((null, 200, "ok"), (request.Error, request.ResponseCode, request.Download.Text));
        var next = server.Heard[1];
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
        await using var other = new OneLineServer(Yes);
        await using var server = new OneLineServer($"HTTP/1.1 {status} Moved\r\nConnection: close\r\nLocation: {other.Address}\r\nContent-Length: 0\r\n\r\n");
        using var request = new HttpRequest(server.Address, "POST") { Download = new(), Upload = new("{}"u8.ToArray()) };
        await Send(request);
        Assert.StartsWith("-1011,", request.Error);
        Assert.Empty(other.Heard);
    }

    [Fact]
    public async Task Redirects_in_a_circle_end()
    {
        await using var server = new OneLineServer("HTTP/1.1 302 Moved\r\nConnection: close\r\nLocation: /\r\nContent-Length: 0\r\n\r\n");
        using var request = new HttpRequest(server.Address, "GET");
        await Send(request);
        Assert.StartsWith("-1011,", request.Error);
        Assert.InRange(server.Heard.Count, 2, 50);
    }

    [Fact]
    public async Task A_server_without_a_certificate_is_no_secure_server()
    {
        await using var server = new OneLineServer(Yes);
        using var request = new HttpRequest(server.Address.Replace("http:", "https:"), "GET");
        await Send(request);
        Assert.StartsWith("-1200,", request.Error);
    }

    [Fact]
    public async Task The_time_out_has_a_text_of_its_own()
    {
        await using var server = new OneLineServer([null]);
        var clock = new HandClock();
        using var request = new HttpRequest(server.Address, "GET") { Clock = clock, Timeout = 3 };
        request.Send();
        await server.FirstHeard;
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

    /// <summary>Gives each request the next answer, the last one to all further requests; with null, none. Remembers the requests.</summary>
    sealed class OneLineServer : IAsyncDisposable
    {
        readonly TcpListener listener = new(IPAddress.Loopback, 0);
        readonly TaskCompletionSource firstHeard = new(TaskCreationOptions.RunContinuationsAsynchronously);
        readonly Task work;

        public OneLineServer(params string?[] answers)
        {
            listener.Start();
            work = Serve(answers);
        }

        public string Address => $"http://{listener.LocalEndpoint}/";
        public List<string> Heard { get; } = [];
        public Task FirstHeard => firstHeard.Task;

        public async ValueTask DisposeAsync()
        {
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
                    kept.Add(client);
                    var heard = new byte[4096];
                    var length = await client.GetStream().ReadAsync(heard);
                    while (!IsWhole(heard, length)) length += await client.GetStream().ReadAsync(heard.AsMemory(length));
                    Heard.Add(Encoding.ASCII.GetString(heard, 0, length));
                    firstHeard.TrySetResult();
                    if (answers[Math.Min(Heard.Count, answers.Length) - 1] is not { } answer) continue;
                    await client.GetStream().WriteAsync(Encoding.ASCII.GetBytes(answer));
                    client.Close();
                }
            }
            catch (Exception e) when (e is SocketException or InvalidOperationException or IOException) { }   // stopped, at whatever it was
            kept.ForEach(static client => client.Close());
        }

        /// <summary>A client may send its body behind the headers; a secure greeting has neither.</summary>
        static bool IsWhole(byte[] heard, int length)
        {
            var text = Encoding.ASCII.GetString(heard, 0, length);
            return !text.Contains("HTTP/") || !text.Contains("Content-Length: 2\r\n") || text.EndsWith("{}", StringComparison.Ordinal);
        }
    }

    /// <summary>Rings when told to.</summary>
    sealed class HandClock : TimeProvider
    {
        Action? ring;

        public TimeSpan Delay { get; private set; }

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

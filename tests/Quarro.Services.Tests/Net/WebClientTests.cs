/*
 * Drives VesselWebClient through its request proxies, with FakeTry objects in place of the
 * engine's requests. Client installs a factory that asks the test for the next FakeTry and adds it
 * to tries, so a test can count the tries, read the timeout given to each and decide when one is
 * done. Send only starts a request: Await, Frames and Until let the engine go on until it
 * completes. The errors are checked on the result, and the events of the client beside it.
 */
using Quarro.Core.Net;
using Quarro.Core.Util;

namespace Quarro.Services.Tests.Net;

public class WebClientTests : EngineTest
{
    /// <summary>
    /// Five seconds, so that one step of four seconds without progress is allowed and two are not.
    /// </summary>
    readonly NetSettings settings = new NetSettings.Builder { DefaultProgressTimeoutTimeSpan = TimeSpan.FromSeconds(5) }.Build();
    readonly List<FakeTry> tries = [];

    /// <summary>
    /// The client calls the factory once per try, so next runs again for a repeated request and
    /// tries keeps the order.
    /// </summary>
    VesselWebClient Client(Func<FakeTry> next) => new(settings, Dispatcher)
    {
        CreateVesselWebRequestProxy = () =>
        {
            tries.Add(next());
            return tries[^1];
        },
    };

    /// <summary>
    /// Each row gives the method, the engine's error text, the HTTP status, the expected error,
    /// whether the caller may retry, and the number of tries. With no such host, a refused
    /// connection or a bad certificate the request has not been carried out, so even PUT gets four
    /// tries. After a lost connection only GET is repeated. IsRetryable is independent of that: 503
    /// is retryable for the caller, yet the client tries it once.
    /// </summary>
    [Theory]
    [InlineData("GET", null, 200, WebError.None, false, 1)]
    [InlineData("GET", "", 204, WebError.None, false, 1)]
    [InlineData("GET", null, 404, WebError.Status, false, 1)]
    [InlineData("PUT", null, 503, WebError.Status, true, 1)]
    [InlineData("GET", "strange", 200, WebError.UnknownError, false, 1)]
    [InlineData("GET", "500: no", 0, WebError.Status, false, 1)]
    [InlineData("GET", "-1011,no HTTP", 0, WebError.UnknownError, false, 1)]
    [InlineData("GET", "-1000,bad address", 0, WebError.BadRequest, false, 1)]
    [InlineData("GET", "java.net.SocketTimeoutException: late", 0, WebError.Timeout, true, 1)]
    [InlineData("PUT", "-1003,no such host", 0, WebError.NoDns, true, 4)]
    [InlineData("PUT", "-1004,refused", 0, WebError.NoInternet, true, 4)]
    [InlineData("PUT", "-1202,who is this?", 0, WebError.SslError, true, 4)]
    [InlineData("GET", "-1005,lost", 0, WebError.NoInternet, true, 4)]
    [InlineData("GET", "The network connection was lost.", 0, WebError.NetworkingError, true, 4)]
    [InlineData("PUT", "-1005,lost", 0, WebError.NoInternet, true, 1)]        // the request may have arrived
    [InlineData("POST", "The network connection was lost.", 0, WebError.NetworkingError, true, 1)]
    public void A_failed_request_returns_its_error_and_is_repeated_only_when_that_is_safe(string method, string? engineError, int status, WebError error, bool isRetryable, int count)
    {
        var client = Client(() => new(engineError, status));
        var events = new List<string>();
        client.OnRequestStarted += (_, _) => events.Add("started");
        client.OnSuccess += (_, _) => events.Add("succeeded");
        client.OnError += (_, _) => events.Add("failed");

        // The case is ignored because the rows write GET where the enum has Get.
        var result = Await(client.CreateRequest(Enum.Parse<WebMethod>(method, ignoreCase: true), "http://host/", [1])!.Send());

        Assert.Equal(error is WebError.None, result.IsSuccessful);
        if (!result.IsSuccessful) Assert.Equal((error, isRetryable), (result.ErrorValue.ErrorType, result.IsRetryable));
        Assert.Equal(count, tries.Count);
        // The events belong to the request and not to its tries: even four tries raise one start
        // and one end.
        Assert.Equal(["started", result.IsSuccessful ? "succeeded" : "failed"], events);
    }

    [Fact]
    public void The_status_is_read_from_the_headers_if_the_engine_has_none()
    {
        // The engine reports status 0 here, so 404 can come only from the status line in the
        // STATUS header.
        var client = Client(() => new(null, 0, "gone", new() { ["STATUS"] = "HTTP/1.1 404 Not Found" }));
        var result = Await(client.CreateRequest(WebMethod.Get, "http://host/", null)!.Send());
        Assert.Equal((404, "gone", WebError.Status), (result.Response!.Status, result.Response.Text, result.ErrorValue.ErrorType));
    }

    [Fact]
    public void A_request_without_progress_times_out()
    {
        var client = Client(() => FakeTry.Endless);
        var sending = client.CreateRequest(WebMethod.Get, "http://host/", null)!.Send();
        Frames(1, seconds: 4);
        // The next frame sees the progress and starts the five seconds anew. The frame after it
        // makes 4 seconds without progress, which is still allowed, and the last one makes 8.
        // Without the restart the request would have ended before the check that it is still
        // running.
        tries[0].uploadProgress = 0.5f;
        Frames(1, seconds: 4);
        Frames(1, seconds: 4);
        Assert.False(sending.IsCompleted);
        Frames(1, seconds: 4);
        Assert.True(sending.IsCompleted);
        var result = Await(sending);
        Assert.Equal((WebError.ProgressTimeout, "Request made no progress for 5 seconds and timed out."), (result.ErrorValue.ErrorType, result.ErrorInfo!.Message));
    }

    [Fact]
    public void All_tries_of_a_request_share_its_timeout()
    {
        // Not done at first, so that the test decides at which time each try fails.
        var client = Client(() => new("-1004,refused") { isDone = false });
        var failed = false;
        client.OnError += (_, _) => failed = true;

        var start = DateTime.UtcNow;
        TimeUtil.OverrideDateTimeUtc = start;   // the clock advances only when the test sets it, even on a busy machine
        var sending = client.CreateRequest(WebMethod.Get, "http://host/", null)!.Send();
        TimeUtil.OverrideDateTimeUtc = start.AddSeconds(5.5);
        tries[0].isDone = true;
        Until(() => tries.Count == 2);
        // The request has 15 seconds in all. After 5.5 of them 9.5 are left, which the second try
        // gets as 10 whole seconds.
        Assert.Equal((15, 10), (tries[0].timeout, tries[1].timeout));

        // Now 15.5 seconds have passed. A refused connection would normally be tried again, but no
        // time is left, so the result is Timeout instead of NoInternet and there is no third try.
        // OnError is not raised in this case.
        TimeUtil.OverrideDateTimeUtc = start.AddSeconds(15.5);
        tries[1].isDone = true;
        var result = Await(sending);
        Assert.Equal((WebError.Timeout, true, "Request timed out after 15 seconds."), (result.ErrorValue.ErrorType, result.IsRetryable, result.ErrorInfo!.Message));
        Assert.Equal((2, false), (tries.Count, failed));
    }

    [Fact]
    public void A_disposed_request_ends_as_canceled()
    {
        var request = Client(() => FakeTry.Endless).CreateRequest(WebMethod.Get, "http://host/", null)!;
        var sending = request.Send();
        request.Dispose();
        // Dispose takes effect at once, before another frame: it disposes the running try, and the
        // request then counts as not sent.
        Assert.Equal((true, false, 0f), (tries[0].IsDisposed, request.HasSent(), request.UploadProgress));
        // The task must still complete, or whoever awaits a disposed request would wait forever.
        Assert.Equal(WebError.Canceled, Await(sending).ErrorValue.ErrorType);
    }

    /// <summary>
    /// The address is checked before a try is created, so tries stays empty and the error arrives
    /// through the result like others do.
    /// </summary>
    [Theory]
    [InlineData("", "No URL specified for web request.")]
    [InlineData("no address", "The URL given was not valid: no address.")]
    public void A_request_without_a_valid_address_is_not_sent(string url, string message)
    {
        var result = Await(Client(() => new(null, 200)).CreateRequest(WebMethod.Get, url, null)!.Send());
        Assert.Equal((WebError.UnknownError, true), (result.ErrorValue.ErrorType, result.IsRetryable));
        Assert.Contains(message, result.ErrorInfo!.Message);
        Assert.Empty(tries);
    }

    [Fact]
    public void Form_fields_are_sent_URL_encoded()
    {
        var request = Client(() => new(null, 200)).CreateRequest("http://host/", new() { ["word"] = "käse & brot", ["n"] = "1" })!;
        // The text is encoded as UTF-8, so ä becomes C3 A4. A blank becomes %20 and not a plus
        // sign, and the & inside the value becomes %26, so that it does not separate fields.
        Assert.Equal("word=k%C3%A4se%20%26%20brot&n=1", request.Text);
        Assert.Equal("application/x-www-form-urlencoded", request.Headers["Content-Type"]);
    }

    [Fact]
    public void HoldCompletion_delays_the_completion_of_a_request()
    {
        var client = Client(() => new(null, 200));
        // A request takes this over from the client when it is created, so it has to be set before
        // CreateRequest. It is then released on the request itself.
        client.HoldCompletion = true;
        var request = client.CreateRequest(WebMethod.Get, "http://host/", null)!;
        var sending = request.Send();
        Frames(1);
        Frames(1);
        Assert.False(sending.IsCompleted);
        request.HoldCompletion = false;
        Await(sending).AssertSuccess();
    }

    /// <summary>
    /// The class is looked up by its full name as text, and settings and Dispatcher go to its
    /// constructor. Renaming or moving the class, or changing these parameters, breaks the lookup
    /// without a compiler error.
    /// </summary>
    [Fact]
    public void The_web_client_is_found_by_its_name() =>
        Assert.True(ReflectionHelper.TryResolve<WebClientBase>("Quarro.Core.Net.VesselWebClient", out _, settings, Dispatcher));
}

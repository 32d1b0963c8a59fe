/*
 * Checks how QueuedWebClient holds requests back until there is a connection and a free place, and
 * how WebClientNoOp refuses them. Queue builds a client around web, which records the inner
 * requests, and status, whose IsOnline the tests switch. Send adds the task of each request to
 * sent, and FailureOf awaits one of them by its index there. Requests sent before IsOnline is true
 * have to wait, so the order of these two steps decides what a test covers.
 */
using Quarro.Core.Net;

namespace Quarro.Services.Tests.Net;

public sealed class QueuedWebClientTests : EngineTest
{
    readonly ScriptedClient web = new();
    /// <summary>
    /// Has a ScriptedClient of its own, so that whatever it requests there does not show up in
    /// web.Requests, which the tests count.
    /// </summary>
    readonly NetStatus status;
    readonly List<Task<WebResult>> sent = [];

    public QueuedWebClientTests() => status = new(new ScriptedClient(), Dispatcher, new NetSettings.Builder().Build(), null);

    QueuedWebClient Queue(TimeSpan timeout) =>
        new(web, status, new NetSettings.Builder { WebQueueWaitForInternetTimeoutTimeSpan = timeout }.Build(), Dispatcher);

    void Send(QueuedWebClient queue, int count)
    {
        for (var i = 0; i < count; i++) sent.Add(queue.CreateRequest(WebMethod.Get, $"http://host/{i}", null)!.Send());
    }

    string? FailureOf(int request) => Await(sent[request]).ErrorInfo?.Message;

    [Fact]
    public void At_most_ten_requests_run_at_once()
    {
        status.IsOnline = true;
        var queue = Queue(TimeSpan.FromMinutes(1));
        var successes = 0;
        queue.OnSuccess += (_, _) => successes++;
        Send(queue, 12);
        bool? turn = null;
        // The callback gets its turn behind the twelve requests. Its argument tells of a failure,
        // so turn goes from null (still waiting) to false (may run).
        queue.QueueDelayedRequest(failure => turn = failure);
        Assert.Equal((10, null), (web.Requests.Count(static r => r.HasSent()), turn));

        // The first ten completions free the places for the last two, which this same loop then
        // completes as well.
        foreach (var request in web.Requests) request.SetSuccess(new BasicWebResponse(200, "", null, null));
        Assert.All(sent, task => Await(task).AssertSuccess());
        Assert.Equal((false, 12), (turn, successes));
    }

    [Fact]
    public void Requests_wait_for_the_connection_until_the_queue_is_full()
    {
        var queue = Queue(TimeSpan.FromMinutes(1));
        // The queue holds 256 waiting requests, so the one with index 256 is refused at once and
        // the others stay.
        Send(queue, 257);
        Assert.Equal("QueuedRequest is overflown", FailureOf(256));
        Assert.DoesNotContain(web.Requests, static r => r.HasSent());

        status.IsOnline = true;
        Assert.Equal(10, web.Requests.Count(static r => r.HasSent()));
        queue.Dispose();
        // Request 255 was still waiting and is purged, while request 0 is one of the ten already
        // handed on, so its task stays open until web answers.
        Assert.Equal("Purging all web requests: The QueuedWebClient is being disposed.", FailureOf(255));
        Assert.False(sent[0].IsCompleted);
    }

    [Fact]
    public void A_request_that_is_disposed_in_the_queue_does_not_delay_the_others()
    {
        var queue = Queue(TimeSpan.FromMinutes(1));
        // Ten is the number of requests that may run at once: if disposed ones took up places, the
        // eleventh would not be sent.
        for (var i = 0; i < 10; i++)
        {
            var request = queue.CreateRequest(WebMethod.Get, "http://host/", null)!;
            sent.Add(request.Send());
            request.Dispose();
        }
        Send(queue, 1);
        status.IsOnline = true;
        Assert.Equal("QueuedRequest is disposed", FailureOf(0));
        Assert.True(web.Requests[^1].HasSent());
    }

    [Theory]
    [InlineData(0, "No Internet connection, failing immediately.")]
    [InlineData(1, "No Internet connection after 00:00:00.0010000")]
    public void Without_a_connection_all_requests_fail_after_the_timeout(int timeout, string reason)
    {
        // Zero fails without waiting. One millisecond is waited for first, and the message then
        // contains it in the format of TimeSpan.
        Send(Queue(TimeSpan.FromMilliseconds(timeout)), 2);
        Assert.Equal("Purging all web requests: " + reason, FailureOf(1));
    }

    [Fact]
    public void WebClientNoOp_fails_every_request_immediately()
    {
        var client = new WebClientNoOp();
        var events = new List<string>();
        client.OnRequestStarted += (_, _) => events.Add("started");
        client.OnError += (_, _) => events.Add("failed");
        var result = Await(client.CreateRequest("http://host/", new() { ["a"] = "1", ["b"] = "2" }).Send());
        Assert.Equal((WebError.NoInternet, "a=1&b=2"), (result.ErrorValue.ErrorType, result.Request.Text));
        Assert.Equal(["started", "failed"], events);
    }
}

/*
 * Checks how NetStatus and ReachabilityNetStatus decide whether the game is online. The status can
 * be set directly, follow from the outcome of web requests, or come from an active check.
 * ScriptedClient supplies requests that end as the test says, and Names replaces the DNS lookup.
 * Events are gathered as words in one list, so a single string comparison covers both which were
 * raised and their order.
 */
using System.Net;
using System.Net.Sockets;
using Quarro.Core.Net;
using Quarro.Core.Util;
using Vessel.Net;

namespace Quarro.Services.Tests.Net;

public class NetStatusTests : EngineTest
{
    readonly ScriptedClient web = new();
    readonly List<string> events = [];

    /// <summary>
    /// The defaults suit tests that never run a check. The handlers are attached once the status
    /// exists, so the list starts with the first change made by the test.
    /// </summary>
    NetStatus Status(string host = "127.0.0.1", int port = 1, IDnsResolver? names = null)
    {
        var status = new NetStatus(web, Dispatcher, new NetSettings.Builder { ActiveCheckUrl = host, ActiveCheckPort = port }.Build(), names);
        status.RecordEvents(events);
        return status;
    }

    [Fact]
    public void Changes_of_the_status_raise_their_events_in_order()
    {
        using var status = Status();
        status.IsOnline = false;
        status.IsOnline = true;
        status.IsOnline = true;
        status.IsOnline = false;
        // The four assignments give "updated first", "updated online changed", "updated" and
        // "updated offline changed". The first raises neither offline nor changed, because the
        // status is offline to begin with.
        Assert.Equal("updated first updated online changed updated updated offline changed", string.Join(' ', events));
    }

    [Theory]
    [InlineData(WebError.Status, true)]
    [InlineData(WebError.UnknownError, true)]
    [InlineData(WebError.Canceled, true)]
    [InlineData(WebError.NoDns, false)]
    [InlineData(WebError.NoInternet, false)]
    [InlineData(WebError.Timeout, false)]
    [InlineData(WebError.ProgressTimeout, false)]
    [InlineData(WebError.SslError, false)]
    public void After_a_failed_request_the_status_is_online_if_a_server_has_answered(WebError error, bool isOnline)
    {
        using var status = Status();
        // Starts from the opposite value, so a request that leaves the status alone fails the
        // test.
        status.IsOnline = !isOnline;
        web.Fail("http://host/", error);
        Assert.Equal(isOnline, status.IsOnline);
    }

    [Fact]
    public void Only_a_request_over_the_network_sets_the_status_to_online()
    {
        using var status = Status();
        // Reading a file succeeds without any connection, so it proves nothing about the network.
        web.Succeed("file://word");
        Assert.False(status.IsOnline);
        web.Succeed("http://host/");
        Assert.True(status.IsOnline);
    }

    [Fact]
    public void A_request_counts_as_lagging_after_half_of_its_timeout()
    {
        using var status = Status();
        var start = DateTime.UtcNow;
        TimeUtil.OverrideDateTimeUtc = start;
        status.NotifyRequestStarted(TimeSpan.FromSeconds(10));
        Assert.False(status.IsLagging);
        // Half of ten seconds is five, so six seconds are enough to lag.
        TimeUtil.OverrideDateTimeUtc = start.AddSeconds(6);
        Assert.True(status.IsLagging);
        // A success does not clear the lag here; the error reported after it does.
        status.NotifyRequestSuccess();
        Assert.True(status.IsLagging);
        status.NotifyRequestError();
        Assert.False(status.IsLagging);
    }

    [Fact]
    public void RunWhenOnline_reports_whether_the_connection_came_before_the_timeout()
    {
        using var status = Status();
        var results = new List<bool>();
        // Nobody goes online within the millisecond, so the callback receives false.
        var late = status.RunWhenOnline(results.Add, TimeSpan.FromMilliseconds(1));
        Until(() => late.IsCompleted);
        status.RunWhenOnline(results.Add, TimeSpan.FromMinutes(1));
        // The callback runs inside this assignment, since the assertion follows without waiting.
        status.IsOnline = true;
        Assert.Equal([false, true], results);
    }

    [Fact]
    public void A_check_connects_to_the_host()
    {
        // Port 0 makes the system pick a free port, which is read back below.
        var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        // The listener accepts IPv4 only, while the resolver names the IPv6 address first. The
        // check must therefore pick the address by its family and not take the first.
        using var status = Status("host", ((IPEndPoint)listener.LocalEndpoint).Port, new Names(IPAddress.IPv6Loopback, IPAddress.Loopback));
        Check(status);
        Assert.True(status.IsOnline);

        listener.Stop();
        Check(status);
        Assert.False(status.IsOnline);
    }

    [Fact]
    public void A_host_without_an_IPv4_address_counts_as_offline()
    {
        using var status = Status("host", names: new Names(IPAddress.IPv6Loopback));
        // Set to online first, so that the check has something to change.
        status.IsOnline = true;
        Check(status);
        Assert.False(status.IsOnline);
    }

    [Fact]
    public void A_new_check_ends_the_previous_one()
    {
        // A resolver without addresses never answers, which keeps each check open until something
        // else ends it: a newer check for the first, Dispose for the second.
        using var status = Status("host", names: new Names());
        var first = status.ActiveCheck();
        var second = status.ActiveCheck();
        Assert.Equal((true, false), (first.IsCompleted, second.IsCompleted));
        status.Dispose();
        Assert.True(second.IsCompleted);
    }

    [Fact]
    public void ReachabilityNetStatus_raises_an_event_for_each_kind_of_network()
    {
        var now = NetworkReachability.LocalAreaNetwork;
        // The lambda captures the variable, so each later assignment to now changes what the
        // status sees.
        using var status = new ReachabilityNetStatus(() => now, new NetSettings.Builder().Build(), Dispatcher);
        status.GainedLocalAreaNet += (_, _) => events.Add("local");
        status.GainedCarrierDataNet += (_, _) => events.Add("carrier");
        status.LostReachability += (_, _) => events.Add("lost");
        // The repeated value raises no second event. Moving from the local network to carrier data
        // raises "carrier" without a "lost" in between.
        foreach (var next in new[] { now, now, NetworkReachability.CarrierData, NetworkReachability.NotReachable, now })
        {
            now = next;
            status.ActiveCheck();
            Assert.Equal(next is not NetworkReachability.NotReachable, status.IsOnline);
        }
        Assert.Equal("local carrier lost local", string.Join(' ', events));
    }

    [Fact]
    public void The_periodic_check_continues_after_an_exception()
    {
        var asked = 0;
        var settings = new NetSettings.Builder { PeriodicCheckDelayTimeSpan = TimeSpan.FromMilliseconds(1) }.Build();
        // Throws on the first call and reports a network from the second on. If the exception
        // ended the loop, the status would never get online.
        using var status = new ReachabilityNetStatus(() => ++asked > 1 ? NetworkReachability.CarrierData : throw new InvalidOperationException(), settings, Dispatcher);
        status.StartPeriodicCheck();
        Until(() => status.IsOnline);
    }

    /// <summary>
    /// Waits for the check to finish, as ActiveCheck returns before the connection has been tried.
    /// </summary>
    void Check(NetStatus status)
    {
        var check = status.ActiveCheck();
        Until(() => check.IsCompleted);
    }

    /// <summary>Returns these addresses for every host. Without any, it never answers.</summary>
    sealed class Names(params IPAddress[] addresses) : IDnsResolver
    {
        public Task<IPAddress[]> GetHostAddressesAsync(string host) =>
            addresses.Length > 0 ? Task.FromResult(addresses) : new TaskCompletionSource<IPAddress[]>().Task;
    }
}

/// <summary>Creates requests whose outcome the test sets.</summary>
sealed class ScriptedClient : WebClientBase
{
    public List<WebRequestManual> Requests { get; } = [];

    public override Action<WebRequestBase>? RewriteHook { get; set; }
    public override bool HoldCompletion { get; set; }

    public override WebRequestBase CreateRequest(WebMethod method, string url, byte[]? payload)
    {
        // Follow ties the request to this client, through which a NetStatus built on it learns the
        // outcome.
        Requests.Add(Follow(new WebRequestManual(method, url, payload)));
        return Requests[^1];
    }

    /// <summary>
    /// Drops the parameters and always posts.
    /// </summary>
    public override WebRequestBase CreateRequest(string url, Dictionary<string, string>? parameters) => CreateRequest(WebMethod.Post, url, null);

    public void Fail(string url, WebError error)
    {
        // The request is sent before its outcome is set, as a real one would be. CreateRequest has
        // just appended it, so it is the last in the list.
        CreateRequest(WebMethod.Get, url, null).Send();
        Requests[^1].SetError(false, error, "no");
    }

    public void Succeed(string url)
    {
        CreateRequest(WebMethod.Get, url, null).Send();
        Requests[^1].SetSuccess(new BasicWebResponse(200, "", null, null));
    }

    protected override void Dispose(bool disposing) { }
}

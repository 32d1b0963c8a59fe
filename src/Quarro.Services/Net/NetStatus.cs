using System.Net;
using System.Net.Sockets;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Core.Net;

/// <summary>Determines the connection status from the results of web requests, and on demand by connecting to a host of the maker's.</summary>
public class NetStatus : NetStatusCommon
{
    readonly WebClientBase webClient = null!;
    readonly IDnsResolver dnsResolver = null!;
    CancellationTokenSource? activeCheckCancelTokenSource;

    public NetStatus(WebClientBase webClient, ThreadDispatcherBase threadDispatcher, NetSettings settings, IDnsResolver? dnsResolver) : base(settings, threadDispatcher)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(webClient, "webClient");
        checks.NotNull(threadDispatcher, "threadDispatcher");
        if (!checks.IsSuccessful) return;

        (this.webClient, this.dnsResolver) = (webClient, dnsResolver ?? new DnsResolver());
        webClient.OnRequestStarted += OnRequestStarted;
        webClient.OnSuccess += OnSuccess;
        webClient.OnError += OnError;
    }

    /// <summary>Whether every active check reports that the device is offline.</summary>
    public bool ForceFailPeriodicCheck { get; set; }

    /// <summary>Checks whether the device is online. Cancels a check that is still running, which then reports offline.</summary>
    public override Task ActiveCheck()
    {
        if (IsDisposed) return Task.CompletedTask;

        Log<NetStatus>.Trace("Started active check");
        activeCheckCancelTokenSource?.Cancel();

        var finished = new TaskCompletionSource<bool>();
        var check = activeCheckCancelTokenSource = new();
        check.Token.Register(() =>
        {
            Log<NetStatus>.Trace("canceling ActiveCheck, treating operation as failed / offline");
            Finish(isReachable: false);
        });
        Task.Run(CanReachHost).Callback(reach => ThreadDispatcher.Invoke(() =>
        {
            if (!IsDisposed && !check.IsCancellationRequested) Finish(reach is { IsCompletedSuccessfully: true, Result: true } && !ForceFailPeriodicCheck);
        }));
        return finished.Task;

        void Finish(bool isReachable)
        {
            if (activeCheckCancelTokenSource == check) activeCheckCancelTokenSource = null;
            IsOnline = isReachable;
            finished.TrySetResult(IsOnline);
            Log<NetStatus>.Debug("Active check finished, IsOnline: {0}", IsOnline);
        }
    }

    /// <summary>Returns whether a TCP connection can be opened. Does not apply the timeout itself.</summary>
    protected virtual async Task<bool> TestConnect(string host, int port, TimeSpan timeout)
    {
        using var client = new TcpClient { NoDelay = true };
        Task connecting;
        try { connecting = client.ConnectAsync(host, port); }
        catch (Exception e)
        {
            Log<NetStatus>.Error("BeginConnect thrown an exception: {0}", e.Message);
            return false;
        }

        try
        {
            await connecting.ConfigureAwait(false);
            return true;
        }
        catch (Exception e)
        {
            Log<NetStatus>.Error("EndConnect thrown an exception: {0}", e.Message);
            return false;
        }
    }

    protected override void Dispose(bool disposing)
    {
        if (!IsDisposed && disposing)
        {
            activeCheckCancelTokenSource?.Cancel();
            webClient.OnRequestStarted -= OnRequestStarted;
            webClient.OnSuccess -= OnSuccess;
            webClient.OnError -= OnError;
        }
        base.Dispose(disposing);
    }

    /// <summary>Returns whether the host's address can be found and connected to. Throws if a step takes too long or the name cannot be resolved.</summary>
    async Task<bool> CanReachHost()
    {
        var limit = Settings.ActiveCheckTimeoutTimeSpan;
        var address = await FindAddress(Settings.ActiveCheckUrl).WaitAsync(limit).ConfigureAwait(false);
        return address is not null && await TestConnect(address.ToString(), Settings.ActiveCheckPort, limit).WaitAsync(limit).ConfigureAwait(false);
    }

    async Task<IPAddress?> FindAddress(string host)
    {
        if (IPAddress.TryParse(host, out var given)) return given;
        var addresses = await dnsResolver.GetHostAddressesAsync(host).ConfigureAwait(false);
        return addresses.FirstOrDefault(static address => address.AddressFamily is AddressFamily.InterNetwork);
    }

    void OnRequestStarted(object? sender, WebRequestEventArgs args) => NotifyRequestStarted(args.Request!.TimeoutTimeSpan);

    void OnSuccess(object? sender, WebRequestEventArgs args) => NotifyRequestSuccess(args);

    /// <summary>Reports the device as offline only for errors of the connection. After all other errors it is online, since a server has responded.</summary>
    void OnError(object? sender, WebRequestEventArgs args)
    {
        if (args.Result is { IsSuccessful: false, ErrorValue.ErrorType: WebError.NoDns or WebError.NoInternet or WebError.Timeout or WebError.ProgressTimeout or WebError.SslError })
            NotifyRequestError();
        else NotifyRequestSuccess(args);
    }
}

public interface IDnsResolver
{
    Task<IPAddress[]> GetHostAddressesAsync(string host);
}

public sealed class DnsResolver : IDnsResolver
{
    public Task<IPAddress[]> GetHostAddressesAsync(string host) => Dns.GetHostAddressesAsync(host);
}

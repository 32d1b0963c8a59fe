using System.Text;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Net.VesselWebRequestImplementation;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Core.Net;

/// <summary>Sends requests through the engine.</summary>
public sealed class VesselWebClient(NetSettings settings, ThreadDispatcherBase threadDispatcher) : WebClientBase
{
    bool disposed;

    /// <summary>Creates the engine's request for each attempt to send; null for the default one.</summary>
    public Func<IVesselWebRequestProxy>? CreateVesselWebRequestProxy { get; set; }

    public override Action<WebRequestBase>? RewriteHook { get; set; }

    public override bool HoldCompletion { get; set; }

    public override WebRequestBase? CreateRequest(WebMethod method, string url, byte[]? payload)
    {
        Log<VesselWebClient>.Trace("Creating request for url: {0}, method: {1}, payload size: {2}", url, method, payload?.Length ?? 0);
        var checks = new MultiPreconditions();
        checks.False(disposed, "disposed");
        checks.NotNull(url, "url");
        if (!checks.IsSuccessful) return null;

        return Follow(new VesselWebRequest(RewriteHook, settings, threadDispatcher, CreateVesselWebRequestProxy)
        {
            Method = method,
            Url = url,
            Bytes = payload,
            HoldCompletion = HoldCompletion,
        });
    }

    public override WebRequestBase? CreateRequest(string url, Dictionary<string, string>? parameters)
    {
        var request = CreateRequest(WebMethod.Post, url, null);
        if (request is null || parameters is null) return request;

        request.Bytes = Encoding.ASCII.GetBytes(string.Join('&', parameters.Select(static p => $"{Uri.EscapeDataString(p.Key)}={Uri.EscapeDataString(p.Value)}")));
        request.Headers["Content-Type"] = "application/x-www-form-urlencoded";
        return request;
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        if (disposing) DropHandlers();
    }
}

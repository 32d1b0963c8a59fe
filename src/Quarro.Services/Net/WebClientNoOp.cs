using System.Text;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Core.Net;

/// <summary>A web client that needs no network: every request fails at once.</summary>
public sealed class WebClientNoOp : WebClientBase
{
    public override Action<WebRequestBase>? RewriteHook { get; set; }
    public override bool HoldCompletion { get; set; }

    public override WebRequestBase CreateRequest(WebMethod method, string url, byte[]? payload)
    {
        var request = Follow(new WebRequestManual(method, url, payload));
        request.SetError(false, WebError.NoInternet, "WebClientNoOp always returning WebError.NoInternet");
        return request;
    }

    public override WebRequestBase CreateRequest(string url, Dictionary<string, string>? parameters)
    {
        var request = CreateRequest(WebMethod.Post, url, null);
        if (parameters is null) return request;

        request.Text = string.Join('&', parameters.Select(static p => $"{p.Key}={p.Value}"));
        request.Bytes = Encoding.UTF8.GetBytes(request.Text);
        request.Headers["Content-Type"] = "application/x-www-form-urlencoded";
        return request;
    }

    protected override void Raise(EventHandler<WebRequestEventArgs>? handler, WebRequestEventArgs args) =>
        handler.SafeInvoke(Log<WebClientNoOp>.Instance, this, args);

    protected override void Dispose(bool disposing) { }
}

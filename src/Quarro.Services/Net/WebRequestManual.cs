using System.Text;
using Quarro.Core.Util;

namespace Quarro.Core.Net;

/// <summary>A request that is never sent over a network: the caller sets its result, before or after <see cref="Send"/>.</summary>
public sealed class WebRequestManual : WebRequestBase
{
    TaskCompletionSource<WebResult>? sendTcs;
    WebResult? result;
    float sentTime;
    bool disposed;

    public WebRequestManual(WebMethod method, string? url, byte[]? bytes)
    {
        (Method, Url, Bytes) = (method, url, bytes);
        if (bytes is not null) Text = Encoding.UTF8.GetString(bytes);
    }

    public override string? Url { get; set; }
    public override WebMethod Method { get; set; }
    public override Dictionary<string, string> Headers { get; } = [];
    public override TimeSpan TimeoutTimeSpan { get; set; }
    public override TimeSpan ProgressTimeoutTimeSpan { get; set; }

    /// <summary>Independent of <see cref="Text"/>: setting one does not change the other.</summary>
    public override byte[]? Bytes { get; set; }

    public override string? Text { get; set; }
    public override bool HoldCompletion { get; set; }

    public override TimeSpan AgeTimeSpan => TimeSpan.FromSeconds(TimeUtil.CurrentTime - sentTime);
    public override float Progress => sendTcs is { Task.IsCompleted: true } ? 1 : 0;
    public override float UploadProgress => HasSent() ? 1 : 0;

    public override bool HasSent() => sendTcs is not null;

    public void SetError(bool isRetryable, WebError error, string message) => Preset(new(this, null, isRetryable, error, message));

    public void SetSuccess(IWebResponse response) => Preset(new(this, response));

    public override Task<WebResult> Send()
    {
        var sending = sendTcs = new();
        RaiseRequestStarted();
        sentTime = TimeUtil.CurrentTime;
        if (result is not null) Preset(result);
        return sending.Task;
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed || !disposing) return;
        disposed = true;
        SetError(false, WebError.Canceled, "disposing");
    }

    void Preset(WebResult outcome)
    {
        result = outcome;
        if (sendTcs is { Task.IsCompleted: false }) Complete(sendTcs, outcome);
    }
}

/*
 * Lets tests run request code without a network by returning an outcome fixed in the constructor.
 * Send puts the text into the download handler, so the handler must be assigned first. The headers
 * a caller sets and its call to Dispose are kept for the test to inspect.
 */
using Quarro.Core.Net.VesselWebRequestImplementation;
using Vessel.Net;

namespace Quarro.Services.Tests.Net;

/// <summary>A fake of the engine's web request, which stands for one try of a request and has the given outcome.</summary>
sealed class FakeTry(string? error, int status = 0, string text = "", Dictionary<string, string>? headers = null) : IVesselWebRequestProxy
{
    /// <summary>A try that never completes.</summary>
    public static FakeTry Endless => new(null) { isDone = false };

    public DownloadHandler? downloadHandler { get; set; }
    public UploadHandler? uploadHandler { get; set; }
    public float uploadProgress { get; set; }
    public float downloadProgress => 0;
    public long responseCode => status;
    string? IVesselWebRequestProxy.error => error;
    /// <summary>
    /// True from the start, so a try counts as complete even before Send, except for Endless.
    /// </summary>
    public bool isDone { get; set; } = true;
    public int timeout { get; set; }
    /// <summary>
    /// Derived from the error text alone; the timeout property is stored but has no effect.
    /// </summary>
    public bool IsTimedOut => isDone && error == HttpRequest.TimeoutError;
    public bool IsDisposed { get; private set; }
    public Dictionary<string, string> Headers { get; } = [];

    public void InitializeVesselWebRequestProxy(string url, string method) { }
    public void SetRequestHeader(string name, string value) => Headers[name] = value;
    public void Send() => downloadHandler!.Data = System.Text.Encoding.UTF8.GetBytes(text);
    public Dictionary<string, string>? GetResponseHeaders() => headers;
    public void Dispose() => IsDisposed = true;
}

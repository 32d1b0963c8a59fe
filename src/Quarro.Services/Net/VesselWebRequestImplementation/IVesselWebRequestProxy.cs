using Vessel.Net;

namespace Quarro.Core.Net.VesselWebRequestImplementation;

/// <summary>Wraps a request of the engine, so that tests can replace it.</summary>
public interface IVesselWebRequestProxy : IDisposable
{
    DownloadHandler? downloadHandler { get; set; }
    UploadHandler? uploadHandler { get; set; }
    float uploadProgress { get; }
    float downloadProgress { get; }

    /// <summary>The HTTP status of the response; 0 if there is none.</summary>
    long responseCode { get; }

    /// <summary>The network error, usually a code, a comma and a description; null if there is none.</summary>
    string? error { get; }

    bool isDone { get; }

    /// <summary>In whole seconds; 0 for no timeout.</summary>
    int timeout { get; set; }

    /// <summary>Whether the request ended because of its timeout.</summary>
    bool IsTimedOut { get; }

    void InitializeVesselWebRequestProxy(string url, string method);
    void SetRequestHeader(string name, string value);
    void Send();
    Dictionary<string, string>? GetResponseHeaders();
}

/// <inheritdoc cref="IVesselWebRequestProxy"/>
public sealed class VesselWebRequestProxy : IVesselWebRequestProxy
{
    HttpRequest request = null!;

    public bool IsSent { get; private set; }

    /// <summary>The local time at which the request was sent.</summary>
    public DateTime SendDateTime { get; private set; }

    public static IVesselWebRequestProxy CreateProxy() => new VesselWebRequestProxy();

    public void InitializeVesselWebRequestProxy(string url, string method) => request = new(url, method);

    public DownloadHandler? downloadHandler
    {
        get => request.Download;
        set => request.Download = value;
    }

    public UploadHandler? uploadHandler
    {
        get => request.Upload;
        set => request.Upload = value;
    }

    public float uploadProgress => request.Upload?.Progress ?? 0;
    public float downloadProgress => request.Download?.Progress ?? 0;
    public long responseCode => request.ResponseCode;
    public string? error => request.Error;
    public bool isDone => request.IsDone;

    public int timeout
    {
        get => request.Timeout;
        set => request.Timeout = value;
    }

    public bool IsTimedOut => isDone && error == HttpRequest.TimeoutError;

    public void SetRequestHeader(string name, string value) => request.SetHeader(name, value);
    public void Send()
    {
        (IsSent, SendDateTime) = (true, DateTime.Now);
        request.Send();
    }

    public Dictionary<string, string>? GetResponseHeaders() => request.ResponseHeaders;
    public void Dispose() => request.Dispose();
}

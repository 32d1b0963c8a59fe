using Vessel.Net;

namespace Quarro.Core.Net.VesselWebRequestImplementation;

/// <summary>One request of the engine, so that a web request can be had without a network.</summary>
public interface IVesselWebRequestProxy : IDisposable
{
    DownloadHandler? downloadHandler { get; set; }
    UploadHandler? uploadHandler { get; set; }
    float uploadProgress { get; }
    float downloadProgress { get; }

    /// <summary>The status of the answer; 0 when there is none.</summary>
    long responseCode { get; }

    /// <summary>What went wrong on the way: as a rule a code, a comma and a description.</summary>
    string? error { get; }

    bool isDone { get; }

    /// <summary>Whole seconds; 0 for no limit.</summary>
    int timeout { get; set; }

    /// <summary>Whether the request ended because its time was up.</summary>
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

    /// <summary>In local time.</summary>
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

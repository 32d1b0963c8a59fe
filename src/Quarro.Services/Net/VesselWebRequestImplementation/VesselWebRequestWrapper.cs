using System.Collections;
using Quarro.Core.Tasks;
using Vessel;

namespace Quarro.Core.Net.VesselWebRequestImplementation;

/// <summary>One attempt of a request: sends it through the engine, and checks its progress in every frame.</summary>
sealed class VesselWebRequestWrapper : IDisposable
{
    readonly IVesselWebRequestProxy proxy;
    double lastProgressChangeTime = Now;
    float lastProgress;
    bool disposed;

    public VesselWebRequestWrapper(string url, WebMethod method, Dictionary<string, string> headers, byte[]? bytesToUpload, Func<IVesselWebRequestProxy>? createProxy)
    {
        proxy = createProxy?.Invoke() ?? VesselWebRequestProxy.CreateProxy();
        proxy.InitializeVesselWebRequestProxy(url, method.ToString().ToUpperInvariant());
        if (bytesToUpload is { Length: > 0 }) proxy.uploadHandler = new(bytesToUpload);
        proxy.downloadHandler = new();
        foreach (var (name, value) in headers) proxy.SetRequestHeader(name, value);
    }

    public bool HoldCompletion { get; set; }

    /// <summary>The time without progress, in seconds, after which the attempt is given up; 0 for no limit.</summary>
    public double ProgressTimeout { get; init; }

    /// <inheritdoc cref="IVesselWebRequestProxy.timeout"/>
    public int RequestTimeout { init => proxy.timeout = value; }

    public bool IsDisposed => disposed;
    public string? Error => proxy.error;
    public long ResponseCode => proxy.responseCode;
    public Dictionary<string, string>? ResponseHeaders => proxy.GetResponseHeaders();
    public string? DownloadedText => proxy.downloadHandler?.Text;
    public byte[]? DownloadedBytes => proxy.downloadHandler?.Data;
    public float DownloadProgress => proxy.downloadProgress;
    public float UploadProgress => proxy.uploadProgress;

    public bool IsWebRequestTimedOut => proxy.IsTimedOut;

    static double Now => Scene.Current.Clock.RealTime;

    bool HasStalled => ProgressTimeout > 0 && Now - lastProgressChangeTime > ProgressTimeout;

    bool IsFinished => proxy.isDone && !HoldCompletion;

    /// <summary>Sends the request. The task returns true once there is a response or an error, or false if the attempt was given up before.</summary>
    public Task<bool> Run() => VesselTaskUtil.RunVesselCoroutine(Watch(), CancellationToken.None).CallbackOrForwardErrors(_ => IsFinished);

    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        proxy.Dispose();
    }

    IEnumerator Watch()
    {
        proxy.Send();
        while (!IsWebRequestTimedOut && !HasStalled && !IsFinished)
        {
            yield return null;
            if (disposed) yield break;
            var progress = DownloadProgress + UploadProgress;
            if (progress != lastProgress) (lastProgress, lastProgressChangeTime) = (progress, Now);
        }
    }
}

namespace Quarro.Core.Net;

/// <summary>The HTTP methods. Requests contain their names in upper case.</summary>
public enum WebMethod { Get, Post, Put, Delete, Patch }

/// <summary>An HTTP request. Set its properties, then send it, once.</summary>
public abstract class WebRequestBase : IDisposable
{
    public event EventHandler<WebRequestEventArgs>? OnRequestStarted;
    public event EventHandler<WebRequestEventArgs>? OnError;
    public event EventHandler<WebRequestEventArgs>? OnSuccess;

    public abstract string? Url { get; set; }
    public abstract WebMethod Method { get; set; }
    public abstract Dictionary<string, string> Headers { get; }

    /// <summary>The time since the request was sent.</summary>
    public abstract TimeSpan AgeTimeSpan { get; }

    /// <summary>The timeout of the request, including all its attempts; zero for none.</summary>
    public abstract TimeSpan TimeoutTimeSpan { get; set; }

    /// <summary>The time without progress after which the request fails; zero for no limit.</summary>
    public abstract TimeSpan ProgressTimeoutTimeSpan { get; set; }

    /// <summary>The body of the request.</summary>
    public abstract byte[]? Bytes { get; set; }

    /// <summary>The body of the request as UTF-8 text.</summary>
    public abstract string? Text { get; set; }

    /// <summary>Whether the result is held back, even if the response has arrived, until this is set to false.</summary>
    public abstract bool HoldCompletion { get; set; }

    /// <summary>Sends the request. Network errors are returned as failed results, not thrown.</summary>
    public abstract Task<WebResult> Send();

    public abstract bool HasSent();

    public abstract float Progress { get; }
    public abstract float UploadProgress { get; }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);

    protected void RaiseRequestStarted() => OnRequestStarted?.Invoke(this, new(null, this));

    /// <summary>Raises <see cref="OnSuccess"/> or <see cref="OnError"/>, depending on the result.</summary>
    protected void RaiseCompleted(WebResult result) => HandlerFor(result)?.Invoke(this, new(result, this));

    /// <summary>
    /// Completes the sender's task with the result, then raises <see cref="OnSuccess"/> or <see cref="OnError"/>, even if the sender has
    /// disposed the request by then.
    /// </summary>
    protected void Complete(TaskCompletionSource<WebResult> sending, WebResult result)
    {
        var handler = HandlerFor(result);
        sending.SetResult(result);
        handler?.Invoke(this, new(result, this));
    }

    protected void DropHandlers() => OnRequestStarted = OnError = OnSuccess = null;

    EventHandler<WebRequestEventArgs>? HandlerFor(WebResult result) => result.PeekSuccessful() ? OnSuccess : OnError;
}

public class WebRequestEventArgs(WebResult? result, WebRequestBase? request) : EventArgs
{
    public WebRequestBase? Request { get; } = request;

    /// <summary>Null if the request has only just been started.</summary>
    public WebResult? Result { get; } = result;

    public IWebResponse? Response => Result?.Response;
}

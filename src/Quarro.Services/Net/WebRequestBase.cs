namespace Quarro.Core.Net;

/// <summary>The HTTP methods. Their names in upper case are what is sent.</summary>
public enum WebMethod { Get, Post, Put, Delete, Patch }

/// <summary>One HTTP request: fill it in, then send it, once.</summary>
public abstract class WebRequestBase : IDisposable
{
    public event EventHandler<WebRequestEventArgs>? OnRequestStarted;
    public event EventHandler<WebRequestEventArgs>? OnError;
    public event EventHandler<WebRequestEventArgs>? OnSuccess;

    public abstract string? Url { get; set; }
    public abstract WebMethod Method { get; set; }
    public abstract Dictionary<string, string> Headers { get; }

    /// <summary>How long ago the request was sent.</summary>
    public abstract TimeSpan AgeTimeSpan { get; }

    /// <summary>How long the request may take, all its tries together; zero means as long as it likes.</summary>
    public abstract TimeSpan TimeoutTimeSpan { get; set; }

    /// <summary>How long nothing may move; zero switches the check off.</summary>
    public abstract TimeSpan ProgressTimeoutTimeSpan { get; set; }

    /// <summary>The body.</summary>
    public abstract byte[]? Bytes { get; set; }

    /// <summary>The body as UTF-8 text.</summary>
    public abstract string? Text { get; set; }

    /// <summary>Keeps the result back, though the answer is there, until this is switched off again.</summary>
    public abstract bool HoldCompletion { get; set; }

    /// <summary>Network failures never fault the task: they are failed results.</summary>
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

    /// <summary>Raises the event that fits the result.</summary>
    protected void RaiseCompleted(WebResult result) => HandlerFor(result)?.Invoke(this, new(result, this));

    /// <summary>Gives the result to whoever sent the request, then raises the event that fits it; also if the sender has disposed of the request by then.</summary>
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

    /// <summary>Null while the request has only been started.</summary>
    public WebResult? Result { get; } = result;

    public IWebResponse? Response => Result?.Response;
}

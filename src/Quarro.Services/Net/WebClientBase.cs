namespace Quarro.Core.Net;

/// <summary>Creates web requests, and raises events for all of them.</summary>
public abstract class WebClientBase : IDisposable
{
    public event EventHandler<WebRequestEventArgs>? OnRequestStarted;
    public event EventHandler<WebRequestEventArgs>? OnError;
    public event EventHandler<WebRequestEventArgs>? OnSuccess;

    /// <summary>Called with each request just before it is sent, and may change it.</summary>
    public abstract Action<WebRequestBase>? RewriteHook { get; set; }

    /// <summary>The initial value of <see cref="WebRequestBase.HoldCompletion"/> for new requests.</summary>
    public abstract bool HoldCompletion { get; set; }

    /// <summary>Creates a POST request whose body is a form with these fields. Returns null if the client is disposed.</summary>
    public abstract WebRequestBase? CreateRequest(string url, Dictionary<string, string>? parameters);

    /// <summary>Creates a request without sending it. Returns null if the client is disposed.</summary>
    public abstract WebRequestBase? CreateRequest(WebMethod method, string url, byte[]? payload);

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);

    /// <summary>Raises the events of a request on this client, too, each at most once. Returns the request.</summary>
    protected T Follow<T>(T request) where T : WebRequestBase
    {
        request.OnRequestStarted += Started;
        request.OnSuccess += Succeeded;
        request.OnError += Failed;
        return request;

        void Started(object? sender, WebRequestEventArgs args)
        {
            request.OnRequestStarted -= Started;
            Raise(OnRequestStarted, args);
        }

        void Succeeded(object? sender, WebRequestEventArgs args)
        {
            request.OnSuccess -= Succeeded;
            Raise(OnSuccess, args);
        }

        void Failed(object? sender, WebRequestEventArgs args)
        {
            request.OnError -= Failed;
            Raise(OnError, args);
        }
    }

    protected virtual void Raise(EventHandler<WebRequestEventArgs>? handler, WebRequestEventArgs args) => handler?.Invoke(this, args);

    protected void DropHandlers() => OnRequestStarted = OnError = OnSuccess = null;
}

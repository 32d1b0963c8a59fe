namespace Quarro.Core.Net;

/// <summary>Makes web requests, and tells what becomes of them.</summary>
public abstract class WebClientBase : IDisposable
{
    public event EventHandler<WebRequestEventArgs>? OnRequestStarted;
    public event EventHandler<WebRequestEventArgs>? OnError;
    public event EventHandler<WebRequestEventArgs>? OnSuccess;

    /// <summary>Gets each request just before it is sent, and may change it.</summary>
    public abstract Action<WebRequestBase>? RewriteHook { get; set; }

    /// <summary>What new requests start with as their own <see cref="WebRequestBase.HoldCompletion"/>.</summary>
    public abstract bool HoldCompletion { get; set; }

    /// <summary>Makes a POST request whose body is a form with these fields. Null from a disposed client.</summary>
    public abstract WebRequestBase? CreateRequest(string url, Dictionary<string, string>? parameters);

    /// <summary>Makes a request, yet to be sent. Null from a disposed client.</summary>
    public abstract WebRequestBase? CreateRequest(WebMethod method, string url, byte[]? payload);

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);

    /// <summary>Has the events of a request raised by the client too, once each.</summary>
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

using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>
/// Sends requests to the maker's services. The Request methods add the session of the signed-in player, the Simple methods send only the
/// caller's headers. URIs are relative to the URL of the services.
/// </summary>
public abstract class ServiceClientBase : IServiceAuthorization, IDisposable
{
    /// <summary>
    /// Raised when a service refuses the session's token, so that listeners fetch a new one. If that one is refused, too, the event is not
    /// raised again for a while, so that tokens are not renewed in an endless loop.
    /// </summary>
    public event EventHandler? SessionExpired;

    /// <summary>Raised when a service reports that the player's account does not exist any more.</summary>
    public event EventHandler? AccountDeleted;

    /// <summary>Raised when a session is set, with or without a token.</summary>
    public abstract event EventHandler? SessionIsSet;

    /// <summary>Raised when services can be called for the signed-in player: a session with a token was set, or the session got a new token.</summary>
    public abstract event EventHandler? Ready;

    public abstract ServicesSettings? Settings { get; }
    public abstract ServiceSession? Session { get; }
    public abstract bool HasUserAuth { get; }

    public virtual bool HasInternalAuth
    {
        get
        {
            Log<ServiceClientBase>.Error("Override HasInternalAuth in implementation");
            return false;
        }
    }

    /// <summary>Returns a task that completes once services can be called for a signed-in player. Null if the client is disposed.</summary>
    public abstract Task<bool>? WaitForReady();

    /// <summary>Sets the session for all further requests; null signs the player out.</summary>
    public abstract void SetSession(ServiceSession? session);

    /// <summary>Adds headers to the next Request call only.</summary>
    public abstract void SetAdditionnalHeaders(Dictionary<string, string> headers);

    /// <summary>Makes all further requests authenticate as the application instead of the player.</summary>
    public abstract void SetInternalAuth();

    public abstract void SetQkAppLoadId(long? qkAppLoadId);

    // ---- Requests for the signed-in player. They return a JSON object or, with RequestString, the unparsed text. ----

    public virtual Task<ServiceClientResult<Dictionary<string, object?>>> RequestJson(string uri, WebMethod method) =>
        RequestJson(uri, method, null, Settings);

    public virtual Task<ServiceClientResult<Dictionary<string, object?>>> RequestJson(string uri, WebMethod method, Dictionary<string, object?>? requestParams) =>
        RequestJson(uri, method, requestParams, Settings);

    public abstract Task<ServiceClientResult<Dictionary<string, object?>>> RequestJson(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServicesSettings? overrideSettings);

    public virtual Task<ServiceClientResult<Dictionary<string, object?>>> RequestJson(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServiceSession? overrideSession) =>
        RequestJson(uri, method, requestParams, overrideSession, Settings);

    public abstract Task<ServiceClientResult<Dictionary<string, object?>>> RequestJson(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServiceSession? overrideSession, ServicesSettings? overrideSettings);

    /// <param name="request">The body, as JSON text.</param>
    public virtual Task<ServiceClientResult<Dictionary<string, object?>>> RequestJsonWithString(string uri, WebMethod method, string? request) =>
        RequestJsonWithString(uri, method, request, Settings);

    public abstract Task<ServiceClientResult<Dictionary<string, object?>>> RequestJsonWithString(
        string uri, WebMethod method, string? request, ServicesSettings? overrideSettings);

    public virtual Task<ServiceClientResult<string>> RequestString(string uri, WebMethod method, Dictionary<string, object?>? requestParams) =>
        RequestString(uri, method, requestParams, Settings);

    public abstract Task<ServiceClientResult<string>> RequestString(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServicesSettings? overrideSettings);

    public virtual Task<ServiceClientResult<string>> RequestString(string uri, WebMethod method) =>
        RequestString(uri, method, (string?)null, Settings);

    /// <param name="request">The body, as JSON text.</param>
    public virtual Task<ServiceClientResult<string>> RequestString(string uri, WebMethod method, string? request) =>
        RequestString(uri, method, request, Settings);

    public abstract Task<ServiceClientResult<string>> RequestString(string uri, WebMethod method, string? request, ServicesSettings? overrideSettings);

    public virtual Task<ServiceClientResult<string>> RequestString(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServiceSession? overrideSession) =>
        RequestString(uri, method, requestParams, overrideSession, Settings);

    public abstract Task<ServiceClientResult<string>> RequestString(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServiceSession? overrideSession, ServicesSettings? overrideSettings);

    // ---- Requests with only the caller's headers ----

    public virtual Task<ServiceClientResult<string>> SimpleRequestString(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, Dictionary<string, string>? headers) =>
        SimpleRequestString(uri, method, requestParams, headers, Settings);

    public abstract Task<ServiceClientResult<string>> SimpleRequestString(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, Dictionary<string, string>? headers, ServicesSettings? overrideSettings);

    /// <param name="jsonStr">The body, as JSON text.</param>
    public virtual Task<ServiceClientResult<string>> SimpleRequestString(
        string uri, WebMethod method, string? jsonStr, Dictionary<string, string>? headers, ServicesSettings? overrideSettings) =>
        Task.FromResult(new ServiceClientResult<string>(TransportError.Unknown, null, null, "Calling an unimplemented virtual method.", null, false));

    public virtual Task<ServiceClientResult<Dictionary<string, object?>>> SimpleRequestJson(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, Dictionary<string, string>? headers) =>
        SimpleRequestJson(uri, method, requestParams, headers, Settings);

    public abstract Task<ServiceClientResult<Dictionary<string, object?>>> SimpleRequestJson(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, Dictionary<string, string>? headers, ServicesSettings? overrideSettings);

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);

    protected void RaiseSessionExpired() => SessionExpired.SafeInvoke(Log<ServiceClientBase>.Instance, this, EventArgs.Empty);

    protected void RaiseAccountDeleted() => AccountDeleted.SafeInvoke(Log<ServiceClientBase>.Instance, this, EventArgs.Empty);
}

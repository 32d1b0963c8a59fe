using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>
/// The one way to the maker's services. The Request operations carry the signed-in player's session; the Simple ones carry the
/// caller's headers alone. An address is given as a path below the services' own.
/// </summary>
public abstract class ServiceClientBase : IServiceAuthorization, IDisposable
{
    /// <summary>
    /// Raised when a service refuses the session's token: time to get a new one. Not raised for that new one, until a service has
    /// accepted it: whoever renews tokens here cannot end up in a circle.
    /// </summary>
    public event EventHandler? SessionExpired;

    /// <summary>Raised when a service says that the player's account is gone.</summary>
    public event EventHandler? AccountDeleted;

    /// <summary>Raised when a session is given, whether it has a token or not.</summary>
    public abstract event EventHandler? SessionIsSet;

    /// <summary>Raised whenever services can be called for a signed-in player.</summary>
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

    /// <summary>Completes once services can be called for a signed-in player.</summary>
    public abstract Task<bool>? WaitForReady();

    /// <summary>Makes this the session of all further requests; null signs the player out.</summary>
    public abstract void SetSession(ServiceSession? session);

    /// <summary>Adds headers to the next Request operation, and to no other.</summary>
    public abstract void SetAdditionnalHeaders(Dictionary<string, string> headers);

    /// <summary>From now on calls are made for the application itself.</summary>
    public abstract void SetInternalAuth();

    public abstract void SetQkAppLoadId(long? qkAppLoadId);

    // ---- Requests for the signed-in player. The answer is a JSON object, or with RequestString the bare text. ----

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

    // ---- Requests with the caller's headers alone ----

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

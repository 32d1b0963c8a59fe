using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>Stores the session, checks arguments, and converts between JSON and text. Derived classes send the requests.</summary>
public abstract class ServiceClientCommon : ServiceClientBase
{
    const string isDisposed = "Service Client is disposed";
    const string isDisposedOrLacksUri = "Service Client is disposed or uri is null";

    ServiceSession? session;
    TaskCompletionSource<bool>? waitForReadySrc = new();
    bool isInternalAuth;

    public override event EventHandler? SessionIsSet;
    public override event EventHandler? Ready;

    /// <summary>Additional headers for the next request for a player; null for none.</summary>
    protected Dictionary<string, string>? AdditionalHeaders { get; set; }

    protected long? QkAppLoadId { get; private set; }

    protected bool IsDisposed { get; private set; }

    // ---- Session ----

    public override ServiceSession? Session => IsAlive ? session : null;

    /// <summary>Whether the session has a token, even an expired one: only the services decide whether a token is valid.</summary>
    public override bool HasUserAuth => IsAlive && session is { HasToken: true } && !isInternalAuth;

    public override bool HasInternalAuth => IsAlive && isInternalAuth;

    public override Task<bool>? WaitForReady() => IsAlive ? waitForReadySrc?.Task : null;

    public override void SetSession(ServiceSession? session)
    {
        if (!IsAlive) return;

        this.session = session;
        if (session is null) return;

        SessionIsSet?.Invoke(this, EventArgs.Empty);
        if (HasUserAuth) waitForReadySrc?.TrySetResult(true);
        BroadcastIfReady();
        session.TokenSet -= OnTokenSet;   // the same session may be set again
        session.TokenSet += OnTokenSet;
    }

    public override void SetAdditionnalHeaders(Dictionary<string, string> headers)
    {
        if (IsAlive) AdditionalHeaders = headers;
    }

    public override void SetInternalAuth()
    {
        if (IsAlive) isInternalAuth = true;
    }

    public override void SetQkAppLoadId(long? qkAppLoadId)
    {
        if (IsAlive) QkAppLoadId = qkAppLoadId;
    }

    // ---- Requests ----

    public override Task<ServiceClientResult<Dictionary<string, object?>>> RequestJson(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServicesSettings? overrideSettings) =>
        RequestJson(uri, method, requestParams, null, overrideSettings);

    public override Task<ServiceClientResult<Dictionary<string, object?>>> RequestJson(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServiceSession? overrideSession, ServicesSettings? overrideSettings) =>
        CanRequest(uri) ? ToJson(RequestString(uri, method, requestParams, overrideSession, overrideSettings)) : Refused<Dictionary<string, object?>>(isDisposedOrLacksUri);

    public override Task<ServiceClientResult<Dictionary<string, object?>>> RequestJsonWithString(
        string uri, WebMethod method, string? request, ServicesSettings? overrideSettings) =>
        IsAlive ? ToJson(DoRequest(uri, method, request, null, overrideSettings)) : Refused<Dictionary<string, object?>>(isDisposed);

    public override Task<ServiceClientResult<string>> RequestString(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServicesSettings? overrideSettings) =>
        RequestString(uri, method, requestParams, null, overrideSettings);

    public override Task<ServiceClientResult<string>> RequestString(string uri, WebMethod method, string? request, ServicesSettings? overrideSettings) =>
        CanRequest(uri) ? DoRequest(uri, method, request, null, overrideSettings) : Refused<string>(isDisposedOrLacksUri);

    public override Task<ServiceClientResult<string>> RequestString(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServiceSession? overrideSession, ServicesSettings? overrideSettings)
    {
        if (!CanRequest(uri)) return Refused<string>(isDisposedOrLacksUri);
        if (TrySerialize(requestParams, out var json)) return DoRequest(uri, method, json, overrideSession, overrideSettings);

        AdditionalHeaders = null;   // they were meant for this request
        return Unserializable;
    }

    public override Task<ServiceClientResult<string>> SimpleRequestString(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, Dictionary<string, string>? headers, ServicesSettings? overrideSettings)
    {
        if (!CanRequest(uri)) return Refused<string>(isDisposedOrLacksUri);
        return TrySerialize(requestParams, out var json) ? DoSimpleRequest(uri, method, json, headers, overrideSettings) : Unserializable;
    }

    public override Task<ServiceClientResult<string>> SimpleRequestString(
        string uri, WebMethod method, string? jsonStr, Dictionary<string, string>? headers, ServicesSettings? overrideSettings) =>
        CanRequest(uri) ? DoSimpleRequest(uri, method, jsonStr, headers, overrideSettings) : Refused<string>(isDisposedOrLacksUri);

    public override Task<ServiceClientResult<Dictionary<string, object?>>> SimpleRequestJson(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, Dictionary<string, string>? headers, ServicesSettings? overrideSettings) =>
        IsAlive ? ToJson(SimpleRequestString(uri, method, requestParams, headers, overrideSettings)) : Refused<Dictionary<string, object?>>(isDisposed);

    /// <summary>Sends a request for the player of the session.</summary>
    protected abstract Task<ServiceClientResult<string>> DoRequest(
        string uri, WebMethod method, string? jsonStr, ServiceSession? overrideSession, ServicesSettings? overrideSettings);

    /// <summary>Sends a request with only the given headers.</summary>
    protected abstract Task<ServiceClientResult<string>> DoSimpleRequest(
        string uri, WebMethod method, string? jsonStr, Dictionary<string, string>? headers, ServicesSettings? overrideSettings);

    protected override void Dispose(bool disposing)
    {
        IsDisposed = true;
        waitForReadySrc = null;
    }

    protected static Task<ServiceClientResult<T>> Refused<T>(string message) =>
        Task.FromResult(new ServiceClientResult<T>(TransportError.PreconditionFailed, null, null, message, null, false));

    /// <summary>Whether the client can still be used. Logs a message if it is disposed.</summary>
    protected bool IsAlive => Preconditions.False(IsDisposed, "disposed");

    static Task<ServiceClientResult<string>> Unserializable =>
        Task.FromResult(new ServiceClientResult<string>(TransportError.CouldNotSerializeRequest, null, null, null, null, false));

    bool CanRequest(string uri)
    {
        var checks = new MultiPreconditions();
        checks.False(IsDisposed, "disposed");
        checks.NotNull(uri, "uri");
        return checks.IsSuccessful;
    }

    void OnTokenSet(object? sender, EventArgs args)
    {
        if (!IsDisposed) BroadcastIfReady();
    }

    void BroadcastIfReady()
    {
        if (HasUserAuth)
        {
            Ready?.Invoke(this, EventArgs.Empty);
            waitForReadySrc?.TrySetResult(true);
        }
        else if (waitForReadySrc is { Task.IsCompleted: true }) waitForReadySrc = new();   // later calls of WaitForReady wait for the next token
    }

    static bool TrySerialize(Dictionary<string, object?>? requestParams, out string? json)
    {
        json = requestParams is null ? null : Json.Serialize(requestParams);
        return requestParams is null || json is not null;
    }

    static Task<ServiceClientResult<Dictionary<string, object?>>> ToJson(Task<ServiceClientResult<string>> call) =>
        call.CallbackOrForwardErrors(static answered => ToJson(answered.Result));

    static ServiceClientResult<Dictionary<string, object?>> ToJson(ServiceClientResult<string> result)
    {
        if (!result.IsSuccessful) return new(result.ErrorInfo, result.Request, result.Response, result.IsRetryable);

        if (Json.DeserializeObject(result.ResponseValue, out var failure) is { } json) return new(json, result.Request, result.Response);

        var error = new WebErrorInfo<TransportError>(TransportError.CouldNotDeserializeResponse, result.Request, result.Response);
        return new(new ErrorInfo<WebErrorInfo<TransportError>>(error, exception: failure), result.Request, result.Response, false);
    }
}

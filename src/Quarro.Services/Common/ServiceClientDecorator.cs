using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;

namespace Quarro.Qdk.Services.Common;

/// <summary>Passes all calls to another client, with settings of its own for calls that specify none. Disposes the other client together with itself.</summary>
public class ServiceClientDecorator : ServiceClientBase
{
    readonly ServiceClientBase mDecoratedInstance = null!;
    readonly ServicesSettings? mDecoratedSettings;
    bool disposed;

    public ServiceClientDecorator(ServiceClientBase decoratedInstance, ServicesSettings? settings)
    {
        if (!Preconditions.NotNull(decoratedInstance, "decoratedInstance")) return;
        (mDecoratedInstance, mDecoratedSettings) = (decoratedInstance, settings);
        decoratedInstance.SessionExpired += (_, _) => RaiseSessionExpired();
        decoratedInstance.AccountDeleted += (_, _) => RaiseAccountDeleted();
    }

    public override event EventHandler? SessionIsSet
    {
        add => mDecoratedInstance.SessionIsSet += value;
        remove => mDecoratedInstance.SessionIsSet -= value;
    }

    public override event EventHandler? Ready
    {
        add => mDecoratedInstance.Ready += value;
        remove => mDecoratedInstance.Ready -= value;
    }

    public override ServicesSettings? Settings => mDecoratedSettings ?? mDecoratedInstance.Settings;
    public override ServiceSession? Session => mDecoratedInstance.Session;
    public override bool HasUserAuth => mDecoratedInstance.HasUserAuth;
    public override bool HasInternalAuth => mDecoratedInstance.HasInternalAuth;

    public override Task<bool>? WaitForReady() => mDecoratedInstance.WaitForReady();
    public override void SetSession(ServiceSession? session) => mDecoratedInstance.SetSession(session);
    public override void SetAdditionnalHeaders(Dictionary<string, string> headers) => mDecoratedInstance.SetAdditionnalHeaders(headers);
    public override void SetInternalAuth() => mDecoratedInstance.SetInternalAuth();
    public override void SetQkAppLoadId(long? qkAppLoadId) => mDecoratedInstance.SetQkAppLoadId(qkAppLoadId);

    // The overloads without settings are in the base class, and pass the settings of this object. If a caller passes null, the decorated client uses its own.

    public override Task<ServiceClientResult<Dictionary<string, object?>>> RequestJson(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServicesSettings? overrideSettings) =>
        mDecoratedInstance.RequestJson(uri, method, requestParams, overrideSettings);

    public override Task<ServiceClientResult<Dictionary<string, object?>>> RequestJson(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServiceSession? overrideSession, ServicesSettings? overrideSettings) =>
        mDecoratedInstance.RequestJson(uri, method, requestParams, overrideSession, overrideSettings);

    public override Task<ServiceClientResult<Dictionary<string, object?>>> RequestJsonWithString(
        string uri, WebMethod method, string? request, ServicesSettings? overrideSettings) =>
        mDecoratedInstance.RequestJsonWithString(uri, method, request, overrideSettings);

    public override Task<ServiceClientResult<string>> RequestString(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServicesSettings? overrideSettings) =>
        mDecoratedInstance.RequestString(uri, method, requestParams, overrideSettings);

    public override Task<ServiceClientResult<string>> RequestString(string uri, WebMethod method, string? request, ServicesSettings? overrideSettings) =>
        mDecoratedInstance.RequestString(uri, method, request, overrideSettings);

    public override Task<ServiceClientResult<string>> RequestString(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, ServiceSession? overrideSession, ServicesSettings? overrideSettings) =>
        mDecoratedInstance.RequestString(uri, method, requestParams, overrideSession, overrideSettings);

    public override Task<ServiceClientResult<string>> SimpleRequestString(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, Dictionary<string, string>? headers, ServicesSettings? overrideSettings) =>
        mDecoratedInstance.SimpleRequestString(uri, method, requestParams, headers, overrideSettings);

    public override Task<ServiceClientResult<string>> SimpleRequestString(
        string uri, WebMethod method, string? jsonStr, Dictionary<string, string>? headers, ServicesSettings? overrideSettings) =>
        mDecoratedInstance.SimpleRequestString(uri, method, jsonStr, headers, overrideSettings);

    public override Task<ServiceClientResult<Dictionary<string, object?>>> SimpleRequestJson(
        string uri, WebMethod method, Dictionary<string, object?>? requestParams, Dictionary<string, string>? headers, ServicesSettings? overrideSettings) =>
        mDecoratedInstance.SimpleRequestJson(uri, method, requestParams, headers, overrideSettings);

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        if (disposing) mDecoratedInstance.Dispose();
    }
}

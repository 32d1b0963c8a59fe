using System.Globalization;
using Quarro.Core.Net;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication.Impl;

/// <summary>Exchanges a provider's one-time code for a token that the identity service accepts.</summary>
static class CodeExchange
{
    /// <param name="login">The login that the provider has returned, without a secret. The result contains the token as its secret.</param>
    public static async Task<Result<LoginCredentials, LoginChannelErrorInfo>> Exchange(ServiceClientBase serviceClient, LoginCredentials login, Snid network, string? code)
    {
        var answer = await Attempt(() => serviceClient.SimpleRequestJson("issuetoken", WebMethod.Get, null, new()
        {
            ["app-id"] = serviceClient.Settings?.QuarroAppId ?? "",
            ["auth-code"] = code ?? "",
            ["network-id"] = ((int)network).ToString(CultureInfo.InvariantCulture),
        }), login);
        if (!answer.IsSuccessful) return Result<LoginCredentials, LoginChannelErrorInfo>.Error(answer.ErrorInfo);
        if (!answer.SuccessValue.IsSuccessful) return Failed(LoginChannelFailure.Unknown, login);

        return CollectionsUtil.GetString(answer.SuccessValue.ResponseValue, "accessToken", null) is { } token
            ? Result<LoginCredentials, LoginChannelErrorInfo>.Success(login with { Secret = token })
            : Failed(LoginChannelFailure.ResponseParsing, login);
    }

    /// <summary>Runs a step of signing in through a provider. Exceptions are returned as failures of the channel.</summary>
    public static async Task<Result<T, LoginChannelErrorInfo>> Attempt<T>(Func<Task<T>> step, LoginCredentials? login)
    {
        try { return Result<T, LoginChannelErrorInfo>.Success(await step()); }
        catch (OperationCanceledException) { return Result<T, LoginChannelErrorInfo>.Error(new LoginChannelErrorInfo(LoginChannelFailure.Canceled, login)); }
        catch (Exception e) { return Result<T, LoginChannelErrorInfo>.Error(new LoginChannelErrorInfo(LoginChannelFailure.Unknown, login), null, null, e); }
    }

    public static Result<LoginCredentials, LoginChannelErrorInfo> Failed(LoginChannelFailure failure, LoginCredentials? login = null) =>
        Result<LoginCredentials, LoginChannelErrorInfo>.Error(new LoginChannelErrorInfo(failure, login));
}

using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication.Impl;

public enum LoginChannelFailure { Unknown, Canceled, NotImplemented, ResponseParsing, NotSupported }

/// <summary>Why signing in through a provider failed, and the login that the provider had returned before, if any.</summary>
public sealed class LoginChannelErrorInfo(LoginChannelFailure loginChannelFailure, LoginCredentials? loginCredentials = null) : IEquatable<LoginChannelErrorInfo>
{
    public LoginChannelFailure LoginChannelFailure { get; } = loginChannelFailure;
    public LoginCredentials? LoginCredentials { get; } = loginCredentials;

    public bool Equals(LoginChannelErrorInfo? other) =>
        other is not null && LoginChannelFailure == other.LoginChannelFailure && Equals(LoginCredentials, other.LoginCredentials);

    public override bool Equals(object? obj) => Equals(obj as LoginChannelErrorInfo);
    public override int GetHashCode() => (int)LoginChannelFailure * 397 ^ (LoginCredentials?.GetHashCode() ?? 0);
    public override string ToString() => $"LoginChannelFailure: {LoginChannelFailure}, LoginCredentials: {AuthenticationFlowUtils.Describe(LoginCredentials)}";
}

/// <summary>Signs players in through an external provider. To add one, derive from this class and pass an instance to the authentication package.</summary>
public abstract class LoginChannelBase
{
    public abstract AuthenticationMethod AuthenticationMethod { get; }

    /// <summary>Whether <see cref="LoginFrictionless"/> can succeed, which signs in without showing anything.</summary>
    public abstract bool SupportsFrictionless { get; }

    public abstract bool IsAuthenticated { get; }

    /// <summary>Signs in. The provider may show its own screens.</summary>
    public abstract Task<Result<LoginCredentials, LoginChannelErrorInfo>> Login();

    public abstract Task<Result<LoginCredentials, LoginChannelErrorInfo>> LoginFrictionless();

    public abstract Task<Result<LoginChannelErrorInfo>> Logout();
}

/// <summary>Sends analytics events for the operations of another channel.</summary>
public sealed class LoginChannelTracked(LoginChannelBase channel, AuthenticationFlowTrackingBase tracking) : LoginChannelBase
{
    public override AuthenticationMethod AuthenticationMethod => channel.AuthenticationMethod;
    public override bool SupportsFrictionless => channel.SupportsFrictionless;
    public override bool IsAuthenticated => channel.IsAuthenticated;

    public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> Login() => Count(channel.Login, TrackFlowState.Connect);

    public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> LoginFrictionless() => Count(channel.LoginFrictionless, TrackFlowState.ConnectFrictionless);

    public override Task<Result<LoginChannelErrorInfo>> Logout() => Count(channel.Logout, TrackFlowState.Logout);

    async Task<T> Count<T>(Func<Task<T>> operation, TrackFlowState state) where T : Result<LoginChannelErrorInfo>
    {
        tracking.FlowStep(AuthenticationMethod, state, TrackPromptAction.Submit);
        var result = await operation();
        if (result.PeekSuccessful()) tracking.FlowStep(AuthenticationMethod, state, TrackPromptAction.Success);
        else if (result.ErrorValue.LoginChannelFailure is LoginChannelFailure.Canceled) tracking.FlowStep(AuthenticationMethod, TrackFlowState.Connect, TrackPromptAction.Cancel);
        else tracking.FlowStep(AuthenticationMethod, state, TrackPromptAction.Fail, result.ErrorValue.LoginChannelFailure.ToString());
        return result;
    }
}

/*
 * Runs one prompt for a mailed code, from its display to an accepted code or a cancellation. The
 * game calls SubmitCode, ResendCode and Cancel, while the creator of the flow can await
 * CompletionTask, which completes only once. A rejected code leaves that task open, so the player
 * can try again. The steps go to tracking through Count, with a reason derived from the
 * AuthContext.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication.Impl;

/// <inheritdoc/>
public sealed class QuarroAccountAuthCodeFlow : QuarroAccountAuthCodeFlowBase
{
    readonly AuthenticationMethod authMethod;
    /// <summary>
    /// Stays null when the constructor's checks fail. The methods that count return before they
    /// reach it, since the task is then already completed and requestAuthCode is null.
    /// </summary>
    readonly AuthenticationFlowTrackingBase tracking = null!;
    readonly string? identifier;
    readonly AuthContext authContext;
    readonly Func<LoginCredentials, Task<Result<LoginCredentials, AuthSecretError>>> submitFunc = null!;
    readonly Func<Task<Result<IdentityServiceError>>>? requestAuthCode;
    readonly TaskCompletionSource<LoginCredentials?> completionSource = new();

    /// <param name="submitFunc">Sends a code to the service.</param>
    /// <param name="requestAuthCode">Requests that a new code is mailed.</param>
    public QuarroAccountAuthCodeFlow(
        AuthenticationMethod authMethod, AuthenticationFlowTrackingBase tracking, string identifier, AuthContext authContext,
        Func<LoginCredentials, Task<Result<LoginCredentials, AuthSecretError>>> submitFunc, Func<Task<Result<IdentityServiceError>>> requestAuthCode)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(tracking, "tracking");
        checks.NotNull(identifier, "identifier");
        checks.NotNull(submitFunc, "submitFunc");
        checks.NotNull(requestAuthCode, "requestAuthCode");
        if (!checks.IsSuccessful)
        {
            completionSource.SetResult(null);   // close the prompt, which cannot work
            return;
        }

        this.authMethod = authMethod;
        this.tracking = tracking;
        this.identifier = identifier;
        this.authContext = authContext;
        this.submitFunc = submitFunc;
        this.requestAuthCode = requestAuthCode;
        // Comes after the assignments because Count reads both tracking and authContext.
        Count(TrackPromptAction.View);
    }

    /// <summary>Completes with the accepted code as a login, or with null when the player cancels.</summary>
    public Task<LoginCredentials?> CompletionTask => completionSource.Task;

    public override string? Identifier => identifier;
    public override bool Optional => authContext is AuthContext.Create;
    public override AuthContext AuthContext => authContext;
    public override bool RequestAuthCodeIsNull => requestAuthCode is null;
    public override AuthenticationMethod AuthMethod => authMethod;

    public override async Task<Result<AuthSecretError>> SubmitCode(string code)
    {
        // Also covers a flow whose checks failed, where submitFunc is null. Neither this refusal
        // nor an empty code is counted.
        if (CompletionTask.IsCompleted) return Result<AuthSecretError>.Error(AuthSecretError.Invalid);
        if (!Preconditions.NotNullOrEmpty(code, "code")) return Result<AuthSecretError>.Error(AuthSecretError.Preconditions);

        Count(TrackPromptAction.Submit);
        // Uses the method for mailed codes, whatever authMethod holds. This same object completes
        // the task below; the answer of submitFunc only decides between success and error.
        var login = new LoginCredentials(AuthenticationMethod.QuarroEmailAuthCode, identifier, code);
        var result = await submitFunc(login);
        if (!result.IsSuccessful)
        {
            Count(TrackPromptAction.Fail, result.ErrorValue.ToString());
            return Result<AuthSecretError>.Error(result.ErrorInfo);
        }
        Count(TrackPromptAction.Success);
        completionSource.TrySetResult(login);   // ignored if the player has cancelled meanwhile
        return Result<AuthSecretError>.Success();
    }

    public override Task ResendCode()
    {
        if (requestAuthCode is null) return Task.CompletedTask;

        // Counts the request before it is sent, so the event says nothing about its outcome. The
        // method returns a plain Task, which tells callers when the request ends but does not
        // expose its result.
        Count(TrackPromptAction.Resend);
        return requestAuthCode();
    }

    public override void Cancel()
    {
        if (CompletionTask.IsCompleted)
        {
            Log<QuarroAccountAuthCodeFlow>.Error("Auth code flow: Cancel Return - Completed/Faulted/Canceled task");
            return;
        }
        Count(TrackPromptAction.Cancel);
        // SetResult would throw if a submission completed the task between the check above and
        // this line.
        completionSource.TrySetResult(null);
    }

    void Count(TrackPromptAction action, string? error = null) => tracking.AuthCode(TrackReason, action, error);

    /// <summary>
    /// Create counts as OptionalVerification, in line with Optional, which is true for that context
    /// alone. An unlisted value is logged and counted as LoginExisting, the same as Recover, so it
    /// does not interrupt the prompt.
    /// </summary>
    TrackAuthCodeReason TrackReason
    {
        get
        {
            switch (authContext)
            {
                case AuthContext.Create: return TrackAuthCodeReason.OptionalVerification;
                case AuthContext.Recover: return TrackAuthCodeReason.LoginExisting;
                case AuthContext.SecurityChallenge: return TrackAuthCodeReason.SecurityChallenge;
                case AuthContext.ChangeEmail: return TrackAuthCodeReason.UpdateEmail;
                default:
                    Log<QuarroAccountAuthCodeFlow>.Error("Unexpected AuthContext: {0} defaulting to  TrackAuthCodeReason.LoginExisting", authContext);
                    return TrackAuthCodeReason.LoginExisting;
            }
        }
    }
}

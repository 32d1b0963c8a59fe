/*
 * Runs one prompt for a login identifier, either to connect an account or to change its email
 * address. SubmitIdentifier checks the input locally and leaves the rest to submitFunc, whose
 * first successful result completes CompletionTask. Cancel and Fail complete the same task with an
 * error. Once it is completed, further calls change nothing.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication.Impl;

/// <inheritdoc/>
public sealed class QuarroAccountLoginFlow : QuarroAccountLoginFlowBase
{
    readonly AuthenticationMethod authMethod;
    readonly AuthenticationFlowTrackingBase tracking = null!;
    readonly bool isUpdateEmailFlow;
    readonly Func<LoginCredentials, Task<AttachResult>> submitFunc = null!;
    readonly TaskCompletionSource<AttachResult> taskSource = new();

    /// <param name="submitFunc">Signs in with the login that the player typed, or attaches it.</param>
    public QuarroAccountLoginFlow(
        AuthenticationMethod authMethod, AuthenticationFlowTrackingBase tracking, bool isUpdateEmailFlow, Func<LoginCredentials, Task<AttachResult>> submitFunc)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(tracking, "tracking");
        checks.NotNull(submitFunc, "submitFunc");
        if (!checks.IsSuccessful) return;

        (this.authMethod, this.tracking, this.isUpdateEmailFlow, this.submitFunc) = (authMethod, tracking, isUpdateEmailFlow, submitFunc);
        Count(TrackPromptAction.View);
    }

    /// <summary>Completes with the first answer that is accepted, or with a failure when the player cancels.</summary>
    public Task<AttachResult> CompletionTask => taskSource.Task;

    public override async Task<AttachResult> SubmitIdentifier(string identifier)
    {
        if (CompletionTask.IsCompleted) return AttachResult.Error(new LoginErrorInfo(LoginError.Unknown));
        if (!Preconditions.NotNullOrEmpty(identifier, "identifier")) return AttachResult.Error(new LoginErrorInfo(LoginError.Preconditions));

        Count(TrackPromptAction.Submit);
        // The third argument is null because only the identifier is known here. The login is built
        // before the format check so that the error can carry it.
        var login = new LoginCredentials(authMethod, identifier, null);
        // Only email methods have their format checked; other identifiers go straight to
        // submitFunc.
        if (authMethod.IsEmail() && !AuthenticationFlowUtils.IsValidEmail(identifier))
        {
            Count(TrackPromptAction.Fail, nameof(LoginError.InvalidEmailAddress));
            return AttachResult.Error(new LoginErrorInfo(LoginError.InvalidEmailAddress, login));
        }

        // Means that the input passed the local checks. It is counted before submitFunc runs,
        // whose own outcome is not counted here.
        Count(TrackPromptAction.Success);
        var result = await submitFunc(login);
        // A failed result goes back to the caller with the task still open, so another identifier
        // can be submitted.
        if (result.PeekSuccessful()) taskSource.TrySetResult(result);   // ignored if the player has cancelled meanwhile
        return result;
    }

    public override void Cancel()
    {
        if (CompletionTask.IsCompleted)
        {
            Log<QuarroAccountLoginFlow>.Error("Account login flow: Cancel Return - Completed/Faulted/Canceled task");
            return;
        }
        Count(TrackPromptAction.Cancel);
        taskSource.TrySetResult(AttachResult.Error(new LoginErrorInfo(LoginError.SecuringCanceledLogin)));
    }

    /// <summary>
    /// Counts nothing, unlike Cancel, and passes on the caller's error unchanged. A null errorInfo
    /// leaves the prompt open.
    /// </summary>
    public override void Fail(ErrorInfo<Either<AttachConflict, LoginErrorInfo>> errorInfo)
    {
        if (CompletionTask.IsCompleted) Log<QuarroAccountLoginFlow>.Error("Account login flow: Fail Return - Completed/Faulted/Canceled task");
        else if (Preconditions.NotNull(errorInfo, "errorInfo")) taskSource.TrySetResult(AttachResult.Error(errorInfo));
    }

    /// <summary>
    /// Reports the same actions as different events: as an email edit, or as a Connect step of
    /// authMethod.
    /// </summary>
    void Count(TrackPromptAction action, string? error = null)
    {
        if (isUpdateEmailFlow) tracking.EmailEditAction(action, error);
        else tracking.FlowStep(authMethod, TrackFlowState.Connect, action, error);
    }
}

namespace Quarro.Authentication;

public enum VerifyError { Preconditions, AlreadyVerified, NotVerifiable, ServiceError, Unknown }

/// <summary>Why an email address could not be verified.</summary>
public sealed record VerifyErrorInfo(VerifyError Error, string? ErrMesg = null);

public enum ImpersonateError { Unknown, InvalidEmailAddress, Preconditions }

public enum LogoutError { Unknown, Preconditions, NotLoggedIn }

/// <summary>Why a mailed code was not accepted.</summary>
public enum AuthSecretError
{
    Unknown, Invalid, NotFound, Inactive, ServerInternal, Expired, Cancel, Preconditions, NoConnection,

    /// <summary>There were too many attempts for the address.</summary>
    RequestDenied,
}

public enum CaptchaChallengeFlowError { Internal = -1, Network = -2, Cancel = -3, NotSupported = -4, Preconditions = -5 }

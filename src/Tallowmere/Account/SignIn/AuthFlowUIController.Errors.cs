using Quarro.Authentication;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Identity;

namespace Tallowmere.Account.SignIn;

// Error messages for players. If they have cancelled, nothing is shown.
public sealed partial class AuthFlowUIController
{
    const string UnknownError = "An unknown error occurred.  Please try again.";
    const string NoConnection = "Nobody answers. Please check your connection, and try again.";
    const string TooManyTries = "There were too many tries for this address. Please try again later.";

    static readonly Dictionary<LoginError, string> commonErrors = new()
    {
        [LoginError.NoConnection] = NoConnection,
        [LoginError.RequestDenied] = TooManyTries,
    };

    static readonly Dictionary<LoginError, string> facebookErrors = new()
    {
        [LoginError.ChannelFailedLogin] = "Unable to connect to facebook.",
        [LoginError.SecuringCanceledLogin] = "",
    };

    static readonly Dictionary<LoginError, string> emailErrors = new()
    {
        [LoginError.ChannelFailedLogin] = "Unable to connect using this email address.",
        [LoginError.SecuringCanceledLogin] = "",
        [LoginError.InvalidEmailAddress] = "The email address is invalid.",
        [LoginError.EmailUpdateRequestExpired] = "The provided verification code has expired.  A new one has been sent; please try again with the new code.",
        [LoginError.AuthMethodAlreadyAttached] = "You've already attached an email address to this user account.",
    };

    public static string GetFriendlyLoginErrorString(AuthenticationMethod authenticationMethod, LoginError loginError) =>
        authenticationMethod is AuthenticationMethod.Facebook ? GetFriendlyFacebookLoginErrorString(loginError) : GetFriendyEmailLoginErrorString(loginError);

    public static string GetFriendlyFacebookLoginErrorString(LoginError loginError) => Describe(facebookErrors, loginError, "facebook");

    public static string GetFriendyEmailLoginErrorString(LoginError loginError) => Describe(emailErrors, loginError, "identity");

    public static string GetFriendlyAuthSecretErrorString(AuthSecretError err) => err switch
    {
        AuthSecretError.NoConnection => NoConnection,
        AuthSecretError.RequestDenied => TooManyTries,
        AuthSecretError.Unknown or AuthSecretError.ServerInternal => $"Oops! There was an internal server error. Please try again. ({err})",
        _ => $"Invalid Code ({err})",
    };

    static string Describe(Dictionary<LoginError, string> known, LoginError error, string where)
    {
        if (known.TryGetValue(error, out var text) || commonErrors.TryGetValue(error, out text)) return text;
        Log<AuthFlowUIController>.Error($"Error reported by the {where} login: {{0}}", error);
        return UnknownError;
    }

    /// <summary>
    /// Shows why signing in by email has failed. The kit reports a failure of the service as a cancellation, so players who have not cancelled see
    /// the text for an unknown error.
    /// </summary>
    void PrintEmailError(LoginError error) =>
        ShowError(GetFriendyEmailLoginErrorString(error is LoginError.SecuringCanceledLogin && !hasCanceled ? LoginError.Unknown : error));

    /// <summary>
    /// Shows an error, unless the text is empty. If the code was already accepted, first returns to the previous page, because the code cannot
    /// be used again.
    /// </summary>
    void ShowError(string text)
    {
        if (CurrentPage == _verificationCodePage && authCodeFlow is null && !hasCanceled) OnBackButton();
        isCodeOnly = true;   // a prompt for a code that is still open no longer belongs to an operation
        if (text.Length > 0) PrintPageError(text);
    }
}

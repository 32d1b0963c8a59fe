/*
 * Translates the enums of the identity API to and from the texts in the service's JSON, and turns
 * the raw answer to a service call into a Result. The error and login tables at the top feed the
 * lookup dictionaries below them. Static initializers run in textual order, so a table has to stay
 * above whatever is built from it. ParseIdentityServiceResponse awaits the call, sorts out the
 * failures and hands the payload to a reader that the caller supplies.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using static Quarro.Qdk.Services.Identity.IdentityServiceErrorCategory;

namespace Quarro.Qdk.Services.Identity;

/// <summary>Converts between our enums and the names that the identity service uses, and reads the service's responses.</summary>
public static class IdentityServiceUtils
{
    /// <summary>
    /// Used in both directions when a value is unknown. It needs an entry in verificationNames,
    /// because VerificationMethodToString indexes that dictionary with it and would throw without
    /// one.
    /// </summary>
    const VerificationMethod DefaultVerificationMethod = VerificationMethod.Code;

    static readonly Logger log = LoggerFactory.Instance.ForType(typeof(IdentityServiceUtils));

    // The order matters: if a category has several texts, the first one is written.
    static readonly (string Text, IdentityServiceErrorCategory Category)[] errors =
    [
        ("qis.request.invalidAppId", InvalidAppId),
        ("qis.auth.malformed", AuthMalformed),
        ("qis.auth.extLoginNotAttached", ExternalLoginNotAttached),
        ("qis.auth.accountSecure", Secure),
        ("qis.auth.invalidExtToken", InvalidExtToken),
        ("qis.auth.codeInvalid", InvalidAuthCode),
        ("qis.account.accountNotFound", NotFound),
        ("qis.auth.accountInactive", Inactive),
        ("qis.account.extLoginAttachedToDifferentAccount", ExtLoginAttachedToDifferentAccount),
        ("d6.account.extLogin.attached.to.other.account", ExtLoginAttachedToDifferentAccount),
        ("qis.account.sameProviderExtLoginAlreadyAttached", AuthMethodAlreadyAttached),
        ("qis.userAccount.facebookAlreadyAttached", AuthMethodAlreadyAttached),
        ("qis.server.internalError", ServerInternal),
        ("qis.request.malformed", MalformedRequest),
        ("qis.auth.securityChallenge", SecurityChallenge),
        ("qis.qua.loginAttachedToDifferentUserAccount", LoginAttachedToDifferentUserAccount),
        ("qis.migration.failed", MigrationFailed),
        ("qis.userAccount.invalidEmailAddress", InvalidEmailAddress),
        ("qis.auth.invalidToken", InvalidAuthToken),
        ("qis.qua.exists", AccountAlreadyExists),
        ("qis.userAccount.emailUpdateRequestExpired", EmailUpdateRequestExpired),
        ("qis.auth.invalidCaptcha", InvalidCaptcha),
        ("qis.request.denied", RequestDenied),
        ("qis.auth.loginEnded", LoginEnded),
    ];

    // The service calls Play Games logins differently in requests and responses, and never returns anonymous ones.
    static readonly (AuthenticationMethod Method, string NameInRequests, string? NameInResponses)[] logins =
    [
        (AuthenticationMethod.QuarroSso, "SSO", "SSO"),
        (AuthenticationMethod.QuarroEmailUnverified, "EMAIL_UNVERIFIED", "EMAIL_UNVERIFIED"),
        (AuthenticationMethod.QuarroEmailAuthCode, "EMAIL_AUTHCODE", "EMAIL_AUTHCODE"),
        (AuthenticationMethod.QuarroEmailPassword, "EMAIL_PASSWORD", "EMAIL_PASSWORD"),
        (AuthenticationMethod.QuarroPhone, "PHONE", "PHONE"),
        (AuthenticationMethod.Facebook, "FB", "FB"),
        (AuthenticationMethod.AppleGameCenter, "AGC", "AGC"),
        (AuthenticationMethod.GooglePlayGames, "GPG", "GG"),
        (AuthenticationMethod.LegacyAnon, "ANON", null),
        (AuthenticationMethod.SignInWithApple, "SIWA", "SIWA"),
    ];

    /// <summary>
    /// Keyed by method, so a second row in logins for the same method would throw here and make the
    /// whole class unusable.
    /// </summary>
    static readonly Dictionary<AuthenticationMethod, string> loginNames = logins.ToDictionary(static l => l.Method, static l => l.NameInRequests);

    /// <summary>
    /// SecurityChallengeLoginTypes inverts this dictionary, so each text may occur once; a
    /// duplicate would throw during static initialization.
    /// </summary>
    static readonly Dictionary<SecurityLoginType, string> challengeNames = new()
    {
        [SecurityLoginType.QuarroEmailAuth] = "EMAIL_AUTHCODE",
        [SecurityLoginType.QuarroEmailPassword] = "EMAIL_PASSWORD",
        [SecurityLoginType.Facebook] = "FB",
        [SecurityLoginType.Captcha] = "CAPTCHA",
    };

    static readonly Dictionary<AdvertisementIdentitifer, string> advertisingNames = new()
    {
        [AdvertisementIdentitifer.Idfa] = "idfa",
        [AdvertisementIdentitifer.Idfv] = "idfv",
        [AdvertisementIdentitifer.AndroidId] = "android_id",
        [AdvertisementIdentitifer.GoogleAdvertisingId] = "goog_adv_id",
    };

    static readonly Dictionary<AuthContext, string> contextNames = new()
    {
        [AuthContext.Create] = "CREATE",
        [AuthContext.Recover] = "RECOVER",
        [AuthContext.SecurityChallenge] = "SECURITY_CHALLENGE",
        [AuthContext.ChangeEmail] = "CHANGE_EMAIL",
        [AuthContext.Verify] = "VERIFY",
    };

    static readonly Dictionary<VerificationMethod, string> verificationNames = new()
    {
        [VerificationMethod.Code] = "code",
        [VerificationMethod.Link] = "link",
    };

    /// <summary>
    /// Several texts may share a category, but a text may occur once, since ToDictionary throws on
    /// a repeated key. Both "qis.userAccount.facebookAlreadyAttached" and
    /// "qis.account.sameProviderExtLoginAlreadyAttached" give AuthMethodAlreadyAttached. Upper and
    /// lower case count as different.
    /// </summary>
    public static IReadOnlyDictionary<string, IdentityServiceErrorCategory> IdentityServiceErrors { get; } =
        errors.ToDictionary(static e => e.Text, static e => e.Category);

    /// <summary>
    /// Rows without a response name are filtered out first, because null cannot be a dictionary
    /// key. So LegacyAnon has no entry here, and GooglePlayGames is found under "GG".
    /// </summary>
    public static IReadOnlyDictionary<string, AuthenticationMethod> LoginTypes { get; } =
        logins.Where(static l => l.NameInResponses is not null).ToDictionary(static l => l.NameInResponses!, static l => l.Method);

    public static IReadOnlyDictionary<string, SecurityLoginType> SecurityChallengeLoginTypes { get; } =
        challengeNames.ToDictionary(static name => name.Value, static name => name.Key);

    /// <summary>
    /// Gives the name for requests, such as "GPG" for GooglePlayGames. A method without a row does
    /// not throw.
    /// </summary>
    public static string ToServiceString(this AuthenticationMethod method) =>
        NameOf(loginNames, method, "Unknown AuthenticationMethod {0}, returning empty string");

    public static string ToServiceString(this SecurityLoginType type) =>
        NameOf(challengeNames, type, "Unknown SecurityLoginType {0}, returning empty string");

    public static string ToServiceString(this AdvertisementIdentitifer identifier) =>
        NameOf(advertisingNames, identifier, "Unknown AdvertisementIdentitifer {0}, returning empty string");

    /// <summary>
    /// An unlisted context gives the same text as AuthContext.SecurityChallenge, so only the log
    /// tells the two apart.
    /// </summary>
    public static string AuthContextToString(AuthContext context) =>
        NameOf(contextNames, context, "Unknown AuthenticationContext {0}, returning SECURITY_CHALLENGE", "SECURITY_CHALLENGE");

    public static string VerificationMethodToString(VerificationMethod method)
    {
        if (verificationNames.TryGetValue(method, out var name)) return name;

        log.Error("Unknown VerificationMethod {0}, returning {1}", method, verificationNames[DefaultVerificationMethod]);
        return verificationNames[DefaultVerificationMethod];
    }

    /// <summary>
    /// Compares the names exactly: "link" gives Link, but "LINK", null or an unknown text gives
    /// Code and an error in the log.
    /// </summary>
    public static VerificationMethod StringToVerificationMethod(string? text)
    {
        foreach (var (method, name) in verificationNames)
            if (name == text) return method;

        log.Error("Unknown JSON string {0} for VerificationMethod, returning {1}", text, DefaultVerificationMethod);
        return DefaultVerificationMethod;
    }

    /// <summary>Returns the network under which a kind of login is reported.</summary>
    public static Snid ToSnid(this AuthenticationMethod method)
    {
        switch (method)
        {
            case AuthenticationMethod.Facebook: return Snid.Facebook;
            case AuthenticationMethod.AppleGameCenter: return Snid.AppleGameCenter;
            case AuthenticationMethod.GooglePlayGames: return Snid.GoogleGames;
            // Compares the numeric values of the enum, so a method numbered between QuarroSso and
            // QuarroPhone is reported as QuarroLogin without an error. Renumbering
            // AuthenticationMethod, or adding a value within this range, changes the result here.
            case >= AuthenticationMethod.QuarroSso and <= AuthenticationMethod.QuarroPhone: return Snid.QuarroLogin;
            default:
                log.Error("Unknown AuthenticationMethod {0}, returning Snid.QuarroLogin", method);
                return Snid.QuarroLogin;
        }
    }

    /// <summary>
    /// Takes the first row with the category, so ExtLoginAttachedToDifferentAccount gives
    /// "qis.account.extLoginAttachedToDifferentAccount" and not the "d6" text. Without a match,
    /// FirstOrDefault returns a tuple whose Text is null, which becomes "unknown". This happens for
    /// categories that have no row, such as NoConnection and PreconditionFailure.
    /// </summary>
    internal static string CategoryText(IdentityServiceErrorCategory category) =>
        errors.FirstOrDefault(error => error.Category == category).Text ?? "unknown";

    /// <summary>Converts the response to a request that returns no data.</summary>
    public static async Task<Result<IdentityServiceError>> ParseIdentityServiceResponse(Task<ServiceClientResult<string>>? task)
    {
        // The generic overload does the error handling; Unit only fills its type parameter, and
        // the callback consumes the payload with ReadNull.
        var result = await ParseIdentityServiceResponse(task, static data =>
        {
            RequireData(data).ReadNull();
            return default(Unit);
        });
        return result.IsSuccessful ? Result<IdentityServiceError>.Success() : Result<IdentityServiceError>.Error(result.ErrorInfo);
    }

    /// <summary>Converts the response to a request. Every failure becomes an error in the result, even an exception or the cancellation of the task.</summary>
    public static async Task<Result<T, IdentityServiceError>> ParseIdentityServiceResponse<T>(Task<ServiceClientResult<string>>? task, Func<JsonReader?, T> readData)
    {
        // A null task gets code 1 and its own category, before anything is awaited. The other
        // failures made up in this method have code 0, while an error from the service keeps the
        // code that was parsed.
        if (!Preconditions.NotNull(task, "Server Response")) return Failed(new(1, PreconditionFailure, "Preconditions failure, Response null", null));

        ServiceClientResult<string> answer;
        // Awaiting inside the try turns a failed call into a result. Cancellation must be caught
        // first, since OperationCanceledException derives from Exception. Both cases give the
        // category Unknown and differ in the message, and only a fault passes its exception on.
        try { answer = await task; }
        catch (OperationCanceledException) { return Failed(new(0, Unknown, "Task was canceled.", null)); }
        catch (Exception e) { return Failed(new(0, Unknown, "Task was faulted.", null), e); }

        answer.PreventUncheckedError();
        // An answer without text counts as a missing connection, whatever else it holds, so it is
        // sorted out before the parser sees it.
        if (string.IsNullOrEmpty(answer.Response?.Text)) return Failed(new(0, NoConnection, "No Internet connection.", null));
        try
        {
            // IdentityServiceError.Parse returns null when it cannot read an error, and the throw
            // turns that into an exception. The null-forgiving operators check nothing at run
            // time: a null envelope would raise a NullReferenceException, which the catch below
            // reports as "Failed to parse result."
            var envelope = ServiceUtils.ParseQsr(answer, readData, static data => IdentityServiceError.Parse(data) ?? throw new FormatException("There is no error data."));
            return envelope!.Result!.Match(Result<T, IdentityServiceError>.Success, static error => Failed(error));
        }
        catch (Exception e) { return Failed(new(0, Unknown, "Failed to parse result.", null), e); }

        static Result<T, IdentityServiceError> Failed(IdentityServiceError error, Exception? e = null) => Result<T, IdentityServiceError>.Error(error, null, null, e);
    }

    /// <summary>Returns the reader, or throws if the response has no data.</summary>
    internal static JsonReader RequireData(JsonReader? data) => data ?? throw new FormatException("There is no data.");

    /// <summary>
    /// The complaint is a log format whose {0} receives the value. A missing entry costs an error
    /// in the log, not an exception.
    /// </summary>
    static string NameOf<T>(Dictionary<T, string> names, T value, string complaint, string fallback = "") where T : notnull
    {
        if (names.TryGetValue(value, out var name)) return name;

        log.Error(complaint, value);
        return fallback;
    }
}

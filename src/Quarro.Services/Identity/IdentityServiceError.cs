using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Identity;

/// <summary>Why an identity request failed: refusals by the service, and failures on the way to it.</summary>
public enum IdentityServiceErrorCategory
{
    Unknown = 0,
    PreconditionFailure = 1,
    InvalidAppId = 2,
    AuthMalformed = 3,
    ExternalLoginNotAttached = 4,
    InvalidExtToken = 5,
    InvalidAuthToken = 6,
    Secure = 7,
    NotFound = 8,
    Inactive = 9,
    ExtLoginAttachedToDifferentAccount = 10,
    AuthMethodAlreadyAttached = 11,
    ServerInternal = 12,
    MalformedRequest = 13,
    RequestParseException = 14,
    SecurityChallenge = 15,
    LoginAttachedToDifferentUserAccount = 16,
    NoConnection = 17,
    MigrationFailed = 18,
    InvalidEmailAddress = 19,
    InvalidAuthCode = 20,
    AccountAlreadyExists = 21,
    EmailUpdateRequestExpired = 22,
    InvalidCaptcha = 23,
    RequestDenied = 24,

    /// <summary>The install was signed out because the account's email address was verified on another one. The account still exists.</summary>
    LoginEnded = 25,
}

/// <summary>Why an identity request failed.</summary>
/// <param name="Detail">Additional information as JSON text; only some categories have it.</param>
public sealed record IdentityServiceError(int Code, IdentityServiceErrorCategory Category, string? Message, string? Detail)
{
    public IdentityServiceError() : this(0, default, null, null) { }

    public static IdentityServiceError? Parse(JsonReader? reader)
    {
        var code = 0;
        IdentityServiceErrorCategory category = default;
        string? message = null, detail = null;
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(IdentityServiceError),
            ("code", r => code = r.ReadInt() ?? code),
            ("category", r => category = CategoryOf(r.ReadText())),
            ("message", r => message = r.ReadText() ?? message),
            ("detail", r => detail = r.ReadObject() switch { null => detail, string text => text, var value => Json.Serialize(value) })) ? new(code, category, message, detail) : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.Put("code", Code);
        json.Put("category", IdentityServiceUtils.CategoryText(Category));
        json.Put("message", Message);
        json.Put("detail", Detail);
    });

    /// <summary>Returns the error as JSON for the log. Secrets are masked, also those in the details.</summary>
    public override string ToString() => LogText.Body(ToJson().ToString());

    static IdentityServiceErrorCategory CategoryOf(string? text)
    {
        if (IdentityServiceUtils.IdentityServiceErrors.TryGetValue(text ?? "", out var category)) return category;

        Log<IdentityService>.Warn("Unknown IdentityServiceError type: {0}", text);
        return IdentityServiceErrorCategory.Unknown;
    }
}

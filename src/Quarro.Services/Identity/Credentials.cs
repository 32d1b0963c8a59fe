using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Identity;

/// <summary>A login of a person: an address, say, and what proves that it is theirs.</summary>
public sealed record LoginCredentials(AuthenticationMethod Type, string? Identifier, string? Secret)
{
    public LoginCredentials() : this(default, null, null) { }

    public static LoginCredentials? Parse(JsonReader? reader)
    {
        AuthenticationMethod type = default;
        string? id = null, secret = null;
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(LoginCredentials),
            ("type", r => type = IdentityServiceUtils.LoginTypes.GetValueOrDefault(r.ReadText() ?? "", type)),
            ("id", r => id = r.ReadText() ?? id),
            ("secret", r => secret = r.ReadText() ?? secret)) ? new(type, id, secret) : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.Put("type", Type.ToServiceString());
        json.PutIfSet("id", Identifier);
        json.PutIfSet("secret", Secret);
    });

    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>A player's answer to a security challenge.</summary>
/// <param name="Identifier">The option that the player chose.</param>
public sealed record SecurityLoginCredentials(SecurityLoginType Type, string? Identifier, string? Secret)
{
    public SecurityLoginCredentials() : this(default, null, null) { }

    public static SecurityLoginCredentials? Parse(JsonReader? reader)
    {
        SecurityLoginType type = default;
        string? id = null, secret = null;
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(SecurityLoginCredentials),
            ("type", r => type = IdentityServiceUtils.SecurityChallengeLoginTypes.GetValueOrDefault(r.ReadText() ?? "", type)),
            ("id", r => id = r.ReadText() ?? id),
            ("secret", r => secret = r.ReadText() ?? secret)) ? new(type, id, secret) : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.Put("type", Type.ToServiceString());
        json.PutIfSet("id", Identifier);
        json.PutIfSet("secret", Secret);
    });

    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>What an install of the game got when its account was created, and proves itself with from then on.</summary>
public sealed record InstallCredentials(long Identifier, string? Secret)
{
    public InstallCredentials() : this(0, null) { }

    public static InstallCredentials? Parse(string? json) => string.IsNullOrEmpty(json) ? null : Parse(new JsonReader(json, 0));

    public static InstallCredentials? Parse(JsonReader? reader)
    {
        long id = 0;
        string? secret = null;
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(InstallCredentials),
            ("id", r => id = r.ReadNumberText() ?? id),
            ("secret", r => secret = r.ReadText() ?? secret)) ? new(id, secret) : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.Put("id", StringUtil.ToStringInvariant(Identifier));
        json.Put("secret", Secret);
    });

    public override string ToString() => LogText.Body(ToJson().ToString());
}

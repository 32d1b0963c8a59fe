using System.Globalization;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Identity;

/// <summary>A person's login, such as an email address, with the secret that proves that it is theirs.</summary>
public sealed record LoginCredentials(AuthenticationMethod Type, string? Identifier, string? Secret)
{
    public LoginCredentials() : this(default, null, null) { }

    public static LoginCredentials? Parse(JsonReader? reader) =>
        LoginJson.Read(reader, nameof(LoginCredentials), IdentityServiceUtils.LoginTypes) is var (type, id, secret) ? new(type, id, secret) : null;

    public JsonFragment ToJson() => LoginJson.Write(Type.ToServiceString(), Identifier, Secret);

    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>A player's answer to a security challenge.</summary>
/// <param name="Identifier">The id of the option that the player chose.</param>
public sealed record SecurityLoginCredentials(SecurityLoginType Type, string? Identifier, string? Secret)
{
    public SecurityLoginCredentials() : this(default, null, null) { }

    public static SecurityLoginCredentials? Parse(JsonReader? reader) =>
        LoginJson.Read(reader, nameof(SecurityLoginCredentials), IdentityServiceUtils.SecurityChallengeLoginTypes) is var (type, id, secret) ? new(type, id, secret) : null;

    public JsonFragment ToJson() => LoginJson.Write(Type.ToServiceString(), Identifier, Secret);

    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>
/// The id and the secret that this install (an installed copy of the game) received with its account, and with which it authenticates from then
/// on.
/// </summary>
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
        json.Put("id", Identifier.ToString(CultureInfo.InvariantCulture));
        json.Put("secret", Secret);
    });

    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>Reads and writes the JSON format that <see cref="LoginCredentials"/> and <see cref="SecurityLoginCredentials"/> share.</summary>
static class LoginJson
{
    public static (TType Type, string? Id, string? Secret)? Read<TType>(JsonReader? reader, string record, IReadOnlyDictionary<string, TType> types) where TType : struct, Enum
    {
        TType type = default;
        string? id = null, secret = null;
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, record,
            ("type", r => type = types.GetValueOrDefault(r.ReadText() ?? "", type)),
            ("id", r => id = r.ReadText() ?? id),
            ("secret", r => secret = r.ReadText() ?? secret)) ? (type, id, secret) : null;
    }

    public static JsonFragment Write(string type, string? id, string? secret) => JsonRecord.Object(json =>
    {
        json.Put("type", type);
        json.PutIfSet("id", id);
        json.PutIfSet("secret", secret);
    });
}

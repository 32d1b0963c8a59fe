using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Identity;

/// <summary>The options for answering a security challenge. An option that is not offered is null.</summary>
public sealed record SecurityChallengeInfo(
    SecurityChallengeInfo.Option? FaceboookId, SecurityChallengeInfo.Option? EmailAuthId, SecurityChallengeInfo.Option? EmailPasswordId,
    SecurityChallengeInfo.Option? Captcha)
{
    public SecurityChallengeInfo() : this(null, null, null, null) { }

    public static SecurityChallengeInfo? Parse(JsonReader? reader)
    {
        Option? facebook = null, code = null, password = null, captcha = null;
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(SecurityChallengeInfo),
            ("facebook", r => facebook = Option.Parse(r) ?? facebook),
            ("email_authcode", r => code = Option.Parse(r) ?? code),
            ("email_password", r => password = Option.Parse(r) ?? password),
            ("captcha", r => captcha = Option.Parse(r) ?? captcha)) ? new(facebook, code, password, captcha) : null;
    }

    /// <summary>Reads the options from the details of an error; null if there are none.</summary>
    public static SecurityChallengeInfo? ParseUnwrapping(JsonReader? reader)
    {
        SecurityChallengeInfo? info = null;
        JsonRecord.Read(reader, Log<IdentityService>.Instance, "SecurityChallengeInfo wrapper",
            ("security_challenge_options", r => info = Parse(r) ?? info));
        return info;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.PutIfSet("facebook", FaceboookId?.ToJson());
        json.PutIfSet("email_authcode", EmailAuthId?.ToJson());
        json.PutIfSet("email_password", EmailPasswordId?.ToJson());
        json.PutIfSet("captcha", Captcha?.ToJson());
    });

    public override string ToString() => LogText.Body(ToJson().ToString());

    public sealed record Option(string? Id, string? Label)
    {
        public Option() : this(null, null) { }

        public static Option? Parse(JsonReader? reader)
        {
            string? id = null, label = null;
            return JsonRecord.Read(reader, Log<IdentityService>.Instance, "SecurityChallengeInfo.Option",
                ("id", r => id = r.ReadText() ?? id),
                ("label", r => label = r.ReadText() ?? label)) ? new(id, label) : null;
        }

        public JsonFragment ToJson() => JsonRecord.Object(json =>
        {
            json.PutIfSet("id", Id);
            json.PutIfSet("label", Label);
        });

        public override string ToString() => LogText.Body(ToJson().ToString());
    }
}

/// <summary>The player who already has the login that another player wants to attach.</summary>
public sealed record AttachConflictDetails(Pid RemotePlayerId)
{
    public AttachConflictDetails() : this(default(Pid)) { }

    public static AttachConflictDetails? Parse(JsonReader? reader)
    {
        Pid player = default;
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(AttachConflictDetails),
            ("game_account_id", r => player = r.ReadText() is { } id ? new(id) : player)) ? new(player) : null;
    }
}

using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Identity;

/// <summary>The response when an account was created or recovered. It contains all that this install needs to sign in as the player.</summary>
/// <param name="VerificationMethod">How a new address has to be verified; null if it does not have to be.</param>
public sealed record AccountCreated(
    InstallCredentials? InstallCredentials, GameAccount? GameAccount, QisToken? QisToken, UserAccount? UserAccount, SsoToken? SsoToken,
    VerificationMethod? VerificationMethod)
{
    public AccountCreated() : this(null, null, null, null, null, null) { }

    public static AccountCreated? Parse(JsonReader? reader)
    {
        var parts = new AccountParts();
        InstallCredentials? install = null;
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(AccountCreated),
            [("install_credentials", r => install = InstallCredentials.Parse(r) ?? install), .. parts.Members])
            ? new(install, parts.GameAccount, parts.QisToken, parts.UserAccount, parts.SsoToken, parts.VerificationMethod) : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.PutIfSet("install_credentials", InstallCredentials?.ToJson());
        AccountParts.Put(json, GameAccount, QisToken, UserAccount, SsoToken);
    });

    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>The response when an account was changed or a token was renewed.</summary>
/// <param name="VerificationMethod">How a new address has to be verified; null if it does not have to be.</param>
public sealed record AccountUpdated(
    GameAccount? GameAccount, QisToken? QisToken, UserAccount? UserAccount, SsoToken? SsoToken, VerificationMethod? VerificationMethod)
{
    public AccountUpdated() : this(null, null, null, null, null) { }

    public static AccountUpdated? Parse(JsonReader? reader)
    {
        var parts = new AccountParts();
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(AccountUpdated), [.. parts.Members])
            ? new(parts.GameAccount, parts.QisToken, parts.UserAccount, parts.SsoToken, parts.VerificationMethod) : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json => AccountParts.Put(json, GameAccount, QisToken, UserAccount, SsoToken));

    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>The accounts to which a login belongs.</summary>
public sealed record AccountInfo(GameAccount? GameAccount, UserAccount? UserAccount)
{
    public AccountInfo() : this(null, null) { }

    public static AccountInfo? Parse(JsonReader? reader)
    {
        GameAccount? game = null;
        UserAccount? user = null;
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(AccountInfo),
            ("game_account", r => game = GameAccount.Parse(r) ?? game),
            ("user_account", r => user = UserAccount.Parse(r) ?? user)) ? new(game, user) : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json => AccountParts.Put(json, GameAccount, null, UserAccount, null));

    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>The account of a player and a token with which support staff can act as that player.</summary>
public sealed record AccountImpersonated(GameAccount? GameAccount, QisToken? Token)
{
    public AccountImpersonated() : this(null, null) { }

    public static AccountImpersonated? Parse(JsonReader? reader)
    {
        GameAccount? account = null;
        QisToken? token = null;
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(AccountImpersonated),
            ("account", r => account = GameAccount.Parse(r) ?? account),
            ("token", r => token = QisToken.Parse(r) ?? token)) ? new(account, token) : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.PutIfSet("account", GameAccount?.ToJson());
        json.PutIfSet("token", Token?.ToJson());
    });

    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>An account in the older account system.</summary>
public sealed record Draft5Account(string? Token, string? UserId, Qid Id, string? Password)
{
    public Draft5Account() : this(null, null, default, null) { }

    public static Draft5Account? Parse(JsonReader? reader)
    {
        string? token = null, userId = null, password = null;
        Qid id = default;
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(Draft5Account),
            ("token", r => token = r.ReadText() ?? token),
            ("userId", r => userId = r.ReadText() ?? userId),
            ("qid", r => id = r.ReadLong() is { } number ? new(number) : id),
            ("password", r => password = r.ReadText() ?? password)) ? new(token, userId, id, password) : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.Put("token", Token);
        json.Put("userId", UserId);
        json.Put("qid", Id.Value);
        json.Put("password", Password);
    });

    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>Reads and writes the members that several responses about accounts share.</summary>
sealed class AccountParts
{
    public GameAccount? GameAccount { get; private set; }
    public QisToken? QisToken { get; private set; }
    public UserAccount? UserAccount { get; private set; }
    public SsoToken? SsoToken { get; private set; }
    public VerificationMethod? VerificationMethod { get; private set; }

    public (string Name, Action<JsonReader> Read)[] Members =>
    [
        ("game_account", r => GameAccount = Identity.GameAccount.Parse(r) ?? GameAccount),
        ("qis_token", r => QisToken = Identity.QisToken.Parse(r) ?? QisToken),
        ("user_account", r => UserAccount = Identity.UserAccount.Parse(r) ?? UserAccount),
        ("sso_token", r => SsoToken = Identity.SsoToken.Parse(r) ?? SsoToken),
        ("verification_method", r => VerificationMethod = r.ReadText() is { } method ? IdentityServiceUtils.StringToVerificationMethod(method) : VerificationMethod),
    ];

    public static void Put(JsonFragment json, GameAccount? game, QisToken? qisToken, UserAccount? user, SsoToken? ssoToken)
    {
        json.PutIfSet("game_account", game?.ToJson());
        json.PutIfSet("qis_token", qisToken?.ToJson());
        json.PutIfSet("user_account", user?.ToJson());
        json.PutIfSet("sso_token", ssoToken?.ToJson());
    }
}

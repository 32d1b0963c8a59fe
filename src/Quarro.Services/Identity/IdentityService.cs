using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Identity;

/// <inheritdoc/>
public sealed class IdentityService : IdentityServiceBase
{
    static readonly TimeSpan impersonationLifetime = TimeSpan.FromHours(2);

    readonly ServiceClientBase serviceClient = null!;

    public IdentityService(ServiceClientBase serviceClient)
    {
        if (Preconditions.NotNull(serviceClient, "serviceClient")) this.serviceClient = serviceClient;
    }

    public override Task<Result<AccountCreated, IdentityServiceError>> Create(
        LoginCredentials? loginCredentials, string? locale, bool? marketingOptIn, Dictionary<AdvertisementIdentitifer, string?>? advertisementIdentifiers,
        SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes) =>
        Send(new(), WebMethod.Post, "account/create", isSimple: true, ReadCreated, json =>
        {
            PutLogin(json, loginCredentials, securityLoginCredentials, locale, marketingOptIn);
            PutAdvertising(json, advertisementIdentifiers);
            PutAttributes(json, customAttributes);
        });

    public override Task<Result<AccountCreated, IdentityServiceError>> Recover(
        LoginCredentials? loginCredentials, string? locale, bool? marketingOptIn, Dictionary<AdvertisementIdentitifer, string?>? advertisementIdentifiers,
        SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(loginCredentials, "loginCredentials");
        return Send(checks, WebMethod.Post, "account/recover", isSimple: true, ReadCreated, json =>
        {
            PutLogin(json, loginCredentials, securityLoginCredentials, locale, marketingOptIn);
            PutAdvertising(json, advertisementIdentifiers);
            PutAttributes(json, customAttributes);
        });
    }

    public override Task<Result<AccountUpdated, IdentityServiceError>> Attach(
        InstallCredentials? installCredentials, LoginCredentials? loginCredentials, string? locale, bool? marketingOptIn,
        SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes) =>
        Send(SignInChecks(installCredentials, loginCredentials), WebMethod.Put, "account/attach", isSimple: false, ReadUpdated, json =>
        {
            PutLogin(json, loginCredentials, securityLoginCredentials, locale, marketingOptIn);
            json.PutIfSet("install_credentials", installCredentials?.ToJson());
            PutAttributes(json, customAttributes);
        });

    public override Task<Result<AccountUpdated, IdentityServiceError>> RefreshToken(
        InstallCredentials? credentials, string? tokenValue, SecurityLoginCredentials? securityLoginCredentials, string? ssoTokenValue,
        Dictionary<string, string>? customAttributes)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(credentials, "credentials");
        checks.NotNull(tokenValue, "tokenValue");
        return Send(checks, WebMethod.Post, "token/refresh", isSimple: true, ReadUpdated, json =>
        {
            json.PutIfSet("install_credentials", credentials?.ToJson());
            json.PutIfSet("security_challenge_login", securityLoginCredentials?.ToJson());
            json.PutIfSet("sso_token", ssoTokenValue);
            json.Put("token", tokenValue);
            PutAttributes(json, customAttributes);
        });
    }

    public override Task<Result<AccountImpersonated, IdentityServiceError>> Impersonate(Pid playerId) =>
        IdentityServiceUtils.ParseIdentityServiceResponse(Request("qis/v1/token/impersonate", WebMethod.Post, isSimple: false, json =>
        {
            json.Put("app_id", AppId);
            json.Put("qid", playerId.ToString());
        }), ReadImpersonated);

    public override Task<Result<VerificationMethod, IdentityServiceError>> RequestAuthCode(LoginCredentials? loginCredentials, string? locale, AuthContext? authContext)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(loginCredentials, "loginCredentials");
        return Send(checks, WebMethod.Post, "auth_code/request", isSimple: true, ReadMethod, json =>
        {
            PutLogin(json, loginCredentials, null, locale, null);
            if (authContext is { } context) json.Put("context", IdentityServiceUtils.AuthContextToString(context));
        });
    }

    public override Task<Result<AccountInfo, IdentityServiceError>> Info(LoginCredentials? loginCredentials, Dictionary<string, string>? customAttributes)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(loginCredentials, "loginCredentials");
        return Send(checks, WebMethod.Put, "account/info", isSimple: true, static data => RequireData(AccountInfo.Parse(data)), json =>
        {
            PutLogin(json, loginCredentials, null, null, null);
            PutAttributes(json, customAttributes);
        });
    }

    public override Task<Result<bool, IdentityServiceError>> UserAccountExists(LoginCredentials? loginCredentials)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(loginCredentials, "loginCredentials");
        return Send(checks, WebMethod.Put, "user_account/exists", isSimple: true, ReadExists, json => PutLogin(json, loginCredentials, null, null, null));
    }

    public override Task<Result<IReadOnlyDictionary<LoginCredentials, GameAccount?>, IdentityServiceError>> GameAccountsFromLoginCredentials(
        IReadOnlySet<LoginCredentials>? loginCredentials)
    {
        var checks = new MultiPreconditions();
        checks.HasUserOrInternalAuth(serviceClient);
        checks.NotNull(loginCredentials, "loginCredentials");
        checks.False(CollectionsUtil.IsEmpty(loginCredentials), "loginCredentials is empty");

        LoginCredentials[] logins = [.. loginCredentials ?? new HashSet<LoginCredentials>()];
        return Send(checks, WebMethod.Post, "accounts", isSimple: false, data => ReadAccounts(data, logins), json =>
            json.PutArray("logins", logins, static (list, login) => list.Write(JsonRecord.Object(item =>
            {
                item.Put("type", login.Type.ToServiceString());
                item.Put("id", login.Identifier);
            }))));
    }

    public override Task<Result<IdentityServiceError>> UpdateEmail(LoginCredentials? loginCredentials, InstallCredentials? installCredentials)
    {
        var checks = SignInChecks(installCredentials, loginCredentials);
        if (!checks.IsSuccessful) return Task.FromResult(Result<IdentityServiceError>.Error(Refusal(checks)));

        return IdentityServiceUtils.ParseIdentityServiceResponse(Request(PathOf("user_account/email/update"), WebMethod.Put, isSimple: false, json =>
        {
            PutLogin(json, loginCredentials, null, null, null);
            json.PutIfSet("install_credentials", installCredentials?.ToJson());
        }));
    }

    public override Task<Result<AccountUpdated, IdentityServiceError>> ConfirmUpdateEmail(
        LoginCredentials? loginCredentials, InstallCredentials? installCredentials, Dictionary<string, string>? customAttributes) =>
        Send(SignInChecks(installCredentials, loginCredentials), WebMethod.Post, "user_account/email/confirm_update", isSimple: false, ReadUpdated, json =>
        {
            PutLogin(json, loginCredentials, null, null, null);
            json.PutIfSet("install_credentials", installCredentials?.ToJson());
            PutAttributes(json, customAttributes);
        });

    public override Task<Result<AccountCreated, IdentityServiceError>> Migrate(
        LoginCredentials? loginCredentials, string? locale, IReadOnlyList<LoginCredentials>? externalLogins, bool partialFacebookMigrationEnabled,
        SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(loginCredentials, "loginCredentials");
        return Send(checks, WebMethod.Post, "migrate", isSimple: false, ReadCreated, json =>
        {
            json.PutIfSet("auth_login", loginCredentials?.ToJson());
            json.PutIfSet("locale", locale);
            if (externalLogins is not null)
                json.PutArray("external_logins", externalLogins, static (list, login) => list.Write(JsonRecord.Object(item =>
                {
                    item.Put("type", login.Type.ToServiceString());
                    item.Put("secret", login.Secret);
                })));

            json.Put("partial_facebook_migration_enabled", partialFacebookMigrationEnabled);
            json.PutIfSet("security_challenge_login", securityLoginCredentials?.ToJson());
            PutAttributes(json, customAttributes);
        });
    }

    public override Task<Result<Draft5Account, IdentityServiceError>> RollbackQISToDraft5(string? qisToken, string? password)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(qisToken, "qisToken");
        return Send(checks, WebMethod.Post, "rollback", isSimple: false, static data => RequireData(Draft5Account.Parse(data)), json =>
        {
            json.Put("token", qisToken);
            json.Put("password", password);
        });
    }

    public override Task<Result<AccountCreated, IdentityServiceError>> RecoverAndMigrate(
        LoginCredentials? loginCredentials, string? locale, SecurityLoginCredentials? securityLoginCredentials, Dictionary<string, string>? customAttributes)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(loginCredentials, "loginCredentials");
        return Send(checks, WebMethod.Post, "recoverAndMigrate", isSimple: false, ReadCreated, json =>
        {
            json.PutIfSet("login", loginCredentials?.ToJson());
            json.PutIfSet("locale", locale);
            json.PutIfSet("security_challenge_login", securityLoginCredentials?.ToJson());
            PutAttributes(json, customAttributes);
        });
    }

    // ---- Requests ----

    string? AppId => serviceClient.Settings?.QuarroAppId;

    MultiPreconditions SignInChecks(InstallCredentials? installCredentials, LoginCredentials? loginCredentials)
    {
        var checks = new MultiPreconditions();
        checks.HasUserAuth(serviceClient);
        checks.NotNull(installCredentials, "installCredentials");
        checks.NotNull(loginCredentials, "loginCredentials");
        return checks;
    }

    string PathOf(string operation) => $"qis/v2/app/{AppId}/{operation}";

    Task<Result<T, IdentityServiceError>> Send<T>(
        MultiPreconditions checks, WebMethod method, string operation, bool isSimple, Func<JsonReader?, T> readData, Action<JsonFragment> writeBody) =>
        checks.IsSuccessful
            ? IdentityServiceUtils.ParseIdentityServiceResponse(Request(PathOf(operation), method, isSimple, writeBody), readData)
            : Task.FromResult(Result<T, IdentityServiceError>.Error(Refusal(checks)));

    static IdentityServiceError Refusal(MultiPreconditions checks) => new(1, IdentityServiceErrorCategory.PreconditionFailure, checks.ErrorMessage, null);

    /// <param name="isSimple">Whether the request is sent without a session, so that it works before a player is signed in.</param>
    Task<ServiceClientResult<string>> Request(string path, WebMethod method, bool isSimple, Action<JsonFragment> writeBody)
    {
        var body = JsonRecord.Object(writeBody).ToString();
        Log<IdentityService>.Trace("Service Call Url : {0}, Method : {1}, Payload : {2}", path, method, () => LogText.Body(body));
        return isSimple ? serviceClient.SimpleRequestString(path, method, body, null, null) : serviceClient.RequestString(path, method, body);
    }

    static void PutLogin(JsonFragment json, LoginCredentials? login, SecurityLoginCredentials? challenge, string? locale, bool? marketingOptIn)
    {
        json.PutIfSet("login", login?.ToJson());
        json.PutIfSet("security_challenge_login", challenge?.ToJson());
        json.PutIfSet("locale", locale);
        if (marketingOptIn is { } optIn) json.Put("marketing_opt_in", optIn);
    }

    static void PutAdvertising(JsonFragment json, Dictionary<AdvertisementIdentitifer, string?>? identifiers)
    {
        if (identifiers is null) return;
        json.PutArray("adv_metadata", identifiers, static (list, identifier) => list.Write(JsonRecord.Object(item =>
        {
            item.Put("type", identifier.Key.ToServiceString());
            item.Put("id", identifier.Value);
        })));
    }

    static void PutAttributes(JsonFragment json, Dictionary<string, string>? attributes)
    {
        if (attributes is null) return;
        json.Put("custom_attributes", JsonRecord.Object(item =>
        {
            foreach (var (name, value) in attributes) item.Put(name, value);
        }));
    }

    // ---- Responses ----

    static T RequireData<T>(T? answer) where T : class => answer ?? throw new FormatException("There is no data.");

    // Returns the response, or throws if its account has no player or no token: it would replace the valid account that the game has.
    static T RequirePlayerAndToken<T>(T answer, GameAccount? account, QisToken? token) => account is { PlayerId.Value: > 0 } && !string.IsNullOrEmpty(token?.Token)
        ? answer : throw new FormatException("The account has no player or no token.");

    static AccountCreated ReadCreated(JsonReader? data)
    {
        var answer = RequireData(AccountCreated.Parse(data));
        if (answer.InstallCredentials is { Identifier: 0 } or { Secret: null or "" })
            throw new FormatException("The install credentials are incomplete.");

        return RequirePlayerAndToken(answer, answer.GameAccount, answer.QisToken);
    }

    static AccountUpdated ReadUpdated(JsonReader? data)
    {
        var answer = RequireData(AccountUpdated.Parse(data));
        return RequirePlayerAndToken(answer, answer.GameAccount, answer.QisToken);
    }

    static VerificationMethod ReadMethod(JsonReader? data)
    {
        VerificationMethod method = default;
        JsonRecord.Read(IdentityServiceUtils.RequireData(data), Log<IdentityService>.Instance, "RequestAuthCode response",
            ("method", r => method = IdentityServiceUtils.StringToVerificationMethod(r.ReadText())));
        return method;
    }

    static bool ReadExists(JsonReader? data)
    {
        var exists = false;
        JsonRecord.Read(IdentityServiceUtils.RequireData(data), Log<IdentityService>.Instance, "UserAccountExists",
            ("user_account_exists", r => exists = r.ReadBool() ?? false));
        return exists;
    }

    static IReadOnlyDictionary<LoginCredentials, GameAccount?> ReadAccounts(JsonReader? data, LoginCredentials[] logins)
    {
        var accounts = JsonReaderUtils.ParseList(IdentityServiceUtils.RequireData(data), GameAccount.Parse) ?? [];
        if (accounts.Count > logins.Length) throw new FormatException("There are more accounts than logins.");

        return logins.Zip(accounts).ToDictionary(static pair => pair.First, static pair => pair.Second).AsReadOnly();
    }

    static AccountImpersonated ReadImpersonated(JsonReader? data)
    {
        var answer = IdentityServiceUtils.RequireData(data).ReadDictionary() ?? [];
        var account = CollectionsUtil.GetDictionaryOrDefault(answer, "account");
        var token = CollectionsUtil.GetDictionaryOrDefault(answer, "token");
        var expires = TimeUtil.TimestampToDateTime(CollectionsUtil.GetLong(token, "expires_at", 0));

        var player = new GameAccount(true, CollectionsUtil.GetInt(account, "app_id", 0), null, new Pid(CollectionsUtil.GetString(account, "id", "0")));
        var session = new QisToken(CollectionsUtil.GetString(token, "token", ""), expires - impersonationLifetime, expires, new HashSet<AuthenticationMethod>());
        return RequirePlayerAndToken(new AccountImpersonated(player, session), player, session);
    }
}

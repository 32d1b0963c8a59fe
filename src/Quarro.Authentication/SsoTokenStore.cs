using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>A user account, and the token with which it signs in to the maker's other games on this device.</summary>
public sealed class SsoTokenInfo : IEquatable<SsoTokenInfo>
{
    SsoTokenInfo() { }

    public SsoTokenInfo(UserAccount userAccount, SsoToken ssoToken)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(ssoToken, "ssoToken");
        checks.NotNull(userAccount, "userAccount");
        if (checks.IsSuccessful) (UserAccount, SsoToken) = (userAccount, ssoToken);
    }

    public UserAccount? UserAccount { get; private set; }
    public SsoToken? SsoToken { get; private set; }

    public static SsoTokenInfo? Parse(string? jsonString) => string.IsNullOrEmpty(jsonString) ? null : Parse(new JsonReader(jsonString, 0));

    public static SsoTokenInfo? Parse(JsonReader reader)
    {
        var info = new SsoTokenInfo();
        return JsonRecord.Read(reader, Log<AuthenticationFlow>.Instance, nameof(SsoTokenInfo),
            ("user_account", r => info.UserAccount = UserAccount.Parse(r) ?? info.UserAccount),
            ("sso_token", r => info.SsoToken = SsoToken.Parse(r) ?? info.SsoToken)) ? info : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.PutIfSet("user_account", UserAccount?.ToJson());
        json.PutIfSet("sso_token", SsoToken?.ToJson());
    });

    public bool Equals(SsoTokenInfo? other) => other is not null && Equals(UserAccount, other.UserAccount) && Equals(SsoToken, other.SsoToken);

    public override bool Equals(object? obj) => Equals(obj as SsoTokenInfo);

    public override int GetHashCode() => unchecked((UserAccount?.GetHashCode() ?? 0) * 397) ^ (SsoToken?.GetHashCode() ?? 0);

    /// <summary>Returns the data as JSON for the log, with the token masked.</summary>
    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>Stores the single sign-on tokens of all user accounts that have signed in to the maker's games on this device.</summary>
public abstract class SsoTokenStoreBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Returns all tokens; null after disposal.</summary>
    public abstract IReadOnlyList<SsoTokenInfo>? Get();

    public abstract void Save(SsoTokenInfo ssoTokenInfo);
    public abstract void Delete(Qid quarroAccountId);
    public abstract void DeleteAll();

    protected abstract void Dispose(bool disposing);
}

/// <summary>Stores the single sign-on token of one user account.</summary>
public abstract class SingularSsoTokenStoreBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public abstract SsoTokenInfo? Get();

    /// <summary>Saves a token, and deletes all others.</summary>
    public abstract void Save(SsoTokenInfo ssoTokenInfo);

    public abstract void Delete();

    protected abstract void Dispose(bool disposing);
}

/// <summary>Stores the tokens in the preferences, which other games cannot read.</summary>
public sealed class SsoTokenStorePreferences : SsoTokenStoreBase
{
    public const string DefaultPreferencesKey = "quarro_sso_tokens_v2";

    readonly StoredList<SsoTokenInfo> tokens;
    bool isDisposed;

    public SsoTokenStorePreferences(PreferencesBase preferences, string appId, string preferencesKey = DefaultPreferencesKey) =>
        tokens = new(preferences, appId, preferencesKey, SsoTokenInfo.Parse, static info => info.ToJson());

    public override IReadOnlyList<SsoTokenInfo>? Get() => Preconditions.False(isDisposed) ? tokens.Read() : null;

    public override void Save(SsoTokenInfo ssoTokenInfoToSave)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(ssoTokenInfoToSave, "ssoTokenInfoToSave");
        checks.False(isDisposed, "isDisposed");
        if (checks.IsSuccessful) tokens.Put(ssoTokenInfoToSave, stored => stored.UserAccount?.Id == ssoTokenInfoToSave.UserAccount?.Id);
    }

    public override void Delete(Qid quarroAccountId)
    {
        if (Preconditions.False(isDisposed)) tokens.Remove(stored => stored.UserAccount?.Id == quarroAccountId);
    }

    public override void DeleteAll()
    {
        if (Preconditions.False(isDisposed)) tokens.Clear();
    }

    protected override void Dispose(bool disposing) => isDisposed |= disposing;
}

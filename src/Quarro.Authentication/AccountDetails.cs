/*
 * Holds one player's account in memory, builds it from answers of the identity service and
 * converts it to and from the JSON that the account store saves. Each From overload makes a new
 * object; those for created and updated accounts carry over from the replaced account what the
 * answer does not supply. After that, only UpdateToken and SetMetadata change an object, in place.
 * JSON, equality and hash code cover the same six properties, so a new property must be added to
 * Parse, ToJson, Equals and GetHashCode together.
 */
using System.Collections.ObjectModel;
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>An account that is stored on this install: the player, and the credentials and tokens for signing in.</summary>
public sealed class AccountDetails : IEquatable<AccountDetails>
{
    /// <summary>The credentials with which this install requests new tokens.</summary>
    public InstallCredentials? InstallCredentials { get; private set; }

    public GameAccount? GameAccount { get; private set; }
    /// <summary>
    /// AccountStorePreferences compares the IssuedAt of this token to find the last used account.
    /// </summary>
    public QisToken? QisToken { get; private set; }

    /// <summary>The user account behind the player; null while the player is anonymous.</summary>
    public UserAccount? UserAccount { get; private set; }

    public SsoToken? SsoToken { get; private set; }

    /// <summary>Any data that the game stores with the account.</summary>
    public ReadOnlyDictionary<string, object?>? Metadata { get; private set; }

    /// <summary>
    /// The pattern covers a missing game account, missing logins and an empty list alike. One login
    /// or a user account is enough to make this false.
    /// </summary>
    public bool IsAnonymous => GameAccount?.Logins is null or { Count: 0 } && UserAccount is null;

    /// <param name="accountExisting">The account that is replaced, or null. Its metadata is kept, and its install credentials if there are no new ones.</param>
    public static AccountDetails From(AccountCreated accountCreated, AccountDetails? accountExisting) => !Preconditions.NotNull(accountCreated, "accountCreated") ? null! : new()
    {
        InstallCredentials = accountCreated.InstallCredentials ?? (accountExisting is null ? new(0, "") : accountExisting.InstallCredentials),
        GameAccount = accountCreated.GameAccount,
        QisToken = accountCreated.QisToken,
        UserAccount = accountCreated.UserAccount,
        SsoToken = accountCreated.SsoToken,
        Metadata = accountExisting is null ? ReadOnlyDictionary<string, object?>.Empty : accountExisting.Metadata,
    };

    /// <summary>
    /// Install credentials and metadata come from accountExisting, which therefore must not be null
    /// here, unlike in the overload for a created account.
    /// </summary>
    public static AccountDetails From(AccountUpdated accountUpdated, AccountDetails accountExisting) => !Preconditions.NotNull(accountUpdated, "accountUpdated") ? null! : new()
    {
        InstallCredentials = accountExisting.InstallCredentials,
        GameAccount = accountUpdated.GameAccount,
        QisToken = accountUpdated.QisToken,
        UserAccount = accountUpdated.UserAccount,
        SsoToken = accountUpdated.SsoToken,
        Metadata = accountExisting.Metadata,
    };

    /// <summary>
    /// User account, SSO token and metadata stay null, so IsAnonymous depends on the logins of the
    /// game account alone.
    /// </summary>
    public static AccountDetails From(AccountImpersonated accountImpersonated) => !Preconditions.NotNull(accountImpersonated, "accountImpersonated") ? null! : new()
    {
        InstallCredentials = new(0, ""),
        GameAccount = accountImpersonated.GameAccount,
        QisToken = accountImpersonated.Token,
    };

    public void UpdateToken(QisToken token)
    {
        // A null token leaves the old one in place. The token counts in the hash code, so
        // replacing it changes the hash of this object.
        if (Preconditions.NotNull(token, "token")) QisToken = token;
    }

    public void SetMetadata(Dictionary<string, object?> metadata)
    {
        // Replaces the earlier metadata instead of merging. AsReadOnly wraps the dictionary
        // without copying it, so later changes to it by the caller show up here.
        if (Preconditions.NotNull(metadata, "metadata")) Metadata = metadata.AsReadOnly();
    }

    public static AccountDetails? Parse(JsonReader reader)
    {
        var account = new AccountDetails();
        // Each reader falls back to the value already set when its part parses to null. Metadata
        // that is not an object becomes an empty dictionary, but stays null when the key is
        // absent.
        return JsonRecord.Read(reader, Log<AuthenticationFlow>.Instance, nameof(AccountDetails),
            ("install_credentials", r => account.InstallCredentials = InstallCredentials.Parse(r) ?? account.InstallCredentials),
            ("game_account", r => account.GameAccount = GameAccount.Parse(r) ?? account.GameAccount),
            ("qis_token", r => account.QisToken = QisToken.Parse(r) ?? account.QisToken),
            ("user_account", r => account.UserAccount = UserAccount.Parse(r) ?? account.UserAccount),
            ("sso_token", r => account.SsoToken = SsoToken.Parse(r) ?? account.SsoToken),
            ("metadata", r => account.Metadata = (r.ReadObject() as Dictionary<string, object?> ?? []).AsReadOnly())) ? account : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.PutIfSet("install_credentials", InstallCredentials?.ToJson());
        json.PutIfSet("game_account", GameAccount?.ToJson());
        json.PutIfSet("qis_token", QisToken?.ToJson());
        json.PutIfSet("user_account", UserAccount?.ToJson());
        json.PutIfSet("sso_token", SsoToken?.ToJson());
        // Null metadata writes no key, so that Parse gives null again and not an empty dictionary.
        if (Metadata is not null) json.PutSerialized("metadata", Json.Serialize(Metadata));
    });

    public bool Equals(AccountDetails? other) =>
        ReferenceEquals(this, other)
        || other is not null && Equals(InstallCredentials, other.InstallCredentials) && Equals(GameAccount, other.GameAccount)
        && Equals(QisToken, other.QisToken) && Equals(UserAccount, other.UserAccount) && Equals(SsoToken, other.SsoToken)
        && CollectionsUtil.SameContents(Metadata, other.Metadata);

    public override bool Equals(object? obj) => Equals(obj as AccountDetails);

    public override int GetHashCode()
    {
        unchecked
        {
            var hash = InstallCredentials?.GetHashCode() ?? 0;
            foreach (object? part in new object?[] { GameAccount, QisToken, UserAccount, SsoToken }) hash = hash * 397 ^ (part?.GetHashCode() ?? 0);
            // Null metadata multiplies once more, while an empty dictionary leaves the hash as it
            // is: a hash of 2 becomes 794 or stays 2.
            if (Metadata is null) return hash * 397;

            // Sorting by key makes the hash independent of the order in which entries were added.
            foreach (var (key, value) in Metadata.OrderBy(static entry => entry.Key, StringComparer.Ordinal))
                hash = (hash * 397 ^ key.GetHashCode()) * 397 ^ (value?.GetHashCode() ?? 0);

            return hash;
        }
    }

    /// <summary>Returns the account as JSON for the log, with its secrets masked.</summary>
    public override string ToString() => LogText.Body(ToJson().ToString());
}

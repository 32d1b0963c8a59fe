using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Authentication;

/// <summary>Stores the accounts that have signed in on this install. After disposal, its methods do nothing or return null.</summary>
public abstract class AccountStoreBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Returns the account to sign in with when the player is not asked. Null when there is none, or when the accounts cannot be read.</summary>
    public abstract AccountDetails? GetLastUsedAccount();

    /// <summary>Returns all accounts. Null while the storage is locked, when it is not known whether there are any.</summary>
    public abstract IReadOnlyList<AccountDetails>? GetAccounts();

    /// <summary>
    /// Whether accounts are stored but none can be read, because they are damaged or their encryption key is lost. The next account that is saved
    /// replaces them.
    /// </summary>
    public virtual bool IsUnreadable => false;

    /// <summary>Saves an account. It replaces the one with the same install credentials.</summary>
    public abstract void Save(AccountDetails accountDetails);

    /// <param name="deviceId">The identifier of the account's install credentials.</param>
    public abstract void Delete(long deviceId);

    public abstract void DeleteAll();

    protected abstract void Dispose(bool disposing);
}

/// <summary>Stores the accounts as JSON text in the preferences. Each change writes them all.</summary>
public sealed class AccountStorePreferences : AccountStoreBase
{
    public const string DefaultPreferencesKey = "quarro_accounts_v2";

    readonly StoredList<AccountDetails> accounts;
    bool isDisposed;

    public AccountStorePreferences(PreferencesBase preferences, string appId, string preferencesKey = DefaultPreferencesKey) =>
        accounts = new(preferences, appId, preferencesKey, AccountDetails.Parse, static account => account.ToJson());

    public override AccountDetails? GetLastUsedAccount() => !Preconditions.False(isDisposed) ? null : GetAccounts()?.MaxBy(static account => account.QisToken?.IssuedAt);

    public override IReadOnlyList<AccountDetails>? GetAccounts() => Preconditions.False(isDisposed) ? accounts.Read() : null;

    public override bool IsUnreadable => Preconditions.False(isDisposed) && accounts.IsUnreadable;

    public override void Save(AccountDetails accountToSave)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(accountToSave, "accountToSave");
        checks.False(isDisposed, "isDisposed");
        if (checks.IsSuccessful) accounts.Put(accountToSave, stored => IdOf(stored) == IdOf(accountToSave));
    }

    public override void Delete(long deviceId)
    {
        if (Preconditions.False(isDisposed)) accounts.Remove(stored => IdOf(stored) == deviceId);
    }

    public override void DeleteAll()
    {
        if (Preconditions.False(isDisposed)) accounts.Clear();
    }

    protected override void Dispose(bool disposing) => isDisposed |= disposing;

    static long? IdOf(AccountDetails account) => account.InstallCredentials?.Identifier;
}

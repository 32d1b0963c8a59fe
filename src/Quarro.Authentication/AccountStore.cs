using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Authentication;

/// <summary>The players that this install has been. After disposal it does nothing, and gives null.</summary>
public abstract class AccountStoreBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>The account to sign in with when nobody is asked.</summary>
    public abstract AccountDetails? GetLastUsedAccount();

    /// <summary>Null also while what is stored cannot be opened, which is not the same as none.</summary>
    public abstract IReadOnlyList<AccountDetails>? GetAccounts();

    /// <summary>Whether accounts are stored, but none can be read: they are damaged, or their key was lost. The next one that is saved takes their place.</summary>
    public virtual bool IsUnreadable => false;

    /// <summary>Keeps an account in the place of the one with the same install credentials.</summary>
    public abstract void Save(AccountDetails accountDetails);

    /// <param name="deviceId">What the install credentials are identified by.</param>
    public abstract void Delete(long deviceId);

    public abstract void DeleteAll();

    protected abstract void Dispose(bool disposing);
}

/// <summary>Keeps the accounts as one JSON text in the preferences, anew for every change.</summary>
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

/*
 * Provides three stores for SSO tokens: one that keeps nothing, one that reduces a store for
 * several tokens to a single token, and one that passes its calls to Java objects. The
 * single-token store works on top of another SsoTokenStoreBase. It and the Android store set
 * isDisposed once and refuse calls from then on. The Android store makes its native calls inside
 * Guard, so their exceptions end in the log and do not reach the caller.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;
using Vessel;

namespace Quarro.Authentication.Impl;

/// <summary>Stores nothing, for games that do not share their logins.</summary>
public sealed class SsoTokenStoreNoOp : SsoTokenStoreBase
{
    /// <summary>
    /// Gives an empty list and not null, so callers can loop over it without a check.
    /// </summary>
    public override IReadOnlyList<SsoTokenInfo> Get() => [];
    public override void Save(SsoTokenInfo ssoTokenInfo) { }
    public override void Delete(Qid quarroAccountId) { }
    public override void DeleteAll() { }
    protected override void Dispose(bool disposing) { }
}

/// <summary>Uses a store for several tokens to store a single one.</summary>
public sealed class SingularSsoTokenStoreWrappingMultiple : SingularSsoTokenStoreBase
{
    /// <summary>
    /// Belongs to this object once it is passed in: Dispose disposes it too.
    /// </summary>
    readonly SsoTokenStoreBase implementation = null!;
    bool isDisposed;

    public SingularSsoTokenStoreWrappingMultiple(SsoTokenStoreBase implementation)
    {
        if (Preconditions.NotNull(implementation, "implementation")) this.implementation = implementation;
    }

    /// <summary>Returns the token that was issued first.</summary>
    public override SsoTokenInfo? Get() => Preconditions.False(isDisposed) ? implementation.Get()?.MinBy(static info => info.SsoToken?.IssuedAt) : null;

    public override void Save(SsoTokenInfo ssoTokenInfo)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(ssoTokenInfo, "ssoTokenInfo");
        checks.False(isDisposed, "isDisposed");
        if (!checks.IsSuccessful) return;

        // Must come before Save; in the other order it would delete the new token as well.
        implementation.DeleteAll();
        implementation.Save(ssoTokenInfo);
    }

    public override void Delete()
    {
        if (Preconditions.False(isDisposed)) implementation.DeleteAll();
    }

    protected override void Dispose(bool disposing)
    {
        if (isDisposed || !disposing) return;
        isDisposed = true;
        implementation.Dispose();
    }
}

/// <summary>Stores the tokens in the maker's Java classes, which share them among the maker's games on the device.</summary>
public sealed class SsoTokenStoreAndroid : SsoTokenStoreBase
{
    /// <summary>
    /// Both classes are found by name at run time, so the texts must match the Java side. The C#
    /// compiler cannot check them.
    /// </summary>
    public const string StoreClass = "com.quarro.authentication.SsoTokenStoreCrossPackageAggregator";
    public const string TokenClass = "com.quarro.authentication.SsoTokenInfo";

    /// <summary>
    /// Stays null when the constructor's native call throws, because Guard only logs the exception.
    /// </summary>
    object nativeSsoTokenStore = null!;
    bool isDisposed;

    public SsoTokenStoreAndroid() =>
        Guard("GetNativeTokenStore", () => nativeSsoTokenStore = Java.New(StoreClass, Java.Call<object>(Java.Activity, "getApplicationContext")));

    /// <summary>
    /// Null means that the store is disposed. A native failure ends the loop but keeps what was
    /// read: if the third of five entries throws, the first two are returned.
    /// </summary>
    public override IReadOnlyList<SsoTokenInfo>? Get()
    {
        if (CheckDisposed("Get Error - Disposed already")) return null;

        var tokens = new List<SsoTokenInfo>();
        Guard("Get", () =>
        {
            var list = Java.Call<object>(nativeSsoTokenStore, "get")!;
            var size = Java.Call<int>(list, "size");
            for (var i = 0; i < size; i++)
            {
                var json = Java.Call<object>(Java.Call<object>(list, "get", i)!, "toJson")!;
                // An entry that Parse turns into null is left out, so the list can be shorter than
                // size.
                if (SsoTokenInfo.Parse(Java.Call<string>(json, "toString")) is { } token) tokens.Add(token);
            }
        });
        return tokens;
    }

    public override void Save(SsoTokenInfo ssoTokenInfo)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(ssoTokenInfo, "ssoTokenInfo");
        checks.False(isDisposed, "isDisposed");
        // The token crosses to Java as JSON text, from which TokenClass makes its own object for
        // the native store.
        if (checks.IsSuccessful)
            Guard("Save", () => Java.Call<object>(nativeSsoTokenStore, "save", Java.CallStatic<object>(TokenClass, "Parse", ssoTokenInfo.ToJson().ToString())));
        else Log<SsoTokenStoreAndroid>.Trace("Save Error - Preconditions failure");
    }

    public override void Delete(Qid quarroAccountId)
    {
        if (!CheckDisposed("Delete Error - Disposed already")) Guard("Delete", () => Java.Call<object>(nativeSsoTokenStore, "delete", quarroAccountId.Value));
    }

    public override void DeleteAll()
    {
        if (!CheckDisposed("DeleteAll Error - Disposed already")) Guard("DeleteAll", () => Java.Call<object>(nativeSsoTokenStore, "deleteAll"));
    }

    protected override void Dispose(bool disposing)
    {
        if (isDisposed || !disposing) return;
        // Set before the native call, so the store counts as disposed even if close throws.
        isDisposed = true;
        Guard("Dispose", () => Java.Call<object>(nativeSsoTokenStore, "close"));
        nativeSsoTokenStore = null!;
    }

    /// <summary>
    /// Returns true when the store is disposed, so callers go on only when the answer is false.
    /// </summary>
    bool CheckDisposed(string complaint)
    {
        if (isDisposed) Log<SsoTokenStoreAndroid>.Trace(complaint);
        return isDisposed;
    }

    /// <summary>
    /// Catches every type of exception. Callers get no sign of a failure, so operation must name
    /// the call for the log.
    /// </summary>
    static void Guard(string operation, Action call)
    {
        try { call(); }
        catch (Exception e) { Log<SsoTokenStoreAndroid>.Error(e, $"native operation failed during {operation}"); }
    }
}

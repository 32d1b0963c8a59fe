namespace Quarro.Authentication.Facebook;

/// <summary>What the network says of the person who is signed in there.</summary>
public sealed record FacebookAccessToken(string? TokenString, DateTime ExpirationTime, IReadOnlyList<string> Permissions, string? UserId, DateTime? LastRefresh)
{
    /// <summary>Without the token: this may end in a log.</summary>
    public override string ToString() => $"FacebookAccessToken of {UserId}";
}

public sealed record FacebookLoginResult(
    FacebookAccessToken? AccessToken, string? Error, IReadOnlyDictionary<string, object?>? ResultDictionary, string? RawResult, bool Cancelled)
{
    public override string ToString() => $"FacebookLoginResult: {(Cancelled ? "cancelled" : Error ?? AccessToken?.ToString())}";
}

/// <summary>The network's own kit, as far as signing in needs it.</summary>
public abstract class FacebookWrapperBase
{
    public abstract bool IsInitialized { get; }
    public abstract bool IsLoggedIn { get; }
    public abstract FacebookAccessToken? CurrentAccessToken { get; }
    public abstract Task Init(string? appId, string? clientToken);
    public abstract Task<FacebookLoginResult> Login(IReadOnlyList<string> permissions);
    public abstract void Logout();
}

/// <inheritdoc/>
public sealed class FacebookWrapper : FacebookWrapperBase
{
    Task<bool>? init;

    public override bool IsInitialized => FB.IsInitialized;
    public override bool IsLoggedIn => FB.IsLoggedIn;
    public override FacebookAccessToken? CurrentAccessToken => FB.CurrentAccessToken;

    /// <summary>Once for all: a later call gets the first one's outcome.</summary>
    public override Task Init(string? appId, string? clientToken)
    {
        if (init is not null) return init;

        var done = new TaskCompletionSource<bool>();
        init = done.Task;
        if (FB.IsInitialized) done.SetResult(true);
        else FB.Init(appId, () => done.TrySetResult(true));
        return init;
    }

    /// <summary>Shows nothing to somebody who is signed in already.</summary>
    public override Task<FacebookLoginResult> Login(IReadOnlyList<string> permissions)
    {
        if (IsLoggedIn && CurrentAccessToken is { } token) return Task.FromResult(new FacebookLoginResult(token, null, null, null, false));

        var done = new TaskCompletionSource<FacebookLoginResult>();
        FB.LogInWithReadPermissions(permissions, result => done.TrySetResult(result));
        return done.Task;
    }

    public override void Logout() => FB.LogOut();
}

/// <summary>Stands in for the network's kit, which knows no desktops. A person signs in at once, unless they are told to do otherwise.</summary>
public static class FB
{
    /// <summary>What the person at the login screen does; null for somebody who just signs in.</summary>
    public static Func<IReadOnlyList<string>, FacebookLoginResult>? Person { get; set; }

    public static bool IsInitialized { get; private set; }
    public static bool IsLoggedIn => CurrentAccessToken is not null;
    public static FacebookAccessToken? CurrentAccessToken { get; private set; }

    public static void Init(string? appId, Action onComplete)
    {
        IsInitialized = true;
        onComplete();
    }

    public static void LogInWithReadPermissions(IReadOnlyList<string> permissions, Action<FacebookLoginResult> callback)
    {
        var result = Person?.Invoke(permissions)
            ?? new(new("local-" + Environment.UserName, DateTime.MaxValue, permissions, Environment.UserName, null), null, null, null, false);
        CurrentAccessToken = result.AccessToken;
        callback(result);
    }

    public static void LogOut() => CurrentAccessToken = null;
}

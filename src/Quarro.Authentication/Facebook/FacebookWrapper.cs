namespace Quarro.Authentication.Facebook;

/// <summary>The access token of a person who is signed in to Facebook.</summary>
public sealed record FacebookAccessToken(string? TokenString, DateTime ExpirationTime, IReadOnlyList<string> Permissions, string? UserId, DateTime? LastRefresh)
{
    /// <summary>Omits the token, because this text may be logged.</summary>
    public override string ToString() => $"FacebookAccessToken of {UserId}";
}

public sealed record FacebookLoginResult(
    FacebookAccessToken? AccessToken, string? Error, IReadOnlyDictionary<string, object?>? ResultDictionary, string? RawResult, bool Cancelled)
{
    public override string ToString() => $"FacebookLoginResult: {(Cancelled ? "cancelled" : Error ?? AccessToken?.ToString())}";
}

/// <summary>The functions of Facebook's SDK that are needed for signing in.</summary>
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

    /// <summary>Initialises the SDK once. Later calls return the first call's task.</summary>
    public override Task Init(string? appId, string? clientToken)
    {
        if (init is not null) return init;

        var done = new TaskCompletionSource<bool>();
        init = done.Task;
        if (FB.IsInitialized) done.SetResult(true);
        else FB.Init(appId, () => done.TrySetResult(true));
        return init;
    }

    /// <summary>Returns the current token if the person is already signed in; otherwise shows the login screen.</summary>
    public override Task<FacebookLoginResult> Login(IReadOnlyList<string> permissions)
    {
        if (IsLoggedIn && CurrentAccessToken is { } token) return Task.FromResult(new FacebookLoginResult(token, null, null, null, false));

        var done = new TaskCompletionSource<FacebookLoginResult>();
        FB.LogInWithReadPermissions(permissions, result => done.TrySetResult(result));
        return done.Task;
    }

    public override void Logout() => FB.LogOut();
}

/// <summary>Simulates Facebook's SDK, which does not support desktops. Every login succeeds at once, unless <see cref="SimulatedLogin"/> is set.</summary>
public static class FB
{
    /// <summary>Returns the result of a login, in place of the login screen. If null, every login succeeds.</summary>
    public static Func<IReadOnlyList<string>, FacebookLoginResult>? SimulatedLogin { get; set; }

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
        var result = SimulatedLogin?.Invoke(permissions)
            ?? new(new("local-" + Environment.UserName, DateTime.MaxValue, permissions, Environment.UserName, null), null, null, null, false);
        CurrentAccessToken = result.AccessToken;
        callback(result);
    }

    public static void LogOut() => CurrentAccessToken = null;
}

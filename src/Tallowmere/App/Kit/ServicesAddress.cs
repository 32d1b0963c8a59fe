namespace Tallowmere.App.Kit;

/// <summary>Where the maker's services are, and how the game is known there.</summary>
public sealed record ServicesAddress(Uri Url, string AppId)
{
    /// <summary>How long a call waits for its answer.</summary>
    public TimeSpan Patience { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>The one that this computer names in TALLOWMERE_SERVICES and TALLOWMERE_APP_ID; null for local play.</summary>
    public static ServicesAddress? Configured =>
        Uri.TryCreate(Environment.GetEnvironmentVariable("TALLOWMERE_SERVICES"), UriKind.Absolute, out var url)
        && Environment.GetEnvironmentVariable("TALLOWMERE_APP_ID") is { Length: > 0 } appId ? new(url, appId) : null;
}

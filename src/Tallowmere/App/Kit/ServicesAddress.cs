using System.Net;

namespace Tallowmere.App.Kit;

/// <summary>Where the maker's services are, and how the game is known there.</summary>
public sealed record ServicesAddress(Uri Url, string AppId)
{
    /// <summary>How long a call waits for its answer.</summary>
    public TimeSpan Patience { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>Where their real-time channel is; null when they have none.</summary>
    public DnsEndPoint? Channel { get; init; }

    /// <summary>
    /// The one that this computer names in TALLOWMERE_SERVICES and TALLOWMERE_APP_ID, with the host and port of the channel in
    /// TALLOWMERE_CHANNEL; null for local play.
    /// </summary>
    public static ServicesAddress? Configured =>
        Uri.TryCreate(Environment.GetEnvironmentVariable("TALLOWMERE_SERVICES"), UriKind.Absolute, out var url)
        && Environment.GetEnvironmentVariable("TALLOWMERE_APP_ID") is { Length: > 0 } appId
            ? new(url, appId) { Channel = ReadChannel(Environment.GetEnvironmentVariable("TALLOWMERE_CHANNEL")) } : null;

    /// <summary>Reads "host:port"; null for anything else.</summary>
    public static DnsEndPoint? ReadChannel(string? text) =>
        Uri.TryCreate("tcp://" + text, UriKind.Absolute, out var place) && place is { Host.Length: > 0, Port: > 0 } ? new(place.Host, place.Port) : null;
}

using Quarro.Core.QLogger;
using Tallowmere.Backend;

namespace Tallowmere.App.Kit;

/// <summary>Where the maker's services are, and how the game is known there.</summary>
public sealed record ServicesAddress(Uri Url, string AppId)
{
    /// <summary>How long a call waits for its answer.</summary>
    public TimeSpan Patience { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>The host and port of their real-time channel, and its path for web sockets; null when they have none.</summary>
    public Uri? Channel { get; init; }

    /// <summary>What the address of their privacy portal begins with; null for the maker's own.</summary>
    public string? Portal { get; init; }

    /// <summary>
    /// Whether the game has started these services itself. They never delete an account at the player's wish, so when they do not know one,
    /// they have lost their database.
    /// </summary>
    public bool IsLocal { get; init; }

    /// <summary>One at which nobody answers.</summary>
    public static readonly ServicesAddress Nowhere = new(new("http://127.0.0.1:1/"), BackendServer.LocalAppId);

    /// <summary>
    /// The one that this computer names in TALLOWMERE_SERVICES and TALLOWMERE_APP_ID, with the channel in TALLOWMERE_CHANNEL ("host:port", or
    /// "host:port/path"); null for local play.
    /// </summary>
    public static ServicesAddress? Configured => Read(
        Environment.GetEnvironmentVariable("TALLOWMERE_SERVICES"), Environment.GetEnvironmentVariable("TALLOWMERE_APP_ID"), Environment.GetEnvironmentVariable("TALLOWMERE_CHANNEL"));

    /// <summary>Whoever names services does not want to play without them: of half an address nobody answers.</summary>
    internal static ServicesAddress? Read(string? services, string? appId, string? channel)
    {
        if (string.IsNullOrEmpty(services)) return null;
        if (Uri.TryCreate(services, UriKind.Absolute, out var url) && !string.IsNullOrEmpty(appId)) return new(url, appId) { Channel = ReadChannel(channel) };
        Log<ServicesAddress>.Error("The services are named by an address in TALLOWMERE_SERVICES and an id in TALLOWMERE_APP_ID, not by '{0}' and '{1}'.", LogText.Address(services), appId);
        return Nowhere;
    }

    /// <summary>Reads "host:port", with or without a path; null for anything else.</summary>
    public static Uri? ReadChannel(string? text) =>
        Uri.TryCreate("tcp://" + text, UriKind.Absolute, out var place) && place is { Host.Length: > 0, Port: > 0 } ? place : null;
}

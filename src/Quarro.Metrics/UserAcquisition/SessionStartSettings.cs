using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;

namespace Quarro.Metrics.UserAcquisition;

/// <summary>
/// Identifies the player and the game for which events are reported. If a value is missing or invalid, logs errors, and all properties keep
/// their defaults.
/// </summary>
public sealed class SessionStartSettings
{
    public SessionStartSettings(string? qid, string? gameId, TrackerEnvironment environment, string? gameBundleVersion)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(qid, "qid");
        checks.True(IsValidQID(qid), "IsValidQID(qid)");
        checks.NotNull(gameId, "gameId");
        checks.NotNull(gameBundleVersion, "gameBundleVersion");
        if (checks.IsSuccessful) (QID, GameID, Environment, GameBundleVersion) = (qid, gameId, environment, gameBundleVersion);
    }

    /// <summary>The player's id.</summary>
    public string? QID { get; }

    public string? GameID { get; }
    public TrackerEnvironment Environment { get; }
    public TrackerLogLevel LogLevel { get; private set; } = TrackerLogLevel.Info;

    /// <summary>The version of the game, by which updates are detected.</summary>
    public string? GameBundleVersion { get; }

    /// <summary>Whether the text is the id of a player: only certain ranges of numbers are used for players.</summary>
    public static bool IsValidQID(string? qid)
    {
        const long block = 10_000_000_000;
        if (long.TryParse(qid, out var id)) return id / block is >= 2 and <= 4 or >= 7 and <= 9999;

        Log<SessionStartSettings>.Error("Invalid QID.");
        return false;
    }

    public sealed class Builder(string? qid, string? gameId, TrackerEnvironment environment, string? gameBundleVersion)
    {
        public string? QID = qid;
        public string? GameID = gameId;
        public TrackerEnvironment Environment = environment;
        public TrackerLogLevel LogLevel = TrackerLogLevel.Info;
        public string? GameBundleVersion = gameBundleVersion;

        public SessionStartSettings Build() => new(QID, GameID, Environment, GameBundleVersion) { LogLevel = LogLevel };
    }
}

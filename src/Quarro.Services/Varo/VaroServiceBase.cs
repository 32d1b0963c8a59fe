using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Varo;

/// <summary>Which copy of the experiments to ask.</summary>
public enum VaroEnvironment { Production, Staging, Development }

/// <summary>Which variant of an experiment a player is to see, and what came of it.</summary>
public abstract class VaroServiceBase
{
    /// <inheritdoc cref="Assignments(IEnumerable{string}, Dictionary{string, string}, Qid?, VaroEnvironment, bool, string)"/>
    public abstract Task<AssignmentsResult> Assignments(
        IEnumerable<string> experiments, Dictionary<string, string>? attributes, Qid? user = null, string? clientIp = null);

    /// <param name="experiments">The names of the experiments.</param>
    /// <param name="attributes">What is known of the player and may decide.</param>
    /// <param name="user">Whom it is about, when the application itself asks; null for the signed-in player.</param>
    /// <param name="environment">Which copy of the experiments to ask.</param>
    /// <param name="includeGamewideExperiments">Whether to hear of those that were not named, too.</param>
    /// <param name="clientIp">Where the player is, when the request comes from elsewhere.</param>
    public abstract Task<AssignmentsResult> Assignments(
        IEnumerable<string> experiments, Dictionary<string, string>? attributes, Qid? user, VaroEnvironment environment, bool includeGamewideExperiments, string? clientIp);

    /// <inheritdoc cref="LogEvents(IEnumerable{VaroEvent}, Qid?, VaroEnvironment, string)"/>
    public abstract Task<LogEventsResult> LogEvents(IEnumerable<VaroEvent> events, Qid? user = null, string? clientIp = null);

    /// <summary>Tells what a player saw of experiments, or did.</summary>
    /// <inheritdoc cref="Assignments(IEnumerable{string}, Dictionary{string, string}, Qid?, VaroEnvironment, bool, string)"/>
    public abstract Task<LogEventsResult> LogEvents(IEnumerable<VaroEvent> events, Qid? user, VaroEnvironment environment, string? clientIp);
}

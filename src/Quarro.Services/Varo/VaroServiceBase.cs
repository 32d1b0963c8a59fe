using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Varo;

/// <summary>The environments, each of which has its own configuration of the experiments.</summary>
public enum VaroEnvironment { Production, Staging, Development }

/// <summary>The experiment service. Assigns variants of experiments to players, and records what players do with them.</summary>
public abstract class VaroServiceBase
{
    /// <inheritdoc cref="Assignments(IEnumerable{string}, Dictionary{string, string}, Qid?, VaroEnvironment, bool, string)"/>
    public abstract Task<AssignmentsResult> Assignments(
        IEnumerable<string> experiments, Dictionary<string, string>? attributes, Qid? user = null, string? clientIp = null);

    /// <param name="experiments">The names of the experiments.</param>
    /// <param name="attributes">Attributes of the player that may influence the assignment.</param>
    /// <param name="user">The user, if the application itself makes the request; null for the signed-in player.</param>
    /// <param name="environment">The environment whose experiments are used.</param>
    /// <param name="includeGamewideExperiments">Whether to return the assignments of experiments that apply to the whole game, too.</param>
    /// <param name="clientIp">The player's IP address, if the request does not come from the player's device.</param>
    public abstract Task<AssignmentsResult> Assignments(
        IEnumerable<string> experiments, Dictionary<string, string>? attributes, Qid? user, VaroEnvironment environment, bool includeGamewideExperiments, string? clientIp);

    /// <inheritdoc cref="LogEvents(IEnumerable{VaroEvent}, Qid?, VaroEnvironment, string)"/>
    public abstract Task<LogEventsResult> LogEvents(IEnumerable<VaroEvent> events, Qid? user = null, string? clientIp = null);

    /// <summary>Records what a player saw or did in experiments.</summary>
    /// <inheritdoc cref="Assignments(IEnumerable{string}, Dictionary{string, string}, Qid?, VaroEnvironment, bool, string)"/>
    public abstract Task<LogEventsResult> LogEvents(IEnumerable<VaroEvent> events, Qid? user, VaroEnvironment environment, string? clientIp);
}

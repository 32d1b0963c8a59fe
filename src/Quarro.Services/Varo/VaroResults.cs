using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Varo;

/// <summary>The variant of an experiment that a player was assigned.</summary>
public sealed class VaroAssignmentResult : Result<AssignmentError>
{
    public VaroAssignmentResult(string experiment, string variant, Dictionary<string, string> variables, string? payload)
    {
        var checks = new MultiPreconditions();
        checks.True(!string.IsNullOrEmpty(experiment), "!string.IsNullOrEmpty(experiment)");
        checks.True(!string.IsNullOrEmpty(variant), "!string.IsNullOrEmpty(variant)");
        checks.True(payload is not "", "payload != String.Empty");
        checks.NotNull(variables, "variables");
        if (checks.IsSuccessful) (Experiment, Variant, Variables, Payload) = (experiment, variant, variables, payload);
    }

    public VaroAssignmentResult(ErrorInfo<AssignmentError> error) : base(error) { }

    public string? Experiment { get; }
    public string? Variant { get; }

    /// <summary>The values that the variant sets, by name.</summary>
    public Dictionary<string, string>? Variables { get; }

    /// <summary>A text that each <see cref="VaroEvent"/> of the experiment has to contain. Null if the service wants no events.</summary>
    public string? Payload { get; }
}

public sealed class AssignmentsResult : Result<VaroServiceError>
{
    public AssignmentsResult(Dictionary<string, VaroAssignmentResult> assignments) => Assignments = assignments;
    public AssignmentsResult(ErrorInfo<VaroServiceError> error) : base(error) { }

    /// <summary>The assignments by the name of the experiment. Null if the request failed.</summary>
    public Dictionary<string, VaroAssignmentResult>? Assignments { get; }
}

public sealed class LogEventsResult : Result<VaroServiceError>
{
    public LogEventsResult(Dictionary<string, Result<LogEventError>> loggedEvents) => LoggedEvents = loggedEvents;
    public LogEventsResult(ErrorInfo<VaroServiceError> error) : base(error) { }

    /// <summary>The results by the name of the experiment. If an experiment had several events, only the last result is kept. Null if the request failed.</summary>
    public Dictionary<string, Result<LogEventError>>? LoggedEvents { get; }
}

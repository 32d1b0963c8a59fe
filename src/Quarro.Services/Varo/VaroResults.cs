using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Varo;

/// <summary>The variant of one experiment that a player is to see.</summary>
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

    /// <summary>What the variant sets.</summary>
    public Dictionary<string, string>? Variables { get; }

    /// <summary>To be sent back with each <see cref="VaroEvent"/> of the experiment. Null when the service wants no events.</summary>
    public string? Payload { get; }
}

public sealed class AssignmentsResult : Result<VaroServiceError>
{
    public AssignmentsResult(Dictionary<string, VaroAssignmentResult> assignments) => Assignments = assignments;
    public AssignmentsResult(ErrorInfo<VaroServiceError> error) : base(error) { }

    /// <summary>By the name of the experiment. Null for a failure.</summary>
    public Dictionary<string, VaroAssignmentResult>? Assignments { get; }
}

public sealed class LogEventsResult : Result<VaroServiceError>
{
    public LogEventsResult(Dictionary<string, Result<LogEventError>> loggedEvents) => LoggedEvents = loggedEvents;
    public LogEventsResult(ErrorInfo<VaroServiceError> error) : base(error) { }

    /// <summary>By the name of the experiment: of several events in one, the last counts. Null for a failure.</summary>
    public Dictionary<string, Result<LogEventError>>? LoggedEvents { get; }
}

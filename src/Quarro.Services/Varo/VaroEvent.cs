using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Varo;

/// <summary>Whether the player has seen a variant, or has done what the experiment measures.</summary>
public enum VaroEventType { View, Result }

/// <summary>Reports what a player saw or did in an experiment. The payload is the one of the <see cref="VaroAssignmentResult"/>.</summary>
public sealed class VaroEvent
{
    public VaroEvent(string experiment, VaroEventType type, string payload, Dictionary<string, string>? attributes)
    {
        var checks = new MultiPreconditions();
        checks.True(!string.IsNullOrEmpty(experiment), "!string.IsNullOrEmpty(experiment)");
        checks.True(!string.IsNullOrEmpty(payload), "!string.IsNullOrEmpty(payload)");
        if (checks.IsSuccessful) (Experiment, Type, Payload, Attributes) = (experiment, type, payload, attributes);
    }

    public string? Experiment { get; }
    public VaroEventType Type { get; }
    public string? Payload { get; }
    public Dictionary<string, string>? Attributes { get; }
}

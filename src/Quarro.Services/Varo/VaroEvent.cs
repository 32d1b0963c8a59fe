using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Varo;

/// <summary>Whether a player has seen a variant, or done what the experiment hopes for.</summary>
public enum VaroEventType { View, Result }

/// <summary>Something that a player saw or did in an experiment. It needs the payload that came with the assignment.</summary>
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

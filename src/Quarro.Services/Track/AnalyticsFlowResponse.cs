/*
 * Carries the two settings as a value: instances with equal settings are equal and share a hash
 * code, in which a null flow counts as 0, and ToString leaves a null flow out.
 */
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <summary>The settings that the tracking service has for an app.</summary>
public class AnalyticsFlowResponse : DataObject
{
    public string? AnalyticsFlow { get; set; }
    public bool IsSandbox { get; set; }

    public override string ToString() => $"{(AnalyticsFlow is null ? "" : $"AnalyticsFlow = {AnalyticsFlow}, ")}IsSandbox = {IsSandbox}";

    public override bool Equals(object? obj) => obj is AnalyticsFlowResponse other && AnalyticsFlow == other.AnalyticsFlow && IsSandbox == other.IsSandbox;

    public override int GetHashCode() => RotateBits(AnalyticsFlow?.GetHashCode() ?? 0, 2) ^ RotateBits(IsSandbox.GetHashCode(), 2);
}

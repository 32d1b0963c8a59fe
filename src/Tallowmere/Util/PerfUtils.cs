using System.Diagnostics.Metrics;

namespace Tallowmere.Util;

/// <summary>Histograms of durations in milliseconds, by name. The diagnostic tools of .NET can show them while the game runs.</summary>
public static class PerfUtils
{
    static readonly Meter profiler = new("Tallowmere");
    static readonly Dictionary<string, Histogram<double>> samplers = [];

    public static Histogram<double> GetSampler(string label)
    {
        if (!samplers.TryGetValue(label, out var sampler)) samplers[label] = sampler = profiler.CreateHistogram<double>(label, "ms");
        return sampler;
    }
}

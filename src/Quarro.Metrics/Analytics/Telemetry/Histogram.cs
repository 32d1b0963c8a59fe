namespace Quarro.Metrics.Analytics;

/// <summary>
/// Evaluates histograms whose buckets count durations. The classes that fill them halve all counts when a bucket is full, which keeps the
/// proportions.
/// </summary>
static class Histogram
{
    /// <summary>The names of the reported values: the average, the <see cref="Percentiles"/> and the maximum.</summary>
    public static readonly string[] Names = ["average", "p50", "p90", "p95", "p99", "p100"];

    static readonly int[] percents = [50, 90, 95, 99];

    public static int Count(ushort[] buckets)
    {
        var count = 0;
        foreach (var bucket in buckets) count += bucket;
        return count;
    }

    /// <summary>Returns the buckets that contain the percentiles.</summary>
    /// <param name="offset">A number that is added to the rank of each percentile.</param>
    public static int[] Percentiles(ushort[] buckets, int offset)
    {
        long count = Count(buckets);
        return Array.ConvertAll(percents, percent => BucketOf(buckets, (int)Math.Max(1, count * percent / 100 + offset)));
    }

    /// <param name="rank">The position of a sample in ascending order, starting at 1.</param>
    static int BucketOf(ushort[] buckets, int rank)
    {
        var bucket = 0;
        while ((rank -= buckets[bucket]) > 0) bucket++;
        return bucket;
    }
}

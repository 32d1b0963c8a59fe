namespace Quarro.Metrics.Analytics;

/// <summary>How often something took how long. A full bucket halves all of them, so that the shape stays.</summary>
static class Histogram
{
    /// <summary>The names of <see cref="Percentiles"/>, between the average and the longest.</summary>
    public static readonly string[] Names = ["average", "p50", "p90", "p95", "p99", "p100"];

    static readonly int[] percents = [50, 90, 95, 99];

    public static int Count(ushort[] buckets)
    {
        var count = 0;
        foreach (var bucket in buckets) count += bucket;
        return count;
    }

    /// <summary>The buckets in which the percentiles lie.</summary>
    /// <param name="offset">How many samples beyond the named part of all a percentile is.</param>
    public static int[] Percentiles(ushort[] buckets, int offset)
    {
        long count = Count(buckets);
        return Array.ConvertAll(percents, percent => BucketOf(buckets, (int)Math.Max(1, count * percent / 100 + offset)));
    }

    /// <param name="rank">1 for the shortest sample.</param>
    static int BucketOf(ushort[] buckets, int rank)
    {
        var bucket = 0;
        while ((rank -= buckets[bucket]) > 0) bucket++;
        return bucket;
    }
}

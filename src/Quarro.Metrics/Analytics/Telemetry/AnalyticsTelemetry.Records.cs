namespace Quarro.Metrics.Analytics;

public sealed partial class AnalyticsTelemetry
{
    /// <summary>The data by which measurements are grouped. Groups are sent in the order of their keys.</summary>
    readonly record struct Key(GamePhase Phase, string UserData, string Name, string NameUserData) : IComparable<Key>
    {
        public int CompareTo(Key other) =>
            Phase != other.Phase ? Phase.CompareTo(other.Phase)
            : Compare(UserData, other.UserData) is not 0 and var byData ? byData
            : Compare(Name, other.Name) is not 0 and var byName ? byName
            : Compare(NameUserData, other.NameUserData);

        static int Compare(string a, string b) => string.Compare(a, b, StringComparison.CurrentCulture);
    }

    /// <summary>An operation that has begun, with its start time.</summary>
    class Begun(Key key, TimeSpan beginTime)
    {
        public Key Key { get; } = key;
        public TimeSpan BeginTime { get; } = beginTime;
    }

    /// <summary>A recorded event that has begun. Its duration excludes pauses of the game.</summary>
    sealed class BegunEvent(Key key, TimeSpan beginTime) : Begun(key, beginTime)
    {
        TimeSpan backgroundedDuration;
        TimeSpan pausedAt = beginTime;   // because it may begin during a pause

        public void RecordAppPausedTime(TimeSpan now) => pausedAt = now;
        public void RecordAppResumedTime(TimeSpan now) => backgroundedDuration += now - pausedAt;
        public TimeSpan GetDuration(TimeSpan endedTime) => endedTime - BeginTime - backgroundedDuration;
    }

    /// <summary>A histogram of durations, with the sum of the durations in each bucket.</summary>
    sealed class Samples(int buckets)
    {
        public readonly ushort[] Buckets = new ushort[buckets];
        public readonly float[] TotalPerBucket = new float[buckets];
        public float MaxTime;

        public void Add(int bucket, float milliseconds)
        {
            MaxTime = Math.Max(MaxTime, milliseconds);
            if (Buckets[bucket] == ushort.MaxValue)
                for (var i = 0; i < Buckets.Length; i++) (Buckets[i], TotalPerBucket[i]) = ((ushort)(Buckets[i] >> 1), TotalPerBucket[i] / 2);
            Buckets[bucket]++;
            TotalPerBucket[bucket] += milliseconds;
        }

        public float AverageOf(int bucket) => TotalPerBucket[bucket] / Buckets[bucket];

        public void Clear()
        {
            Array.Clear(Buckets);
            Array.Clear(TotalPerBucket);
            MaxTime = 0;
        }
    }
}

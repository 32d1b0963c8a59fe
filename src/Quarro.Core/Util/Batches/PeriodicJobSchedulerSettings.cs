using Quarro.Core.ErrorHandling;

namespace Quarro.Core.Util;

/// <summary>Created by a <see cref="Builder"/>, which rejects intervals of zero or less.</summary>
public class PeriodicJobSchedulerSettings
{
    PeriodicJobSchedulerSettings() { }

    public TimeSpan Interval { get; set; }

    public class Builder
    {
        public Builder() { }

        public Builder(PeriodicJobSchedulerSettings settings) => Interval = settings.Interval;

        public TimeSpan Interval { get; set; } = TimeSpan.FromSeconds(60);

        public PeriodicJobSchedulerSettings? Build() =>
            Preconditions.True(Interval > TimeSpan.Zero, "Interval > TimeSpan.Zero") ? new() { Interval = Interval } : null;
    }
}

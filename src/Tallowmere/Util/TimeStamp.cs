/*
 * Stores a moment as one signed count of ticks, negative before 1970, on which comparison,
 * equality and hashing work directly. Dates are converted to UTC before the epoch is subtracted,
 * and calendar values and text are produced by converting back with ToDateTime. The stored range
 * is wider than that of DateTime, so those members throw for values such as MaxValue, while the
 * tick-based ones still work.
 */
using System.Globalization;
using Newtonsoft.Json;
using Tallowmere.Util.Json;

namespace Tallowmere.Util;

/// <summary>A point in time, in ticks of 100 ns since 1970-01-01 00:00:00 UTC. Its total seconds are the Unix time.</summary>
[JsonConverter(typeof(TimeStampJsonConverter))]
public readonly struct TimeStamp(long ticks) : IComparable<TimeStamp>, IEquatable<TimeStamp>
{
    public const long TicksPerMillisecond = 10_000;
    public const long TicksPerSecond = 1000 * TicksPerMillisecond;
    public const long TicksPerMinute = 60 * TicksPerSecond;
    public const long TicksPerHour = 60 * TicksPerMinute;
    public const long TicksPerDay = 24 * TicksPerHour;

    public const double MillisecondsPerTick = 0.0001;
    public const double SecondsPerTick = 1e-07;
    public const double MinutesPerTick = 1.6666666666666667e-09;
    public const double HoursPerTick = 2.7777777777777777e-11;
    public const double DaysPerTick = 1.1574074074074074e-12;

    public const int MillisPerSecond = 1000;
    public const int MillisPerMinute = 60 * MillisPerSecond;
    public const int MillisPerHour = 60 * MillisPerMinute;
    public const int MillisPerDay = 24 * MillisPerHour;

    /// <summary>
    /// The division drops the remainder, so a whole number of milliseconds within these limits can
    /// be multiplied by TicksPerMillisecond without overflowing a long.
    /// </summary>
    public const long MaxMilliSeconds = long.MaxValue / TicksPerMillisecond;
    public const long MinMilliSeconds = long.MinValue / TicksPerMillisecond;

    /// <summary>
    /// The seven decimals show single ticks, so Parse restores exactly the value that was written.
    /// </summary>
    public const string DefaultFormat = "yyyy-MM-dd HH:mm:ss.fffffff";

    public static readonly DateTime EpochTime = DateTime.UnixEpoch;
    /// <summary>
    /// Keeps the default value of the struct, zero ticks, which is the epoch itself.
    /// </summary>
    public static readonly TimeStamp Zero;
    public static readonly TimeStamp MaxValue = new(long.MaxValue);
    public static readonly TimeStamp MinValue = new(long.MinValue);

    readonly long ticks = ticks;

    /// <summary>
    /// The span is taken as the time since the epoch.
    /// </summary>
    public TimeStamp(TimeSpan time) : this(time.Ticks) { }

    public TimeStamp(TimeStamp time) : this(time.ticks) { }

    /// <summary>Converts a date. One that is not marked as UTC is treated as local time.</summary>
    public TimeStamp(DateTime time) : this((time.ToUniversalTime() - EpochTime).Ticks) { }

    /// <summary>The clock of <see cref="Now"/>. Tests replace it, which also makes random generators that are seeded with the time repeatable.</summary>
    public static TimeProvider Clock { get; set; } = TimeProvider.System;

    /// <summary>
    /// The clock's time is already marked as UTC, so the constructor does not shift it.
    /// </summary>
    public static TimeStamp Now => new(Clock.GetUtcNow().UtcDateTime);

    public long Ticks => this.ticks;

    /// <summary>
    /// Whole days since the epoch, not the day of a month. This and the next four properties split
    /// the ticks into parts: 90 minutes after the epoch gives 0 days, 1 hour and 30 minutes.
    /// Division truncates towards zero, so 90 minutes before it gives -1 hour and -30 minutes,
    /// whereas TimeOfDay gives 22:30.
    /// </summary>
    public int Days => (int)(this.ticks / TicksPerDay);
    public int Hours => (int)(this.ticks / TicksPerHour % 24);
    public int Minutes => (int)(this.ticks / TicksPerMinute % 60);
    public int Seconds => (int)(this.ticks / TicksPerSecond % 60);
    public int Milliseconds => (int)(this.ticks / TicksPerMillisecond % 1000);

    /// <summary>
    /// The totals are the whole time in one unit, with fractions: 15,000,000 ticks are 1.5 seconds.
    /// A double holds integers exactly only up to 2^53, about 28.5 years in ticks, so use Ticks
    /// where later times must be exact.
    /// </summary>
    public double TotalDays => this.ticks * DaysPerTick;
    public double TotalHours => this.ticks * HoursPerTick;
    public double TotalMinutes => this.ticks * MinutesPerTick;
    public double TotalSeconds => this.ticks * SecondsPerTick;
    /// <summary>
    /// Limited because the extreme tick counts give a fraction more than the whole-millisecond
    /// limits.
    /// </summary>
    public double TotalMilliseconds => Math.Clamp(this.ticks * MillisecondsPerTick, MinMilliSeconds, MaxMilliSeconds);

    public DayOfWeek DayOfWeek => ToDateTime().DayOfWeek;
    public int DayOfYear => ToDateTime().DayOfYear;
    public int Year => ToDateTime().Year;
    public TimeSpan TimeOfDay => ToDateTime().TimeOfDay;

    /// <summary>The week of the year. Weeks start on Monday, and week 1 contains 1 January.</summary>
    public int WeekNumber =>
        CultureInfo.InvariantCulture.Calendar.GetWeekOfYear(ToDateTime(), CalendarWeekRule.FirstDay, DayOfWeek.Monday);

    /// <summary>Parses a date, which is in UTC unless the text contains another time zone.</summary>
    public static TimeStamp Parse(string value) =>
        new(DateTime.Parse(value, CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal));

    /// <summary>
    /// Null or unreadable text gives false and Zero. Zero is also the result for the epoch's own
    /// date, so only the return value tells them apart.
    /// </summary>
    public static bool TryParse(string? value, out TimeStamp time)
    {
        var read = DateTime.TryParse(value, CultureInfo.InvariantCulture,
            DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal, out var date);
        time = read ? new(date) : Zero;
        return read;
    }

    /// <summary>Converts to a date in UTC. Throws for a time outside the years 1 to 9999.</summary>
    public DateTime ToDateTime() => EpochTime + new TimeSpan(this.ticks);

    /// <summary>
    /// TimeSpan does the arithmetic here and in the next method, so a result outside the range of a
    /// long throws an OverflowException.
    /// </summary>
    public TimeStamp Add(TimeSpan time) => new(new TimeSpan(this.ticks).Add(time));
    public TimeStamp Subtract(TimeSpan time) => new(new TimeSpan(this.ticks).Subtract(time));
    /// <summary>
    /// Unlike the two methods above, this wraps around on overflow instead of throwing: MaxValue
    /// minus MinValue gives -1 tick.
    /// </summary>
    public TimeSpan Subtract(TimeStamp time) => new(unchecked(this.ticks - time.ticks));

    public int CompareTo(TimeStamp other) => this.ticks.CompareTo(other.ticks);
    public bool Equals(TimeStamp other) => this.ticks == other.ticks;
    public override bool Equals(object? obj) => obj is TimeStamp other && Equals(other);
    public override int GetHashCode() => this.ticks.GetHashCode();

    public override string ToString() => ToString(DefaultFormat, CultureInfo.InvariantCulture);
    public string ToString(string format) => ToString(format, CultureInfo.InvariantCulture);
    public string ToString(string format, IFormatProvider provider) => ToDateTime().ToString(format, provider);

    public static TimeStamp operator +(TimeStamp time, TimeSpan span) => time.Add(span);
    public static TimeStamp operator -(TimeStamp time, TimeSpan span) => time.Subtract(span);
    public static TimeSpan operator -(TimeStamp a, TimeStamp b) => a.Subtract(b);
    public static bool operator ==(TimeStamp a, TimeStamp b) => a.ticks == b.ticks;
    public static bool operator !=(TimeStamp a, TimeStamp b) => a.ticks != b.ticks;
    public static bool operator <(TimeStamp a, TimeStamp b) => a.ticks < b.ticks;
    public static bool operator <=(TimeStamp a, TimeStamp b) => a.ticks <= b.ticks;
    public static bool operator >(TimeStamp a, TimeStamp b) => a.ticks > b.ticks;
    public static bool operator >=(TimeStamp a, TimeStamp b) => a.ticks >= b.ticks;
}

using System.Globalization;
using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Common;

/// <summary>A player's id in one app, greater than 0. Invalid texts and numbers are logged and become 0.</summary>
public readonly struct Pid : IEquatable<Pid>, IComparable<Pid>
{
    readonly long pid;

    public Pid(long pid) => this.pid = Preconditions.True(pid > 0, "pid > 0") ? pid : 0;

    public Pid(string? pid)
    {
        var parsed = long.TryParse(pid, NumberStyles.Integer, CultureInfo.InvariantCulture, out var value);
        this.pid = Preconditions.True(parsed, "unable to parse '{0}' as long", pid) ? new Pid(value).pid : 0;
    }

    public static Pid FromQid(Qid qid) => new(qid.Value);

    public long Value => pid;

    /// <summary>Returns the user id with the same number.</summary>
    public Qid ToQid() => new(Value);

    public int CompareTo(Pid other) => pid.CompareTo(other.pid);
    public bool Equals(Pid other) => pid == other.pid;
    public override bool Equals(object? obj) => obj is Pid other && Equals(other);
    public override int GetHashCode() => pid.GetHashCode();
    public override string ToString() => pid.ToString(CultureInfo.InvariantCulture);

    public static bool operator ==(Pid a, Pid b) => a.pid == b.pid;
    public static bool operator !=(Pid a, Pid b) => a.pid != b.pid;
}

/// <summary>A player, and the network through which the player is known.</summary>
public readonly struct PidInfo(Snid snid, Pid playerId)
{
    public Snid Snid { get; } = snid;
    public Pid PlayerId { get; } = playerId;

    public override string ToString() => $"snid = {Snid}, pid = {PlayerId}";
}

using System.Globalization;
using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Common;

/// <summary>A user's id at the maker's services, greater than 0. Invalid texts and numbers are logged and become 0.</summary>
public readonly struct Qid : IEquatable<Qid>, IComparable<Qid>
{
    readonly long qid;

    public Qid(long qid) => this.qid = Preconditions.True(qid > 0, "qid > 0") ? qid : 0;

    public Qid(string? qid)
    {
        var parsed = long.TryParse(qid, NumberStyles.Integer, CultureInfo.InvariantCulture, out var value);
        this.qid = Preconditions.True(parsed, "unable to parse '{0}' as long", qid) ? new Qid(value).qid : 0;
    }

    public long Value => qid;

    public int CompareTo(Qid other) => qid.CompareTo(other.qid);
    public bool Equals(Qid other) => qid == other.qid;
    public override bool Equals(object? obj) => obj is Qid other && Equals(other);
    public override int GetHashCode() => qid.GetHashCode();
    public override string ToString() => qid.ToString(CultureInfo.InvariantCulture);

    public static bool operator ==(Qid a, Qid b) => a.qid == b.qid;
    public static bool operator !=(Qid a, Qid b) => a.qid != b.qid;
}

/// <summary>A user, and the network through which the user is known.</summary>
public readonly struct QidInfo(Snid snid, Qid qid)
{
    public Snid Snid { get; } = snid;
    public Qid Qid { get; } = qid;

    public override string ToString() => $"snid = {Snid}, qid = {Qid}";
}

/*
 * Wraps an id text in a value type whose constructor turns null, empty, "0" and "1" into the unset
 * id, which equals default(Snuid). Comparison, hash and text work on that one nullable string.
 */
using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Common;

/// <summary>A user's id on a social network. An invalid text is logged, and the id is then not set.</summary>
public readonly struct Snuid : IEquatable<Snuid>, IComparable<Snuid>
{
    readonly string? snuid;

    public Snuid(string? snuid)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(snuid, "snuid");
        checks.True(snuid != "0", "'0' is invalid Snuid");
        checks.True(snuid != "1", "'1' is invalid Snuid");
        this.snuid = checks.IsSuccessful ? snuid : null;
    }

    /// <summary>
    /// Ordinal order goes by character codes, so "10" comes before "9", and an unset id comes
    /// before a set one.
    /// </summary>
    public int CompareTo(Snuid other) => string.CompareOrdinal(snuid, other.snuid);
    public bool Equals(Snuid other) => snuid == other.snuid;
    public override bool Equals(object? obj) => obj is Snuid other && Equals(other);
    public override int GetHashCode() => snuid?.GetHashCode() ?? 0;
    public override string ToString() => snuid ?? "not set";

    public static bool operator ==(Snuid a, Snuid b) => a.snuid == b.snuid;
    public static bool operator !=(Snuid a, Snuid b) => a.snuid != b.snuid;
}

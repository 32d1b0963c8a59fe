namespace Quarro.Core.Util;

/// <summary>A type with only one value, for results without a value.</summary>
public readonly struct Unit : IEquatable<Unit>, IComparable<Unit>, IComparable
{
    public bool Equals(Unit other) => true;

    public override bool Equals(object? obj) => obj is Unit;

    public override int GetHashCode() => 0;

    public int CompareTo(Unit other) => 0;

    public int CompareTo(object? other) => other switch
    {
        null => 1,
        Unit => 0,
        _ => throw new ArgumentException("Argument other must be a Unit", nameof(other)),
    };

    public override string ToString() => "()";

    public static bool operator ==(Unit left, Unit right) => true;
    public static bool operator !=(Unit left, Unit right) => false;
    public static bool operator <(Unit left, Unit right) => false;
    public static bool operator >(Unit left, Unit right) => false;
    public static bool operator <=(Unit left, Unit right) => true;
    public static bool operator >=(Unit left, Unit right) => true;
}

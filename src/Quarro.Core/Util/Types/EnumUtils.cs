using System.Collections;
using System.Globalization;

namespace Quarro.Core.Util;

/// <summary>Splits values of flag enumerations into their members.</summary>
public static class EnumUtils
{
    /// <summary>
    /// Returns the declared members that a value contains, lowest first: single bits and, if requested, the zero member and members that
    /// combine several bits.
    /// </summary>
    public static IEnumerable<Enum> GetFlags(Enum value, bool includeZero, bool includeUnions)
    {
        var bits = BitsOf(value);
        foreach (Enum member in includeUnions ? Members(value) : GetFlagsIndividual(value))
        {
            var memberBits = BitsOf(member);
            if ((memberBits & bits) == memberBits && (memberBits != 0 || includeZero)) yield return member;
        }
    }

    static IEnumerable GetFlagsIndividual(Enum value)
    {
        foreach (Enum member in Members(value))
            if (BitsOf(member) is var bits && (bits & (bits - 1)) == 0) yield return member;
    }

    // Returns the members in ascending order of their unsigned values. A value with several names is included once for each.
    static Array Members(Enum value) => Enum.GetValues(value.GetType());

    /// <summary>Throws for a negative value, which is not a set of flags.</summary>
    static ulong BitsOf(Enum value) => Convert.ToUInt64(value, CultureInfo.InvariantCulture);
}

using System.Collections;
using System.Globalization;

namespace Quarro.Core.Util;

/// <summary>Takes values of flag enumerations apart.</summary>
public static class EnumUtils
{
    /// <summary>
    /// The declared members that a value contains, lowest first: single bits and, if asked for, the zero member and the
    /// members that join several bits.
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

    // In ascending order of their unsigned value; once for each name.
    static Array Members(Enum value) => Enum.GetValues(value.GetType());

    /// <summary>Fails for a negative value, which is no set of flags.</summary>
    static ulong BitsOf(Enum value) => Convert.ToUInt64(value, CultureInfo.InvariantCulture);
}

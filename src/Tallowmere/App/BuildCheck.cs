using System.Globalization;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Tallowmere.App;

/// <summary>Compares this build's version with the lowest one that may play.</summary>
public static class BuildCheck
{
    /// <summary>Returns why a build may not play, or null if it may. Versions with different numbers of parts are accepted.</summary>
    /// <param name="build">The build's version: numbers separated by dots.</param>
    /// <param name="lowest">The lowest version that may play; null, empty or "0.0.0" accepts all.</param>
    public static ErrorInfo? Refuse(string build, string? lowest)
    {
        if (lowest is null or "" or "0.0.0") return Accept("no lowest ver or ver is 0.0.0");
        if (build == lowest) return Accept("lowest ver matches current ver");

        var (ours, theirs) = (build.Split('.'), lowest.Split('.'));
        if (ours.Length != theirs.Length) return Accept("Mismatch in versioning schema");

        foreach (var (own, other) in ours.Zip(theirs))
        {
            if (!TryRead(own, out var b) || !TryRead(other, out var l)) continue;
            Log<AppManager>.Warn(b > l ? "{0} is higher than {1}" : b < l ? "{0} is lower than {1}" : "{0} is equal to {1}", own, other);
            if (b > l) return null;
            if (b < l) return new(null, $"This version: {build} - Lowest acceptable {lowest}");
        }
        return null;
    }

    /// <summary>Logs why a build may play, and returns null.</summary>
    static ErrorInfo? Accept(string why)
    {
        Log<AppManager>.Warn(why);
        return null;
    }

    static bool TryRead(string part, out int number) => int.TryParse(part, NumberStyles.Integer, CultureInfo.InvariantCulture, out number);
}

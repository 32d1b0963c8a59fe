using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Common;

/// <summary>Names that come from content or players, on their way into the path of a request.</summary>
public static class PathPart
{
    /// <summary>Whether a name, once escaped, can stand in a path without leading elsewhere. One that cannot is logged.</summary>
    /// <param name="what">What the log calls it.</param>
    public static bool IsUsable(string? name, string what) => Preconditions.False(name is null or "" or "." or "..", "{0} cannot be '{1}'", what, name);
}

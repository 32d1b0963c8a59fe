using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Common;

/// <summary>Checks names from content or players before they are put into the path of a request.</summary>
public static class PathPart
{
    /// <summary>Returns whether the escaped name can be a segment of a path. Logs and refuses empty names and "." and "..", which would change the path.</summary>
    /// <param name="what">The kind of name, for the log.</param>
    public static bool IsUsable(string? name, string what) => Preconditions.False(name is null or "" or "." or "..", "{0} cannot be '{1}'", what, name);
}

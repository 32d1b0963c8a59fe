using System.Diagnostics.CodeAnalysis;

namespace Vessel;

/// <summary>Something that can be destroyed while others still hold a reference to it.</summary>
public interface IMortal
{
    /// <summary>Whether it is gone. Whoever holds a reference treats it as absent from then on.</summary>
    bool IsDestroyed { get; }
}

/// <summary>The one test for "is it there?": neither null nor destroyed.</summary>
public static class Existence
{
    /// <summary>False for null and for a destroyed object or component, also when it is seen through an interface.</summary>
    public static bool Exists([NotNullWhen(true)] this object? item) =>
        item is not null && item is not IMortal { IsDestroyed: true };

    /// <summary>The item itself, or null when it is gone; for use with <c>?.</c> and <c>??</c>.</summary>
    public static T? OrNull<T>(this T? item) where T : class => item.Exists() ? item : null;
}

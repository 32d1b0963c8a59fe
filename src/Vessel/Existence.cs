using System.Diagnostics.CodeAnalysis;

namespace Vessel;

/// <summary>An object that can be destroyed while other objects still refer to it.</summary>
public interface IDestroyable
{
    /// <summary>Whether the object was destroyed. References to it must be treated like null from then on.</summary>
    bool IsDestroyed { get; }
}

/// <summary>Treats references to destroyed objects like null.</summary>
public static class Existence
{
    /// <summary>Returns false for null and for a destroyed object or component, also if the variable has the type of an interface.</summary>
    public static bool Exists([NotNullWhen(true)] this object? item) =>
        item is not null && item is not IDestroyable { IsDestroyed: true };

    /// <summary>Returns the item, or null if it was destroyed; for use with <c>?.</c> and <c>??</c>.</summary>
    public static T? OrNull<T>(this T? item) where T : class => item.Exists() ? item : null;
}

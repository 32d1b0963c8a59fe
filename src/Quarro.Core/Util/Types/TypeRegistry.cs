using System.Collections.Concurrent;
using System.Diagnostics.CodeAnalysis;
using System.Reflection;

namespace Quarro.Core.Util;

/// <summary>
/// The optional parts of the program, which are looked up by the full name of their type. The project that contains such a part registers
/// it at start-up, before its first use. Failed look-ups are not cached.
/// </summary>
public static class TypeRegistry
{
    static readonly ConcurrentDictionary<string, Type> types = new();

    public static void Register<T>() => Register(typeof(T));

    /// <summary>Registers a type. This overload also accepts static classes, whose methods are looked up by name.</summary>
    public static void Register(Type type) => types[type.FullName!] = type;

    /// <summary>
    /// Creates an object of the named type. Returns false if the type is not registered, or the object cannot be created as a <typeparamref
    /// name="T"/>.
    /// </summary>
    public static bool TryCreate<T>(string typeName, [NotNullWhen(true)] out T? result, params object?[]? args)
    {
        result = default;
        if (!types.TryGetValue(typeName, out var type)) return false;
        try
        {
            if (Activator.CreateInstance(type, args) is not T made) return false;
            result = made;
            return true;
        }
        catch (Exception) { return false; }   // the caller has a fallback, and logs that itself
    }

    /// <summary>Returns the public method of that name, or null. Throws if it is overloaded.</summary>
    public static MethodInfo? FindOperation(string typeName, string operation) =>
        types.TryGetValue(typeName, out var type) ? type.GetMethod(operation) : null;
}

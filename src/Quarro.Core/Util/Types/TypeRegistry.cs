using System.Collections.Concurrent;
using System.Diagnostics.CodeAnalysis;
using System.Reflection;

namespace Quarro.Core.Util;

/// <summary>
/// The optional parts of the program, found by the full name of their type. Whoever brings such a part registers it at
/// start-up, before it is asked for; a search that found nothing finds it as soon as it is there.
/// </summary>
public static class TypeRegistry
{
    static readonly ConcurrentDictionary<string, Type> types = new();

    public static void Register<T>() => Register(typeof(T));

    /// <summary>For static classes, whose operations are looked up by name.</summary>
    public static void Register(Type type) => types[type.FullName!] = type;

    /// <summary>Makes a new object of the named type. False when there is none, or when it cannot be made as a T.</summary>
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
        catch (Exception) { return false; }   // the caller has a substitute, and says so in its own words
    }

    /// <summary>The public operation of that name. Fails when several share it.</summary>
    public static MethodInfo? FindOperation(string typeName, string operation) =>
        types.TryGetValue(typeName, out var type) ? type.GetMethod(operation) : null;
}

/*
 * Looks up members and generic arguments along the inheritance chain, and wraps properties and
 * fields in delegates. The searches go through Ancestry, which yields the type itself first and
 * then each base class, so the most derived match wins. Interfaces are not part of that chain:
 * List<int> does not count as a subclass of IEnumerable<>.
 */
using System.Reflection;

namespace Tallowmere.Util;

/// <summary>Reflection helpers that also search all base types of a type.</summary>
public static class ReflectionUtils
{
    /// <summary>
    /// Reflection on a derived type omits the private methods of its bases, hence the walk. Without
    /// BindingFlags.DeclaredOnly, an inherited method can appear once for each level that reports
    /// it.
    /// </summary>
    public static IEnumerable<MethodInfo> GetMethodsRecursive(Type type, BindingFlags bindingAttr) =>
        Ancestry(type).SelectMany(t => t.GetMethods(bindingAttr));

    public static FieldInfo? GetFieldRecursive(Type type, string name, BindingFlags bindingAttr) =>
        Ancestry(type).Select(t => t.GetField(name, bindingAttr)).FirstOrDefault(field => field is not null);

    /// <summary>Whether a type is, or derives from, an open generic type such as List&lt;&gt; or a type constructed from it.</summary>
    public static bool IsSubclassOfRawGeneric(Type type, Type generic)
    {
        ThrowUnlessGeneric(generic);
        // The equality test matters when generic is itself constructed: for List<int>, the
        // definition of a candidate is List<>, which never equals it, so only the exact type
        // matches.
        return Ancestry(type).Any(t => t == generic || IsConstructedFrom(t, generic));
    }

    public static Type[] GetGenericArgumentsOfRawGeneric(Type type, Type generic)
    {
        ThrowUnlessGeneric(generic);
        // For a class derived from List<int> and generic List<>, the walk stops at List<int> and
        // returns int.
        return Ancestry(type).FirstOrDefault(t => IsConstructedFrom(t, generic))?.GetGenericArguments()
            ?? throw new ArgumentException("Type is not subclass of generic type.");
    }

    /// <summary>
    /// Value types can be created without a declared constructor, so looking for one could wrongly
    /// give false.
    /// </summary>
    public static bool HasDefaultConstructor(Type type, bool includePrivate) => type.IsValueType || type.GetConstructor(
        BindingFlags.Instance | BindingFlags.Public | (includePrivate ? BindingFlags.NonPublic : 0), Type.EmptyTypes) is not null;

    /// <summary>
    /// The accessor is resolved once, here. A property without a getter therefore throws now, not
    /// when the delegate is called.
    /// </summary>
    public static Func<TType, TValue?> GetGetter<TType, TValue>(MemberInfo memberInfo) => memberInfo switch
    {
        PropertyInfo property when property.GetGetMethod(nonPublic: true) is { } read => target => (TValue?)read.Invoke(target, null),
        FieldInfo field => target => (TValue?)field.GetValue(target),
        _ => throw Unsupported(memberInfo),
    };

    public static Action<TType, TValue?> GetSetter<TType, TValue>(MemberInfo memberInfo) => memberInfo switch
    {
        PropertyInfo property when property.GetSetMethod(nonPublic: true) is { } write => (target, value) => write.Invoke(target, [value]),
        FieldInfo field => (target, value) => field.SetValue(target, value),
        _ => throw Unsupported(memberInfo),
    };

    /// <summary>
    /// Ends after object, whose BaseType is null. An interface has no BaseType either, so it yields
    /// only itself.
    /// </summary>
    static IEnumerable<Type> Ancestry(Type type)
    {
        for (var at = type; at is not null; at = at.BaseType) yield return at;
    }

    static bool IsConstructedFrom(Type type, Type generic) => type.IsGenericType && type.GetGenericTypeDefinition() == generic;

    static void ThrowUnlessGeneric(Type generic)
    {
        if (!generic.IsGenericType) throw new ArgumentException("Type must be generic.");
    }

    static NotSupportedException Unsupported(MemberInfo member) => new($"Member type is not supported: {member.MemberType}");
}

using System.Diagnostics.CodeAnalysis;
using System.Reflection;

namespace Quarro.Core.Util;

/// <summary>Accesses optional parts of the program by the full name of their type; see <see cref="TypeRegistry"/>.</summary>
public static class ReflectionHelper
{
    /// <summary>
    /// Creates an object of the named type. Returns false if the type is not registered, or the object cannot be created as a <typeparamref
    /// name="T"/>.
    /// </summary>
    public static bool TryResolve<T>(string qualifiedTypeName, [NotNullWhen(true)] out T? result, params object?[]? args) =>
        TypeRegistry.TryCreate(qualifiedTypeName, out result, args);

    /// <summary>Finds a public static method of the named type. Returns false if there is none, and throws if it is overloaded.</summary>
    public static bool TryResolveStaticMethod(string qualifiedTypeName, string methodName, [NotNullWhen(true)] out MethodInfo? method) =>
        (method = TypeRegistry.FindOperation(qualifiedTypeName, methodName)) is not null;
}

/// <summary>Properties of types and members as extension methods.</summary>
public static class ReflectionExtensions
{
    public static Type? GetBaseType(this Type type) => type.BaseType;
    public static bool IsEnum(this Type type) => type.IsEnum;
    public static bool IsGenericType(this Type type) => type.IsGenericType;
    public static MemberTypes GetMemberType(this MemberInfo member) => member.MemberType;
    public static Assembly GetAssembly(this Type type) => type.Assembly;
}

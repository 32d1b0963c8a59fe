using System.Diagnostics.CodeAnalysis;
using System.Reflection;

namespace Quarro.Core.Util;

/// <summary>Reaches optional parts of the program by the full name of their type; see <see cref="TypeRegistry"/>.</summary>
public static class ReflectionHelper
{
    /// <summary>Makes a new object of the named type. False when there is none, or when it cannot be made as a T.</summary>
    public static bool TryResolve<T>(string qualifiedTypeName, [NotNullWhen(true)] out T? result, params object?[]? args) =>
        TypeRegistry.TryCreate(qualifiedTypeName, out result, args);

    /// <summary>Finds a static operation, to be invoked without an instance. Fails when several share the name.</summary>
    public static bool TryResolveStaticMethod(string qualifiedTypeName, string methodName, [NotNullWhen(true)] out MethodInfo? method) =>
        (method = TypeRegistry.FindOperation(qualifiedTypeName, methodName)) is not null;
}

/// <summary>Facts about a type, as operations.</summary>
public static class ReflectionExtensions
{
    public static Type? GetBaseType(this Type type) => type.BaseType;
    public static bool IsEnum(this Type type) => type.IsEnum;
    public static bool IsGenericType(this Type type) => type.IsGenericType;
    public static MemberTypes GetMemberType(this MemberInfo member) => member.MemberType;
    public static Assembly GetAssembly(this Type type) => type.Assembly;
}

using System.Collections.Concurrent;
using System.Globalization;
using System.Reflection;

namespace Vessel;

/// <summary>
/// Calls Java classes by name. Without Java, C# classes that are registered under the same names, with the same methods and fields, stand in for
/// them. Unknown classes and members throw an exception, and so do methods that fail.
/// </summary>
public static class Java
{
    const BindingFlags Members = BindingFlags.Public | BindingFlags.Static | BindingFlags.Instance;

    static readonly ConcurrentDictionary<string, Type> standIns = new();

    /// <summary>The object that is passed to Java methods that need the program's activity.</summary>
    public static object Activity { get; set; } = new();

    public static void Register(string className, Type standIn) => standIns[className] = standIn;

    public static object New(string className, params object?[] arguments) => Activator.CreateInstance(Find(className), arguments)!;

    public static T? CallStatic<T>(string className, string method, params object?[] arguments) =>
        Invoke<T>(Find(className), null, method, BindingFlags.InvokeMethod, arguments);

    public static T? Call<T>(object target, string method, params object?[] arguments) =>
        Invoke<T>(target.GetType(), target, method, BindingFlags.InvokeMethod, arguments);

    public static T? Get<T>(object target, string field) => Invoke<T>(target.GetType(), target, field, BindingFlags.GetField, []);

    static Type Find(string className) =>
        standIns.TryGetValue(className, out var type) ? type : throw new TypeLoadException($"There is no Java class '{className}'.");

    static T? Invoke<T>(Type type, object? target, string member, BindingFlags kind, object?[] arguments)
    {
        try { return (T?)type.InvokeMember(member, Members | kind, null, target, arguments, CultureInfo.InvariantCulture); }
        catch (TargetInvocationException e) when (e.InnerException is not null) { throw e.InnerException; }
    }
}

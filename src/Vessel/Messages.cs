using System.Reflection;

namespace Vessel;

/// <summary>
/// Calls methods of components by name. Components without such a method are skipped, and callbacks like OnUpdate, which the engine calls itself, are
/// not found.
/// </summary>
static class Messages
{
    static readonly Dictionary<(Type, string), MethodInfo?> known = [];

    /// <summary>Calls a method on all components of an object and its descendants.</summary>
    public static void Broadcast(SceneObject to, string methodName, object? value)
    {
        Send(to, methodName, value);
        foreach (var child in to.Transform.CopyChildren()) Broadcast(child.Object, methodName, value);
    }

    /// <summary>Calls a method on all components of an object.</summary>
    public static void Send(SceneObject to, string methodName, object? value)
    {
        foreach (var component in to.Components.ToArray())   // a copy, since a method may remove any of them
            if (!component.IsDestroyed) Call(component, methodName, value);
    }

    public static void Call(Component component, string methodName, object? value)
    {
        if (Find(component.GetType(), methodName) is not { } method) return;
        Guard.Run((component, method, value), static call =>
            call.method.Invoke(call.component, BindingFlags.DoNotWrapExceptions, null, call.method.GetParameters().Length == 0 ? null : [call.value], null));
    }

    static MethodInfo? Find(Type type, string methodName)
    {
        if (known.TryGetValue((type, methodName), out var method)) return method;
        for (var at = type; at is not null && at != typeof(Component) && method is null; at = at.BaseType)
            method = at.GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
                .FirstOrDefault(m => m.Name == methodName && !m.IsGenericMethod && m.GetParameters().Length <= 1 && m.GetBaseDefinition().DeclaringType != typeof(Component));
        return known[(type, methodName)] = method;
    }
}

using System.Reflection;

namespace Vessel;

/// <summary>
/// Calls operations of components by name. Whoever has none of that name is passed over; what the engine itself calls on
/// every component is none.
/// </summary>
static class Messages
{
    static readonly Dictionary<(Type, string), MethodInfo?> known = [];

    public static void Broadcast(SceneObject to, string operation, object? value)
    {
        Send(to, operation, value);
        foreach (var child in to.Transform.CopyChildren()) Broadcast(child.Object, operation, value);
    }

    public static void Send(SceneObject to, string operation, object? value)
    {
        foreach (var component in to.Components.ToArray())   // a copy, since an operation may remove any of them
            if (!component.IsDestroyed) Call(component, operation, value);
    }

    public static void Call(Component component, string operation, object? value)
    {
        if (Find(component.GetType(), operation) is not { } method) return;
        Guard.Run((component, method, value), static call =>
            call.method.Invoke(call.component, BindingFlags.DoNotWrapExceptions, null, call.method.GetParameters().Length == 0 ? null : [call.value], null));
    }

    static MethodInfo? Find(Type type, string operation)
    {
        if (known.TryGetValue((type, operation), out var method)) return method;
        for (var at = type; at is not null && at != typeof(Component) && method is null; at = at.BaseType)
            method = at.GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
                .FirstOrDefault(m => m.Name == operation && !m.IsGenericMethod && m.GetParameters().Length <= 1 && m.GetBaseDefinition().DeclaringType != typeof(Component));
        return known[(type, operation)] = method;
    }
}

using System.Reflection;

namespace Vessel;

/// <summary>Calls operations of components by name. Whoever has none of that name is passed over.</summary>
static class Messages
{
    static readonly Dictionary<(Type, string), MethodInfo?> known = [];

    public static void Broadcast(SceneObject to, string operation, object? value)
    {
        Send(to, operation, value);
        for (var i = 0; i < to.Transform.ChildCount; i++) Broadcast(to.Transform.Child(i).Object, operation, value);
    }

    public static void Send(SceneObject to, string operation, object? value)
    {
        for (var i = 0; i < to.Components.Count; i++)
            if (!to.Components[i].IsDestroyed) Call(to.Components[i], operation, value);
    }

    public static void Call(Component component, string operation, object? value)
    {
        if (Find(component.GetType(), operation) is not { } method) return;
        try { method.Invoke(component, BindingFlags.DoNotWrapExceptions, null, method.GetParameters().Length == 0 ? null : [value], null); }
        catch (Exception failure) { EngineLog.Exception(failure); }
    }

    static MethodInfo? Find(Type type, string operation)
    {
        if (known.TryGetValue((type, operation), out var method)) return method;
        for (var at = type; at is not null && at != typeof(object) && method is null; at = at.BaseType)
            method = at.GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
                .FirstOrDefault(m => m.Name == operation && !m.IsGenericMethod && m.GetParameters().Length <= 1);
        return known[(type, operation)] = method;
    }
}

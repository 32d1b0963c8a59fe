using System.Reflection;

namespace Vessel;

/// <summary>
/// Calls methods of components by name. Components without such a method are skipped, and callbacks like OnUpdate, which the engine calls itself, are
/// not found.
/// </summary>
static class Messages
{
    static readonly Dictionary<(Type, string), Action<Component, object?>?> known = [];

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
        if (Find(component.GetType(), methodName) is not { } call) return;
        Guard.Run((call, component, value), static at => at.call(at.component, at.value));
    }

    static Action<Component, object?>? Find(Type type, string methodName)
    {
        if (known.TryGetValue((type, methodName), out var call)) return call;
        MethodInfo? method = null;
        for (var at = type; at is not null && at != typeof(Component) && method is null; at = at.BaseType)
            method = at.GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
                .FirstOrDefault(m => m.Name == methodName && !m.IsGenericMethod && m.GetParameters().Length <= 1 && m.GetBaseDefinition().DeclaringType != typeof(Component));
        return known[(type, methodName)] = method is null ? null : CallOf(method);
    }

    /// <summary>
    /// Returns a delegate that calls a method. It avoids <see cref="MethodBase.Invoke(object, object[])"/> where it can, since that generates code when a
    /// method is called for the second time, which takes several milliseconds.
    /// </summary>
    static Action<Component, object?> CallOf(MethodInfo method)
    {
        if (method.ReturnType != typeof(void)) return Invoke;
        if (method.GetParameters() is not [var parameter]) return (component, _) => method.CreateDelegate<Action>(component)();
        if (parameter.ParameterType is { IsByRef: true } or { IsByRefLike: true }) return Invoke;
        return withValue.MakeGenericMethod(parameter.ParameterType).CreateDelegate<Func<MethodInfo, Action<Component, object?>, Action<Component, object?>>>()(method, Invoke);

        void Invoke(Component component, object? value) =>
            method.Invoke(component, BindingFlags.DoNotWrapExceptions, null, method.GetParameters().Length == 0 ? null : [value], null);
    }

    static readonly MethodInfo withValue = typeof(Messages).GetMethod(nameof(WithValue), BindingFlags.Static | BindingFlags.NonPublic)!;

    /// <param name="convert">Called for a value of another type, which may still be convertible.</param>
    static Action<Component, object?> WithValue<T>(MethodInfo method, Action<Component, object?> convert) => (component, value) =>
    {
        if (value is T exact) method.CreateDelegate<Action<T>>(component)(exact);
        else convert(component, value);
    };
}

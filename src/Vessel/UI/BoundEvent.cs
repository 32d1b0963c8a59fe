namespace Vessel.UI;

/// <summary>
/// Calls a method of a component by name. If both are cloned together, the copy of the binding calls the copy of the component, which a delegate
/// could not do.
/// </summary>
[Cloned]
public sealed class Binding(Component target, string method, object? argument = null)
{
    public Component Target => target;

    /// <summary>Calls the method with the binding's own argument or, without one, with the value of the event.</summary>
    public void Call(object? value = null)
    {
        if (target.Exists()) Messages.Call(target, method, argument ?? value);
    }
}

/// <summary>An event to which methods of components can be bound by name. When a template is cloned, these bindings are cloned, too.</summary>
[Cloned]
public abstract class BoundEvent
{
    readonly List<Binding> bindings = [];

    /// <summary>Binds a method of a component, which is then called whenever the event is raised.</summary>
    /// <param name="target">The component.</param>
    /// <param name="method">The name of the method, which has one parameter or none.</param>
    /// <param name="argument">The argument of the method; by default the value of the event, if it has one.</param>
    public void Bind(Component target, string method, object? argument = null) => bindings.Add(new(target, method, argument));

    protected bool HasBindings => bindings.Count > 0;

    protected void CallBindings(object? value)
    {
        for (var i = 0; i < bindings.Count; i++) bindings[i].Call(value);
    }
}

/// <summary>An event without a value, such as a click.</summary>
public sealed class ClickEvent : BoundEvent
{
    /// <summary>Raised for listeners that code adds at run time. Clones of the event do not have them.</summary>
    public event Action? Raised;

    public void Raise()
    {
        CallBindings(null);
        Guard.Run(Raised, static raised => raised?.Invoke());
    }
}

/// <summary>An event that is raised with the new value after a change.</summary>
public sealed class ChangeEvent<T> : BoundEvent
{
    /// <summary>Raised for listeners that code adds at run time. Clones of the event do not have them.</summary>
    public event Action<T>? Raised;

    public void Raise(T value)
    {
        if (HasBindings) CallBindings(value);
        Guard.Run((Raised, value), static call => call.Raised?.Invoke(call.value));
    }
}

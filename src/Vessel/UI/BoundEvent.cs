namespace Vessel.UI;

/// <summary>
/// Calls an operation of a component by name. Unlike code that is passed on, a binding follows its component into a clone.
/// </summary>
[Cloned]
public sealed class Binding(Component target, string operation, object? argument = null)
{
    public Component Target => target;

    /// <summary>Hands over the binding's own argument, or else what the event tells.</summary>
    public void Call(object? told = null)
    {
        if (target.Exists()) Messages.Call(target, operation, argument ?? told);
    }
}

/// <summary>Something that others wait for, whose bindings are part of the template.</summary>
[Cloned]
public abstract class BoundEvent
{
    readonly List<Binding> bindings = [];

    /// <param name="target">Whose operation is called.</param>
    /// <param name="operation">Its name. It may take one value, or none.</param>
    /// <param name="argument">The value; by default what the event tells, if it tells anything.</param>
    public void Bind(Component target, string operation, object? argument = null) => bindings.Add(new(target, operation, argument));

    protected bool HasBindings => bindings.Count > 0;

    protected void CallBindings(object? told)
    {
        for (var i = 0; i < bindings.Count; i++) bindings[i].Call(told);
    }
}

/// <summary>What happens on a click.</summary>
public sealed class ClickEvent : BoundEvent
{
    /// <summary>For code that is not part of a template: a clone does not take it over.</summary>
    public event Action? Raised;

    public void Raise()
    {
        CallBindings(null);
        Guard.Run(Raised, static raised => raised?.Invoke());
    }
}

/// <summary>What happens when a value has changed; it tells the new one.</summary>
public sealed class ChangeEvent<T> : BoundEvent
{
    /// <summary>For code that is not part of a template: a clone does not take it over.</summary>
    public event Action<T>? Raised;

    public void Raise(T value)
    {
        if (HasBindings) CallBindings(value);
        Guard.Run((Raised, value), static told => told.Raised?.Invoke(told.value));
    }
}

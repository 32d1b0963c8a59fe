namespace Quarro.Core.Util;

/// <summary>Tells that a property changed, and which: <typeparamref name="TProp"/> is as a rule an enumeration of them.</summary>
public sealed class PropertyUpdatedNotifier<TProp>
{
    public event EventHandler<PropertyUpdatedEventArgs<TProp>>? PropertyUpdated;

    public void NotifyPropertyUpdated(TProp property) => PropertyUpdated?.Invoke(this, new(property));

    /// <summary>Stores the value and tells of it, unless it is the one that is there.</summary>
    public bool TryNotifyPropertyUpdated<TType>(ref TType current, TType value, TProp property)
    {
        if (EqualityComparer<TType>.Default.Equals(current, value)) return false;
        current = value;
        NotifyPropertyUpdated(property);
        return true;
    }
}

public sealed class PropertyUpdatedEventArgs<TProp>(TProp property) : EventArgs
{
    public TProp Property { get; } = property;
}

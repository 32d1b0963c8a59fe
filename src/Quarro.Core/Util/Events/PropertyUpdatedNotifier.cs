namespace Quarro.Core.Util;

/// <summary>Raises an event when a property has changed. <typeparamref name="TProp"/> identifies the property, usually by an enumeration.</summary>
public sealed class PropertyUpdatedNotifier<TProp>
{
    public event EventHandler<PropertyUpdatedEventArgs<TProp>>? PropertyUpdated;

    public void NotifyPropertyUpdated(TProp property) => PropertyUpdated?.Invoke(this, new(property));

    /// <summary>Stores the value and raises the event. Returns false, and does neither, if the value is unchanged.</summary>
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

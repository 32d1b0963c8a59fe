namespace Quarro.Core.Util;

/// <summary>A variable to hand around, which knows whether it was ever set.</summary>
public sealed class Ref<T>
{
    T? _value;

    public bool IsSet { get; private set; }

    public T? Value
    {
        get => _value;
        set => (_value, IsSet) = (value, true);
    }
}

namespace Quarro.Core.Util;

/// <summary>A variable that can be passed around, and that records whether it was ever set.</summary>
public sealed class Ref<T>
{
    T? value;

    public bool IsSet { get; private set; }

    public T? Value
    {
        get => value;
        set => (this.value, IsSet) = (value, true);
    }
}

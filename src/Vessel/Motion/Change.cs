namespace Vessel.Motion;

/// <summary>A property that tweens can change: reads and writes its value on an object, and adds two values.</summary>
abstract class Property<T>(Func<T, T, T> add)
{
    public abstract T Read(object item);

    public abstract void Write(object item, T value);

    public T Add(T value, T more) => add(value, more);
}

sealed class Property<TItem, T>(Func<TItem, T> read, Action<TItem, T> write, Func<T, T, T> add) : Property<T>(add) where TItem : class
{
    public override T Read(object item) => read((TItem)item);

    public override void Write(object item, T value) => write((TItem)item, value);
}

/// <summary>
/// One property of one object while tweens change it. A glide moves its value to another one, and a swing adds an offset to that, so that an object
/// can shake while it moves. Only the newest glide and the newest swing have an effect.
/// </summary>
abstract class Change
{
    public Tween? Glide { get; set; }

    public Tween? Swing { get; set; }

    public bool IsOver => Glide is not { IsRunning: true } && Swing is not { IsRunning: true };

    /// <summary>Whether this is the change of the given property of the given object.</summary>
    public abstract bool Concerns(object item, object property);
}

sealed class Change<T>(object item, Property<T> property) : Change
{
    T rest = property.Read(item);
    T? offset;

    /// <summary>The value without the swing's offset.</summary>
    public T Rest
    {
        get => rest;
        set { rest = value; Write(); }
    }

    /// <summary>The value that the property will have at the end of its glide, or has now if there is none.</summary>
    public T Goal => Glide is Glide<T> { IsRunning: true } glide ? glide.Goal : rest;

    public T? Offset
    {
        set { offset = value; Write(); }
    }

    public override bool Concerns(object other, object otherProperty) => ReferenceEquals(item, other) && ReferenceEquals(property, otherProperty);

    void Write() => property.Write(item, Swing is { IsRunning: true } ? property.Add(rest, offset!) : rest);
}

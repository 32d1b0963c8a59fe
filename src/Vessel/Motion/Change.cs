namespace Vessel.Motion;

/// <summary>Something about things of a kind that can change gradually.</summary>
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
/// One property of one thing while tweens change it. A glide leads its value on and a swing plays around that value, so
/// that a thing can shake while it moves. Of two of a kind the newer counts; the older one only lets its time pass.
/// </summary>
abstract class Change
{
    public Tween? Glide { get; set; }

    public Tween? Swing { get; set; }

    public bool IsOver => Glide is not { IsRunning: true } && Swing is not { IsRunning: true };

    public abstract bool Concerns(object item, object property);
}

sealed class Change<T>(object item, Property<T> property) : Change
{
    T rest = property.Read(item);
    T? offset;

    /// <summary>The value without the swing.</summary>
    public T Rest
    {
        get => rest;
        set { rest = value; Write(); }
    }

    /// <summary>Where the value comes to rest: at the end of what leads it on, if anything does.</summary>
    public T Goal => Glide is Glide<T> { IsRunning: true } glide ? glide.Goal : rest;

    public T? Offset
    {
        set { offset = value; Write(); }
    }

    public override bool Concerns(object other, object otherProperty) => ReferenceEquals(item, other) && ReferenceEquals(property, otherProperty);

    void Write() => property.Write(item, Swing is { IsRunning: true } ? property.Add(rest, offset!) : rest);
}

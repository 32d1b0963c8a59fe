using System.Collections;
using System.Diagnostics.CodeAnalysis;

namespace Quarro.Core.Util;

public interface IOption
{
    bool IsEmpty { get; }
}

/// <summary>
/// An optional value, which is also a sequence of one or no element. Options are equal when their values are, so an empty one equals one
/// that is set to null.
/// </summary>
public readonly struct Option<T> : IOption, IEnumerable<T>, IEquatable<Option<T>> where T : class
{
    Option(T? value) => (IsSet, Value) = (true, value);

    /// <summary>Returns an option that is set, even to null.</summary>
    public static Option<T> Some(T? value) => new(value);

    public static Option<T> None() => default;

    /// <summary>Returns an option that is set, or an empty one for null.</summary>
    public static Option<T> Create(T? value) => value is null ? None() : Some(value);

    [MemberNotNullWhen(true, nameof(Value))]
    public bool IsSet { get; }

    [MemberNotNullWhen(false, nameof(Value))]
    public bool IsEmpty => !IsSet;

    public T? Value { get; }

    public T? ValueOrDefault => Value;

    public T ValueOrElse(T fallback) => IsSet ? Value : fallback;

    public Option<TU> Map<TU>(Func<T, TU?> mapper) where TU : class => IsSet ? Option<TU>.Some(mapper(Value)) : Option<TU>.None();

    public Option<TU> FlatMap<TU>(Func<T, Option<TU>> mapper) where TU : class => IsSet ? mapper(Value) : Option<TU>.None();

    /// <summary>Looks up this option's value as a key in the dictionary. Returns the entry found, or none.</summary>
    public Option<TU> FlatLookup<TU>(IDictionary<T, TU>? dictionary) where TU : class =>
        Value is not null && dictionary is not null && dictionary.TryGetValue(Value, out var found) ? Option<TU>.Some(found) : Option<TU>.None();

    public Option<T> Filter(Func<T, bool> predicate) => Exists(predicate) ? this : None();

    public bool Exists(Func<T, bool> predicate) => IsSet && predicate(Value);

    public bool Contains(Func<T, bool> predicate) => Exists(predicate);

    public bool Contains(T? expectedValue) => IsSet && Equals(Value, expectedValue);

    public IEnumerator<T> GetEnumerator()
    {
        if (IsSet) yield return Value;
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>Compares and hashes options by their values.</summary>
    public static IEqualityComparer<Option<T>> ValueComparer => EqualityComparer<Option<T>>.Default;

    public bool Equals(Option<T> other) => EqualityComparer<T>.Default.Equals(Value, other.Value);

    public override bool Equals(object? obj) => obj is Option<T> other && Equals(other);

    public override int GetHashCode() => Value is null ? 0 : Value.GetHashCode();

    public static bool operator ==(object? left, Option<T> right) => right.Equals(left);

    public static bool operator !=(object? left, Option<T> right) => !right.Equals(left);

    public override string ToString() => IsSet ? $"Some({StringUtil.ToStringInvariant(Value)})" : "None";
}

public static class OptionExtensions
{
    /// <summary>The values of the options that are set.</summary>
    public static IEnumerable<T> Flatten<T>(this IEnumerable<Option<T>> options) where T : class
    {
        foreach (var option in options)
            if (option.IsSet) yield return option.Value;
    }

    /// <summary>The pairs whose option is set, with its value.</summary>
    public static IEnumerable<KeyValuePair<TKey, T>> FlattenValues<TKey, T>(this IEnumerable<KeyValuePair<TKey, Option<T>>> data) where T : class
    {
        foreach (var (key, option) in data)
            if (option.IsSet) yield return new(key, option.Value);
    }

    /// <summary>Returns the first element, or none if it is null or does not exist.</summary>
    public static Option<T> FirstOption<T>(this IEnumerable<T?>? collection) where T : class => Option<T>.Create(collection?.FirstOrDefault());
}

using System.Collections;
using System.Collections.ObjectModel;
using System.Diagnostics.CodeAnalysis;
using System.Text;

namespace Quarro.Core.Util;

// Compares, copies, maps and prints other collections.
public static partial class CollectionsUtil
{
    /// <summary>Whether the sequence is null or has no elements. Reads the first element at most.</summary>
    public static bool IsEmpty<T>([NotNullWhen(false)] IEnumerable<T>? enumerable) => enumerable is null || !enumerable.Any();

    public static int CountElements<T>(IEnumerable<T>? enumerable) => enumerable?.Count() ?? 0;

    public static TSource[] ToArrayNoLinq<TSource>(IEnumerable<TSource> source) => [.. source ?? throw new ArgumentNullException(nameof(source))];

    /// <summary>Returns the smallest element, or the first of several smallest ones; none for an empty sequence.</summary>
    public static Option<TSource> MinNoLinq<TSource>(IEnumerable<TSource> source, Comparison<TSource> comparison) where TSource : class
    {
        ArgumentNullException.ThrowIfNull(source);
        ArgumentNullException.ThrowIfNull(comparison);
        var minimum = Option<TSource>.None();
        foreach (var element in source)
            if (minimum.IsEmpty || comparison(element, minimum.Value) < 0) minimum = Option<TSource>.Some(element);
        return minimum;
    }

    public static Dictionary<TKey, TResultValue> MapValues<TSourceValue, TKey, TResultValue>(
        Dictionary<TKey, TSourceValue> source, Func<TSourceValue, TResultValue> lambda, IEqualityComparer<TKey>? comparer = null) where TKey : notnull
    {
        ArgumentNullException.ThrowIfNull(source);
        ArgumentNullException.ThrowIfNull(lambda);
        var result = new Dictionary<TKey, TResultValue>(source.Count, comparer);
        foreach (var (key, value) in source) result.Add(key, lambda(value));
        return result;
    }

    /// <summary>Returns a part of a sequence. A list that is too short throws; of another sequence, fewer elements are returned.</summary>
    public static List<T> GetRange<T>(IEnumerable<T> enumerable, int index, int count) =>
        enumerable is List<T> list ? list.GetRange(index, count) : [.. enumerable.Where((_, position) => position >= index && position - index < count)];

    public static IEnumerable<T> Yield<T>(T value)
    {
        yield return value;
    }

    /// <summary>Returns a read-only view, which reflects later changes of the dictionary.</summary>
    public static ReadOnlyDictionary<TKey, TValue> AsReadOnly<TKey, TValue>(IDictionary<TKey, TValue> dictionary) where TKey : notnull => new(dictionary);

    /// <summary>Whether both have the same entries, in any order, or both are null.</summary>
    public static bool SameContents<TKey, TValue>(IDictionary<TKey, TValue>? dict1, IDictionary<TKey, TValue>? dict2)
    {
        if (dict1 is null || dict2 is null) return dict1 == dict2;

        return dict1.Count == dict2.Count && dict1.All(entry => dict2.TryGetValue(entry.Key, out var other) && Equals(entry.Value, other));
    }

    public static bool SequenceEqual<T>(IEnumerable<T> seq1, IEnumerable<T> seq2) => Enumerable.SequenceEqual(seq1, seq2);

    /// <summary>Returns the contents as readable text, such as <c>{ a = 1, b = [ True, null ] }</c>.</summary>
    public static string GetContentsAsString(IDictionary dict) => AppendValue(new StringBuilder(), dict).ToString();

    /// <inheritdoc cref="GetContentsAsString"/>
    public static string GetCollectionAsString(IEnumerable collection) => AppendCollection(new StringBuilder(), collection).ToString();

    static StringBuilder AppendValue(StringBuilder sb, object? value) => value switch
    {
        null => sb.Append("null"),
        string text => sb.Append(text),
        IDictionary dict => AppendContents(sb, dict),
        IEnumerable collection => AppendCollection(sb, collection),
        _ => sb.Append(StringUtil.ToStringInvariant(value)),
    };

    static StringBuilder AppendContents(StringBuilder sb, IDictionary dict)
    {
        sb.Append("{ ");
        var separator = "";
        foreach (DictionaryEntry entry in dict)
        {
            AppendValue(sb.Append(separator).Append(StringUtil.ToStringInvariant(entry.Key)).Append(" = "), entry.Value);
            separator = ", ";
        }
        return sb.Append(" }");
    }

    static StringBuilder AppendCollection(StringBuilder sb, IEnumerable collection)
    {
        sb.Append("[ ");
        var separator = "";
        foreach (var element in collection)
        {
            AppendValue(sb.Append(separator), element);
            separator = ", ";
        }
        return sb.Append(" ]");
    }
}

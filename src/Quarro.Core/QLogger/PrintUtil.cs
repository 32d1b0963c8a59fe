/*
 * Builds log text by recursion: ConvertToString chooses the form by runtime type, and the
 * collection methods call it again for each element or dictionary value. Logger converts its
 * substitutions here and replaces an exception that escapes with a fixed text.
 */
using System.Collections;
using System.Runtime.CompilerServices;
using Quarro.Core.Util;

namespace Quarro.Core.QLogger;

/// <summary>Converts any value to text for the log, including the elements of collections.</summary>
public static class PrintUtil
{
    public const string NullResult = "(null)";
    public const string EmptyDictionary = "[  ]";

    /// <summary>The text for a value that cannot be converted because it throws.</summary>
    public const string Exception = "(exceptionThrown)";

    public static string ConvertToString(object? obj)
    {
        // Throws an exception that can be caught, whereas a real stack overflow would end the
        // process.
        RuntimeHelpers.EnsureSufficientExecutionStack();   // a collection may contain itself
        // The order matters: strings and dictionaries are also IEnumerable, and a string would be
        // printed character by character.
        return obj switch
        {
            null => NullResult,
            string text => text,
            IDictionary dictionary => CollectionToStringNonGeneric(dictionary),
            IEnumerable collection => CollectionToStringNonGeneric(collection),
            _ => OwnText(obj),
        };
    }

    public static string CollectionToString<T>(IEnumerable<T>? collection) => CollectionToStringNonGeneric(collection);

    public static string CollectionToString<TKey, TValue>(IDictionary<TKey, TValue>? dictionary) =>
        dictionary is null ? NullResult : Entries(dictionary.Select(static entry => Entry(entry.Key, entry.Value)));

    /// <summary>
    /// The elements 1 and null give [ { 1 } { (null) } ].
    /// </summary>
    public static string CollectionToStringNonGeneric(IEnumerable? collection) =>
        collection is null ? NullResult : $"[ {string.Concat(collection.Cast<object?>().Select(static item => $"{{ {ConvertToString(item)} }} "))}]";

    public static string CollectionToStringNonGeneric(IDictionary? dictionary)
    {
        return dictionary is null ? NullResult : Entries(Texts(dictionary));

        static IEnumerable<string> Texts(IDictionary dictionary)
        {
            foreach (DictionaryEntry entry in dictionary) yield return Entry(entry.Key, entry.Value);
        }
    }

    static string Entries(IEnumerable<string> entries) => $"[ {string.Join(", ", entries)} ]";   // empty: EmptyDictionary

    /// <summary>
    /// Only the value is converted recursively; the key gets its plain text.
    /// </summary>
    static string Entry(object? key, object? value) => $"{{ {StringUtil.ToStringInvariant(key)}={ConvertToString(value)} }}";

    /// <summary>
    /// Catches per object, so that one failing ToString does not lose the rest of a collection.
    /// </summary>
    static string OwnText(object obj)
    {
        try { return StringUtil.ToStringInvariant(obj); }
        catch (System.Exception) { return Exception; }
    }
}

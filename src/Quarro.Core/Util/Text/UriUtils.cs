using System.Text;

namespace Quarro.Core.Util;

/// <summary>Reads and extends the query of an address. Keys and values stay as they are: nothing is escaped or unescaped.</summary>
public static class UriUtils
{
    /// <summary>The pairs of the query in order; null for an address that is missing or relative.</summary>
    public static List<KeyValuePair<string, string>>? GetQueryInfoList(Uri? uri) =>
        uri is not { IsAbsoluteUri: true } ? null : [.. uri.Query.Trim('?').Split(['&', ';'], StringSplitOptions.RemoveEmptyEntries).Select(Pair)];

    /// <summary>The address with the pairs added at the end of its query.</summary>
    public static Uri? AddQueryInfoList(Uri? uri, List<KeyValuePair<string, string>>? list)
    {
        if (uri is null || list is null or { Count: 0 }) return uri;

        var builder = new UriBuilder(uri);
        var query = new StringBuilder(builder.Query.Length > 1 ? builder.Query + "&" : "?");
        builder.Query = query.AppendJoin('&', list.Select(static pair => $"{pair.Key}={pair.Value}")).ToString();
        return builder.Uri;
    }

    /// <summary>Takes "a=b=c" as a and "b=c"; signs around the key do not count.</summary>
    static KeyValuePair<string, string> Pair(string part)
    {
        part = part.TrimStart('=');
        return part.IndexOf('=') is var end and >= 0 ? new(part[..end], part[end..].TrimStart('=')) : new(part, "");
    }
}

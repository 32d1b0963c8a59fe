using System.Text;

namespace Quarro.Core.Util;

/// <summary>Reads and extends the query of a URL. Keys and values are neither escaped nor unescaped.</summary>
public static class UriUtils
{
    /// <summary>Returns the pairs of the query in order, or null for a URL that is null or relative.</summary>
    public static List<KeyValuePair<string, string>>? GetQueryInfoList(Uri? uri) =>
        uri is not { IsAbsoluteUri: true } ? null : [.. uri.Query.Trim('?').Split(['&', ';'], StringSplitOptions.RemoveEmptyEntries).Select(Pair)];

    /// <summary>Returns the URL with the pairs appended to its query.</summary>
    public static Uri? AddQueryInfoList(Uri? uri, List<KeyValuePair<string, string>>? list)
    {
        if (uri is null || list is null or { Count: 0 }) return uri;

        var builder = new UriBuilder(uri);
        var query = new StringBuilder(builder.Query.Length > 1 ? builder.Query + "&" : "?");
        builder.Query = query.AppendJoin('&', list.Select(static pair => $"{pair.Key}={pair.Value}")).ToString();
        return builder.Uri;
    }

    /// <summary>Splits "a=b=c" into "a" and "b=c". Additional equals signs before and after the key are ignored.</summary>
    static KeyValuePair<string, string> Pair(string part)
    {
        part = part.TrimStart('=');
        return part.IndexOf('=') is var end and >= 0 ? new(part[..end], part[end..].TrimStart('=')) : new(part, "");
    }
}

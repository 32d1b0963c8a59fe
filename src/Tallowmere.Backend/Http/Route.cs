namespace Tallowmere.Backend.Http;

delegate Answer Handler(Call call);

/// <summary>A method and a path, and their handler. A part of the path in braces matches any text, which the handler receives under that name.</summary>
sealed record Route(string Method, string Path, Handler Handle)
{
    /// <summary>
    /// Whether the route also answers requests without the access key: pages that the player opens in a browser. Their requests have no body.
    /// </summary>
    public bool IsPublic { get; init; }

    readonly string[] parts = Path.Split('/');

    /// <summary>The named parts of a matching path; null if it does not match.</summary>
    public Dictionary<string, string>? Match(string method, string[] segments)
    {
        if (method != Method || segments.Length != parts.Length)
            return null;

        var names = new Dictionary<string, string>();
        for (var i = 0; i < parts.Length; i++)
        {
            if (parts[i].StartsWith('{'))
                names[parts[i].Trim('{', '}')] = segments[i];
            else if (parts[i] != segments[i])
                return null;
        }

        return names;
    }
}

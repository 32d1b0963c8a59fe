using System.Globalization;
using System.IO.Compression;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Unicode;

namespace Tallowmere.Backend.Http;

/// <summary>Reads the body of a request, which is JSON, either plain or compressed with gzip.</summary>
static class Body
{
    const int LargestLength = 32 << 20;

    /// <summary>
    /// The greatest depth of nested objects and lists. Answers that return stored parts nest them a few levels deeper, and can have 64.
    /// </summary>
    const int GreatestDepth = 56;

    static readonly JsonDocumentOptions strict = new() { AllowDuplicateProperties = false, MaxDepth = GreatestDepth };

    public static async Task<JsonNode?> Read(HttpRequest request)
    {
        var encoding = request.Headers.ContentEncoding.ToString();
        if (encoding is not ("" or "gzip"))
            throw new Refusal(415, "request.encoding", "Only gzip is supported.");

        using var text = new MemoryStream();
        await using var source = encoding == "gzip" ? new GZipStream(request.Body, CompressionMode.Decompress) : request.Body;
        var buffer = new byte[16 << 10];
        while (await source.ReadAsync(buffer) is > 0 and var count)
        {
            if (text.Length + count > LargestLength)
                throw new Refusal(413, "request.length", "The body is too long.");

            text.Write(buffer, 0, count);
        }

        var json = text.GetBuffer().AsSpan(0, (int)text.Length);
        if (!Utf8.IsValid(json))
            throw Refusal.Malformed("The body is not UTF-8.");

        ReplaceHalfCharacters(json);
        text.Position = 0;
        return text.Length == 0 ? null : JsonNode.Parse(text, documentOptions: strict);
    }

    /// <summary>
    /// Replaces each escaped surrogate without its partner by U+FFFD, since it could not be read as text. Games have such events in their
    /// queues, and send them until they are accepted.
    /// </summary>
    static void ReplaceHalfCharacters(Span<byte> json)
    {
        const int Length = 6;   // of \uXXXX
        while (json.IndexOf((byte)'\\') is >= 0 and var start)
        {
            json = json[start..];
            var length = Math.Min(2, json.Length);
            if (Unit(json) is { } unit)
            {
                length = Length;
                if (char.IsHighSurrogate(unit) && Unit(json[Length..]) is { } next && char.IsLowSurrogate(next))
                    length = 2 * Length;
                else if (char.IsSurrogate(unit))
                    "\\ufffd"u8.CopyTo(json);
            }

            json = json[length..];
        }

        static char? Unit(ReadOnlySpan<byte> json) =>
            json.StartsWith("\\u"u8) && json.Length >= Length && ushort.TryParse(json[2..Length], NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var unit)
                ? (char)unit
                : null;
    }
}

using System.IO.Compression;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tallowmere.Backend.Http;

/// <summary>Reads what a request carries: JSON, plain or gzipped.</summary>
static class Body
{
    const int LargestLength = 32 << 20;

    static readonly JsonDocumentOptions strict = new() { AllowDuplicateProperties = false };

    public static async Task<JsonNode?> Read(HttpRequest request)
    {
        var encoding = request.Headers.ContentEncoding.ToString();
        if (encoding is not ("" or "gzip"))
            throw new Refusal(415, "request.encoding", "Only gzip is understood.");

        using var text = new MemoryStream();
        await using var source = encoding == "gzip" ? new GZipStream(request.Body, CompressionMode.Decompress) : request.Body;
        var buffer = new byte[16 << 10];
        while (await source.ReadAsync(buffer) is > 0 and var count)
        {
            if (text.Length + count > LargestLength)
                throw new Refusal(413, "request.length", "The body is too long.");

            text.Write(buffer, 0, count);
        }

        text.Position = 0;
        return text.Length == 0 ? null : JsonNode.Parse(text, documentOptions: strict);
    }
}

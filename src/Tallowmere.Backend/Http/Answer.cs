using System.Text;
using System.Text.Json.Nodes;

namespace Tallowmere.Backend.Http;

/// <summary>The answer to a request.</summary>
sealed record Answer(int Status, string Text, params (string Name, string Value)[] Headers)
{
    public static Answer Json(JsonNode json, int status = 200, params (string, string)[] headers) =>
        new(status, json.ToJsonString(Http.Json.Plain), headers);

    /// <summary>Puts <paramref name="data"/> into the envelope that most services use.</summary>
    public static Answer Data(JsonNode? data) => Json(new JsonObject
    {
        ["success"] = true,
        ["http_code"] = 200,
        ["status_code"] = 0,
        ["data"] = data,
    });

    /// <summary>Sends the answer. If the share is below 1, only the first bytes are sent, although the header announces the full length.</summary>
    public async Task Send(HttpContext context, double share = 1)
    {
        var bytes = Encoding.UTF8.GetBytes(Text);
        context.Response.StatusCode = Status;
        context.Response.ContentType = "application/json; charset=utf-8";
        context.Response.ContentLength = bytes.Length;
        foreach (var (name, value) in Headers)
            context.Response.Headers[name] = value;

        await context.Response.Body.WriteAsync(bytes.AsMemory(0, (int)(bytes.Length * share)));
        await context.Response.Body.FlushAsync();
    }
}

using System.Globalization;
using System.Text.Json.Nodes;

namespace Tallowmere.Backend.Http;

/// <summary>Ends a request with an error. The reason is in the headers and in the body, because some clients read only one of them.</summary>
/// <param name="code">The service's own number for the reason; null if it has none.</param>
sealed class Refusal(int status, string category, string message, JsonNode? detail = null, int? code = null) : Exception(message)
{
    public Answer Answer
    {
        get
        {
            var error = new JsonObject { ["code"] = code ?? status, ["category"] = category, ["message"] = Message };
            if (detail != null)
                error["detail"] = detail.DeepClone();

            (string, string)[] headers = [("ERROR-CATEGORY", category), ("ERROR-MESSAGE", Message)];
            return Answer.Json(
                new JsonObject { ["success"] = false, ["http_code"] = status, ["status_code"] = status, ["error_data"] = error },
                status,
                code is { } number ? [.. headers, ("ERROR-CODE", number.ToString(CultureInfo.InvariantCulture))] : headers);
        }
    }

    public static Refusal Malformed(string message) => new(400, "qis.request.malformed", message);
}

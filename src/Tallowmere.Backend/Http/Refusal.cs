using System.Text.Json.Nodes;

namespace Tallowmere.Backend.Http;

/// <summary>Ends a request that will not be done, with the reason in the headers and in the body: some clients read the one, some the other.</summary>
sealed class Refusal(int status, string category, string message, JsonNode? detail = null) : Exception(message)
{
    public Answer Answer
    {
        get
        {
            var error = new JsonObject { ["code"] = status, ["category"] = category, ["message"] = Message };
            if (detail != null)
                error["detail"] = detail.DeepClone();

            return Answer.Json(
                new JsonObject { ["success"] = false, ["http_code"] = status, ["status_code"] = status, ["error_data"] = error },
                status,
                ("ERROR-CATEGORY", category),
                ("ERROR-MESSAGE", Message));
        }
    }

    public static Refusal Malformed(string message) => new(400, "qis.request.malformed", message);
}

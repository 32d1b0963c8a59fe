namespace Quarro.Core.JsonUtil;

/// <summary>Parses and writes JSON Patch documents, which are arrays of operations.</summary>
public static class JsonPatchOperationUtil
{
    /// <summary>Returns null for a JSON null.</summary>
    public static List<JsonPatchOperation?>? Parse(string jsonStr) =>
        JsonReaderUtils.ParseList(new JsonReader(jsonStr, 0), JsonPatchOperation.Parse);

    public static JsonFragment ToJson(IList<JsonPatchOperation>? operations)
    {
        var json = new JsonFragment();
        ToJson(operations, json);
        return json;
    }

    /// <summary>Writes the document as the fragment's next value.</summary>
    public static void ToJson(IList<JsonPatchOperation>? operations, JsonFragment json)
    {
        if (operations is null)
        {
            json.WriteNull();
            return;
        }

        json.ArrayBegin(operations.Count);
        foreach (var operation in operations) operation.ToJson(json);
        json.ArrayEnd();
    }
}

namespace Quarro.Core.JsonUtil;

/// <summary>Patch documents: arrays of operations.</summary>
public static class JsonPatchOperationUtil
{
    /// <summary>None for a document that is null.</summary>
    public static List<JsonPatchOperation?>? Parse(string jsonStr) =>
        JsonReaderUtils.ParseList(new JsonReader(jsonStr, 0), JsonPatchOperation.Parse);

    public static JsonFragment ToJson(IList<JsonPatchOperation>? operations)
    {
        var json = new JsonFragment();
        ToJson(operations, json);
        return json;
    }

    /// <summary>Writes the document at the fragment's current place.</summary>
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

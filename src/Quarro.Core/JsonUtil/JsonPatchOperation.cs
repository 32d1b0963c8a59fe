/*
 * Models patch operations as one class per kind and converts them from and to JSON. Parse collects
 * the members of an object in whatever order they come, then lets the operation name choose the
 * class. For writing, each class implements the abstract ToJson, mostly through two shared helpers
 * that fix the order of the members. That order matters when results are compared, because
 * fragments are equal only if their text is.
 */
namespace Quarro.Core.JsonUtil;

/// <summary>One operation of a JSON Patch document (RFC 6902). It can be parsed and written, but nothing here applies it.</summary>
public abstract class JsonPatchOperation(string? path)
{
    /// <summary>The path of the value to change, as it was given.</summary>
    public string? Path { get; } = path;

    /// <summary>Writes the operation as a JSON object.</summary>
    public abstract void ToJson(JsonFragment json);

    /// <summary>
    /// Goes through the abstract overload and returns a new fragment on each call.
    /// </summary>
    public JsonFragment ToJson()
    {
        var json = new JsonFragment();
        ToJson(json);
        return json;
    }

    /// <summary>Reads the next operation. Returns null for a JSON null.</summary>
    public static JsonPatchOperation? Parse(JsonReader reader)
    {
        // A JSON null has been consumed by now, so the reader can go on with the next element of a
        // list.
        if (!reader.ReadObjectStart()) return null;

        string op = "";
        string? path = null, from = null;
        JsonFragment? value = null;
        // A JSON null is accepted for "from", but throws for "op" and "path". The value is parsed
        // and serialized again, which drops its layout and passes numbers through double:
        // 9007199254740993 becomes 9007199254740992. Unknown members must be skipped, because
        // ReadKey expects the reader to be behind the previous value.
        while (reader.ReadKey() is { } key)
            if (key == "op") op = reader.ReadString()!.Value.ToString();
            else if (key == "from") from = reader.ReadString()?.ToString();
            else if (key == "path") path = reader.ReadString()!.Value.ToString();
            else if (key == "value") value = reader.ReadObject() is { } plain ? new JsonFragment(Json.Serialize(plain), false) : value;
            else reader.IgnoreObject();

        // Runs once the whole object is consumed. Missing operands are not checked and remain
        // null, but a missing or unknown name throws; names are case-sensitive.
        return op switch
        {
            "add" => new JsonPatchOperationAdd(path, value),
            "remove" => new JsonPatchOperationRemove(path),
            "replace" => new JsonPatchOperationReplace(path, value),
            "copy" => new JsonPatchOperationCopy(from, path),
            "move" => new JsonPatchOperationMove(from, path),
            "test" => new JsonPatchOperationTest(path, value),
            _ => throw new Exception(FormattableString.Invariant($"Unexpected operation type: {op}")),
        };
    }

    private protected void WriteWithValue(JsonFragment json, string op, JsonFragment? value)
    {
        json.ObjectBegin();
        json.Put("op", op);
        json.Put("path", Path);
        json.Put("value", value ?? new JsonFragment());   // without a value this writes null, which Parse reads as no value
        json.ObjectEnd();
    }

    private protected void WriteWithFrom(JsonFragment json, string op, string? from)
    {
        json.ObjectBegin();
        json.Put("op", op);
        json.Put("from", from);
        json.Put("path", Path);
        json.ObjectEnd();
    }
}

public class JsonPatchOperationAdd(string? path, JsonFragment? value) : JsonPatchOperation(path)
{
    public JsonFragment? Value { get; } = value;

    public override void ToJson(JsonFragment json) => WriteWithValue(json, "add", Value);
}

/// <summary>
/// Has no operand besides the path; Parse drops a "value" or "from" given with it.
/// </summary>
public class JsonPatchOperationRemove(string? path) : JsonPatchOperation(path)
{
    public override void ToJson(JsonFragment json)
    {
        json.ObjectBegin();
        json.Put("op", "remove");
        json.Put("path", Path);
        json.ObjectEnd();
    }
}

public class JsonPatchOperationReplace(string? path, JsonFragment? value) : JsonPatchOperation(path)
{
    public JsonFragment? Value { get; } = value;

    public override void ToJson(JsonFragment json) => WriteWithValue(json, "replace", Value);
}

/// <summary>
/// Takes the source before the target, as the copy operation does. Both are strings, so the
/// compiler does not notice swapped arguments.
/// </summary>
public class JsonPatchOperationMove(string? from, string? path) : JsonPatchOperation(path)
{
    public string? From { get; } = from;

    public override void ToJson(JsonFragment json) => WriteWithFrom(json, "move", From);
}

public class JsonPatchOperationCopy(string? from, string? path) : JsonPatchOperation(path)
{
    public string? From { get; } = from;

    public override void ToJson(JsonFragment json) => WriteWithFrom(json, "copy", From);
}

/// <summary>
/// Carries the expected value only; no comparison happens here.
/// </summary>
public class JsonPatchOperationTest(string? path, JsonFragment? value) : JsonPatchOperation(path)
{
    public JsonFragment? Value { get; } = value;

    public override void ToJson(JsonFragment json) => WriteWithValue(json, "test", Value);
}

namespace Quarro.Core.JsonUtil;

/// <summary>Shows a dictionary as JSON in a log line. The JSON is created only when the line is written.</summary>
public readonly struct JsonToStringWrapper(IDictionary<string, object?> json)
{
    public override string ToString() => Json.SerializeHumanReadable(json);
}

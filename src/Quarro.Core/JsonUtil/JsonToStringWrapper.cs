namespace Quarro.Core.JsonUtil;

/// <summary>Lets a log line show a dictionary as JSON, which is written only if the line is.</summary>
public readonly struct JsonToStringWrapper(IDictionary<string, object?> json)
{
    public override string ToString() => Json.SerializeHumanReadable(json);
}

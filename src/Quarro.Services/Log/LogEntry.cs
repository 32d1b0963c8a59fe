using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Log;

/// <summary>A log record for the maker's log service. Two are equal if their levels and fields are.</summary>
public sealed class LogEntry
{
    /// <summary>Copies the fields, since records are written to a file later, on another thread.</summary>
    public LogEntry(string level, Dictionary<string, string> entry)
    {
        if (Preconditions.False(string.IsNullOrEmpty(level), "string.IsNullOrEmpty(level)")) (Level, Entry) = (level, new(entry));
    }

    /// <summary>Creates a record from its level and the fields as <see cref="SerializeData"/> has written them.</summary>
    public LogEntry(string source, string level)
    {
        var checks = new MultiPreconditions();
        checks.False(string.IsNullOrEmpty(source), "string.IsNullOrEmpty(source)");
        checks.False(string.IsNullOrEmpty(level), "string.IsNullOrEmpty(level)");
        if (!checks.IsSuccessful) return;

        Level = level;
        foreach (var (name, value) in Json.DeserializeObject(source, out _) ?? []) Entry[name] = (value as string)!;
    }

    /// <summary>The severity, under the service's name for it. It must not contain a comma.</summary>
    public string Level { get; } = "";

    public Dictionary<string, string> Entry { get; } = [];

    public string SerializeData() => $"{Json.Serialize(Entry)},{Level}";

    public override bool Equals(object? obj) => obj is LogEntry other && SerializeData() == other.SerializeData();

    public override int GetHashCode() => SerializeData().GetHashCode();
}

/// <summary>Converts log records to lines of a file and back.</summary>
public sealed class LogJobSerializer : IJobSerializer<LogEntry>
{
    public string Serialize(LogEntry job) => job.SerializeData();

    public LogEntry? Deserialize(string data, string additional) => new LogEntry(data, additional) is { Entry.Count: > 0 } entry ? entry : null;
}

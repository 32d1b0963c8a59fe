using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;

namespace Quarro.Core.VesselUtil;

/// <summary>The response of a plug-in. Data and error are JSON values of any type; properties for another type return null.</summary>
public class PluginCallbackResult
{
    readonly object? data;
    readonly object? error;

    public PluginCallbackResult(string callbackId, object? data, object? error)
    {
        if (Preconditions.NotNullOrEmpty(callbackId, "callbackId")) (CallbackId, this.data, this.error) = (callbackId, data, error);
    }

    public string? CallbackId { get; set; }

    public bool HasError => error is not null;

    public string? Data => data as string;
    public string? DataAsString => Data;
    public Dictionary<string, object?>? DataAsDictionary => data as Dictionary<string, object?>;
    public List<object?>? DataAsList => data as List<object?>;

    public string? Error => error as string;
    public string? ErrorAsString => Error;
    public Dictionary<string, object?>? ErrorAsDictionary => error as Dictionary<string, object?>;
    public List<object?>? ErrorAsList => error as List<object?>;

    /// <summary>The response as JSON, in which data and error are null unless they are strings. If there is no data, logs an error and returns null.</summary>
    public string? AsJsonString => Preconditions.NotNull(data, "data")
        ? Json.Serialize(new Dictionary<string, object?> { ["callbackId"] = CallbackId, ["data"] = Data, ["error"] = Error })
        : null;

    public override string? ToString() => AsJsonString;
}

/// <summary>A response whose data and error are strings.</summary>
public class PluginCallbackData(string callbackId, string? data, string? error) : PluginCallbackResult(callbackId, data, error);

using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance;

/// <summary>A response with a PIN, and the player whom the PIN signs in to the privacy portal.</summary>
public sealed record PlayerGeneratePinResponse(int AppId, Pid PlayerId, string? Pin)
{
    public const string JsonKeyAppId = "app_id";
    public const string JsonKeyPlayerId = "player_id";
    public const string JsonKeyPin = "pin";

    public PlayerGeneratePinResponse() : this(0, default, null) { }

    public static PlayerGeneratePinResponse? Parse(string json) => Parse(new JsonReader(json, 0));

    public static PlayerGeneratePinResponse? Parse(JsonReader? reader)
    {
        var app = 0;
        Pid player = default;
        string? pin = null;
        return JsonRecord.Read(reader, Log<ComplianceService>.Instance, nameof(PlayerGeneratePinResponse),
            (JsonKeyAppId, r => app = r.ReadInt() ?? app),
            (JsonKeyPlayerId, r => player = r.ReadLong() is { } id ? new(id) : player),
            (JsonKeyPin, r => pin = r.ReadText() ?? pin)) ? new(app, player, pin) : null;
    }

    public void ToJson(JsonFragment json)
    {
        json.ObjectBegin();
        json.Put(JsonKeyAppId, AppId);
        json.Put(JsonKeyPlayerId, PlayerId.Value);
        json.Put(JsonKeyPin, Pin);
        json.ObjectEnd();
    }

    public JsonFragment ToJson(bool prettyPrint = false)
    {
        var json = new JsonFragment(prettyPrint);
        ToJson(json);
        return json;
    }

    /// <summary>Returns the response as JSON for the log, with the PIN masked.</summary>
    public override string ToString() => ToString(false);

    /// <inheritdoc cref="ToString()"/>
    public string ToString(bool prettyPrint) => (this with { Pin = LogText.Mask }).ToJson(prettyPrint).ToString();
}

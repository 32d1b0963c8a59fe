/*
 * Carries a compliance error between JSON and code. Parse collects the fields in locals and
 * creates the record only if JsonRecord.Read reports success; ToJson writes the same keys. Both
 * directions translate the category through ComplianceServiceUtils.ErrorCategories, so a new
 * category needs an entry there to survive the round trip.
 */
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance;

/// <summary>
/// Unknown has to stay first: as the default value it is what Parse starts from and what the
/// parameterless constructor sets.
/// </summary>
public enum ComplianceServiceErrorCategory { Unknown, Precondition, PlayerDeleted }

/// <summary>Why a compliance request failed.</summary>
public sealed record ComplianceErrorData(int Code, ComplianceServiceErrorCategory Category, string? Message, string? Details)
{
    public const string JsonKeyCode = "code";
    public const string JsonKeyCategory = "category";
    public const string JsonKeyMessage = "message";
    public const string JsonKeyDetails = "details";

    public ComplianceErrorData() : this(0, default, null, null) { }

    public static ComplianceErrorData? Parse(string json) => Parse(new JsonReader(json, 0));

    public static ComplianceErrorData? Parse(JsonReader? reader)
    {
        // These defaults remain for fields that are missing, and a null code or text leaves them
        // as they are.
        var code = 0;
        ComplianceServiceErrorCategory category = default;
        string? message = null, details = null;
        return JsonRecord.Read(reader, Log<ComplianceService>.Instance, nameof(ComplianceErrorData),
            (JsonKeyCode, r => code = r.ReadInt() ?? code),
            (JsonKeyCategory, r => category = CategoryOf(r.ReadText())),
            (JsonKeyMessage, r => message = r.ReadText() ?? message),
            (JsonKeyDetails, r => details = r.ReadText() ?? details)) ? new(code, category, message, details) : null;
    }

    public void ToJson(JsonFragment json)
    {
        json.ObjectBegin();
        json.Put(JsonKeyCode, Code);
        // PlayerDeleted gives "Compliance.Player.Deleted"; Unknown and Precondition have no entry,
        // so the search ends in a default pair whose key is null.
        json.PutIfSet(JsonKeyCategory, ComplianceServiceUtils.ErrorCategories.FirstOrDefault(named => named.Value == Category).Key);
        json.Put(JsonKeyMessage, Message);
        json.Put(JsonKeyDetails, Details);
        json.ObjectEnd();
    }

    public JsonFragment ToJson(bool prettyPrint = false)
    {
        var json = new JsonFragment(prettyPrint);
        ToJson(json);
        return json;
    }

    public override string ToString() => ToString(false);

    public string ToString(bool prettyPrint) => ToJson(prettyPrint).ToString();

    static ComplianceServiceErrorCategory CategoryOf(string? text)
    {
        // A dictionary throws on a null key, hence the empty text. A category without an entry
        // costs only a warning, and the other fields are still used.
        if (ComplianceServiceUtils.ErrorCategories.TryGetValue(text ?? "", out var category)) return category;

        Log<ComplianceService>.Warn("Unknown ComplianceServiceErrorCategory type: {0}", text);
        return ComplianceServiceErrorCategory.Unknown;
    }
}

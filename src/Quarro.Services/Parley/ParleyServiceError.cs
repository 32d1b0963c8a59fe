/*
 * Holds an immutable error that is compared by value and can be read from and written to JSON.
 * Parse and ToJson use the same three member names, so a change to one needs the same change in
 * the other.
 */
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Parley;

/// <summary>Why a message was not published.</summary>
public sealed class ParleyServiceError(int code, string? category, string? message) : IEquatable<ParleyServiceError>
{
    public ParleyServiceError() : this(0, null, null) { }

    /// <summary>The HTTP status or the service's own code; 0 or 1 for errors of this client.</summary>
    public int Code { get; } = code;

    public string? Category { get; } = category;
    public string? Message { get; } = message;

    /// <summary>Returns null if there is no object.</summary>
    public static ParleyServiceError? Parse(JsonReader? reader)
    {
        // The callbacks fill these variables while Read runs, and the error is created from them
        // afterwards. A missing code stays 0, and missing texts stay null.
        var code = 0;
        string? category = null, message = null;
        return JsonRecord.Read(reader, Log<ParleyServiceError>.Instance, nameof(ParleyServiceError),
            ("code", value => code = value.ReadInt() ?? 0),
            ("category", value => category = value.ReadText()),
            ("message", value => message = value.ReadText())) ? new(code, category, message) : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.Put("code", Code);
        json.Put("category", Category);
        json.Put("message", Message);
    });

    public override string ToString() => ToJson().ToString();

    public bool Equals(ParleyServiceError? other) => other is not null && (Code, Category, Message) == (other.Code, other.Category, other.Message);

    public override bool Equals(object? obj) => Equals(obj as ParleyServiceError);

    /// <summary>
    /// Uses the same three values as Equals, with 0 for null. Overflow is allowed to wrap. Code 2
    /// without texts gives 2 * 397 * 397 = 315218.
    /// </summary>
    public override int GetHashCode() => unchecked((Code * 397 ^ (Category?.GetHashCode() ?? 0)) * 397 ^ (Message?.GetHashCode() ?? 0));
}

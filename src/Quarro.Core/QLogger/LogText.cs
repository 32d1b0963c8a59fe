using System.Buffers;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Quarro.Core.QLogger;

/// <summary>
/// Formats requests, responses and records for the log, which is uploaded. Secrets are masked; they are recognised by the names of their
/// headers and JSON members. A body that is not JSON is replaced by its length.
/// </summary>
public static class LogText
{
    public const string Mask = "***";

    static readonly HashSet<string> secretNames = new(StringComparer.OrdinalIgnoreCase)
    {
        "Authorization", "secret", "password", "token", "sso_token", "ssoToken", "accessToken", "access_token", "pin", "auth-code", "auth_code",
        "receipt", "receipts", "receipt_data", "transaction_receipt", "INAPP_PURCHASE_DATA", "receipt_signature", "INAPP_DATA_SIGNATURE", "purchaseToken",
        "card_to_charge", "payment_source_id", "cards_to_delete", "saved_cards", "active_cards", "card_number", "cardNumber",
    };

    static readonly JsonWriterOptions readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public static bool IsSecret(string name) => secretNames.Contains(name);

    /// <summary>Returns <see cref="Mask"/> in place of a secret. Null and empty stay, and so show that there is none.</summary>
    public static string? Secret(string? secret) => string.IsNullOrEmpty(secret) ? secret : Mask;

    public static string? Header(string name, string? value) => IsSecret(name) ? Mask : value;

    /// <summary>
    /// Masks the access key in an address. The services on the player's own computer have it as a part of their path, which begins with
    /// "key-".
    /// </summary>
    public static string? Address(string? address)
    {
        const string Key = "/key-";
        var start = address?.IndexOf(Key, StringComparison.Ordinal) ?? -1;
        if (start < 0) return address;

        var length = address.AsSpan(start + 1).IndexOfAny('/', '?', '#');
        return string.Concat(address.AsSpan(0, start + 1), Mask, length < 0 ? "" : address.AsSpan(start + 1 + length));
    }

    /// <summary>Returns the value of a JSON member as text, or <see cref="Mask"/> for a secret.</summary>
    public static string Member(string name, object? value) => IsSecret(name) ? Mask : Value(value);

    /// <summary>Returns a parsed JSON value (string, number, boolean, list or dictionary) as text, with secrets masked.</summary>
    public static string Value(object? value) => value switch
    {
        string text when !HoldsJson(text) => text,
        string json => Body(json),
        _ => Body(JsonSerializer.Serialize(value)),
    };

    /// <summary>Returns the text of a request or a response with secrets masked, or only its length when it is not JSON.</summary>
    public static string Body(string? text) => string.IsNullOrEmpty(text) ? "" : Masked(text) ?? $"({text.Length} characters)";

    /// <summary>Returns the body of a request with secrets masked, or only the size of a compressed one.</summary>
    public static string Body(byte[] bytes, bool isCompressed) => isCompressed ? $"({bytes.Length} bytes)" : Body(Encoding.UTF8.GetString(bytes));

    static string? Masked(string json)
    {
        try
        {
            using var document = JsonDocument.Parse(json);
            if (document.RootElement.ValueKind is JsonValueKind.String) return null;   // a lone string may be a secret itself

            var masked = new ArrayBufferWriter<byte>(json.Length);
            using (var writer = new Utf8JsonWriter(masked, readable)) Write(document.RootElement, writer);
            return Encoding.UTF8.GetString(masked.WrittenSpan);
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException or ArgumentException)
        {
            return null;
        }
    }

    static bool HoldsJson(string text) => text.AsSpan().TrimStart() is ['{' or '[', ..];

    static void Write(JsonElement value, Utf8JsonWriter writer)
    {
        switch (value.ValueKind)
        {
            case JsonValueKind.Object:
                writer.WriteStartObject();
                foreach (var member in value.EnumerateObject())
                {
                    writer.WritePropertyName(member.Name);
                    if (IsSecret(member.Name)) writer.WriteStringValue(Mask);
                    else Write(member.Value, writer);
                }
                writer.WriteEndObject();
                break;
            case JsonValueKind.Array:
                writer.WriteStartArray();
                foreach (var item in value.EnumerateArray()) Write(item, writer);
                writer.WriteEndArray();
                break;
            case JsonValueKind.String when HoldsJson(value.GetString()!):   // JSON within JSON, as in saves
                writer.WriteStringValue(Body(value.GetString()));
                break;
            default:
                value.WriteTo(writer);
                break;
        }
    }
}

using System.Globalization;
using Newtonsoft.Json;

namespace Tallowmere.Util.Json;

/// <summary>Writes a time stamp as a date and time in UTC. Reads that, a date alone, or a number of ticks; other values are read as zero.</summary>
public sealed class TimeStampJsonConverter : JsonConverter
{
    const string WriteFormat = "yyyy-MM-dd HH:mm:ss.FFFFFFF";

    static readonly string[] readFormats = ["yyyy-MM-dd", "yyyy-MM-dd HH:mm:ss", WriteFormat];

    public override bool CanConvert(Type objectType) => objectType == typeof(TimeStamp);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) =>
        writer.WriteValue(((TimeStamp)value!).ToString(WriteFormat, CultureInfo.InvariantCulture));

    public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        reader.Skip();   // skips a whole object or array, which is not a time
        return reader.TokenType switch
        {
            JsonToken.String => Parse((string)reader.Value!),
            JsonToken.Integer => new TimeStamp(Convert.ToInt64(reader.Value, CultureInfo.InvariantCulture)),
            JsonToken.Float => new TimeStamp((long)Convert.ToDouble(reader.Value, CultureInfo.InvariantCulture)),
            _ => TimeStamp.Zero,
        };
    }

    static TimeStamp Parse(string text) => text.IsDigitsOnly()
        ? new(long.Parse(text, NumberStyles.None, CultureInfo.InvariantCulture))
        : new(DateTime.ParseExact(text, readFormats, CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal));
}

using System.Globalization;
using Newtonsoft.Json;

namespace Tallowmere.Util.Json;

/// <summary>Writes a time stamp as a UTC date; reads that, a date alone, or a number of ticks.</summary>
public sealed class TimeStampJsonConverter : JsonConverter
{
    const string WriteFormat = "yyyy-MM-dd HH:mm:ss.FFFFFFF";

    static readonly string[] ReadFormats = ["yyyy-MM-dd", "yyyy-MM-dd HH:mm:ss", WriteFormat];

    public override bool CanConvert(Type objectType) => objectType == typeof(TimeStamp);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) =>
        writer.WriteValue(((TimeStamp)value!).ToString(WriteFormat));

    public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) => reader.Value switch
    {
        string text when text.IsDigitsOnly() => new TimeStamp(long.Parse(text, NumberStyles.None, CultureInfo.InvariantCulture)),
        string text => new TimeStamp(DateTime.ParseExact(text, ReadFormats, CultureInfo.InvariantCulture,
            DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal)),
        double ticks => new TimeStamp((long)ticks),
        long ticks => new TimeStamp(ticks),
        _ => TimeStamp.Zero,
    };
}

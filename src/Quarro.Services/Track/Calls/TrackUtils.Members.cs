using System.Globalization;
using Quarro.Core.JsonUtil;
using Quarro.Core.Platform;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Key = Quarro.Qdk.Services.Track.TrackServiceConstants;

namespace Quarro.Qdk.Services.Track;

// Writes the members of reports, by the type of their value. Each method returns the fragment, so that calls can be chained.
public static partial class TrackUtils
{
    static JsonFragment With(this JsonFragment json, string key, string? value)
    {
        json.Put(key, value);
        return json;
    }

    static JsonFragment With(this JsonFragment json, string key, long value)
    {
        json.Put(key, value);
        return json;
    }

    static JsonFragment With(this JsonFragment json, string key, double value)
    {
        json.Put(key, value);
        return json;
    }

    /// <summary>Writes the time of the report in seconds since 1970; the current time if it is null.</summary>
    static JsonFragment WithTime(this JsonFragment json, DateTime? time) =>
        json.With(Key.ClientDeviceTs, time is { } date ? TimeUtil.DateTimeToTimestamp(date) : TimeUtil.CurrentTimestamp());

    public static JsonFragment PutIfSet(this JsonFragment json, string key, string? value) => string.IsNullOrEmpty(value) ? json : json.With(key, value);

    /// <param name="asText">Whether the number is written as a string.</param>
    public static JsonFragment PutIfSet(this JsonFragment json, string key, long? value, bool asText = false) =>
        value is not { } number ? json : asText ? json.With(key, number.ToString(CultureInfo.InvariantCulture)) : json.With(key, number);

    /// <inheritdoc cref="PutIfSet(JsonFragment, string, long?, bool)"/>
    public static JsonFragment PutIfSet(this JsonFragment json, string key, double? value, bool asText = false) =>
        value is not { } number ? json : asText ? json.With(key, NumberText.Of(number)) : json.With(key, number);

    /// <param name="asText">Whether the value is written as the string "true" or "false".</param>
    public static JsonFragment PutIfSet(this JsonFragment json, string key, bool? value, bool asText = false)
    {
        if (value is not { } truth) return json;
        if (asText) json.Put(key, truth ? "true" : "false");
        else json.Put(key, truth);
        return json;
    }

    public static JsonFragment PutIfSet(this JsonFragment json, string key, Snid? value, bool asText = false) => json.PutIfSet(key, (long?)value, asText);
    public static JsonFragment PutIfSet(this JsonFragment json, string key, ClientId? value, bool asText = false) => json.PutIfSet(key, (long?)value, asText);
    public static JsonFragment PutIfSet(this JsonFragment json, string key, Qid? value, bool asText = false) => json.PutIfSet(key, value?.Value, asText);
    public static JsonFragment PutIfSet(this JsonFragment json, string key, Pid? value) => json.PutIfSet(key, value?.Value, asText: true);
    public static JsonFragment PutIfSet(this JsonFragment json, string key, Snuid? value) => json.PutIfSet(key, value?.ToString());

    /// <summary>Writes the date as seconds since 1970.</summary>
    public static JsonFragment PutIfSet(this JsonFragment json, string key, DateTime? value) =>
        value is { } date ? json.With(key, TimeUtil.DateTimeToTimestamp(date)) : json;

    public static JsonFragment PutIfSet(this JsonFragment json, string key, Qid[]? values) => json.PutTextsIfSet(key, values);
    public static JsonFragment PutIfSet(this JsonFragment json, string key, Pid[]? values) => json.PutTextsIfSet(key, values);

    public static JsonFragment Put(this JsonFragment json, string key, IEnumerable<string> texts)
    {
        json.PutArray(key, texts, static (array, text) => array.Write(text));
        return json;
    }

    public static JsonFragment WriteTaxonomy(this JsonFragment json, Taxonomy? taxonomy) => taxonomy is null ? json : json
        .PutIfSet(Key.Kingdom, taxonomy.Kingdom).PutIfSet(Key.Phylum, taxonomy.Phylum).PutIfSet(Key.Class, taxonomy.Class)
        .PutIfSet(Key.Family, taxonomy.Family).PutIfSet(Key.Genus, taxonomy.Genus);

    public static JsonFragment WriteOverrideTaxonomy(this JsonFragment json, Taxonomy? taxonomy) => taxonomy is null ? json : json
        .PutIfSet(Key.OverrideKingdom, taxonomy.Kingdom).PutIfSet(Key.OverridePhylum, taxonomy.Phylum).PutIfSet(Key.OverrideClass, taxonomy.Class)
        .PutIfSet(Key.OverrideFamily, taxonomy.Family).PutIfSet(Key.OverrideGenus, taxonomy.Genus);

    /// <summary>Whether a report has a member of that name. The same characters within a string cannot match, since its quotes are escaped.</summary>
    internal static bool Has(this JsonFragment report, string key) => report.AsSpan().Contains($"\"{key}\":", StringComparison.Ordinal);

    internal static string DayOf(DateTime date) => date.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);

    /// <summary>Parses stored members. Returns false if they are not valid JSON: the service would refuse all reports that are sent together with them.</summary>
    internal static bool TryRead(string? members, out JsonFragment json)
    {
        json = new();
        try
        {
            json.WriteSerialized(members ?? "");
            return true;
        }
        catch (ArgumentException)
        {
            json = new();
            return false;
        }
    }

    static JsonFragment PutTextsIfSet<T>(this JsonFragment json, string key, T[]? values) where T : struct =>
        values is null ? json : json.Put(key, values.Select(static value => value.ToString()!));
}

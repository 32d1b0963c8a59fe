using System.Text;

namespace Tallowmere.Util;

public static class StringUtils
{
    static readonly (string Name, int Shift)[] sizes = [("EB", 60), ("PB", 50), ("TB", 40), ("GB", 30), ("MB", 20), ("KB", 10)];

    /// <summary>Compares two texts by their character codes. Returns a negative number, 0 or a positive number; null comes first.</summary>
    public static int Compare(string? value1, string? value2)
    {
        if (ReferenceEquals(value1, value2)) return 0;
        if (value1 is null) return -1;
        if (value2 is null) return 1;
        var common = string.CompareOrdinal(value1, 0, value2, 0, Math.Min(value1.Length, value2.Length));
        return common != 0 ? common : value1.Length.CompareTo(value2.Length);
    }

    /// <summary>Converts levelStart to LEVEL_START.</summary>
    public static string CamelCaseToUpperCase(string value)
    {
        var text = new StringBuilder(value.Length + 4);
        foreach (var letter in value)
        {
            if (text.Length > 0 && char.IsUpper(letter)) text.Append('_');
            text.Append(char.ToUpperInvariant(letter));
        }
        return text.ToString();
    }

    /// <summary>Converts LEVEL_START to LevelStart.</summary>
    public static string UpperCaseToCamelCase(string value)
    {
        var text = new StringBuilder(value.Length);
        var begins = true;
        foreach (var letter in value)
        {
            if (letter != '_') text.Append(begins ? char.ToUpperInvariant(letter) : char.ToLowerInvariant(letter));
            begins = letter == '_';
        }
        return text.ToString();
    }

    /// <summary>Formats the size of a text in UTF-8.</summary>
    public static string BytesToString(string value) => BytesToString(Encoding.UTF8.GetByteCount(value));

    /// <summary>Formats a number of bytes with a unit: 1536 as 1.5KB.</summary>
    public static string BytesToString(long bytes)
    {
        var size = bytes < 0 ? 0 - (ulong)bytes : (ulong)bytes;
        foreach (var (name, shift) in sizes)
            if (size >> shift > 0) return $"{(bytes >> (shift - 10)) / 1024.0:0.###}{name}";
        return $"{bytes}B";
    }

    /// <summary>Formats a duration with its two largest units: 1d 5h, 1h 30m, 2m 3s, 59s.</summary>
    public static string ToSimpleTimeString(TimeSpan diff) => diff switch
    {
        { TotalDays: >= 1 } => $"{diff.Days}d {diff.Hours}h",
        { TotalHours: >= 1 } => $"{diff.Hours}h {diff.Minutes}m",
        { TotalMinutes: >= 1 } => $"{diff.Minutes}m {diff.Seconds}s",
        _ => $"{(long)diff.TotalSeconds}s",
    };

    public static string JoinSafe<T>(string separator, IEnumerable<T>? values) => values is null ? "" : string.Join(separator, values);

    /// <summary>Returns an object that joins the values when it is converted to a string, for log lines that may not be written.</summary>
    public static JoinValues<T> JoinLog<T>(string separator, IEnumerable<T>? values) => new(separator, values);

    public readonly record struct JoinValues<T>(string Separator, IEnumerable<T>? Values)
    {
        public override string ToString() => JoinSafe(Separator, Values);
    }
}

namespace Quarro.Qdk.Services.Conversation;

/// <summary>Converts enums and ranges to the form that the service expects.</summary>
public static class ConversationServiceExtensions
{
    public static string StringValue(this AccessType accessType) => accessType.ToString().ToLowerInvariant();

    public static string StringValue(this Permission permission) => permission.ToString().ToLowerInvariant();

    public static List<string> ListValue(this Permission permissions) => Names(permissions);

    public static List<string> ListValue(this FilterAttribute attributes) => Names(attributes);

    public static List<string> ListValue(this JoinFilterAttribute attributes) => Names(attributes);

    public static List<string> ListValue(this SubscribersFilterAttribute attributes) => Names(attributes);

    /// <summary>Returns the positions of the bits that are set.</summary>
    public static List<int> ListValue(this ReportCategoryCode categories) => [.. Enumerable.Range(0, 32).Where(bit => ((int)categories >> bit & 1) != 0)];

    /// <summary>Returns the limits of the range that are set.</summary>
    public static Dictionary<string, object?> ToDictionary(this Range range)
    {
        var members = new Dictionary<string, object?>();
        if (range.Begin != long.MinValue) members["begin"] = range.Begin;
        if (range.End != long.MaxValue) members["end"] = range.End;
        if (range.Limit > 0) members["limit"] = range.Limit;
        return members;
    }

    /// <summary>Returns the names of all flags that are set, with a lower-case first letter.</summary>
    static List<string> Names<T>(T flags) where T : struct, Enum =>
        [.. Enum.GetValues<T>().Where(member => flags.HasFlag(member)).Select(static member => $"{member}").Select(static name => char.ToLowerInvariant(name[0]) + name[1..])];
}

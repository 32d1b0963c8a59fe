namespace Quarro.Qdk.Services.Conversation;

/// <summary>Selects messages by their ids, from <see cref="Begin"/> to <see cref="End"/>, and limits their number. A limit of 0 means none.</summary>
public sealed class Range(long begin, long end, int limit)
{
    public readonly long Begin = begin;
    public readonly long End = end;
    public readonly int Limit = limit;

    /// <summary>Selects messages with any id.</summary>
    public Range(int limit) : this(long.MinValue, long.MaxValue, limit) { }
}

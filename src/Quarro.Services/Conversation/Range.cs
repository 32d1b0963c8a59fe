namespace Quarro.Qdk.Services.Conversation;

/// <summary>The messages to read: from one id to another, and no more than so many.</summary>
public sealed class Range(long begin, long end, int limit)
{
    public readonly long Begin = begin;
    public readonly long End = end;
    public readonly int Limit = limit;

    /// <summary>Open at both ends.</summary>
    public Range(int limit) : this(long.MinValue, long.MaxValue, limit) { }
}

using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

/// <summary>Why a message is not shown to everybody.</summary>
public enum MessageVisibility { MessageHidden, MessageBlocked, UserHidden, UserBlocked, UserIgnored }

/// <summary>A message in a conversation. Two are equal if their ids, authors, times, texts and metadata are.</summary>
public sealed class Message(
    long messageId, Pid pid, DateTime creationTime, string? text, Dictionary<string, object?>? meta,
    MessageVisibility? visibility, string? language, Dictionary<string, string>? translations)
{
    /// <summary>The number of the message within its conversation.</summary>
    public readonly long MessageId = messageId;

    /// <summary>The author.</summary>
    public readonly Pid Pid = pid;

    public readonly DateTime CreationTime = creationTime;
    public readonly string? Text = text;
    public readonly Dictionary<string, object?>? Meta = meta;
    public readonly MessageVisibility? Visibility = visibility;

    /// <summary>The code of the language of <see cref="Text"/>.</summary>
    public readonly string? Language = language;

    /// <summary>The translations of <see cref="Text"/>, by language code.</summary>
    public readonly Dictionary<string, string>? Translations = translations;

    public override bool Equals(object? obj) =>
        obj is Message other && (MessageId, Pid, CreationTime, Text) == (other.MessageId, other.Pid, other.CreationTime, other.Text)
        && CollectionsUtil.SameContents(Meta, other.Meta);

    public override int GetHashCode() => MessageId.GetHashCode();
}

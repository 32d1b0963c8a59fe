namespace Quarro.Qdk.Services.Conversation;

// The parts of a conversation that a response contains. Each kind of request has flags of its own.

[Flags]
public enum FilterAttribute
{
    Subscribers = 1,
    Likes = 2,
    Readers = 4,
    BlockedUsers = 8,
    HiddenUsers = 16,
    Messages = 32,
    Unread = 64,
    Meta = 128,
    Creator = 256,
    Translations = 512,
}

[Flags]
public enum JoinFilterAttribute { Subscribers = 1, Likes = 2, Readers = 4, Messages = 8, Unread = 16, Meta = 32, Creator = 64 }

[Flags]
public enum SubscribersFilterAttribute { Subscribers = 1, LastMessage = 2, Unread = 4, Meta = 8 }

using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Parley;

/// <summary>
/// The real-time channel: the connection over which the maker's services can send messages to the player at any time. It reconnects and
/// renews its session automatically until it is disconnected. Use it only on the main thread, on which it raises all events.
/// </summary>
public abstract class ParleyClientBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Raised when all reconnects that the settings allow have failed.</summary>
    public abstract event EventHandler? ConnectionPermanentlyFailed;

    /// <summary>Raised for every new session, also after a reconnect.</summary>
    public abstract event EventHandler<SessionEstablishedEventArgs>? SessionEstablished;

    /// <summary>Raised when the service refuses a session permanently, or when too many attempts have failed. Another token may help.</summary>
    public abstract event EventHandler<ParleyError>? EstablishingSessionFailed;

    public abstract event EventHandler? PongReceived;

    public abstract event EventHandler<ParleyError>? ErrorReceived;

    /// <summary>Raised for every change of the transport's state.</summary>
    public abstract event EventHandler<StateChangeEventArgs>? StateChanged;

    public abstract bool Connect();
    public abstract bool Reconnect();

    /// <summary>Drops the connection in the next frame, and then reconnects.</summary>
    public abstract void ForceReconnect();

    /// <summary>Closes the connection. It is not restored until a caller connects again.</summary>
    public abstract void Disconnect();

    public abstract void OnApplicationPause(bool pause);

    /// <summary>Sets the function that receives all messages of a type. If the type already has a handler, that one stays.</summary>
    public abstract void SetHandler(string messageType, Action<string> handler);

    public abstract void RemoveHandler(string messageType);

    public abstract bool IsConnected();

    /// <summary>Whether the channel has a session.</summary>
    public abstract bool IsAuthenticated();

    /// <summary>Returns a task that completes with the first session. Null after disposal.</summary>
    public abstract Task? WaitForSessionEstablished();

    /// <summary>Connects and requests a session for a signed-in player, now and after each reconnect.</summary>
    public abstract bool EstablishSession(string accessToken, Snid snid, string appId);

    /// <param name="accessToken">The complete token for the channel, which also contains the player's network and the app id.</param>
    public abstract bool EstablishSession(string accessToken);

    protected abstract void Dispose(bool disposing);
}

public sealed class SessionEstablishedEventArgs(long appId, Pid playerId) : EventArgs
{
    public long AppId { get; } = appId;
    public Pid PlayerId { get; } = playerId;
}

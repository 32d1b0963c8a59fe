using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Parley;

/// <summary>
/// The one connection over which the maker's services reach the player at any time. It comes back by itself, with its session, until
/// it is told to end. For the main thread, on which it raises all events.
/// </summary>
public abstract class ParleyClientBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Raised when all reconnects that the settings allow have been in vain.</summary>
    public abstract event EventHandler? ConnectionPermanentlyFailed;

    /// <summary>Raised for every session, also after a reconnect.</summary>
    public abstract event EventHandler<SessionEstablishedEventArgs>? SessionEstablished;

    /// <summary>Raised when the service refuses the session for good. Another token may help.</summary>
    public abstract event EventHandler<ParleyError>? EstablishingSessionFailed;

    public abstract event EventHandler? PongReceived;

    public abstract event EventHandler<ParleyError>? ErrorReceived;

    /// <summary>Raised for every change of the connection, by its transport.</summary>
    public abstract event EventHandler<StateChangeEventArgs>? StateChanged;

    public abstract bool Connect();
    public abstract bool Reconnect();

    /// <summary>Drops the connection with the next frame, so that a new one takes its place.</summary>
    public abstract void ForceReconnect();

    /// <summary>Ends the connection until somebody asks for one again.</summary>
    public abstract void Disconnect();

    public abstract void OnApplicationPause(bool pause);

    /// <summary>Has an action called with every message of a type. A type has one handler: the first.</summary>
    public abstract void SetHandler(string messageType, Action<string> handler);

    public abstract void RemoveHandler(string messageType);

    public abstract bool IsConnected();

    /// <summary>Whether the connection has a session.</summary>
    public abstract bool IsAuthenticated();

    /// <summary>Completes with the first session there is. Null after disposal.</summary>
    public abstract Task? WaitForSessionEstablished();

    /// <summary>Connects for a signed-in player, now and whenever the connection was lost.</summary>
    public abstract bool EstablishSession(string accessToken, Snid snid, string appId);

    /// <param name="accessToken">The whole token of the channel, which also tells the player's network and the app.</param>
    public abstract bool EstablishSession(string accessToken);

    protected abstract void Dispose(bool disposing);
}

public sealed class SessionEstablishedEventArgs(long appId, Pid playerId) : EventArgs
{
    public long AppId { get; } = appId;
    public Pid PlayerId { get; } = playerId;
}

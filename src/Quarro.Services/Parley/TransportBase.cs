namespace Quarro.Qdk.Services.Parley;

/// <summary>How far a transport has got.</summary>
public enum State { Disconnected, Disconnecting, Connecting, Connected }

/// <summary>Carries whole texts to the real-time service and back. Connects as often as it is told to, and never by itself.</summary>
public abstract class TransportBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public abstract State State { get; }

    /// <summary>Raised for every change, in order.</summary>
    public abstract event EventHandler<StateChangeEventArgs>? StateChanged;

    public abstract event EventHandler<MessageEventArgs>? MessageReceived;

    /// <summary>Begins to connect. False when that is not possible now.</summary>
    public abstract bool Connect();

    public abstract bool Reconnect();

    public abstract void Disconnect();

    /// <summary>Sends a text, or drops it where nobody is connected.</summary>
    public abstract void Send(string msg);

    protected abstract void Dispose(bool disposing);
}

public sealed class StateChangeEventArgs(State state) : EventArgs
{
    public State State { get; } = state;
}

public sealed class MessageEventArgs(string message) : EventArgs
{
    /// <summary>The text without what ended it on the way.</summary>
    public string Message { get; } = message;
}

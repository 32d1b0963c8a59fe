namespace Quarro.Qdk.Services.Parley;

/// <summary>The states of a transport.</summary>
public enum State { Disconnected, Disconnecting, Connecting, Connected }

/// <summary>Sends texts to the real-time service and receives texts from it. It never connects by itself, and can be connected several times.</summary>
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

    /// <summary>Starts to connect. Returns false if that is not possible in the current state.</summary>
    public abstract bool Connect();

    public abstract bool Reconnect();

    public abstract void Disconnect();

    /// <summary>Sends a text; drops it if there is no connection.</summary>
    public abstract void Send(string msg);

    protected abstract void Dispose(bool disposing);
}

public sealed class StateChangeEventArgs(State state) : EventArgs
{
    public State State { get; } = state;
}

public sealed class MessageEventArgs(string message) : EventArgs
{
    /// <summary>The text without its terminator.</summary>
    public string Message { get; } = message;
}

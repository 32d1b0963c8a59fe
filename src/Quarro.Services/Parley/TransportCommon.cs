using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Parley;

/// <summary>
/// Stores the state, and raises events on the dispatcher's thread. Sockets report on any thread: each report is handled under one lock,
/// and ignored if its socket is no longer the current one.
/// </summary>
public abstract class TransportCommon : TransportBase
{
    /// <summary>The total length of the texts waiting for the dispatcher, in characters, from which sockets stop reading.</summary>
    const int maxWaiting = 1 << 20;

    /// <summary>Added to the length of each text, since the objects around a short text need more memory than its characters.</summary>
    const int lengthOfObjects = 100;

    const string disposedMessage = "TransportCommon object is disposed. {0}:\"{1}\"";

    readonly ThreadDispatcherBase? threadDispatcher;
    readonly Lock waitingLock = new();
    int waiting;                  // the total length of the texts that wait for the dispatcher
    TaskCompletionSource? room;   // completed when sockets that have stopped reading may continue; null if there are none
    State state;
    DateTime connectionStart;

    protected TransportCommon(ThreadDispatcherBase threadDispatcher, ParleySettings settings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(threadDispatcher, "Object:\"{0}\" in method:\"{1}\"", "threadDispatcher", nameof(TransportCommon));
        checks.NotNull(settings, "Object:\"{0}\" in method:\"{1}\"", "settings", nameof(TransportCommon));
        if (checks.IsSuccessful) this.threadDispatcher = threadDispatcher;
    }

    public override event EventHandler<StateChangeEventArgs>? StateChanged;
    public override event EventHandler<MessageEventArgs>? MessageReceived;

    public override State State
    {
        get
        {
            if (!Preconditions.False(IsDisposed, disposedMessage, "Property", nameof(State))) return State.Disconnected;
            lock (StateLock) return state;
        }
    }

    /// <summary>Guards the state and the socket. It may be held while listeners are called, which may call this transport in turn.</summary>
    protected Lock StateLock { get; } = new();

    /// <summary>The current socket; null while disconnected.</summary>
    protected abstract object? Socket { get; }

    protected bool IsDisposed { get; private set; }

    /// <summary>The time since the last attempt to connect began.</summary>
    protected double MillisecondsConnecting => (TimeUtil.CurrentDateTime() - connectionStart).TotalMilliseconds;

    public override bool Connect()
    {
        if (!IsAlive(nameof(Connect))) return false;
        lock (StateLock)
        {
            if (!TransitionState(State.Disconnected, State.Connecting)) return false;
            connectionStart = TimeUtil.CurrentDateTime();
            try
            {
                OpenSocket();
                return true;
            }
            catch (Exception e)
            {
                Log<TransportCommon>.Error("Failed to connect", e);
                Disconnect();
                return false;
            }
        }
    }

    public override bool Reconnect() => Preconditions.False(IsDisposed, disposedMessage, "Method", nameof(Reconnect)) && Connect();

    /// <summary>Creates a socket and starts to connect it.</summary>
    protected abstract void OpenSocket();

    /// <summary>Drops the socket, if there is one, and enters the state <see cref="State.Disconnected"/>.</summary>
    protected abstract void Cleanup();

    protected override void Dispose(bool disposing)
    {
        if (!disposing) return;
        lock (StateLock)
        {
            if (IsDisposed) return;
            IsDisposed = true;
            Cleanup();
        }
    }

    protected bool TransitionState(State expectedState, State newState)
    {
        lock (StateLock)
        {
            if (state != expectedState)
            {
                Log<TransportCommon>.Error("Attempted to transition from {0} to {1} with invalid existing state of {2}", expectedState, newState, state);
                return false;
            }
            SetState(newState);
            return true;
        }
    }

    protected void SetState(State newState)
    {
        lock (StateLock)
        {
            if (state == newState) return;
            state = newState;
            InvokeStateChanged(newState);
        }
    }

    /// <summary>Runs an action in response to a socket, unless that is no longer the current one. If the action throws, the transport disconnects.</summary>
    protected void RunFor(object? connection, string failure, Action act)
    {
        lock (StateLock)
        {
            if (connection is null || connection != Socket) return;
            try { act(); }
            catch (Exception e)
            {
                Log<TransportCommon>.Error(failure, e);
                Disconnect();
            }
        }
    }

    /// <summary>
    /// Raises <see cref="MessageReceived"/> for a text. The last texts of a connection are raised even after its end, but not once the next
    /// connection has begun, because they may contain a command to disconnect.
    /// </summary>
    protected void InvokeMessageReceived(string message)
    {
        var connection = Socket;
        var length = message.Length + lengthOfObjects;
        CountWaiting(length);
        threadDispatcher?.Invoke(() =>
        {
            CountWaiting(-length);
            if (state is not State.Disconnecting && (Socket is null || Socket == connection)) MessageReceived?.Invoke(this, new(message));
        });
    }

    /// <summary>
    /// Sockets await this task before they read more. It limits the memory for received texts if the service sends faster than the game
    /// handles them.
    /// </summary>
    protected Task WaitForRoom()
    {
        lock (waitingLock) return waiting < maxWaiting ? Task.CompletedTask : (room ??= new(TaskCreationOptions.RunContinuationsAsynchronously)).Task;
    }

    /// <summary>Changes the total length of the waiting texts. If it falls below the limit, the sockets continue to read.</summary>
    void CountWaiting(int change)
    {
        lock (waitingLock)
        {
            waiting += change;
            if (waiting >= maxWaiting) return;
            room?.SetResult();
            room = null;
        }
    }

    /// <summary>Runs an action after a delay, on the dispatcher's thread.</summary>
    protected Core.Util.ITimer? StartTimer(TimeSpan delay, Action action) => threadDispatcher?.StartTimer(delay, action);

    void InvokeStateChanged(State newState) => threadDispatcher?.Invoke(() => StateChanged?.Invoke(this, new(newState)));

    /// <summary>Whether the transport can still be used. Logs a message if it is disposed.</summary>
    protected abstract bool IsAlive(string method);
}

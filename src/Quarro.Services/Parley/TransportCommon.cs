using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Parley;

/// <summary>
/// Keeps the state, and tells of it and of what arrives on the dispatcher's thread. Sockets report on any thread: whatever they
/// bring about happens under one lock, and only while they are the present one.
/// </summary>
public abstract class TransportCommon : TransportBase
{
    /// <summary>Sockets stop reading while texts with this many characters wait for the dispatcher.</summary>
    const int mostWaiting = 1 << 20;

    /// <summary>Added to the length of each text, since the objects around a short one take more memory than its characters.</summary>
    const int lengthOfObjects = 100;

    const string disposedMessage = "TransportCommon object is disposed. {0}:\"{1}\"";

    readonly ThreadDispatcherBase? threadDispatcher;
    readonly Lock waitingLock = new();
    int waiting;                  // the total length of the texts that wait for the dispatcher
    TaskCompletionSource? room;   // what sockets that have stopped reading await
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

    /// <summary>Guards the state and the socket. Listeners may be called under it, and call back.</summary>
    protected Lock StateLock { get; } = new();

    /// <summary>The present one.</summary>
    protected abstract object? Socket { get; }

    protected bool IsDisposed { get; private set; }

    /// <summary>Since the last attempt to connect began.</summary>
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

    /// <summary>Makes a socket, and begins to connect it.</summary>
    protected abstract void OpenSocket();

    /// <summary>Gives up the socket, if there is one. Afterwards nobody is connected.</summary>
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
            Enter(newState);
            return true;
        }
    }

    protected void Enter(State newState)
    {
        lock (StateLock)
        {
            if (state == newState) return;
            state = newState;
            InvokeStateChanged(newState);
        }
    }

    /// <summary>Acts on what came of a socket, unless that was given up meanwhile. An action that fails ends the connection.</summary>
    protected void ActFor(object? begun, string failure, Action act)
    {
        lock (StateLock)
        {
            if (begun is null || begun != Socket) return;
            try { act(); }
            catch (Exception e)
            {
                Log<TransportCommon>.Error(failure, e);
                Disconnect();
            }
        }
    }

    /// <summary>
    /// Tells of a text. The last words of a connection are still heard after its end, but not by whoever wants another one: they may ask
    /// that one to leave.
    /// </summary>
    protected void InvokeMessageReceived(string message)
    {
        var begun = Socket;
        var length = message.Length + lengthOfObjects;
        CountWaiting(length);
        threadDispatcher?.Invoke(() =>
        {
            CountWaiting(-length);
            if (state is not State.Disconnecting && (Socket is null || Socket == begun)) MessageReceived?.Invoke(this, new(message));
        });
    }

    /// <summary>Sockets await this before they read more, so that a service that sends faster than the game listens does not fill the memory.</summary>
    protected Task WaitForRoom()
    {
        lock (waitingLock) return waiting < mostWaiting ? Task.CompletedTask : (room ??= new(TaskCreationOptions.RunContinuationsAsynchronously)).Task;
    }

    void CountWaiting(int change)
    {
        lock (waitingLock)
        {
            waiting += change;
            if (waiting >= mostWaiting) return;
            room?.SetResult();
            room = null;
        }
    }

    /// <summary>Runs an action after a delay, on the dispatcher's thread.</summary>
    protected Core.Util.ITimer? StartTimer(TimeSpan delay, Action action) => threadDispatcher?.StartTimer(delay, action);

    void InvokeStateChanged(State newState) => threadDispatcher?.Invoke(() => StateChanged?.Invoke(this, new(newState)));

    /// <summary>Logs the use of a disposed transport.</summary>
    protected abstract bool IsAlive(string method);
}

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
    readonly ThreadDispatcherBase? threadDispatcher;
    State state;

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
            if (!IsAlive("Property", nameof(State))) return State.Disconnected;
            lock (StateLock) return state;
        }
    }

    /// <summary>Guards the state and the socket. Listeners may be called under it, and call back.</summary>
    protected Lock StateLock { get; } = new();

    /// <summary>The present one.</summary>
    protected abstract object? Socket { get; }

    protected bool IsDisposed { get; private set; }

    /// <summary>When the last attempt to connect began.</summary>
    protected DateTime ConnectionStart { get; set; }

    public override bool Reconnect() => IsAlive("Method", nameof(Reconnect)) && Connect();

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

    protected void InvokeMessageReceived(string message) => threadDispatcher?.Invoke(() => MessageReceived?.Invoke(this, new(message)));

    /// <summary>Runs an action after a delay, on the dispatcher's thread.</summary>
    protected Core.Util.ITimer? StartTimer(TimeSpan delay, Action action) => threadDispatcher?.StartTimer(delay, action);

    void InvokeStateChanged(State newState) => threadDispatcher?.Invoke(() => StateChanged?.Invoke(this, new(newState)));

    bool IsAlive(string kind, string name) => Preconditions.False(IsDisposed, "TransportCommon object is disposed. {0}:\"{1}\"", kind, name);
}

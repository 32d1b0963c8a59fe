using System.Collections;
using System.Runtime.CompilerServices;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using ITimer = Quarro.Core.Util.ITimer;

namespace Quarro.Core.CustomCoroutines;

/// <summary>
/// Runs an iterator as a coroutine: each step yields what to wait for before the next one. That may be another coroutine, a task, an <see
/// cref="ICoroutineWait"/>, a value that an adapter converts, or an exception to fail with. An exception that no <see
/// cref="TryCatch{T}(Action{T})"/> handler catches also ends the coroutine that waits for this one.
/// </summary>
public class CustomCoroutine : IEnumerator
{
    static readonly ImmediateThreadDispatcher defaultDispatcher = new();

    /// <summary>The coroutine of each iterator that has not finished, so that wrapping an iterator again returns the same coroutine.</summary>
    static readonly ConditionalWeakTable<IEnumerator, CustomCoroutine> createdEnumerators = [];

    readonly float startTime = TimeUtil.CurrentTime;
    object? current;
    CoroutineStack? stack;
    ITimer? timeoutTimer;
    float timeout;
    bool isStepping;      // while the iterator's own code runs
    bool willRunParent;   // while the parent starts this coroutine; the parent then checks itself whether to continue
    bool hasSettled;      // when the finish callbacks have run

    public CustomCoroutine(IEnumerator wrappedEnum)
    {
        WrappedEnum = wrappedEnum;
        lock (createdEnumerators) createdEnumerators.AddOrUpdate(wrappedEnum, this);
    }

    /// <summary>Returns the coroutine of an iterator, or a new one when the iterator has none or has finished.</summary>
    public static CustomCoroutine Wrap(IEnumerator thisEnum)
    {
        if (thisEnum is CustomCoroutine wrapper) return wrapper;
        lock (createdEnumerators) return createdEnumerators.TryGetValue(thisEnum, out var known) ? known : new(thisEnum);
    }

    /// <summary>Receives an exception that neither this coroutine nor one waiting for it has caught. When null, the exception is logged.</summary>
    public EventHandler<UnhandledCoroutineExceptionEventArgs>? UnhandledException { get; set; }

    /// <summary>Raised once, when the coroutine has finished, with its exception or null. An exception thrown by a handler replaces it.</summary>
    public event Action<Exception?>? FinishCallback;

    /// <summary>Raised before each step.</summary>
    public event Action? OnRunStart;

    /// <summary>Raised after each step that does not throw.</summary>
    public event Action? OnRunEnd;

    public event Action<CustomCoroutine>? ChildStarted;

    public ICoroutineAdapter[] CoroutineAdapters { get; set; } = [];

    /// <summary>Runs the steps and the callbacks.</summary>
    public ThreadDispatcherBase ThreadDispatcher { get; set; } = defaultDispatcher;

    public IEnumerator WrappedEnum { get; }

    /// <summary>The coroutine that waits for this one, or null.</summary>
    public CustomCoroutine? Parent { get; private set; }

    /// <summary>The coroutine that this one waits for, or the last one it waited for; null before the first.</summary>
    public CustomCoroutine? Child { get; private set; }

    public bool Started { get; private set; }

    /// <summary>Whether the coroutine has completed, failed or been stopped.</summary>
    public bool Executed { get; private set; }

    public Exception? ExceptionThrown { get; private set; }

    /// <summary>Whether a handler has caught the exception.</summary>
    public bool Handled { get; private set; }

    /// <summary>What the coroutine is waiting for; null during a step.</summary>
    public object? Current => current;

    /// <summary>
    /// The time limit in seconds, counted from the start or from when this is set; 0 for none. A coroutine that exceeds it ends with a <see
    /// cref="CoroutineTimeoutException"/>.
    /// </summary>
    public float Timeout
    {
        get => timeout;
        set
        {
            timeout = value;
            timeoutTimer?.Cancel();
            timeoutTimer = null;
            if (Started && !Executed) StartTimeout();
        }
    }

    public bool IsTimeout => timeout > 0 && timeout < TimeUtil.CurrentTime - startTime;

    public void Start()
    {
        if (Started) return;
        Started = true;
        StartTimeout();
        ThreadDispatcher.Invoke(() => MoveNext());
    }

    /// <summary>Runs steps until one has to wait. Returns false when the coroutine has finished.</summary>
    public bool MoveNext()
    {
        try
        {
            while (!Executed)
            {
                if (!Step())
                {
                    Stop(null);
                    return false;
                }
                if (MustWait()) return !Executed;
            }
        }
        catch (Exception e) { Stop(e); }
        return false;
    }

    /// <summary>Ends the coroutine now, with an exception or, when null, without one. Also ends the coroutine that it waits for.</summary>
    public void Stop(Exception? exception) => ThreadDispatcher.Invoke(() => Finish(exception));

    /// <summary>Calls back with the exception or null when the coroutine has finished; at once when it already has.</summary>
    public CustomCoroutine OnFinished(Action<Exception?> callback)
    {
        if (Executed) Call(ExceptionThrown);
        else FinishCallback += Call;
        return this;

        void Call(Exception? error) => ThreadDispatcher.Invoke(() => callback(error));
    }

    public CustomCoroutine Finally(Action callback) => OnFinished(_ => callback());

    /// <summary>Calls back when the coroutine ends with an exception of this type that no earlier handler has caught.</summary>
    public CustomCoroutine TryCatch<T>(Action<T> catchCallback) where T : Exception => TryCatch<T>((error, _) => catchCallback(error));

    /// <inheritdoc cref="TryCatch{T}(Action{T})"/>
    public CustomCoroutine TryCatch<T>(Action<T, CoroutineStack> catchCallback) where T : Exception => OnFinished(error =>
    {
        if (Handled || error is not T caught) return;
        catchCallback(caught, stack!);
        Handled = true;
    });

    void IEnumerator.Reset() => throw new NotSupportedException();

    /// <summary>Returns the full type name of the iterator.</summary>
    public override string ToString() => WrappedEnum.GetType().FullName!;

    bool Step()
    {
        current = null;   // a late callback of the previous wait must not resume the coroutine
        OnRunStart?.Invoke();
        isStepping = true;
        bool hasNext;
        try { hasNext = WrappedEnum.MoveNext(); }
        finally { isStepping = false; }
        OnRunEnd?.Invoke();
        if (Executed) Release();   // the step has ended its own coroutine
        if (Executed || !hasNext) return false;

        current = WrappedEnum.Current;
        foreach (var adapter in CoroutineAdapters)
            if (adapter.Convert(current) is { } converted)
            {
                current = converted;
                break;
            }
        return true;
    }

    bool MustWait()
    {
        switch (current)
        {
            case IEnumerator routine: return MustWaitForChild(Wrap((routine as CustomCoroutine)?.WrappedEnum ?? routine));
            case Exception error:
                Stop(error);
                return true;
            case Task task: return MustWaitFor(NotifiedBy(task));
            case ICoroutineWait wait: return MustWaitFor(wait);
            default: throw new InvalidOperationException($"Unexpected object returned from custom coroutine: {StringUtil.ToStringInvariant(current)}");
        }
    }

    bool MustWaitForChild(CustomCoroutine child)
    {
        current = Child = child;
        child.Parent = this;
        ChildStarted?.Invoke(child);
        child.willRunParent = true;
        child.Start();
        child.willRunParent = false;
        return !child.Executed;
    }

    WaitForNotify NotifiedBy(Task task)
    {
        var wait = new WaitForNotify();
        task.Callback(_ => ThreadDispatcher.Invoke(() =>
        {
            if (task.IsFaulted) Stop(QTaskExtensions.FaultOf(task));
            else if (task.IsCanceled) Stop(new OperationCanceledException("Task was canceled"));
            else wait.Notify();
        }));
        return wait;
    }

    bool MustWaitFor(ICoroutineWait wait)
    {
        current = wait;
        if (wait.IsDone) return false;
        if (wait is ICoroutineWaitWithCRObject resuming) resuming.SetCoroutineObject(this);
        else wait.NotifyWhenDone(() => ThreadDispatcher.Invoke(() =>
        {
            if (current == wait) MoveNext();   // a wait may call back twice
        }), ThreadDispatcher);
        return true;
    }

    void StartTimeout()
    {
        if (timeout != 0) timeoutTimer = ThreadDispatcher.StartTimer(Duration.FromSeconds(timeout), () => Stop(new CoroutineTimeoutException(this)));
    }

    void Finish(Exception? exception)
    {
        if (Executed) return;
        timeoutTimer?.Cancel();
        (current as ICoroutineWait)?.Cancel();
        Executed = true;
        ExceptionThrown = exception;
        if (Child is { Executed: false }) Child.Stop(null);   // the child then ends its own child
        if (!isStepping) Release();

        stack = new(this);
        try { FinishCallback?.Invoke(exception); }
        catch (Exception e) { (ExceptionThrown, Handled) = (e, false); }
        lock (createdEnumerators) createdEnumerators.Remove(WrappedEnum);

        hasSettled = true;
        if (ExceptionThrown is { } error && !Handled) PassOn(error);
        else if (!willRunParent) ResumeParent();
    }

    /// <summary>Disposes the iterator, which runs the finally blocks that are still open.</summary>
    void Release()
    {
        if (WrappedEnum is IDisposable steps) ThreadDispatcher.Invoke(steps.Dispose);
    }

    void PassOn(Exception error)
    {
        if (Parent is not null) Parent.Stop(error);
        else if (UnhandledException is { } handler) handler(this, new(error, stack!));
        else Log<CustomCoroutine>.Error(error, "Unhandled coroutine exception: {0}", stack);
    }

    /// <summary>
    /// Resumes the nearest coroutine above that has not finished. If that one waits for a coroutine which is still finishing, this does
    /// nothing: the finishing one will resume or fail it.
    /// </summary>
    void ResumeParent()
    {
        var above = Parent;
        while (above is { Executed: true }) above = above.Parent;
        if (above?.current is CustomCoroutine { hasSettled: true }) above.MoveNext();
    }
}

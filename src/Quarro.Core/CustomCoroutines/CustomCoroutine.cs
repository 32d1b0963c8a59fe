using System.Collections;
using System.Runtime.CompilerServices;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using ITimer = Quarro.Core.Util.ITimer;

namespace Quarro.Core.CustomCoroutines;

/// <summary>
/// A running routine: a sequence of steps, each of which yields what to wait for before the next. It may yield another routine,
/// a task, an <see cref="ICoroutineWait"/>, whatever an adapter understands, or an exception to end with. An error that no
/// <see cref="TryCatch{T}(Action{T})"/> takes ends the routine that waits for this one too.
/// </summary>
public class CustomCoroutine : IEnumerator
{
    static readonly ImmediateThreadDispatcher unprepared = new();

    /// <summary>The wrappers of routines that are not finished, so that all who wrap one share its wrapper.</summary>
    static readonly ConditionalWeakTable<IEnumerator, CustomCoroutine> createdEnumerators = [];

    readonly float startTime = TimeUtil.CurrentTime;
    object? current;
    CoroutineStack? stack;
    ITimer? timeoutTimer;
    float timeout;
    bool isStepping;      // while the routine's own code runs
    bool willRunParent;   // while the parent starts this one; it then looks by itself whether to go on
    bool hasSettled;      // nothing of its end is left to be done

    public CustomCoroutine(IEnumerator wrappedEnum)
    {
        WrappedEnum = wrappedEnum;
        lock (createdEnumerators) createdEnumerators.AddOrUpdate(wrappedEnum, this);
    }

    /// <summary>The routine's one wrapper, or a new one for a routine that has none or has finished.</summary>
    public static CustomCoroutine Wrap(IEnumerator thisEnum)
    {
        if (thisEnum is CustomCoroutine wrapper) return wrapper;
        lock (createdEnumerators) return createdEnumerators.TryGetValue(thisEnum, out var known) ? known : new(thisEnum);
    }

    /// <summary>Told of the errors that nobody took.</summary>
    public EventHandler<UnhandledCoroutineExceptionEventArgs>? UnhandledException { get; set; }

    /// <summary>Raised once, when the routine has finished, with its error or null. What a handler throws becomes the error.</summary>
    public event Action<Exception?>? FinishCallback;

    /// <summary>Raised before and after every step.</summary>
    public event Action? OnRunStart, OnRunEnd;

    public event Action<CustomCoroutine>? ChildStarted;

    public ICoroutineAdapter[] CoroutineAdapters { get; set; } = [];

    /// <summary>Where the steps run.</summary>
    public ThreadDispatcherBase ThreadDispatcher { get; set; } = unprepared;

    public IEnumerator WrappedEnum { get; }

    /// <summary>The routine that waits for this one, and the last one that this one has waited for.</summary>
    public CustomCoroutine? Parent { get; private set; }

    /// <inheritdoc cref="Parent"/>
    public CustomCoroutine? Child { get; private set; }

    public bool Started { get; private set; }

    /// <summary>Whether it has finished, in whatever way.</summary>
    public bool Executed { get; private set; }

    public Exception? ExceptionThrown { get; private set; }

    /// <summary>Whether somebody took the error.</summary>
    public bool Handled { get; private set; }

    /// <summary>What the routine waits for.</summary>
    public object? Current => current;

    /// <summary>
    /// Seconds from the start, or from the moment this is set, after which the routine ends with a
    /// <see cref="CoroutineTimeoutException"/>; 0 for never.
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

    /// <summary>Runs steps until there is something to wait for. False when the routine has finished.</summary>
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

    /// <summary>Ends the routine, and those it waits for, with an error or without.</summary>
    public void Stop(Exception? exception) => ThreadDispatcher.Invoke(() => Finish(exception));

    /// <summary>Calls back with the error or null; at once when the routine has finished.</summary>
    public CustomCoroutine OnFinished(Action<Exception?> callback)
    {
        if (Executed) Call(ExceptionThrown);
        else FinishCallback += Call;
        return this;

        void Call(Exception? error) => ThreadDispatcher.Invoke(() => callback(error));
    }

    public CustomCoroutine Finally(Action callback) => OnFinished(_ => callback());

    /// <summary>Takes an error of the type, unless a handler attached before has taken it.</summary>
    public CustomCoroutine TryCatch<T>(Action<T> catchCallback) where T : Exception => TryCatch<T>((error, _) => catchCallback(error));

    /// <inheritdoc cref="TryCatch{T}(Action{T})"/>
    public CustomCoroutine TryCatch<T>(Action<T, CoroutineStack> catchCallback) where T : Exception => OnFinished(error =>
    {
        if (Handled || error is not T caught) return;
        catchCallback(caught, stack!);
        Handled = true;
    });

    void IEnumerator.Reset() => throw new NotSupportedException();

    /// <summary>The routine's name.</summary>
    public override string ToString() => WrappedEnum.GetType().FullName!;

    bool Step()
    {
        current = null;   // whatever it waited for can resume it no more
        OnRunStart?.Invoke();
        isStepping = true;
        bool hasNext;
        try { hasNext = WrappedEnum.MoveNext(); }
        finally { isStepping = false; }
        OnRunEnd?.Invoke();
        if (Executed) Release();   // stopped by its own step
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
            if (current == wait) MoveNext();   // it may call back twice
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
        if (Child is { Executed: false }) Child.Stop(null);   // which stops its own
        if (!isStepping) Release();

        stack = new(this);
        try { FinishCallback?.Invoke(exception); }
        catch (Exception e) { (ExceptionThrown, Handled) = (e, false); }
        lock (createdEnumerators) createdEnumerators.Remove(WrappedEnum);

        hasSettled = true;
        if (ExceptionThrown is { } error && !Handled) PassOn(error);
        else if (!willRunParent) ResumeParent();
    }

    /// <summary>Runs the finally blocks of a routine cut short.</summary>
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
    /// Resumes the nearest routine above that has not finished; but not when it waits for one whose own end is still under way,
    /// and will resume it or end it with an error.
    /// </summary>
    void ResumeParent()
    {
        var above = Parent;
        while (above is { Executed: true }) above = above.Parent;
        if (above?.current is CustomCoroutine { hasSettled: true }) above.MoveNext();
    }
}

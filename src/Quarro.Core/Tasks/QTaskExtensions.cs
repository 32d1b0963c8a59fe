using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Core.Tasks;

/// <summary>
/// Attaches callbacks to tasks. A callback runs on the thread that completes the task, or at once when the task has completed already; the
/// returned task has the outcome of the callback. A fault is passed along a chain as the exception that was first thrown.
/// </summary>
/// <remarks>
/// The families differ when the task fails or is cancelled: <c>Callback</c> calls back all the same, <c>CallbackOrForwardErrors</c> passes
/// the fault or the cancellation on, <c>CallbackOrLogErrors</c> also logs it, and <c>CallbackOrLogIfUnsuccessful</c> also logs a <see
/// cref="Result"/> that is a failure. If a callback returns a task, the returned task completes with that one. Overloads with a target
/// complete the target in the same way, unless it is completed already.
/// </remarks>
public static partial class QTaskExtensions
{
    /// <summary>Returned in place of the callback's task when the callback was skipped.</summary>
    static readonly Task notCalled = Task.FromResult(false);

    /// <summary>Logs a failure or cancellation of the task, and passes it on.</summary>
    public static Task LogIfAnyErrors(this Task task, Logger logger, string loggedIfErrors) =>
        task.CallbackOrLogErrors(logger, loggedIfErrors, static _ => { });

    /// <inheritdoc cref="LogIfAnyErrors(Task, Logger, string)"/>
    public static Task<TTask> LogIfAnyErrors<TTask>(this Task<TTask> task, Logger logger, string loggedIfErrors) =>
        task.CallbackOrLogErrors(logger, loggedIfErrors, static done =>
        {
            (done.Result as Result)?.PreventUncheckedError();
            return done;
        });

    /// <summary>Returns a task that completes when the inner one does, with the same outcome.</summary>
    public static Task SynchronousUnwrap(this Task<Task> task) => Unwrap(task, WasCalled);

    /// <inheritdoc cref="SynchronousUnwrap(Task{Task})"/>
    public static Task<TTask> SynchronousUnwrap<TTask>(this Task<Task<TTask>> task) => Unwrap(task, static inner => inner.Result);

    /// <summary>
    /// Completes the target with the outcome of a completed source. If the source has no value of type <typeparamref name="T"/>, the target
    /// gets the default.
    /// </summary>
    public static void MarshalResults<T>(this TaskCompletionSource<T> targetCompletionSource, Task srcTask)
    {
        if (!srcTask.IsCompleted) throw new InvalidOperationException("The source task was not completed");

        if (!TryMarshalResults(targetCompletionSource, srcTask)) throw new InvalidOperationException("The target was completed before");
    }

    public static Task<TReturnTask> ContinueWithGeneric<TTask, TReturnTask>(
        this Task<TTask> task, Func<Task<TTask>, TReturnTask> continuationFunction, TaskContinuationOptions options) =>
        task.ContinueWith(continuationFunction, CancellationToken.None, options, TaskScheduler.Default);

    static Task<TReturn> CallbackCommon<TTask, TReturn>(TTask task, Func<TTask, TReturn> function) where TTask : Task =>
        Continue<TTask, TReturn>(task, result => Complete(result, task, function));

    static Task<TReturn> CallbackOrForwardErrorsCommon<TTask, TReturn>(TTask task, Func<TTask, TReturn> function) where TTask : Task =>
        Continue<TTask, TReturn>(task, result =>
        {
            if (task.IsCompletedSuccessfully) Complete(result, task, function);
            else result.MarshalResults(task);
        });

    static Task<TReturn> CallbackOrLogErrorsCommon<TTask, TReturn>(TTask task, Logger logger, string loggedIfErrors, Func<TTask, TReturn> function)
        where TTask : Task => Continue<TTask, TReturn>(task, result =>
        {
            if (task.IsCompletedSuccessfully) Complete(result, task, CallLogged, observed: true);
            else ForwardLogged(result, task, logger, loggedIfErrors);

            TReturn CallLogged(TTask done)
            {
                try { return function(done); }
                catch (Exception e)
                {
                    logger.Error(e, "Callback for task '{0}' has faulted.", loggedIfErrors);
                    throw;
                }
            }
        });

    /// <param name="skipped">The value of the returned task when the function is not called.</param>
    static Task<TReturn> CallbackOrLogIfUnsuccessfulCommon<TTask, TReturn>(
        Task<TTask> task, Logger logger, string loggedIfErrors, Func<Task<TTask>, TReturn> function, TReturn skipped) where TTask : Result =>
        Continue<Task<TTask>, TReturn>(task, result =>
        {
            if (!task.IsCompletedSuccessfully) ForwardLogged(result, task, logger, loggedIfErrors);
            else if (task.Result is { IsSuccessful: true }) Complete(result, task, function, observed: true);
            else
            {
                logger.Error("Task '{0}' has completed, but with unsuccessful result. {1}", loggedIfErrors, task.Result?.ErrorInfo);
                result.SetResult(skipped);
            }
        });

    static Task<TReturn> Continue<TTask, TReturn>(TTask task, Action<TaskCompletionSource<TReturn>> finish) where TTask : Task
    {
        var result = new TaskCompletionSource<TReturn>();
        WhenDone(task, _ => finish(result));
        return result.Task;
    }

    internal static void WhenDone(Task task, Action<Task> action) =>
        task.ContinueWith(action, CancellationToken.None, TaskContinuationOptions.ExecuteSynchronously, TaskScheduler.Default);

    /// <summary>Completes the result with what the function returns or throws.</summary>
    static void Complete<TTask, TReturn>(TaskCompletionSource<TReturn> result, TTask task, Func<TTask, TReturn> function, bool observed = false)
    {
        TReturn value;
        try { value = function(task); }
        catch (Exception e)
        {
            Fault(result, e, observed);
            return;
        }
        result.SetResult(value);
    }

    static void ForwardLogged<TReturn>(TaskCompletionSource<TReturn> result, Task task, Logger logger, string loggedIfErrors)
    {
        if (task.IsCanceled)
        {
            logger.Warn("Task '{0}' has been canceled.", loggedIfErrors);
            result.SetCanceled();
            return;
        }
        var fault = FaultOf(task);
        logger.Error(fault, "Task '{0}' has faulted.", loggedIfErrors);
        Fault(result, fault, observed: true);
    }

    /// <param name="observed">Whether the fault is logged already: the runtime then does not report it as unobserved.</param>
    static void Fault<TReturn>(TaskCompletionSource<TReturn> result, Exception fault, bool observed)
    {
        result.SetException(fault);
        if (observed) _ = result.Task.Exception;
    }

    internal static Exception FaultOf(Task task) => task.Exception!.InnerExceptions[0];

    /// <summary>Unwraps a task whose own fault is logged already.</summary>
    static Task UnwrapLogged(this Task<Task> task) => Unwrap(task, WasCalled, isLogged: true);

    /// <inheritdoc cref="UnwrapLogged(Task{Task})"/>
    static Task<TTask> UnwrapLogged<TTask>(this Task<Task<TTask>> task) => Unwrap(task, static inner => inner.Result, isLogged: true);

    static Task<TValue> Unwrap<TInner, TValue>(Task<TInner> outer, Func<TInner, TValue> getValue, bool isLogged = false) where TInner : Task
    {
        var result = new TaskCompletionSource<TValue>();
        WhenDone(outer, _ =>
        {
            if (outer.IsFaulted) Fault(result, FaultOf(outer), observed: isLogged);
            else if (outer.IsCanceled) result.SetCanceled();
            else if (outer.Result is { } inner) WhenDone(inner, _ =>
            {
                if (inner.IsCompletedSuccessfully) result.SetResult(getValue(inner));
                else result.MarshalResults(inner);
            });
            else result.SetException(new InvalidOperationException("The callback returned null instead of a task."));
        });
        return result.Task;
    }

    /// <summary>
    /// Returns false for <see cref="notCalled"/>, and true for a task from a callback. This is the value of an unwrapped task that has none of
    /// its own.
    /// </summary>
    static bool WasCalled(Task inner) => inner != notCalled;

    /// <summary>Completes the target with the outcome of the task, and returns the target's task.</summary>
    static Task<T> Into<T>(this Task proxy, TaskCompletionSource<T> targetCompletionSource)
    {
        WhenDone(proxy, ended => TryMarshalResults(targetCompletionSource, ended));
        return targetCompletionSource.Task;
    }

    /// <summary>Completes the target with the outcome of a completed task. Returns false when the target was completed before.</summary>
    internal static bool TryMarshalResults<T>(TaskCompletionSource<T> target, Task ended)
    {
        if (ended.IsFaulted) return target.TrySetException(FaultOf(ended));
        if (ended.IsCanceled) return target.TrySetCanceled();
        return target.TrySetResult(ended is Task<T> typed ? typed.Result : default!);
    }

    /// <summary>Converts an action to a function that returns true.</summary>
    static Func<TTask, bool> AsFunction<TTask>(Action<TTask> action) => task =>
    {
        action(task);
        return true;
    };
}

using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Core.Tasks;

// The overloads of each family: for a task with or without a value; for a callback that returns nothing, a value, a task or a task with a value; and
// with or without a target. CallbackAndForwardErrors is another name for CallbackOrForwardErrors.
public static partial class QTaskExtensions
{
    public static Task Callback(this Task task, Action<Task> action) =>
        CallbackCommon(task, AsFunction(action));
    public static Task Callback<TTask>(this Task<TTask> task, Action<Task<TTask>> action) =>
        CallbackCommon(task, AsFunction(action));
    public static Task<TReturnTask> Callback<TReturnTask>(this Task task, Func<Task, TReturnTask> function) =>
        CallbackCommon(task, function);
    public static Task<TReturnTask> Callback<TTask, TReturnTask>(this Task<TTask> task, Func<Task<TTask>, TReturnTask> function) =>
        CallbackCommon(task, function);
    public static Task Callback(this Task task, Func<Task, Task> function) =>
        CallbackCommon(task, function).SynchronousUnwrap();
    public static Task Callback<TTask>(this Task<TTask> task, Func<Task<TTask>, Task> function) =>
        CallbackCommon(task, function).SynchronousUnwrap();
    public static Task<TReturnTask> Callback<TReturnTask>(this Task task, Func<Task, Task<TReturnTask>> function) =>
        CallbackCommon(task, function).SynchronousUnwrap();
    public static Task<TReturnTask> Callback<TTask, TReturnTask>(this Task<TTask> task, Func<Task<TTask>, Task<TReturnTask>> function) =>
        CallbackCommon(task, function).SynchronousUnwrap();

    public static Task CallbackOrForwardErrors(this Task task, Action<Task> ranToCompletionAction) =>
        CallbackOrForwardErrorsCommon(task, AsFunction(ranToCompletionAction));
    public static Task CallbackOrForwardErrors<TTask>(this Task<TTask> task, Action<Task<TTask>> ranToCompletionAction) =>
        CallbackOrForwardErrorsCommon(task, AsFunction(ranToCompletionAction));
    public static Task<TReturnTask> CallbackOrForwardErrors<TReturnTask>(this Task task, Func<Task, TReturnTask> ranToCompletionFunction) =>
        CallbackOrForwardErrorsCommon(task, ranToCompletionFunction);
    public static Task<TReturnTask> CallbackOrForwardErrors<TTask, TReturnTask>(this Task<TTask> task, Func<Task<TTask>, TReturnTask> ranToCompletionFunction) =>
        CallbackOrForwardErrorsCommon(task, ranToCompletionFunction);
    public static Task CallbackOrForwardErrors(this Task task, Func<Task, Task> ranToCompletionFunction) =>
        CallbackOrForwardErrorsCommon(task, ranToCompletionFunction).SynchronousUnwrap();
    public static Task CallbackOrForwardErrors<TTask>(this Task<TTask> task, Func<Task<TTask>, Task> ranToCompletionFunction) =>
        CallbackOrForwardErrorsCommon(task, ranToCompletionFunction).SynchronousUnwrap();
    public static Task<TReturnTask> CallbackOrForwardErrors<TReturnTask>(this Task task, Func<Task, Task<TReturnTask>> ranToCompletionFunction) =>
        CallbackOrForwardErrorsCommon(task, ranToCompletionFunction).SynchronousUnwrap();
    public static Task<TReturnTask> CallbackOrForwardErrors<TTask, TReturnTask>(this Task<TTask> task, Func<Task<TTask>, Task<TReturnTask>> ranToCompletionFunction) =>
        CallbackOrForwardErrorsCommon(task, ranToCompletionFunction).SynchronousUnwrap();
    public static Task<bool> CallbackOrForwardErrors(this Task task, TaskCompletionSource<bool> targetCompletionSource, Action<Task> ranToCompletionAction) =>
        task.CallbackOrForwardErrors(ranToCompletionAction).Into(targetCompletionSource);
    public static Task<bool> CallbackOrForwardErrors<TTask>(this Task<TTask> task, TaskCompletionSource<bool> targetCompletionSource, Action<Task<TTask>> ranToCompletionAction) =>
        task.CallbackOrForwardErrors(ranToCompletionAction).Into(targetCompletionSource);
    public static Task<TReturnTask> CallbackOrForwardErrors<TReturnTask>(this Task task, TaskCompletionSource<TReturnTask> targetCompletionSource, Func<Task, TReturnTask> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(ranToCompletionFunction).Into(targetCompletionSource);
    public static Task<TReturnTask> CallbackOrForwardErrors<TTask, TReturnTask>(this Task<TTask> task, TaskCompletionSource<TReturnTask> targetCompletionSource, Func<Task<TTask>, TReturnTask> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(ranToCompletionFunction).Into(targetCompletionSource);
    public static Task<bool> CallbackOrForwardErrors(this Task task, TaskCompletionSource<bool> targetCompletionSource, Func<Task, Task> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(ranToCompletionFunction).Into(targetCompletionSource);
    public static Task<bool> CallbackOrForwardErrors<TTask>(this Task<TTask> task, TaskCompletionSource<bool> targetCompletionSource, Func<Task<TTask>, Task> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(ranToCompletionFunction).Into(targetCompletionSource);
    public static Task<TReturnTask> CallbackOrForwardErrors<TReturnTask>(this Task task, TaskCompletionSource<TReturnTask> targetCompletionSource, Func<Task, Task<TReturnTask>> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(ranToCompletionFunction).Into(targetCompletionSource);
    public static Task<TReturnTask> CallbackOrForwardErrors<TTask, TReturnTask>(this Task<TTask> task, TaskCompletionSource<TReturnTask> targetCompletionSource, Func<Task<TTask>, Task<TReturnTask>> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(ranToCompletionFunction).Into(targetCompletionSource);

    public static Task CallbackAndForwardErrors(this Task task, Action<Task> ranToCompletionAction) =>
        task.CallbackOrForwardErrors(ranToCompletionAction);
    public static Task CallbackAndForwardErrors<TTask>(this Task<TTask> task, Action<Task<TTask>> ranToCompletionAction) =>
        task.CallbackOrForwardErrors(ranToCompletionAction);
    public static Task<TReturnTask> CallbackAndForwardErrors<TReturnTask>(this Task task, Func<Task, TReturnTask> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(ranToCompletionFunction);
    public static Task<TReturnTask> CallbackAndForwardErrors<TTask, TReturnTask>(this Task<TTask> task, Func<Task<TTask>, TReturnTask> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(ranToCompletionFunction);
    public static Task CallbackAndForwardErrors(this Task task, Func<Task, Task> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(ranToCompletionFunction);
    public static Task CallbackAndForwardErrors<TTask>(this Task<TTask> task, Func<Task<TTask>, Task> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(ranToCompletionFunction);
    public static Task<TReturnTask> CallbackAndForwardErrors<TReturnTask>(this Task task, Func<Task, Task<TReturnTask>> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(ranToCompletionFunction);
    public static Task<TReturnTask> CallbackAndForwardErrors<TTask, TReturnTask>(this Task<TTask> task, Func<Task<TTask>, Task<TReturnTask>> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(ranToCompletionFunction);
    public static Task<bool> CallbackAndForwardErrors(this Task task, TaskCompletionSource<bool> targetCompletionSource, Action<Task> ranToCompletionAction) =>
        task.CallbackOrForwardErrors(targetCompletionSource, ranToCompletionAction);
    public static Task<bool> CallbackAndForwardErrors<TTask>(this Task<TTask> task, TaskCompletionSource<bool> targetCompletionSource, Action<Task<TTask>> ranToCompletionAction) =>
        task.CallbackOrForwardErrors(targetCompletionSource, ranToCompletionAction);
    public static Task<TReturnTask> CallbackAndForwardErrors<TReturnTask>(this Task task, TaskCompletionSource<TReturnTask> targetCompletionSource, Func<Task, TReturnTask> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(targetCompletionSource, ranToCompletionFunction);
    public static Task<TReturnTask> CallbackAndForwardErrors<TTask, TReturnTask>(this Task<TTask> task, TaskCompletionSource<TReturnTask> targetCompletionSource, Func<Task<TTask>, TReturnTask> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(targetCompletionSource, ranToCompletionFunction);
    public static Task<bool> CallbackAndForwardErrors(this Task task, TaskCompletionSource<bool> targetCompletionSource, Func<Task, Task> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(targetCompletionSource, ranToCompletionFunction);
    public static Task<bool> CallbackAndForwardErrors<TTask>(this Task<TTask> task, TaskCompletionSource<bool> targetCompletionSource, Func<Task<TTask>, Task> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(targetCompletionSource, ranToCompletionFunction);
    public static Task<TReturnTask> CallbackAndForwardErrors<TReturnTask>(this Task task, TaskCompletionSource<TReturnTask> targetCompletionSource, Func<Task, Task<TReturnTask>> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(targetCompletionSource, ranToCompletionFunction);
    public static Task<TReturnTask> CallbackAndForwardErrors<TTask, TReturnTask>(this Task<TTask> task, TaskCompletionSource<TReturnTask> targetCompletionSource, Func<Task<TTask>, Task<TReturnTask>> ranToCompletionFunction) =>
        task.CallbackOrForwardErrors(targetCompletionSource, ranToCompletionFunction);

    public static Task CallbackOrLogErrors(this Task task, Logger logger, string loggedIfErrors, Action<Task> ranToCompletionAction) =>
        CallbackOrLogErrorsCommon(task, logger, loggedIfErrors, AsFunction(ranToCompletionAction));
    public static Task CallbackOrLogErrors<TTask>(this Task<TTask> task, Logger logger, string loggedIfErrors, Action<Task<TTask>> ranToCompletionAction) =>
        CallbackOrLogErrorsCommon(task, logger, loggedIfErrors, AsFunction(ranToCompletionAction));
    public static Task<TReturnTask> CallbackOrLogErrors<TReturnTask>(this Task task, Logger logger, string loggedIfErrors, Func<Task, TReturnTask> ranToCompletionFunction) =>
        CallbackOrLogErrorsCommon(task, logger, loggedIfErrors, ranToCompletionFunction);
    public static Task<TReturnTask> CallbackOrLogErrors<TTask, TReturnTask>(this Task<TTask> task, Logger logger, string loggedIfErrors, Func<Task<TTask>, TReturnTask> ranToCompletionFunction) =>
        CallbackOrLogErrorsCommon(task, logger, loggedIfErrors, ranToCompletionFunction);
    public static Task CallbackOrLogErrors(this Task task, Logger logger, string loggedIfErrors, Func<Task, Task> ranToCompletionFunction) =>
        CallbackOrLogErrorsCommon(task, logger, loggedIfErrors, ranToCompletionFunction).UnwrapLogged();
    public static Task CallbackOrLogErrors<TTask>(this Task<TTask> task, Logger logger, string loggedIfErrors, Func<Task<TTask>, Task> ranToCompletionFunction) =>
        CallbackOrLogErrorsCommon(task, logger, loggedIfErrors, ranToCompletionFunction).UnwrapLogged();
    public static Task<TReturnTask> CallbackOrLogErrors<TReturnTask>(this Task task, Logger logger, string loggedIfErrors, Func<Task, Task<TReturnTask>> ranToCompletionFunction) =>
        CallbackOrLogErrorsCommon(task, logger, loggedIfErrors, ranToCompletionFunction).UnwrapLogged();
    public static Task<TReturnTask> CallbackOrLogErrors<TTask, TReturnTask>(this Task<TTask> task, Logger logger, string loggedIfErrors, Func<Task<TTask>, Task<TReturnTask>> ranToCompletionFunction) =>
        CallbackOrLogErrorsCommon(task, logger, loggedIfErrors, ranToCompletionFunction).UnwrapLogged();
    public static Task<bool> CallbackOrLogErrors(this Task task, Logger logger, string loggedIfErrors, TaskCompletionSource<bool> targetCompletionSource, Action<Task> ranToCompletionAction) =>
        task.CallbackOrLogErrors(logger, loggedIfErrors, ranToCompletionAction).Into(targetCompletionSource);
    public static Task<bool> CallbackOrLogErrors<TTask>(this Task<TTask> task, Logger logger, string loggedIfErrors, TaskCompletionSource<bool> targetCompletionSource, Action<Task<TTask>> ranToCompletionAction) =>
        task.CallbackOrLogErrors(logger, loggedIfErrors, ranToCompletionAction).Into(targetCompletionSource);
    public static Task<TReturnTask> CallbackOrLogErrors<TReturnTask>(this Task task, Logger logger, string loggedIfErrors, TaskCompletionSource<TReturnTask> targetCompletionSource, Func<Task, TReturnTask> ranToCompletionFunction) =>
        task.CallbackOrLogErrors(logger, loggedIfErrors, ranToCompletionFunction).Into(targetCompletionSource);
    public static Task<TReturnTask> CallbackOrLogErrors<TTask, TReturnTask>(this Task<TTask> task, Logger logger, string loggedIfErrors, TaskCompletionSource<TReturnTask> targetCompletionSource, Func<Task<TTask>, TReturnTask> ranToCompletionFunction) =>
        task.CallbackOrLogErrors(logger, loggedIfErrors, ranToCompletionFunction).Into(targetCompletionSource);
    public static Task<bool> CallbackOrLogErrors(this Task task, Logger logger, string loggedIfErrors, TaskCompletionSource<bool> targetCompletionSource, Func<Task, Task> ranToCompletionFunction) =>
        task.CallbackOrLogErrors(logger, loggedIfErrors, ranToCompletionFunction).Into(targetCompletionSource);
    public static Task<bool> CallbackOrLogErrors<TTask>(this Task<TTask> task, Logger logger, string loggedIfErrors, TaskCompletionSource<bool> targetCompletionSource, Func<Task<TTask>, Task> ranToCompletionFunction) =>
        task.CallbackOrLogErrors(logger, loggedIfErrors, ranToCompletionFunction).Into(targetCompletionSource);
    public static Task<TReturnTask> CallbackOrLogErrors<TReturnTask>(this Task task, Logger logger, string loggedIfErrors, TaskCompletionSource<TReturnTask> targetCompletionSource, Func<Task, Task<TReturnTask>> ranToCompletionFunction) =>
        task.CallbackOrLogErrors(logger, loggedIfErrors, ranToCompletionFunction).Into(targetCompletionSource);
    public static Task<TReturnTask> CallbackOrLogErrors<TTask, TReturnTask>(this Task<TTask> task, Logger logger, string loggedIfErrors, TaskCompletionSource<TReturnTask> targetCompletionSource, Func<Task<TTask>, Task<TReturnTask>> ranToCompletionFunction) =>
        task.CallbackOrLogErrors(logger, loggedIfErrors, ranToCompletionFunction).Into(targetCompletionSource);

    public static Task CallbackOrLogIfUnsuccessful<TTask>(this Task<TTask> task, Logger logger, string loggedIfErrors, Action<Task<TTask>> successfulAction) where TTask : Result =>
        CallbackOrLogIfUnsuccessfulCommon(task, logger, loggedIfErrors, AsFunction(successfulAction), skipped: false);
    public static Task CallbackOrLogIfUnsuccessful<TTask>(this Task<TTask> task, Logger logger, string loggedIfErrors, Func<Task<TTask>, Task> successfulFunction) where TTask : Result =>
        CallbackOrLogIfUnsuccessfulCommon(task, logger, loggedIfErrors, successfulFunction, skipped: notCalled).UnwrapLogged();
    public static Task<bool> CallbackOrLogIfUnsuccessful<TTask>(this Task<TTask> task, Logger logger, string loggedIfErrors, TaskCompletionSource<bool> targetCompletionSource, Action<Task<TTask>> successfulAction) where TTask : Result =>
        task.CallbackOrLogIfUnsuccessful(logger, loggedIfErrors, successfulAction).Into(targetCompletionSource);
    public static Task<bool> CallbackOrLogIfUnsuccessful<TTask>(this Task<TTask> task, Logger logger, string loggedIfErrors, TaskCompletionSource<bool> targetCompletionSource, Func<Task<TTask>, Task> successfulFunction) where TTask : Result =>
        task.CallbackOrLogIfUnsuccessful(logger, loggedIfErrors, successfulFunction).Into(targetCompletionSource);
}

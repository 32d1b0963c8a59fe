using Quarro.Core.Util;

namespace Quarro.Core.Tasks;

/// <summary>Extension methods for tasks that may be null, and for tasks that are not awaited.</summary>
public static class TaskExtension
{
    /// <summary>Calls back when the task has completed. If the task is null, returns null and calls nothing.</summary>
    public static Task? Hollaback(this Task? task, Action<Task> action) => task?.Callback(action);

    /// <inheritdoc cref="Hollaback(Task, Action{Task})"/>
    public static Task? Hollaback<T>(this Task<T>? task, Action<Task<T>> action) => task?.Callback(action);

    /// <summary>If the task fails, writes its exception to the <see cref="ErrorSink"/>.</summary>
    public static void LogException(this Task task, string message) =>
        task.ContinueWith(faulted => ErrorSink.Write($"{message}: {faulted.Exception}"),
            CancellationToken.None, TaskContinuationOptions.OnlyOnFaulted, TaskScheduler.Default);

    /// <inheritdoc cref="LogException(Task, string)"/>
    public static void LogException<T>(this Task<T> task, string message) => ((Task)task).LogException(message);

    /// <summary>Lets the task run without waiting for it. Only an exception is logged.</summary>
    public static void FireAndForget(this Task task) => task.LogException("task is faulted");

    /// <inheritdoc cref="FireAndForget(Task)"/>
    public static void FireAndForget<T>(this Task<T> task) => ((Task)task).FireAndForget();
}

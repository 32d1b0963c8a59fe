using Quarro.Core.Util;

namespace Quarro.Core.Tasks;

/// <summary>For tasks that nobody waits for.</summary>
public static class TaskExtension
{
    /// <summary><see cref="QTaskExtensions.Callback(Task, Action{Task})"/> for a task that may be absent; then nothing is called.</summary>
    public static Task? Hollaback(this Task? task, Action<Task> action) => task?.Callback(action);

    /// <inheritdoc cref="Hollaback(Task, Action{Task})"/>
    public static Task? Hollaback<T>(this Task<T>? task, Action<Task<T>> action) => task?.Callback(action);

    /// <summary>Writes the task's fault, should there be one, to the engine's error log.</summary>
    public static void LogException(this Task task, string message) =>
        task.ContinueWith(faulted => ErrorSink.Write($"{message}: {faulted.Exception}"),
            CancellationToken.None, TaskContinuationOptions.OnlyOnFaulted, TaskScheduler.Default);

    /// <inheritdoc cref="LogException(Task, string)"/>
    public static void LogException<T>(this Task<T> task, string message) => ((Task)task).LogException(message);

    /// <summary>Lets the task run on alone. Only its fault is logged.</summary>
    public static void FireAndForget(this Task task) => task.LogException("task is faulted");

    /// <inheritdoc cref="FireAndForget(Task)"/>
    public static void FireAndForget<T>(this Task<T> task) => ((Task)task).FireAndForget();
}

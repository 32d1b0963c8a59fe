using System.Collections;
using Quarro.Core.Tasks;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Handlers and time-outs for plain routines, before or after they are begun.</summary>
public static class CoroutineExtensions
{
    /// <inheritdoc cref="CustomCoroutine.TryCatch{T}(Action{T})"/>
    public static CustomCoroutine TryCatch<T>(this IEnumerator coroutine, Action<T> catchCallback) where T : Exception =>
        CustomCoroutine.Wrap(coroutine).TryCatch(catchCallback);

    /// <inheritdoc cref="CustomCoroutine.TryCatch{T}(Action{T})"/>
    public static CustomCoroutine TryCatch<T>(this IEnumerator coroutine, Action<T, CoroutineStack> catchCallback) where T : Exception =>
        CustomCoroutine.Wrap(coroutine).TryCatch(catchCallback);

    public static CustomCoroutine Finally(this IEnumerator coroutine, Action callback) => CustomCoroutine.Wrap(coroutine).Finally(callback);

    /// <inheritdoc cref="CustomCoroutine.OnFinished"/>
    public static CustomCoroutine OnFinished(this IEnumerator coroutine, Action<Exception?> callback) =>
        CustomCoroutine.Wrap(coroutine).OnFinished(callback);

    /// <param name="time">In seconds.</param>
    public static CustomCoroutine SetTimeout(this IEnumerator coroutine, float time)
    {
        var wrapper = CustomCoroutine.Wrap(coroutine);
        wrapper.Timeout = time;
        return wrapper;
    }

    /// <summary>Ends the routine after the time, and takes that error.</summary>
    public static CustomCoroutine OnTimeout(this IEnumerator coroutine, float time, Action<CoroutineTimeoutException> callback) =>
        coroutine.SetTimeout(time).TryCatch(callback);

    /// <summary>True when the task has ended, in whatever way.</summary>
    public static Task<bool> IgnoreExceptions(this Task task) => task.Callback(static _ => true);
}

using System.Collections;
using Quarro.Core.Tasks;

namespace Quarro.Core.CustomCoroutines;

/// <summary>
/// Extension methods that attach error handlers, completion callbacks and timeouts to an iterator, started or not, by wrapping it in a
/// <see cref="CustomCoroutine"/>.
/// </summary>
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

    /// <summary>Stops the coroutine after a time in seconds, and then calls back. The timeout counts as handled.</summary>
    public static CustomCoroutine OnTimeout(this IEnumerator coroutine, float time, Action<CoroutineTimeoutException> callback) =>
        coroutine.SetTimeout(time).TryCatch(callback);

    /// <summary>Returns a task that always completes with true, also when this one fails or is cancelled.</summary>
    public static Task<bool> IgnoreExceptions(this Task task) => task.Callback(static _ => true);
}

/*
 * Describes how coroutines fail: exceeding a time limit, or ending with an exception that no
 * handler caught.
 */
namespace Quarro.Core.CustomCoroutines;

/// <summary>
/// The message shows the iterator's full type name, which the coroutine's ToString returns.
/// </summary>
public class CoroutineTimeoutException(CustomCoroutine timedOutCoroutine) : Exception($"Coroutine has timed out: {timedOutCoroutine}")
{
    public CustomCoroutine TimedOutCoroutine { get; } = timedOutCoroutine;
}

public class UnhandledCoroutineExceptionEventArgs(Exception exception, CoroutineStack stack) : EventArgs
{
    public Exception Exception { get; } = exception;
    public CoroutineStack Stack { get; } = stack;
}

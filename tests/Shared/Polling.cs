using System.Diagnostics;

/// <summary>Runs frames until something outside of them has happened, for example a request, a file access, or work on another thread.</summary>
static class Polling
{
    static readonly TimeSpan longest = TimeSpan.FromMinutes(2);   // enough for a busy machine

    /// <summary>Runs frames until a condition is met. If that takes too long, throws an exception, so that no test hangs.</summary>
    /// <param name="what">Describes the condition in the exception.</param>
    public static void Until(Func<bool> reached, Action frame, string what)
    {
        var start = Stopwatch.GetTimestamp();
        while (!reached())
        {
            if (Stopwatch.GetElapsedTime(start) > longest) throw new TimeoutException($"The test has timed out while it was waiting for: {what}");
            frame();
            Thread.Yield();
        }
    }

    /// <summary>Runs frames until a task has ended. Returns its result or throws its exception.</summary>
    public static T Await<T>(Task<T> task, Action frame, string what)
    {
        Until(() => task.IsCompleted, frame, what);
        return task.GetAwaiter().GetResult();
    }
}

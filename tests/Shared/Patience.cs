using System.Diagnostics;

/// <summary>Waits for what comes from elsewhere: a service, the disk, another thread.</summary>
static class Patience
{
    static readonly TimeSpan longest = TimeSpan.FromMinutes(2);   // also on a machine that has much else to do

    /// <summary>Lets frames pass until something is so. Whoever waits in vain fails, and says for what: a test that hangs tells nothing.</summary>
    public static void Until(Func<bool> reached, Action frame, string what)
    {
        var start = Stopwatch.GetTimestamp();
        while (!reached())
        {
            if (Stopwatch.GetElapsedTime(start) > longest) throw new TimeoutException($"The test has waited in vain: {what}");
            frame();
            Thread.Yield();
        }
    }

    /// <summary>Lets frames pass until a task has ended, and returns its result or throws its exception.</summary>
    public static T Await<T>(Task<T> task, Action frame, string what)
    {
        Until(() => task.IsCompleted, frame, what);
        return task.GetAwaiter().GetResult();
    }
}

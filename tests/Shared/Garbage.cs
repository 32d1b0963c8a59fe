/// <summary>Measures how much memory a piece of code allocates.</summary>
static class Garbage
{
    const int Tries = 5;

    /// <summary>Returns how many bytes an action allocates on this thread. Takes the lowest of several tries, since the runtime allocates, too.</summary>
    public static long Of(Action action)
    {
        var least = long.MaxValue;
        for (var i = 0; i < Tries && least > 0; i++)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            action();
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        return least;
    }
}

/// <summary>Measures what a piece of code leaves behind.</summary>
static class Garbage
{
    const int Tries = 5;

    /// <summary>The bytes it allocates on this thread. The runtime takes some for itself now and then, so that the best of some tries counts.</summary>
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

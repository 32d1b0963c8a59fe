namespace Vessel;

/// <summary>
/// Collects garbage while a window waits for its next frame. Otherwise the runtime does that in the middle of a frame: usually in one that creates many
/// objects, and that takes long already.
/// </summary>
public sealed class IdleCollector
{
    /// <summary>How many bytes are worth a collection. The runtime itself waits for several times as many.</summary>
    const long Worthwhile = 4 << 20;

    /// <summary>How long most collections take at most.</summary>
    static readonly TimeSpan usual = TimeSpan.FromMilliseconds(5);

    int collections = -1;
    long allocated;   // the bytes that were allocated in total when the last collection was noticed

    /// <summary>Collects recent garbage if there is enough of it, and enough time.</summary>
    /// <param name="left">The time until the next frame.</param>
    public void Collect(TimeSpan left)
    {
        if (left < usual) return;
        if (GC.CollectionCount(0) != collections) (collections, allocated) = (GC.CollectionCount(0), GC.GetTotalAllocatedBytes());
        else if (GC.GetTotalAllocatedBytes() - allocated >= Worthwhile) GC.Collect(0, GCCollectionMode.Forced, blocking: false);   // or it may wait for a collection on another thread
    }
}

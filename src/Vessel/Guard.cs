namespace Vessel;

/// <summary>
/// Stands between the engine and all that it calls of others: components, listeners, content. What they throw is
/// reported, and the engine goes on.
/// </summary>
static class Guard
{
    /// <returns>What was thrown, for those who have to end what failed; null when all went well.</returns>
    public static Exception? Run<T>(T item, Action<T> action)
    {
        try
        {
            action(item);
            return null;
        }
        catch (Exception failure)
        {
            EngineLog.Exception(failure);
            return failure;
        }
    }
}

namespace Vessel;

/// <summary>Calls components, listeners and content for the engine. Logs their exceptions and continues.</summary>
static class Guard
{
    /// <returns>The exception, or null if there was none.</returns>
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

namespace Quarro.Core.Util;

/// <summary>Receives errors that cannot go through a logger. Writes to standard error until the engine sets its own log as the target.</summary>
public static class ErrorSink
{
    static Action<string> target = Console.Error.WriteLine;

    public static void SetTarget(Action<string> write) => target = write;

    /// <summary>May be called from any thread.</summary>
    public static void Write(string text) => target(text);
}

namespace Quarro.Core.Util;

/// <summary>Takes the errors that cannot go through a logger. The engine puts its own log here; until then, standard error.</summary>
public static class ErrorSink
{
    static Action<string> target = Console.Error.WriteLine;

    public static void SetTarget(Action<string> write) => target = write;

    /// <summary>May be called from any thread.</summary>
    public static void Write(string text) => target(text);
}

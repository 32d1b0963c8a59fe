/*
 * One shared instance maps type names to loggers, so types with equal full names get the same
 * Logger.
 */
namespace Quarro.Core.QLogger;

/// <summary>Creates and caches one logger per class.</summary>
public sealed class LoggerFactory
{
    readonly Dictionary<string, Logger> loggers = new(capacity: 32);

    LoggerFactory() { }

    public static LoggerFactory Instance { get; } = new();

    public Logger ForType(Type t)
    {
        var name = Logger.NameOf(t);
        // Held during creation too, so that simultaneous first calls for a type get the same
        // logger.
        lock (loggers)
        {
            if (!loggers.TryGetValue(name, out var logger)) loggers[name] = logger = new Logger(name);
            return logger;
        }
    }
}

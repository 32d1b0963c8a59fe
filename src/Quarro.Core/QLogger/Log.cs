/*
 * Forwards static log calls to the Logger obtained for the type argument, so that a class can log
 * without a field of its own. The five fixed levels repeat the same fifteen signatures, and
 * LogLevel takes the level as an argument; no level check, formatting or locking happens here.
 * What this class does decide is the role of an exception: the compiler picks the overload from
 * the static types at the call, and so settles whether the exception is attached or passed as a
 * value. A changed signature therefore has to change in all five levels, or the same call would
 * mean different things at different levels.
 */
using System.Runtime.CompilerServices;

namespace Quarro.Core.QLogger;

/// <summary>
/// Logs messages for a class: <c>Log&lt;Shop&gt;.Warn("{0} is sold out", item)</c>. They carry the full name of <typeparamref
/// name="TClass"/>, by which the configuration selects their appenders. Logging never throws.
/// </summary>
/// <remarks>
/// An exception that follows the message is attached to the line, and not inserted into the text. To insert it, name its type:
/// <c>Error&lt;Exception&gt;("... {0}", e)</c>.
/// </remarks>
public static class Log<TClass>
{
    /// <summary>
    /// The runtime keeps one copy of this field for each TClass, so Log&lt;Shop&gt; and
    /// Log&lt;Cart&gt; hold separate references and ForType runs once for each. The field is never
    /// assigned again, so a later change of the configuration has to reach the logger already held
    /// here, which is what Config.OnConfigChanged is for.
    /// </summary>
    static readonly Logger log = LoggerFactory.Instance.ForType(typeof(TClass));

    /// <summary>The logger itself, for methods that need one as an argument.</summary>
    public static Logger Instance => log;

    public static void Trace(string? message) => log.Trace(message);
    /// <summary>
    /// Keeps the static type of the value, so this call neither boxes it nor allocates an array.
    /// </summary>
    public static void Trace<T>(string? message, T t) => log.Trace(message, t);
    public static void Trace<TA, TB>(string? message, TA a, TB b) => log.Trace(message, a, b);
    /// <summary>
    /// Three values are the limit of the typed overloads. A fourth compiles only if the first of
    /// them is an exception, which then binds to the overload that attaches it; otherwise
    /// TraceParams is needed.
    /// </summary>
    public static void Trace<TA, TB, TC>(string? message, TA a, TB b, TC c) => log.Trace(message, a, b, c);
    /// <summary>
    /// Needs no priority attribute: an exception in first place cannot convert to string, so the
    /// overloads that begin with the message do not compete. There is no overload for an exception
    /// alone; a message has to follow.
    /// </summary>
    public static void Trace(Exception? e, string? message) => log.Trace(e, message);
    public static void Trace<T>(Exception? e, string? message, T t) => log.Trace(e, message, t);
    public static void Trace<TA, TB>(Exception? e, string? message, TA a, TB b) => log.Trace(e, message, a, b);
    public static void Trace<TA, TB, TC>(Exception? e, string? message, TA a, TB b, TC c) => log.Trace(e, message, a, b, c);
    /// <summary>
    /// Without the priority, a variable declared as IOException would bind to Trace&lt;T&gt; with T
    /// = IOException, an exact match that beats the conversion to Exception, and would become a
    /// value for the text.
    /// </summary>
    [OverloadResolutionPriority(1)] public static void Trace(string? message, Exception? e) => log.Trace(message, e);
    /// <summary>
    /// Competes with Trace&lt;TA, TB&gt;. For ("item {0}", e, 5) the priority selects this overload
    /// with T = int, so 5 is the first value and e is attached.
    /// </summary>
    [OverloadResolutionPriority(1)] public static void Trace<T>(string? message, Exception? e, T t) => log.Trace(message, e, t);
    [OverloadResolutionPriority(1)] public static void Trace<TA, TB>(string? message, Exception? e, TA a, TB b) => log.Trace(message, e, a, b);
    [OverloadResolutionPriority(1)] public static void Trace<TA, TB, TC>(string? message, Exception? e, TA a, TB b, TC c) => log.Trace(message, e, a, b, c);
    /// <summary>
    /// The caller builds the array and boxes value types before the logger is reached, even if the
    /// message is then dropped. An object[] or string[] is passed as the whole list, while an int[]
    /// becomes a single element.
    /// </summary>
    public static void TraceParams(string? message, params object?[]? substitutions) => log.TraceParams(message, substitutions);
    public static void TraceParams(Exception? e, string? message, params object?[]? substitutions) => log.TraceParams(e, message, substitutions);
    /// <summary>
    /// Works without a priority attribute, because Exception is a more specific parameter type than
    /// the object elements of the overload without an exception.
    /// </summary>
    public static void TraceParams(string? message, Exception? e, params object?[]? substitutions) => log.TraceParams(message, e, substitutions);

    public static void Debug(string? message) => log.Debug(message);
    public static void Debug<T>(string? message, T t) => log.Debug(message, t);
    /// <summary>
    /// Only an exception directly after the message is attached. In ("{0}: {1}", 5, e) it comes
    /// second, so the call binds here and e is an ordinary value.
    /// </summary>
    public static void Debug<TA, TB>(string? message, TA a, TB b) => log.Debug(message, a, b);
    public static void Debug<TA, TB, TC>(string? message, TA a, TB b, TC c) => log.Debug(message, a, b, c);
    public static void Debug(Exception? e, string? message) => log.Debug(e, message);
    public static void Debug<T>(Exception? e, string? message, T t) => log.Debug(e, message, t);
    public static void Debug<TA, TB>(Exception? e, string? message, TA a, TB b) => log.Debug(e, message, a, b);
    public static void Debug<TA, TB, TC>(Exception? e, string? message, TA a, TB b, TC c) => log.Debug(e, message, a, b, c);
    /// <summary>
    /// A literal null after the message also binds here, since no T can be inferred from it.
    /// </summary>
    [OverloadResolutionPriority(1)] public static void Debug(string? message, Exception? e) => log.Debug(message, e);
    [OverloadResolutionPriority(1)] public static void Debug<T>(string? message, Exception? e, T t) => log.Debug(message, e, t);
    [OverloadResolutionPriority(1)] public static void Debug<TA, TB>(string? message, Exception? e, TA a, TB b) => log.Debug(message, e, a, b);
    [OverloadResolutionPriority(1)] public static void Debug<TA, TB, TC>(string? message, Exception? e, TA a, TB b, TC c) => log.Debug(message, e, a, b, c);
    public static void DebugParams(string? message, params object?[]? substitutions) => log.DebugParams(message, substitutions);
    public static void DebugParams(Exception? e, string? message, params object?[]? substitutions) => log.DebugParams(e, message, substitutions);
    public static void DebugParams(string? message, Exception? e, params object?[]? substitutions) => log.DebugParams(message, e, substitutions);

    public static void Info(string? message) => log.Info(message);
    /// <summary>
    /// T is unconstrained, so the inner call cannot bind to a parameter of type Exception, even
    /// when T is an exception type. This keeps a value a value on its way to the logger.
    /// </summary>
    public static void Info<T>(string? message, T t) => log.Info(message, t);
    public static void Info<TA, TB>(string? message, TA a, TB b) => log.Info(message, a, b);
    public static void Info<TA, TB, TC>(string? message, TA a, TB b, TC c) => log.Info(message, a, b, c);
    public static void Info(Exception? e, string? message) => log.Info(e, message);
    public static void Info<T>(Exception? e, string? message, T t) => log.Info(e, message, t);
    public static void Info<TA, TB>(Exception? e, string? message, TA a, TB b) => log.Info(e, message, a, b);
    public static void Info<TA, TB, TC>(Exception? e, string? message, TA a, TB b, TC c) => log.Info(e, message, a, b, c);
    /// <summary>
    /// The declared type counts, not the one at run time: an exception held in a variable of type
    /// object goes to Info&lt;T&gt; instead.
    /// </summary>
    [OverloadResolutionPriority(1)] public static void Info(string? message, Exception? e) => log.Info(message, e);
    [OverloadResolutionPriority(1)] public static void Info<T>(string? message, Exception? e, T t) => log.Info(message, e, t);
    [OverloadResolutionPriority(1)] public static void Info<TA, TB>(string? message, Exception? e, TA a, TB b) => log.Info(message, e, a, b);
    [OverloadResolutionPriority(1)] public static void Info<TA, TB, TC>(string? message, Exception? e, TA a, TB b, TC c) => log.Info(message, e, a, b, c);
    public static void InfoParams(string? message, params object?[]? substitutions) => log.InfoParams(message, substitutions);
    public static void InfoParams(Exception? e, string? message, params object?[]? substitutions) => log.InfoParams(e, message, substitutions);
    public static void InfoParams(string? message, Exception? e, params object?[]? substitutions) => log.InfoParams(message, e, substitutions);

    public static void Warn(string? message) => log.Warn(message);
    public static void Warn<T>(string? message, T t) => log.Warn(message, t);
    public static void Warn<TA, TB>(string? message, TA a, TB b) => log.Warn(message, a, b);
    public static void Warn<TA, TB, TC>(string? message, TA a, TB b, TC c) => log.Warn(message, a, b, c);
    public static void Warn(Exception? e, string? message) => log.Warn(e, message);
    public static void Warn<T>(Exception? e, string? message, T t) => log.Warn(e, message, t);
    public static void Warn<TA, TB>(Exception? e, string? message, TA a, TB b) => log.Warn(e, message, a, b);
    public static void Warn<TA, TB, TC>(Exception? e, string? message, TA a, TB b, TC c) => log.Warn(e, message, a, b, c);
    [OverloadResolutionPriority(1)] public static void Warn(string? message, Exception? e) => log.Warn(message, e);
    [OverloadResolutionPriority(1)] public static void Warn<T>(string? message, Exception? e, T t) => log.Warn(message, e, t);
    [OverloadResolutionPriority(1)] public static void Warn<TA, TB>(string? message, Exception? e, TA a, TB b) => log.Warn(message, e, a, b);
    /// <summary>
    /// Takes the most arguments of the typed overloads: an exception and three values. Anything
    /// longer has to use WarnParams.
    /// </summary>
    [OverloadResolutionPriority(1)] public static void Warn<TA, TB, TC>(string? message, Exception? e, TA a, TB b, TC c) => log.Warn(message, e, a, b, c);
    public static void WarnParams(string? message, params object?[]? substitutions) => log.WarnParams(message, substitutions);
    public static void WarnParams(Exception? e, string? message, params object?[]? substitutions) => log.WarnParams(e, message, substitutions);
    public static void WarnParams(string? message, Exception? e, params object?[]? substitutions) => log.WarnParams(message, e, substitutions);

    public static void Error(string? message) => log.Error(message);
    /// <summary>
    /// Error&lt;Exception&gt;("... {0}", e) can bind only here, because the other overloads with
    /// one type parameter take three arguments. That is how naming the type gets around the
    /// priority.
    /// </summary>
    public static void Error<T>(string? message, T t) => log.Error(message, t);
    /// <summary>
    /// With a second value both types have to be named, as in Error&lt;Exception, int&gt;("{0}
    /// {1}", e, 5).
    /// </summary>
    public static void Error<TA, TB>(string? message, TA a, TB b) => log.Error(message, a, b);
    public static void Error<TA, TB, TC>(string? message, TA a, TB b, TC c) => log.Error(message, a, b, c);
    public static void Error(Exception? e, string? message) => log.Error(e, message);
    public static void Error<T>(Exception? e, string? message, T t) => log.Error(e, message, t);
    public static void Error<TA, TB>(Exception? e, string? message, TA a, TB b) => log.Error(e, message, a, b);
    public static void Error<TA, TB, TC>(Exception? e, string? message, TA a, TB b, TC c) => log.Error(e, message, a, b, c);
    [OverloadResolutionPriority(1)] public static void Error(string? message, Exception? e) => log.Error(message, e);
    [OverloadResolutionPriority(1)] public static void Error<T>(string? message, Exception? e, T t) => log.Error(message, e, t);
    [OverloadResolutionPriority(1)] public static void Error<TA, TB>(string? message, Exception? e, TA a, TB b) => log.Error(message, e, a, b);
    [OverloadResolutionPriority(1)] public static void Error<TA, TB, TC>(string? message, Exception? e, TA a, TB b, TC c) => log.Error(message, e, a, b, c);
    /// <summary>
    /// To pass an exception as a value here, wrap it in an array: new object[] { e } does not
    /// convert to Exception, so the overload that attaches it is ruled out.
    /// </summary>
    public static void ErrorParams(string? message, params object?[]? substitutions) => log.ErrorParams(message, substitutions);
    public static void ErrorParams(Exception? e, string? message, params object?[]? substitutions) => log.ErrorParams(e, message, substitutions);
    public static void ErrorParams(string? message, Exception? e, params object?[]? substitutions) => log.ErrorParams(message, e, substitutions);

    /// <summary>Logs a message whose level is chosen at run time.</summary>
    public static void LogLevel(LogLevel level, string? message, params object?[]? substitutions) => log.Log(level, message, substitutions);

    /// <inheritdoc cref="LogLevel(QLogger.LogLevel, string, object[])"/>
    public static void LogLevel(LogLevel level, Exception? e, string? message, params object?[]? substitutions) => log.Log(level, e, message, substitutions);

    /// <summary>Does nothing; kept for existing callers.</summary>
    public static void LogOnce(LogLevel level, string? message) { }
}

/*
 * Gives Logger its logging methods, with the same set of overloads for Trace, Debug, Info, Warn
 * and Error. Each overload reads its level's mask and, if that is not zero, hands the level,
 * exception, message and an array of substitutions to DoLog, which reads the mask again, fills in
 * the placeholders and calls the appenders. ConfigureAppenders sets the masks in the constructor
 * and after a configuration change. The plain overloads take up to three typed substitutions, the
 * Params ones any number.
 */
using System.Runtime.CompilerServices;

namespace Quarro.Core.QLogger;

// The overloads for each level. All test the level's mask first, so that a disabled message costs only that test. The overloads with the exception
// after the message have priority: otherwise Error("text", ioException) would bind to the overload with one substitution, and the exception would be
// lost.
public sealed partial class Logger
{
    /// <summary>
    /// The empty array makes DoLog skip Fill, so braces are written as they are: Trace("{0}")
    /// writes {0}. The overload calls DoLog directly because the stack trace made there skips two
    /// frames, DoLog and its caller; a helper in between would appear at the top of the trace.
    /// </summary>
    public void Trace(string? message) { if (traceAppenders != 0) DoLog(LogLevel.Trace, null, message, []); }
    /// <summary>
    /// Generic instead of object, so that a value type is boxed, and the array created, only after
    /// the mask test. A collection counts as one substitution: a string[] with a and b gives [ { a
    /// } { b } ] for {0}.
    /// </summary>
    public void Trace<T>(string? message, T t) { if (traceAppenders != 0) DoLog(LogLevel.Trace, null, message, [t]); }
    public void Trace<TA, TB>(string? message, TA a, TB b) { if (traceAppenders != 0) DoLog(LogLevel.Trace, null, message, [a, b]); }
    public void Trace<TA, TB, TC>(string? message, TA a, TB b, TC c) { if (traceAppenders != 0) DoLog(LogLevel.Trace, null, message, [a, b, c]); }
    public void Trace(Exception? e, string? message) { if (traceAppenders != 0) DoLog(LogLevel.Trace, e, message, []); }
    public void Trace<T>(Exception? e, string? message, T t) { if (traceAppenders != 0) DoLog(LogLevel.Trace, e, message, [t]); }
    public void Trace<TA, TB>(Exception? e, string? message, TA a, TB b) { if (traceAppenders != 0) DoLog(LogLevel.Trace, e, message, [a, b]); }
    public void Trace<TA, TB, TC>(Exception? e, string? message, TA a, TB b, TC c) { if (traceAppenders != 0) DoLog(LogLevel.Trace, e, message, [a, b, c]); }
    [OverloadResolutionPriority(1)] public void Trace(string? message, Exception? e) { if (traceAppenders != 0) DoLog(LogLevel.Trace, e, message, []); }
    [OverloadResolutionPriority(1)] public void Trace<T>(string? message, Exception? e, T t) { if (traceAppenders != 0) DoLog(LogLevel.Trace, e, message, [t]); }
    [OverloadResolutionPriority(1)] public void Trace<TA, TB>(string? message, Exception? e, TA a, TB b) { if (traceAppenders != 0) DoLog(LogLevel.Trace, e, message, [a, b]); }
    [OverloadResolutionPriority(1)] public void Trace<TA, TB, TC>(string? message, Exception? e, TA a, TB b, TC c) { if (traceAppenders != 0) DoLog(LogLevel.Trace, e, message, [a, b, c]); }
    /// <summary>
    /// Unless the caller passes an array of its own, one is built and its values are boxed before
    /// the mask test, so a disabled message costs more here than in the generic overloads. A null
    /// array is allowed and leaves the message unfilled.
    /// </summary>
    public void TraceParams(string? message, params object?[]? substitutions) { if (traceAppenders != 0) DoLog(LogLevel.Trace, null, message, substitutions); }
    public void TraceParams(Exception? e, string? message, params object?[]? substitutions) { if (traceAppenders != 0) DoLog(LogLevel.Trace, e, message, substitutions); }
    /// <summary>
    /// Needs no priority: for an exception as second argument the compiler already prefers this
    /// overload to the one with only substitutions, because Exception is a more specific type than
    /// object.
    /// </summary>
    public void TraceParams(string? message, Exception? e, params object?[]? substitutions) { if (traceAppenders != 0) DoLog(LogLevel.Trace, e, message, substitutions); }

    /// <summary>
    /// The mask tested and the level passed on must belong together, because DoLog looks up the
    /// appenders by level. Testing debugAppenders but passing LogLevel.Info would write to the
    /// appenders of Info, and only while Debug has some too.
    /// </summary>
    public void Debug(string? message) { if (debugAppenders != 0) DoLog(LogLevel.Debug, null, message, []); }
    /// <summary>
    /// A Func&lt;string?&gt; as substitution is called only when DoLog fills a message that
    /// contains a '{', so text that is costly to build can be deferred.
    /// </summary>
    public void Debug<T>(string? message, T t) { if (debugAppenders != 0) DoLog(LogLevel.Debug, null, message, [t]); }
    /// <summary>
    /// An exception can also come last: Debug("read {0}", 5, ex) passes [5, ex], and as the message
    /// has no {1}, Fill makes ex the exception of the line.
    /// </summary>
    public void Debug<TA, TB>(string? message, TA a, TB b) { if (debugAppenders != 0) DoLog(LogLevel.Debug, null, message, [a, b]); }
    public void Debug<TA, TB, TC>(string? message, TA a, TB b, TC c) { if (debugAppenders != 0) DoLog(LogLevel.Debug, null, message, [a, b, c]); }
    public void Debug(Exception? e, string? message) { if (debugAppenders != 0) DoLog(LogLevel.Debug, e, message, []); }
    public void Debug<T>(Exception? e, string? message, T t) { if (debugAppenders != 0) DoLog(LogLevel.Debug, e, message, [t]); }
    /// <summary>
    /// Here the line has its exception already. In Debug(first, "read {0}", 5, second), the second
    /// one has no placeholder, so Fill writes its text below the message.
    /// </summary>
    public void Debug<TA, TB>(Exception? e, string? message, TA a, TB b) { if (debugAppenders != 0) DoLog(LogLevel.Debug, e, message, [a, b]); }
    public void Debug<TA, TB, TC>(Exception? e, string? message, TA a, TB b, TC c) { if (debugAppenders != 0) DoLog(LogLevel.Debug, e, message, [a, b, c]); }
    /// <summary>
    /// An untyped null as second argument binds here as well and means no exception; it does not
    /// fill a {0}.
    /// </summary>
    [OverloadResolutionPriority(1)] public void Debug(string? message, Exception? e) { if (debugAppenders != 0) DoLog(LogLevel.Debug, e, message, []); }
    [OverloadResolutionPriority(1)] public void Debug<T>(string? message, Exception? e, T t) { if (debugAppenders != 0) DoLog(LogLevel.Debug, e, message, [t]); }
    [OverloadResolutionPriority(1)] public void Debug<TA, TB>(string? message, Exception? e, TA a, TB b) { if (debugAppenders != 0) DoLog(LogLevel.Debug, e, message, [a, b]); }
    [OverloadResolutionPriority(1)] public void Debug<TA, TB, TC>(string? message, Exception? e, TA a, TB b, TC c) { if (debugAppenders != 0) DoLog(LogLevel.Debug, e, message, [a, b, c]); }
    /// <summary>
    /// A string[] is passed on as the array itself, so its elements fill {0}, {1} and so on. An
    /// int[] is not an object array and becomes a single substitution.
    /// </summary>
    public void DebugParams(string? message, params object?[]? substitutions) { if (debugAppenders != 0) DoLog(LogLevel.Debug, null, message, substitutions); }
    public void DebugParams(Exception? e, string? message, params object?[]? substitutions) { if (debugAppenders != 0) DoLog(LogLevel.Debug, e, message, substitutions); }
    public void DebugParams(string? message, Exception? e, params object?[]? substitutions) { if (debugAppenders != 0) DoLog(LogLevel.Debug, e, message, substitutions); }

    /// <summary>
    /// Even with a mask that is not zero, DoLog drops the message while this thread is writing
    /// another one, through whichever logger. That includes the time when substitutions are
    /// converted, so what a ToString logs meanwhile is not written.
    /// </summary>
    public void Info(string? message) { if (infoAppenders != 0) DoLog(LogLevel.Info, null, message, []); }
    public void Info<T>(string? message, T t) { if (infoAppenders != 0) DoLog(LogLevel.Info, null, message, [t]); }
    public void Info<TA, TB>(string? message, TA a, TB b) { if (infoAppenders != 0) DoLog(LogLevel.Info, null, message, [a, b]); }
    public void Info<TA, TB, TC>(string? message, TA a, TB b, TC c) { if (infoAppenders != 0) DoLog(LogLevel.Info, null, message, [a, b, c]); }
    /// <summary>
    /// The exception may be null. The message decides whether there is a line: if it is null or
    /// empty, DoLog returns before it looks at the exception.
    /// </summary>
    public void Info(Exception? e, string? message) { if (infoAppenders != 0) DoLog(LogLevel.Info, e, message, []); }
    public void Info<T>(Exception? e, string? message, T t) { if (infoAppenders != 0) DoLog(LogLevel.Info, e, message, [t]); }
    public void Info<TA, TB>(Exception? e, string? message, TA a, TB b) { if (infoAppenders != 0) DoLog(LogLevel.Info, e, message, [a, b]); }
    public void Info<TA, TB, TC>(Exception? e, string? message, TA a, TB b, TC c) { if (infoAppenders != 0) DoLog(LogLevel.Info, e, message, [a, b, c]); }
    [OverloadResolutionPriority(1)] public void Info(string? message, Exception? e) { if (infoAppenders != 0) DoLog(LogLevel.Info, e, message, []); }
    [OverloadResolutionPriority(1)] public void Info<T>(string? message, Exception? e, T t) { if (infoAppenders != 0) DoLog(LogLevel.Info, e, message, [t]); }
    [OverloadResolutionPriority(1)] public void Info<TA, TB>(string? message, Exception? e, TA a, TB b) { if (infoAppenders != 0) DoLog(LogLevel.Info, e, message, [a, b]); }
    [OverloadResolutionPriority(1)] public void Info<TA, TB, TC>(string? message, Exception? e, TA a, TB b, TC c) { if (infoAppenders != 0) DoLog(LogLevel.Info, e, message, [a, b, c]); }
    public void InfoParams(string? message, params object?[]? substitutions) { if (infoAppenders != 0) DoLog(LogLevel.Info, null, message, substitutions); }
    public void InfoParams(Exception? e, string? message, params object?[]? substitutions) { if (infoAppenders != 0) DoLog(LogLevel.Info, e, message, substitutions); }
    public void InfoParams(string? message, Exception? e, params object?[]? substitutions) { if (infoAppenders != 0) DoLog(LogLevel.Info, e, message, substitutions); }

    /// <summary>
    /// The mask is read without the lock that ConfigureAppenders holds. If a configuration change
    /// clears it after this test, DoLog sees zero on its second reading and writes nothing.
    /// </summary>
    public void Warn(string? message) { if (warnAppenders != 0) DoLog(LogLevel.Warn, null, message, []); }
    public void Warn<T>(string? message, T t) { if (warnAppenders != 0) DoLog(LogLevel.Warn, null, message, [t]); }
    /// <summary>
    /// DoLog turns the values into text on the calling thread before it calls the appenders, so a
    /// later change to an object does not alter the message.
    /// </summary>
    public void Warn<TA, TB>(string? message, TA a, TB b) { if (warnAppenders != 0) DoLog(LogLevel.Warn, null, message, [a, b]); }
    public void Warn<TA, TB, TC>(string? message, TA a, TB b, TC c) { if (warnAppenders != 0) DoLog(LogLevel.Warn, null, message, [a, b, c]); }
    public void Warn(Exception? e, string? message) { if (warnAppenders != 0) DoLog(LogLevel.Warn, e, message, []); }
    public void Warn<T>(Exception? e, string? message, T t) { if (warnAppenders != 0) DoLog(LogLevel.Warn, e, message, [t]); }
    public void Warn<TA, TB>(Exception? e, string? message, TA a, TB b) { if (warnAppenders != 0) DoLog(LogLevel.Warn, e, message, [a, b]); }
    public void Warn<TA, TB, TC>(Exception? e, string? message, TA a, TB b, TC c) { if (warnAppenders != 0) DoLog(LogLevel.Warn, e, message, [a, b, c]); }
    [OverloadResolutionPriority(1)] public void Warn(string? message, Exception? e) { if (warnAppenders != 0) DoLog(LogLevel.Warn, e, message, []); }
    [OverloadResolutionPriority(1)] public void Warn<T>(string? message, Exception? e, T t) { if (warnAppenders != 0) DoLog(LogLevel.Warn, e, message, [t]); }
    [OverloadResolutionPriority(1)] public void Warn<TA, TB>(string? message, Exception? e, TA a, TB b) { if (warnAppenders != 0) DoLog(LogLevel.Warn, e, message, [a, b]); }
    [OverloadResolutionPriority(1)] public void Warn<TA, TB, TC>(string? message, Exception? e, TA a, TB b, TC c) { if (warnAppenders != 0) DoLog(LogLevel.Warn, e, message, [a, b, c]); }
    public void WarnParams(string? message, params object?[]? substitutions) { if (warnAppenders != 0) DoLog(LogLevel.Warn, null, message, substitutions); }
    public void WarnParams(Exception? e, string? message, params object?[]? substitutions) { if (warnAppenders != 0) DoLog(LogLevel.Warn, e, message, substitutions); }
    public void WarnParams(string? message, Exception? e, params object?[]? substitutions) { if (warnAppenders != 0) DoLog(LogLevel.Warn, e, message, substitutions); }

    public void Error(string? message) { if (errorAppenders != 0) DoLog(LogLevel.Error, null, message, []); }
    public void Error<T>(string? message, T t) { if (errorAppenders != 0) DoLog(LogLevel.Error, null, message, [t]); }
    /// <summary>
    /// A null value is printed as (null), for example when QTaskExtensions reports an unsuccessful
    /// result that is itself null.
    /// </summary>
    public void Error<TA, TB>(string? message, TA a, TB b) { if (errorAppenders != 0) DoLog(LogLevel.Error, null, message, [a, b]); }
    public void Error<TA, TB, TC>(string? message, TA a, TB b, TC c) { if (errorAppenders != 0) DoLog(LogLevel.Error, null, message, [a, b, c]); }
    public void Error(Exception? e, string? message) { if (errorAppenders != 0) DoLog(LogLevel.Error, e, message, []); }
    /// <summary>
    /// QTaskExtensions logs faults of tasks and callbacks this way: the exception travels
    /// separately, and only the describing text fills {0}.
    /// </summary>
    public void Error<T>(Exception? e, string? message, T t) { if (errorAppenders != 0) DoLog(LogLevel.Error, e, message, [t]); }
    public void Error<TA, TB>(Exception? e, string? message, TA a, TB b) { if (errorAppenders != 0) DoLog(LogLevel.Error, e, message, [a, b]); }
    public void Error<TA, TB, TC>(Exception? e, string? message, TA a, TB b, TC c) { if (errorAppenders != 0) DoLog(LogLevel.Error, e, message, [a, b, c]); }
    [OverloadResolutionPriority(1)] public void Error(string? message, Exception? e) { if (errorAppenders != 0) DoLog(LogLevel.Error, e, message, []); }
    /// <summary>
    /// The exception is not counted among the substitutions: in Error("read {0}", ex, 5), {0} is 5.
    /// In the overload with two substitutions, {0} would be the exception.
    /// </summary>
    [OverloadResolutionPriority(1)] public void Error<T>(string? message, Exception? e, T t) { if (errorAppenders != 0) DoLog(LogLevel.Error, e, message, [t]); }
    [OverloadResolutionPriority(1)] public void Error<TA, TB>(string? message, Exception? e, TA a, TB b) { if (errorAppenders != 0) DoLog(LogLevel.Error, e, message, [a, b]); }
    [OverloadResolutionPriority(1)] public void Error<TA, TB, TC>(string? message, Exception? e, TA a, TB b, TC c) { if (errorAppenders != 0) DoLog(LogLevel.Error, e, message, [a, b, c]); }
    /// <summary>
    /// The compiler chooses by declared type, so an exception held in a variable of type object
    /// arrives here as a substitution. Fill then treats it like other exceptions without a
    /// placeholder, provided that the message contains a '{'.
    /// </summary>
    public void ErrorParams(string? message, params object?[]? substitutions) { if (errorAppenders != 0) DoLog(LogLevel.Error, null, message, substitutions); }
    public void ErrorParams(Exception? e, string? message, params object?[]? substitutions) { if (errorAppenders != 0) DoLog(LogLevel.Error, e, message, substitutions); }
    public void ErrorParams(string? message, Exception? e, params object?[]? substitutions) { if (errorAppenders != 0) DoLog(LogLevel.Error, e, message, substitutions); }
}

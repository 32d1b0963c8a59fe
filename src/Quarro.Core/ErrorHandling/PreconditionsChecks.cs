/*
 * Decides each check and hands the outcome to CheckForFailure, where true means passed: it then
 * returns the default result, which has no error message and so converts to true. On false, the
 * message is formatted if arguments were given, put behind the default text of the check, logged,
 * given to the callback if one is set, and returned in the result. The methods here keep no state
 * of their own. MultiPreconditions calls them too, so a changed condition here also changes the
 * check of the same name there.
 */
using System.Diagnostics.CodeAnalysis;

namespace Quarro.Core.ErrorHandling;

// Each check has four overloads: with an optional message, or with a format string and one, two or any number of arguments. [NotNull] lets callers
// use a checked argument without "!". The compiler warns because the methods also return when the argument is null.
#pragma warning disable CS8777
public static partial class Preconditions
{
    /// <summary>
    /// Without arguments msg is not used as a format string, so braces in it stay as they are.
    /// True(false, "x &gt; 0") gives "Precondition Failed! Statement is not true. x &gt; 0"; with a
    /// null msg only the default text remains.
    /// </summary>
    public static PreconditionsResult True(bool b, string? msg = null) => CheckForFailure(b, trueDefaultMessage, msg);
    /// <summary>
    /// The argument keeps its own type until the check fails, so a passed check neither boxes it
    /// nor allocates an array for it. If msg is null, the argument is ignored.
    /// </summary>
    public static PreconditionsResult True<TA>(bool b, string? msg, TA arg0) => CheckForFailure(b, trueDefaultMessage, msg, arg0);
    public static PreconditionsResult True<TA, TB>(bool b, string? msg, TA arg0, TB arg1) => CheckForFailure(b, trueDefaultMessage, msg, arg0, arg1);
    /// <summary>
    /// Takes three or more arguments. The caller builds the array, and boxes value types for it,
    /// even when the check passes.
    /// </summary>
    public static PreconditionsResult True(bool b, string? msg, params object?[]? args) => CheckForFailure(b, trueDefaultMessage, msg, args);

    /// <summary>
    /// CheckForFailure expects true for a pass, so b is negated: False(false) passes and
    /// False(true) fails.
    /// </summary>
    public static PreconditionsResult False(bool b, string? msg = null) => CheckForFailure(!b, falseDefaultMessage, msg);
    public static PreconditionsResult False<TA>(bool b, string? msg, TA arg0) => CheckForFailure(!b, falseDefaultMessage, msg, arg0);
    public static PreconditionsResult False<TA, TB>(bool b, string? msg, TA arg0, TB arg1) => CheckForFailure(!b, falseDefaultMessage, msg, arg0, arg1);
    public static PreconditionsResult False(bool b, string? msg, params object?[]? args) => CheckForFailure(!b, falseDefaultMessage, msg, args);

    /// <summary>
    /// The "is null" pattern ignores an overloaded == operator, so an object whose type claims that
    /// it equals null still counts as not null.
    /// </summary>
    public static PreconditionsResult Null<T>(T? o, string? msg = null) where T : class => CheckForFailure(o is null, nullObjectDefaultMessage, msg);
    public static PreconditionsResult Null<T, TA>(T? o, string? msg, TA arg0) where T : class => CheckForFailure(o is null, nullObjectDefaultMessage, msg, arg0);
    public static PreconditionsResult Null<T, TA, TB>(T? o, string? msg, TA arg0, TB arg1) where T : class => CheckForFailure(o is null, nullObjectDefaultMessage, msg, arg0, arg1);
    public static PreconditionsResult Null<T>(T? o, string? msg, params object?[]? args) where T : class => CheckForFailure(o is null, nullObjectDefaultMessage, msg, args);

    public static PreconditionsResult NotNull<T>([NotNull] T? o, string? msg = null) where T : class => CheckForFailure(o is not null, notNullObjectDefaultMessage, msg);
    public static PreconditionsResult NotNull<T, TA>([NotNull] T? o, string? msg, TA arg0) where T : class => CheckForFailure(o is not null, notNullObjectDefaultMessage, msg, arg0);
    public static PreconditionsResult NotNull<T, TA, TB>([NotNull] T? o, string? msg, TA arg0, TB arg1) where T : class => CheckForFailure(o is not null, notNullObjectDefaultMessage, msg, arg0, arg1);
    public static PreconditionsResult NotNull<T>([NotNull] T? o, string? msg, params object?[]? args) where T : class => CheckForFailure(o is not null, notNullObjectDefaultMessage, msg, args);

    /// <summary>
    /// T? is a Nullable&lt;T&gt; here, which the class constraint of Null rules out.
    /// </summary>
    public static PreconditionsResult NullStruct<T>(T? o, string? msg = null) where T : struct => CheckForFailure(o is null, nullStructDefaultMessage, msg);
    public static PreconditionsResult NullStruct<T, TA>(T? o, string? msg, TA arg0) where T : struct => CheckForFailure(o is null, nullStructDefaultMessage, msg, arg0);
    public static PreconditionsResult NullStruct<T, TA, TB>(T? o, string? msg, TA arg0, TB arg1) where T : struct => CheckForFailure(o is null, nullStructDefaultMessage, msg, arg0, arg1);
    public static PreconditionsResult NullStruct<T>(T? o, string? msg, params object?[]? args) where T : struct => CheckForFailure(o is null, nullStructDefaultMessage, msg, args);

    /// <summary>
    /// A default value is still a value: an int? that holds 0 passes here and fails NullStruct.
    /// </summary>
    public static PreconditionsResult NotNullStruct<T>([NotNull] T? o, string? msg = null) where T : struct => CheckForFailure(o is not null, notNullStructDefaultMessage, msg);
    public static PreconditionsResult NotNullStruct<T, TA>([NotNull] T? o, string? msg, TA arg0) where T : struct => CheckForFailure(o is not null, notNullStructDefaultMessage, msg, arg0);
    public static PreconditionsResult NotNullStruct<T, TA, TB>([NotNull] T? o, string? msg, TA arg0, TB arg1) where T : struct => CheckForFailure(o is not null, notNullStructDefaultMessage, msg, arg0, arg1);
    public static PreconditionsResult NotNullStruct<T>([NotNull] T? o, string? msg, params object?[]? args) where T : struct => CheckForFailure(o is not null, notNullStructDefaultMessage, msg, args);

    /// <summary>
    /// Passes for null and for "", but white space counts as content, so " " fails.
    /// </summary>
    public static PreconditionsResult NullOrEmpty(string? str, string? msg = null) => CheckForFailure(string.IsNullOrEmpty(str), nullOrEmptyDefaultMessage, msg);
    public static PreconditionsResult NullOrEmpty<TA>(string? str, string? msg, TA arg0) => CheckForFailure(string.IsNullOrEmpty(str), nullOrEmptyDefaultMessage, msg, arg0);
    public static PreconditionsResult NullOrEmpty<TA, TB>(string? str, string? msg, TA arg0, TB arg1) => CheckForFailure(string.IsNullOrEmpty(str), nullOrEmptyDefaultMessage, msg, arg0, arg1);
    public static PreconditionsResult NullOrEmpty(string? str, string? msg, params object?[]? args) => CheckForFailure(string.IsNullOrEmpty(str), nullOrEmptyDefaultMessage, msg, args);

    /// <summary>
    /// The exact opposite of NullOrEmpty, so " " passes; a caller that cannot use blank text has to
    /// test for that separately.
    /// </summary>
    public static PreconditionsResult NotNullOrEmpty([NotNull] string? str, string? msg = null) => CheckForFailure(!string.IsNullOrEmpty(str), notNullOrEmptyDefaultMessage, msg);
    public static PreconditionsResult NotNullOrEmpty<TA>([NotNull] string? str, string? msg, TA arg0) => CheckForFailure(!string.IsNullOrEmpty(str), notNullOrEmptyDefaultMessage, msg, arg0);
    public static PreconditionsResult NotNullOrEmpty<TA, TB>([NotNull] string? str, string? msg, TA arg0, TB arg1) => CheckForFailure(!string.IsNullOrEmpty(str), notNullOrEmptyDefaultMessage, msg, arg0, arg1);
    public static PreconditionsResult NotNullOrEmpty([NotNull] string? str, string? msg, params object?[]? args) => CheckForFailure(!string.IsNullOrEmpty(str), notNullOrEmptyDefaultMessage, msg, args);
}

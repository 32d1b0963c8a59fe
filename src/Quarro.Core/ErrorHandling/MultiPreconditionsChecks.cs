/*
 * Forwards each check to the method of the same name in Preconditions and passes its result to
 * CheckForFailure, which counts a failure and adds its text to the collected message. The static
 * method runs first, so a failure is logged, and given to the callback if one is set, even when
 * its text is no longer collected. Each method returns the single result unchanged, so that a
 * caller can guard later checks that depend on it, while IsSuccessful and ErrorMessage cover the
 * checks so far. The count lives in the struct itself, so related calls must go to the same
 * variable.
 */
using System.Diagnostics.CodeAnalysis;

namespace Quarro.Core.ErrorHandling;

// The checks of Preconditions, which here also record their failures. [NotNull] lets callers use a checked argument without "!". The compiler warns
// because the methods also return when the argument is null.
#pragma warning disable CS8777
public partial struct MultiPreconditions
{
    /// <summary>
    /// After True(false, "a") and True(false, "b"), the message holds both logged lines, joined by
    /// a semicolon and a line break, and IsSuccessful is false. At the 17th failure the text of the
    /// first 16 stays, and a last line counts 1 additional message.
    /// </summary>
    public PreconditionsResult True(bool b, string? msg = null) => CheckForFailure(Preconditions.True(b, msg));
    public PreconditionsResult True<TA>(bool b, string? msg, TA arg0) => CheckForFailure(Preconditions.True(b, msg, arg0));
    public PreconditionsResult True<TA, TB>(bool b, string? msg, TA arg0, TB arg1) => CheckForFailure(Preconditions.True(b, msg, arg0, arg1));
    /// <summary>
    /// Passes args on as the array itself, so that the static method formats its elements and not
    /// the array as a single argument.
    /// </summary>
    public PreconditionsResult True(bool b, string? msg, params object?[]? args) => CheckForFailure(Preconditions.True(b, msg, args));

    /// <summary>
    /// Passes b on as it is, because the static method negates it; negating it here too would
    /// record a failure when b is false.
    /// </summary>
    public PreconditionsResult False(bool b, string? msg = null) => CheckForFailure(Preconditions.False(b, msg));
    public PreconditionsResult False<TA>(bool b, string? msg, TA arg0) => CheckForFailure(Preconditions.False(b, msg, arg0));
    public PreconditionsResult False<TA, TB>(bool b, string? msg, TA arg0, TB arg1) => CheckForFailure(Preconditions.False(b, msg, arg0, arg1));
    public PreconditionsResult False(bool b, string? msg, params object?[]? args) => CheckForFailure(Preconditions.False(b, msg, args));

    public PreconditionsResult Null<T>(T? o, string? msg = null) where T : class => CheckForFailure(Preconditions.Null(o, msg));
    public PreconditionsResult Null<T, TA>(T? o, string? msg, TA arg0) where T : class => CheckForFailure(Preconditions.Null(o, msg, arg0));
    public PreconditionsResult Null<T, TA, TB>(T? o, string? msg, TA arg0, TB arg1) where T : class => CheckForFailure(Preconditions.Null(o, msg, arg0, arg1));
    public PreconditionsResult Null<T>(T? o, string? msg, params object?[]? args) where T : class => CheckForFailure(Preconditions.Null(o, msg, args));

    /// <summary>
    /// The compiler takes o as not null even after a failure, so a caller may dereference it only
    /// where this result is true. Nothing is thrown, so otherwise the next statement runs with o
    /// still null.
    /// </summary>
    public PreconditionsResult NotNull<T>([NotNull] T? o, string? msg = null) where T : class => CheckForFailure(Preconditions.NotNull(o, msg));
    public PreconditionsResult NotNull<T, TA>([NotNull] T? o, string? msg, TA arg0) where T : class => CheckForFailure(Preconditions.NotNull(o, msg, arg0));
    public PreconditionsResult NotNull<T, TA, TB>([NotNull] T? o, string? msg, TA arg0, TB arg1) where T : class => CheckForFailure(Preconditions.NotNull(o, msg, arg0, arg1));
    public PreconditionsResult NotNull<T>([NotNull] T? o, string? msg, params object?[]? args) where T : class => CheckForFailure(Preconditions.NotNull(o, msg, args));

    public PreconditionsResult NullStruct<T>(T? o, string? msg = null) where T : struct => CheckForFailure(Preconditions.NullStruct(o, msg));
    public PreconditionsResult NullStruct<T, TA>(T? o, string? msg, TA arg0) where T : struct => CheckForFailure(Preconditions.NullStruct(o, msg, arg0));
    public PreconditionsResult NullStruct<T, TA, TB>(T? o, string? msg, TA arg0, TB arg1) where T : struct => CheckForFailure(Preconditions.NullStruct(o, msg, arg0, arg1));
    public PreconditionsResult NullStruct<T>(T? o, string? msg, params object?[]? args) where T : struct => CheckForFailure(Preconditions.NullStruct(o, msg, args));

    /// <summary>
    /// Takes the nullable itself, so the caller can read o.Value once this check has passed.
    /// </summary>
    public PreconditionsResult NotNullStruct<T>([NotNull] T? o, string? msg = null) where T : struct => CheckForFailure(Preconditions.NotNullStruct(o, msg));
    public PreconditionsResult NotNullStruct<T, TA>([NotNull] T? o, string? msg, TA arg0) where T : struct => CheckForFailure(Preconditions.NotNullStruct(o, msg, arg0));
    public PreconditionsResult NotNullStruct<T, TA, TB>([NotNull] T? o, string? msg, TA arg0, TB arg1) where T : struct => CheckForFailure(Preconditions.NotNullStruct(o, msg, arg0, arg1));
    public PreconditionsResult NotNullStruct<T>([NotNull] T? o, string? msg, params object?[]? args) where T : struct => CheckForFailure(Preconditions.NotNullStruct(o, msg, args));

    public PreconditionsResult NullOrEmpty(string? str, string? msg = null) => CheckForFailure(Preconditions.NullOrEmpty(str, msg));
    public PreconditionsResult NullOrEmpty<TA>(string? str, string? msg, TA arg0) => CheckForFailure(Preconditions.NullOrEmpty(str, msg, arg0));
    public PreconditionsResult NullOrEmpty<TA, TB>(string? str, string? msg, TA arg0, TB arg1) => CheckForFailure(Preconditions.NullOrEmpty(str, msg, arg0, arg1));
    public PreconditionsResult NullOrEmpty(string? str, string? msg, params object?[]? args) => CheckForFailure(Preconditions.NullOrEmpty(str, msg, args));

    /// <summary>
    /// Test this result, not IsSuccessful, to decide whether str can be used: IsSuccessful is also
    /// false after an earlier failure of another check.
    /// </summary>
    public PreconditionsResult NotNullOrEmpty([NotNull] string? str, string? msg = null) => CheckForFailure(Preconditions.NotNullOrEmpty(str, msg));
    public PreconditionsResult NotNullOrEmpty<TA>([NotNull] string? str, string? msg, TA arg0) => CheckForFailure(Preconditions.NotNullOrEmpty(str, msg, arg0));
    public PreconditionsResult NotNullOrEmpty<TA, TB>([NotNull] string? str, string? msg, TA arg0, TB arg1) => CheckForFailure(Preconditions.NotNullOrEmpty(str, msg, arg0, arg1));
    public PreconditionsResult NotNullOrEmpty([NotNull] string? str, string? msg, params object?[]? args) => CheckForFailure(Preconditions.NotNullOrEmpty(str, msg, args));
}

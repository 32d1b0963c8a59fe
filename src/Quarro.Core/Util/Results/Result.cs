using System.Diagnostics;
using System.Diagnostics.CodeAnalysis;
using Quarro.Core.ErrorHandling;

namespace Quarro.Core.Util;

/// <summary>
/// The outcome of an operation: a success, or a failure with an <see cref="ErrorInfo"/>. Operations that can fail return one instead of
/// throwing. Reading the success value of a failure, or the error value of a success, logs an error and returns the type's default.
/// </summary>
public class Result
{
    static readonly Lock lockObj = new();
    static List<Result> createdResults = [];

    readonly bool isSuccessful;

    /// <summary>The error. Reading this field does not mark the result as checked.</summary>
    protected readonly ErrorInfo? errorInfo;

    protected Result() => isSuccessful = true;

    protected Result(ErrorInfo errorInfo)
    {
        this.errorInfo = errorInfo;
        AnyError?.Invoke(this, new(this));
    }

    /// <summary>Raised whenever a failure is created, on the thread that creates it.</summary>
    public static event EventHandler<ResultEventArgs>? AnyError;

    /// <summary>Never raised, as unchecked failures are not reported; kept for existing subscribers.</summary>
    public static event EventHandler<UncheckedErrorEventArgs>? UncheckedError { add { } remove { } }

    public static bool TrackAllResults { get; set; }

    public static Result Success() => new();

    public static Result Error(object? error, string? message = null, ErrorInfo? innerError = null, Exception? e = null) =>
        new(new ErrorInfo(error, message, innerError, e));

    public static Result Error(ErrorInfo errorInfo, bool useErrorInfo = true) => new(errorInfo);

    /// <summary>Returns the tracked results and clears the list. It is always empty, because no results are tracked.</summary>
    public static List<Result> DrainTrackedResults()
    {
        lock (lockObj)
        {
            var drained = createdResults;
            createdResults = [];
            return drained;
        }
    }

    [MemberNotNullWhen(false, nameof(ErrorInfo))]
    public bool IsSuccessful
    {
        get
        {
            ErrorChecked = true;
            return isSuccessful;
        }
    }

    public ErrorInfo? ErrorInfo
    {
        get
        {
            ErrorChecked = true;
            return errorInfo;
        }
    }

    public object? ErrorValue => FailedWhenAskedForError() ? errorInfo?.Error : null;

    /// <summary>Returns whether the operation succeeded, without marking the result as checked.</summary>
    public bool PeekSuccessful() => isSuccessful;

    /// <summary>Whether the outcome has been read.</summary>
    public bool IsErrorChecked => ErrorChecked;

    public Result ResetErrorCheck()
    {
        ErrorChecked = false;
        return this;
    }

    public void DiscardErrors() => ErrorChecked = true;

    public void PreventUncheckedError() => ErrorChecked = true;

    public override string ToString() => isSuccessful ? "Success" : $"Error: {errorInfo}";

    protected bool ErrorChecked { get; set; }

    protected bool errorChecked
    {
        get => ErrorChecked;
        set => ErrorChecked = value;
    }

    /// <summary>Marks a failure as checked and returns true. For a success, logs an error and returns false.</summary>
    private protected bool FailedWhenAskedForError()
    {
        if (!Preconditions.False(isSuccessful)) return false;
        return ErrorChecked = true;
    }
}

/// <summary>A <see cref="Result"/> whose error has a known type, usually an enumeration of the service.</summary>
public class Result<TError> : Result
{
    /// <inheritdoc cref="Result.errorInfo"/>
    protected readonly ErrorInfo<TError>? error;

    protected Result() { }

    protected Result(ErrorInfo<TError> errorInfo) : base(errorInfo) => error = errorInfo;

    public new static Result<TError> Success() => new();

    public static Result<TError> Error(TError error, string? errorMessage = null, ErrorInfo? innerError = null, Exception? exception = null) =>
        new(new ErrorInfo<TError>(error, errorMessage, innerError, exception));

    public static Result<TError> Error(ErrorInfo<TError> errorInfo) => new(errorInfo);

    [MemberNotNullWhen(false, nameof(ErrorInfo))]
    public new bool IsSuccessful => base.IsSuccessful;

    public new ErrorInfo<TError>? ErrorInfo
    {
        get
        {
            ErrorChecked = true;
            return error;
        }
    }

    public new TError ErrorValue => FailedWhenAskedForError() && error is not null ? error.Error : default!;

    public new Result<TError> ResetErrorCheck()
    {
        ErrorChecked = false;
        return this;
    }
}

/// <summary>A <see cref="Result{TError}"/> that carries a value when it is a success.</summary>
public class Result<TSuccess, TError> : Result<TError>
{
    readonly TSuccess value = default!;

    protected Result(TSuccess value) => this.value = value;

    protected Result(ErrorInfo<TError> errorInfo) : base(errorInfo) { }

    public static Result<TSuccess, TError> Success(TSuccess value) => new(value);

    public new static Result<TSuccess, TError> Error(TError error, string? errorMessage = null, ErrorInfo? innerError = null, Exception? exception = null) =>
        new(new ErrorInfo<TError>(error, errorMessage, innerError, exception));

    public new static Result<TSuccess, TError> Error(ErrorInfo<TError> errorInfo) => new(errorInfo);

    public TSuccess SuccessValue
    {
        get
        {
            Preconditions.True(PeekSuccessful());
            return value;
        }
    }

    /// <summary>Returns the value, or the type's default for a failure, without logging an error.</summary>
    public TSuccess? GetValueOrDefaultOnError() => IsSuccessful ? value : default;

    public new Result<TSuccess, TError> ResetErrorCheck()
    {
        ErrorChecked = false;
        return this;
    }

    public override string ToString() => PeekSuccessful() ? $"Success: {StringUtil.ToStringInvariant(value)}" : $"Error: {error}";
}

public sealed class ResultEventArgs(Result result) : EventArgs
{
    public Result Result { get; } = result;
}

public sealed class UncheckedErrorEventArgs(Result result, StackTrace trace) : EventArgs
{
    /// <summary>The stack trace of the result's creation.</summary>
    public StackTrace StackTrace { get; } = trace;

    public Result Result { get; } = result;

    public override string ToString() => $"[Result: {Result}, Stack trace on creation: \n{StackTrace}]";
}

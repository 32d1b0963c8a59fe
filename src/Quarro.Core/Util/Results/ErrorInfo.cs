namespace Quarro.Core.Util;

/// <summary>Describes an error: usually a value of the caller's error enumeration, with a message and the cause.</summary>
public class ErrorInfo
{
    public ErrorInfo(object? error, string? message, ErrorInfo? innerError = null, Exception? exception = null)
    {
        Error = error;
        Message = message ?? (error is null ? null : StringUtil.ToStringInvariant(error)) ?? innerError?.Message ?? exception?.Message ?? "";
        Exception = exception;
        InnerError = innerError;
    }

    public object? Error { get; }

    /// <summary>The given message; without one, the text of the error, the inner error or the exception, in this order.</summary>
    public string Message { get; }

    public Exception? Exception { get; }

    public ErrorInfo? InnerError { get; }

    public override string ToString()
    {
        var start = $"Error={StringUtil.ToStringInvariant(Error)}, Message={Message}";
        if (Exception is not null)
            return $"{start}, Exception Type={Exception.GetType().FullName}, Exception Message={Exception.Message}, Stack Trace: {Exception.StackTrace}";
        return InnerError is null ? $"{start}." : $"{start}.  Inner Error: \n{InnerError}";
    }
}

/// <summary>An <see cref="ErrorInfo"/> whose error has a known type.</summary>
public class ErrorInfo<TError>(TError error, string? message = null, ErrorInfo? innerError = null, Exception? exception = null)
    : ErrorInfo(error, message, innerError, exception)
{
    public new TError Error { get; } = error;
}

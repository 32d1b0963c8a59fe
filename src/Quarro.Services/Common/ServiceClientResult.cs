using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>Why a service call returned no usable response.</summary>
public enum TransportError
{
    None = 1,
    Unknown = -1,

    /// <summary>The web request failed; the inner error has the cause.</summary>
    InternalError = -2,
    CouldNotSerializeRequest = -3,
    CouldNotDeserializeResponse = -4,
    Timeout = -5,
    PreconditionFailed = -6,
}

/// <summary>The result of a service call: the response as text or JSON object, or a <see cref="TransportError"/>.</summary>
public class ServiceClientResult<T> : Result<WebErrorInfo<TransportError>>
{
    public ServiceClientResult(T responseValue, WebRequestBase? request, IWebResponse? response) =>
        (ResponseValue, Request, Response) = (responseValue, request, response);

    public ServiceClientResult(TransportError error, WebRequestBase? request, IWebResponse? response, string? errorMessage,
        ErrorInfo? innerError, bool isRetryable)
        : this(new ErrorInfo<WebErrorInfo<TransportError>>(new(error, request, response), errorMessage, innerError), request, response, isRetryable) { }

    /// <summary>Creates a failed result from the error of another call.</summary>
    public ServiceClientResult(ErrorInfo<WebErrorInfo<TransportError>> errorInfo, WebRequestBase? request, IWebResponse? response, bool isRetryable)
        : base(errorInfo) => (Request, Response, IsRetryable) = (request, response, isRetryable);

    /// <summary>The response; set only if the call succeeded.</summary>
    public T ResponseValue { get; } = default!;

    /// <summary>The request that was sent; null if the call failed before that.</summary>
    public WebRequestBase? Request { get; }

    /// <summary>The HTTP response: status, headers and text. Null if none arrived.</summary>
    public IWebResponse? Response { get; }

    /// <summary>Whether the same call may succeed later.</summary>
    public bool IsRetryable { get; }

    public override string ToString() => PeekSuccessful()
        ? $"Success: ResponseValue={(ResponseValue is string text ? LogText.Body(text) : LogText.Value(ResponseValue))}, Request={Request}, Response={Response}, IsRetryable={IsRetryable}"
        : $"Error: Info={error}, Request={Request}, Response={Response}, IsRetryable={IsRetryable}";
}

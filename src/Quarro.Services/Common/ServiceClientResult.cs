using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>Why a service call brought no answer that can be used.</summary>
public enum TransportError
{
    None = 1,
    Unknown = -1,

    /// <summary>The web request failed; the inner error says how.</summary>
    InternalError = -2,
    CouldNotSerializeRequest = -3,
    CouldNotDeserializeResponse = -4,
    Timeout = -5,
    PreconditionFailed = -6,
}

/// <summary>How a service call ended: with the answer as text or JSON object, or with a <see cref="TransportError"/>.</summary>
public class ServiceClientResult<T> : Result<WebErrorInfo<TransportError>>
{
    public ServiceClientResult(T responseValue, WebRequestBase? request, IWebResponse? response) =>
        (ResponseValue, Request, Response) = (responseValue, request, response);

    public ServiceClientResult(TransportError error, WebRequestBase? request, IWebResponse? response, string? errorMessage,
        ErrorInfo? innerError, bool isRetryable)
        : this(new ErrorInfo<WebErrorInfo<TransportError>>(new(error, request, response), errorMessage, innerError), request, response, isRetryable) { }

    /// <summary>Passes on the failure of another call.</summary>
    public ServiceClientResult(ErrorInfo<WebErrorInfo<TransportError>> errorInfo, WebRequestBase? request, IWebResponse? response, bool isRetryable)
        : base(errorInfo) => (Request, Response, IsRetryable) = (request, response, isRetryable);

    /// <summary>The answer; only for a success.</summary>
    public T ResponseValue { get; } = default!;

    /// <summary>What was sent; null when the call failed before that.</summary>
    public WebRequestBase? Request { get; }

    /// <summary>Status, headers and text of the answer; null when none arrived.</summary>
    public IWebResponse? Response { get; }

    /// <summary>Whether the same call may succeed later.</summary>
    public bool IsRetryable { get; }

    public override string ToString() => PeekSuccessful()
        ? $"Success: ResponseValue={(ResponseValue is string text ? LogText.Body(text) : LogText.Value(ResponseValue))}, Request={Request}, Response={Response}, IsRetryable={IsRetryable}"
        : $"Error: Info={error}, Request={Request}, Response={Response}, IsRetryable={IsRetryable}";
}

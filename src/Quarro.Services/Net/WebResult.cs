using Quarro.Core.Util;

namespace Quarro.Core.Net;

/// <summary>The result of a web request.</summary>
public class WebResult : Result<WebErrorInfo<WebError>>
{
    public WebResult(WebRequestBase request, IWebResponse? response) => (Request, Response) = (request, response);

    public WebResult(WebRequestBase request, IWebResponse? response, bool isRetryable, WebError error, string? message,
        ErrorInfo? innerError = null, Exception? exception = null)
        : base(new ErrorInfo<WebErrorInfo<WebError>>(new(error, request, response), message, innerError, exception)) =>
        (Request, Response, IsRetryable) = (request, response, isRetryable);

    public WebRequestBase Request { get; }

    /// <summary>The response of the server; null if none arrived.</summary>
    public IWebResponse? Response { get; }

    /// <summary>Whether the same request may succeed if it is sent again.</summary>
    public bool IsRetryable { get; }

    public override string ToString() => PeekSuccessful()
        ? $"Success - Request: {Request}\nResponse: {Response}"
        : $"Error - Error Info: {error}, Retryable: {IsRetryable}, Request: {Request}\nResponse: {Response}";
}

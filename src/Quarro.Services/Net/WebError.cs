namespace Quarro.Core.Net;

/// <summary>Why a web request failed.</summary>
public enum WebError
{
    None = 1,
    UnknownError = -1,
    NoInternet = -2,
    NoDns = -3,
    Timeout = -4,
    ConnectionLost = -5,

    /// <summary>The server responded with an error status.</summary>
    Status = -6,
    ProgressTimeout = -7,

    /// <summary>The URL was malformed, or its scheme is not supported.</summary>
    BadRequest = -8,
    SslError = -9,
    NetworkingError = -10,
    Canceled = -11,
}

/// <summary>An error value, with the request that failed and its response, if there was one.</summary>
public class WebErrorInfo<T>(T errorType, WebRequestBase? request, IWebResponse? response)
{
    public T ErrorType { get; } = errorType;
    public WebRequestBase? Request { get; } = request;
    public IWebResponse? Response { get; } = response;

    public override string ToString() => $"[WebErrorInfo: ErrorType={ErrorType}, Request={Request}, Response={Response}]";
}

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

    /// <summary>The server answered, with a status that says no.</summary>
    Status = -6,
    ProgressTimeout = -7,

    /// <summary>The address was malformed or of an unknown kind.</summary>
    BadRequest = -8,
    SslError = -9,
    NetworkingError = -10,
    Canceled = -11,
}

/// <summary>An error of the caller's enumeration, with the request that failed and what was answered to it, if anything.</summary>
public class WebErrorInfo<T>(T errorType, WebRequestBase? request, IWebResponse? response)
{
    public T ErrorType { get; } = errorType;
    public WebRequestBase? Request { get; } = request;
    public IWebResponse? Response { get; } = response;

    public override string ToString() => $"[WebErrorInfo: ErrorType={ErrorType}, Request={Request}, Response={Response}]";
}

using Quarro.Core.Net;

namespace Quarro.Qdk.Services.Common;

/// <summary>For those who would rather throw than pass results on: what a service refused.</summary>
public class ServiceException(string category, string msg, IDictionary<string, string>? responseHeaders) : Exception($"Service error: {category} - {msg}")
{
    public string ServiceMessage { get; } = msg;
    public string ErrorCategory { get; } = category;
    public IDictionary<string, string>? ResponseHeaders { get; } = responseHeaders;
}

/// <summary>As <see cref="ServiceException"/>, where no service could be reached.</summary>
public class ConnectException(WebError error, string msg, int errorCode)
    : Exception(FormattableString.Invariant($"Failed to connect to server: {error}, error code: {errorCode}, message: {msg}"));

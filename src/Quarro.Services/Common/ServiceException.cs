using Quarro.Core.Net;

namespace Quarro.Qdk.Services.Common;

/// <summary>The error of a service, for callers that throw exceptions instead of returning results.</summary>
public class ServiceException(string category, string msg, IDictionary<string, string>? responseHeaders) : Exception($"Service error: {category} - {msg}")
{
    public string ServiceMessage { get; } = msg;
    public string ErrorCategory { get; } = category;
    public IDictionary<string, string>? ResponseHeaders { get; } = responseHeaders;
}

/// <summary>Like <see cref="ServiceException"/>, for a service that could not be reached.</summary>
public class ConnectException(WebError error, string msg, int errorCode)
    : Exception(FormattableString.Invariant($"Failed to connect to server: {error}, error code: {errorCode}, message: {msg}"));

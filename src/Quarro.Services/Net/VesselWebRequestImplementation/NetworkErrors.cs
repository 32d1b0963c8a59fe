using System.Globalization;

namespace Quarro.Core.Net.VesselWebRequestImplementation;

/// <summary>
/// Classifies the texts in which engines report network errors: a code of <see cref="NSURLError"/>, a comma and a description, or a
/// sentence from the operating system.
/// </summary>
static class NetworkErrors
{
    const int noCode = -1;
    const string connectionLost = "The network connection was lost.";

    /// <summary>The error texts without a code. If <c>IsWhole</c> is false, only the beginning of a text has to match.</summary>
    static readonly (string Text, bool IsWhole, WebError Error)[] sentences =
    [
        ("A server with the specified hostname could not be found.", true, WebError.NoDns),
        ("Could not resolve host:", false, WebError.NoDns),
        ("Resolving host timed out:", false, WebError.NoDns),
        ("java.net.UnknownHostException:", false, WebError.NoDns),
        ("No internet connection found.", true, WebError.NoInternet),
        ("The Internet connection appears to be offline.", true, WebError.NoInternet),
        ("Network is unreachable", true, WebError.NoInternet),
        ("Cannot resolve destination host", true, WebError.NoInternet),
        ("java.net.NoRouteToHostException:", false, WebError.NoInternet),
        ("timeout exceeded", true, WebError.Timeout),
        ("java.net.SocketTimeoutException:", false, WebError.Timeout),
        (connectionLost, true, WebError.NetworkingError),
    ];

    public static WebError Classify(string? error)
    {
        if (string.IsNullOrEmpty(error)) return WebError.None;

        return CodeOf(error) switch
        {
            <= (int)NSURLError.NSURLErrorSecureConnectionFailed and >= (int)NSURLError.NSURLErrorClientCertificateRejected => WebError.SslError,
            (int)NSURLError.NSURLErrorNotConnectedToInternet or (int)NSURLError.NSURLErrorNetworkConnectionLost
                or (int)NSURLError.NSURLErrorCannotConnectToHost => WebError.NoInternet,
            (int)NSURLError.NSURLErrorDNSLookupFailed or (int)NSURLError.NSURLErrorCannotFindHost => WebError.NoDns,
            (int)NSURLError.NSURLErrorUnsupportedURL or (int)NSURLError.NSURLErrorBadURL => WebError.BadRequest,
            (int)NSURLError.NSURLErrorTimedOut => WebError.Timeout,
            < noCode => WebError.UnknownError,
            _ => Array.Find(sentences, s => s.IsWhole ? error == s.Text : error.StartsWith(s.Text, StringComparison.Ordinal)) is { Text: not null } known
                ? known.Error
                : WebError.UnknownError,
        };
    }

    /// <summary>
    /// Whether a failed request may be repeated automatically. If it never reached a server, that is always possible. If the connection was lost
    /// afterwards, only requests that read data are repeated: a change might be made twice, or refused the second time.
    /// </summary>
    public static bool IsRepeatable(string? error, WebMethod method) =>
        !string.IsNullOrEmpty(error) && (WasNeverSent(error) || method is WebMethod.Get && WasLost(error));

    static bool WasNeverSent(string error) => CodeOf(error) switch
    {
        (int)NSURLError.NSURLErrorCannotFindHost or (int)NSURLError.NSURLErrorCannotConnectToHost
            or (int)NSURLError.NSURLErrorDNSLookupFailed or (int)NSURLError.NSURLErrorNotConnectedToInternet => true,
        <= (int)NSURLError.NSURLErrorSecureConnectionFailed and >= (int)NSURLError.NSURLErrorClientCertificateRejected => true,
        noCode => error is "An SSL error has occurred and a secure connection to the server cannot be made."
            || error.StartsWith("javax.net.ssl.SSLHandshakeException:", StringComparison.Ordinal)
            || error.StartsWith("javax.net.ssl.SSLException: SSL handshake", StringComparison.Ordinal),
        _ => false,
    };

    static bool WasLost(string error) => CodeOf(error) switch
    {
        (int)NSURLError.NSURLErrorNetworkConnectionLost or (int)NSURLError.NSURLErrorResourceUnavailable
            or (int)NSURLError.NSURLErrorUserCancelledAuthentication or (int)NSURLError.NSURLErrorUserAuthenticationRequired => true,
        noCode => error == connectionLost,
        _ => false,
    };

    static int CodeOf(string error) =>
        error.IndexOf(',') is >= 0 and var comma
        && int.TryParse(error.AsSpan(0, comma), NumberStyles.Integer, CultureInfo.InvariantCulture, out var code) ? code : noCode;
}

/// <summary>The codes with which platforms report that a URL could not be loaded.</summary>
public enum NSURLError
{
    NSURLErrorUnknown = -1,
    NSURLErrorCancelled = -999,
    NSURLErrorBadURL = -1000,
    NSURLErrorTimedOut = -1001,
    NSURLErrorUnsupportedURL = -1002,
    NSURLErrorCannotFindHost = -1003,
    NSURLErrorCannotConnectToHost = -1004,
    NSURLErrorNetworkConnectionLost = -1005,
    NSURLErrorDNSLookupFailed = -1006,
    NSURLErrorHTTPTooManyRedirects = -1007,
    NSURLErrorResourceUnavailable = -1008,
    NSURLErrorNotConnectedToInternet = -1009,
    NSURLErrorRedirectToNonExistentLocation = -1010,
    NSURLErrorBadServerResponse = -1011,
    NSURLErrorUserCancelledAuthentication = -1012,
    NSURLErrorUserAuthenticationRequired = -1013,
    NSURLErrorZeroByteResource = -1014,
    NSURLErrorFileDoesNotExist = -1100,
    NSURLErrorFileIsDirectory = -1101,
    NSURLErrorNoPermissionsToReadFile = -1102,
    NSURLErrorSecureConnectionFailed = -1200,
    NSURLErrorServerCertificateHasBadDate = -1201,
    NSURLErrorServerCertificateUntrusted = -1202,
    NSURLErrorServerCertificateHasUnknownRoot = -1203,
    NSURLErrorServerCertificateNotYetValid = -1204,
    NSURLErrorClientCertificateRejected = -1205,
    NSURLErrorCannotLoadFromNetwork = -2000,
    NSURLErrorCannotCreateFile = -3000,
    NSURLErrorCannotOpenFile = -3001,
    NSURLErrorCannotCloseFile = -3002,
    NSURLErrorCannotWriteToFile = -3003,
    NSURLErrorCannotRemoveFile = -3004,
    NSURLErrorCannotMoveFile = -3005,
    NSURLErrorDownloadDecodingFailedMidStream = -3006,
    NSURLErrorDownloadDecodingFailedToComplete = -3007,
}

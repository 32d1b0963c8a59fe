/*
 * Turns the exception that ended a request into the text for HttpRequest.Error, unless the
 * time-out has elapsed, by joining the number from CodeOf to the exception's message.
 */
using System.Net.Sockets;
using System.Security.Authentication;

namespace Vessel.Net;

/// <summary>Describes a failed request by a code and a message, in the same form for all exceptions. <see cref="HttpRequest.Error"/> lists the codes.</summary>
static class HttpErrors
{
    /// <summary>
    /// The invariant culture keeps the minus sign the same everywhere; the address "abc" gives
    /// "-1000,'abc' is no address."
    /// </summary>
    public static string Describe(Exception failure) => FormattableString.Invariant($"{CodeOf(failure)},{failure.Message}");

    /// <summary>
    /// The first matching arm wins, so the general HttpRequestException arm must stay below those
    /// that test HttpRequestError.
    /// </summary>
    static int CodeOf(Exception failure) => failure switch
    {
        UriFormatException or NotSupportedException => -1000,
        OperationCanceledException => -999,
        HttpRequestException { HttpRequestError: HttpRequestError.NameResolutionError } => -1003,
        HttpRequestException { HttpRequestError: HttpRequestError.SecureConnectionError } or AuthenticationException => -1200,
        HttpRequestException { HttpRequestError: HttpRequestError.ConnectionError } => IsOffline(failure) ? -1009 : -1004,
        HttpRequestException { HttpRequestError: HttpRequestError.ProxyTunnelError } => -1004,
        HttpRequestException { HttpRequestError: HttpRequestError.InvalidResponse } => -1011,
        HttpRequestException or IOException or SocketException => -1005,
        _ => -1,
    };

    /// <summary>
    /// Without an inner SocketException this is false, and the connection error becomes -1004.
    /// </summary>
    static bool IsOffline(Exception failure) => failure.InnerException is SocketException
    {
        SocketErrorCode: SocketError.NetworkDown or SocketError.NetworkUnreachable,
    };
}

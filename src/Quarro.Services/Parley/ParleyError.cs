namespace Quarro.Qdk.Services.Parley;

/// <summary>The errors of the channel. Codes below 0 come from this client, those above 0 from the service.</summary>
public enum ErrorCode
{
    ClientDisposed = -1000,
    TransportStateIncorrect = -1001,
    CreateSessionMaxAttempsReached = -1002,
    BadRequest = 400,
    Unauthorized = 401,
    NotFound = 404,
    ServerError = 500,
    SessionBadRequestMissingAccessToken = 1001,
    SessionBadRequestMissingClientId = 1002,
    SessionUnauhtorizedInvalidAuthenticationToken = 1100,
    SessionBadRequestInvalidClientId = 1103,
    SessionConflictAuthenticationInProgress = 1201,
    SessionConflictAlreadyEstablished = 1202,
}

public class ParleyError(ErrorCode code, string? message) : EventArgs
{
    public ErrorCode Code { get; } = code;
    public string? Message { get; } = message;

    public override string ToString() => $"code={Code} message=\"{Message}\"";
}

/// <summary>An error that the service reported, with the command that caused it.</summary>
public class ParleyServerError(ErrorCode code, string? message, string? commandName, string? payload) : ParleyError(code, message)
{
    public string? CommandName { get; } = commandName;
    public string? Payload { get; } = payload;

    public override string ToString() => $"{base.ToString()} payload=\"{Payload}\"";
}

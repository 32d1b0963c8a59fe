using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Parley;

/// <summary>Sends messages to the real-time channels of players. Requires a client that is authorised as the application.</summary>
public abstract class ParleyServiceBase
{
    /// <param name="playerIds">The players who receive the message if they are connected.</param>
    /// <param name="serviceName">The type of the message, by which the receiving client finds the handler.</param>
    /// <param name="message">The text that the handler receives.</param>
    public abstract Task<Result<ParleyServiceError>> PublishToPlayerIds(HashSet<Pid> playerIds, string serviceName, string message);

    /// <summary>Sends a message to all players of the app who are connected.</summary>
    public abstract Task<Result<ParleyServiceError>> PublishToApp(string type, string message);
}

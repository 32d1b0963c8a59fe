using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Parley;

/// <summary>Sends messages into the channels of players. Only for a client that acts for the application itself.</summary>
public abstract class ParleyServiceBase
{
    /// <param name="playerIds">Who gets the message, where they are connected.</param>
    /// <param name="serviceName">The type by which their clients find its handler.</param>
    /// <param name="message">The text for the handler.</param>
    public abstract Task<Result<ParleyServiceError>> PublishToPlayerIds(HashSet<Pid> playerIds, string serviceName, string message);

    /// <summary>Reaches everybody who plays now.</summary>
    public abstract Task<Result<ParleyServiceError>> PublishToApp(string type, string message);
}

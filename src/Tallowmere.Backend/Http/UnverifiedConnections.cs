using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Server.Kestrel.Core;

namespace Tallowmere.Backend.Http;

/// <summary>
/// The open connections whose client has sent neither the access key nor a player's token. Their number is limited, because any user of this computer can
/// open them, and they would use up the game's file handles. Each one above the limit closes the oldest; if it was refused instead, the game itself could
/// not connect any more.
/// </summary>
sealed class UnverifiedConnections
{
    /// <summary>The greatest number, on all ports together. Where a process can only have 1,024 file handles, this leaves about half of them to the game.</summary>
    const int Most = 500;

    readonly OrderedDictionary<string, ConnectionContext> connections = [];

    /// <summary>Adds all future connections of a port.</summary>
    public void Watch(ListenOptions port) => port.Use(next => async connection =>
    {
        Add(connection);
        try
        {
            await next(connection);
        }
        finally
        {
            Remove(connection.ConnectionId);
        }
    });

    /// <summary>Removes a connection whose client is verified, so that new connections do not close it.</summary>
    public void Remove(string connectionId)
    {
        lock (connections)
            connections.Remove(connectionId);
    }

    void Add(ConnectionContext connection)
    {
        ConnectionContext? oldest = null;
        lock (connections)
        {
            if (connections.Count == Most)
            {
                oldest = connections.GetAt(0).Value;
                connections.RemoveAt(0);
            }

            connections.Add(connection.ConnectionId, connection);
        }

        oldest?.Abort();
    }
}

using Tallowmere.Backend.Parley;

namespace Tallowmere.Backend;

/// <summary>A failure of the real-time channel that tests can cause.</summary>
public sealed class ChannelFault
{
    /// <summary>Causes the failure for a client that connects or sends a command. Returns whether the client still gets its answer.</summary>
    internal Func<ChannelClient, string, bool> Play { get; }

    ChannelFault(Func<ChannelClient, string, bool> play) => Play = play;

    /// <summary>The connection is closed.</summary>
    public static ChannelFault Closed { get; } = new((client, _) =>
    {
        client.End();
        return false;
    });

    /// <summary>The connection stays open, but nothing more is sent.</summary>
    public static ChannelFault Silent { get; } = new((client, _) =>
    {
        client.Hang();
        return false;
    });

    /// <summary>The connection ends in the middle of a line.</summary>
    public static ChannelFault CutOff { get; } = new((client, _) =>
    {
        client.SendIncomplete("ipub type:conversation msg:{\"type\": \"mess");
        return false;
    });

    /// <summary>The client receives a line without meaning, and then the answer.</summary>
    public static ChannelFault Garbage { get; } = new((client, _) =>
    {
        client.Send("isys close:1 error:<html>");
        return true;
    });

    /// <summary>The command is not executed, and the client receives an error. If <paramref name="close"/> is set, it asks the client to disconnect.</summary>
    public static ChannelFault Error(int code, bool close = false) => new((client, command) =>
    {
        client.Refuse(command, code, "Refused on purpose.", close);
        return false;
    });
}
